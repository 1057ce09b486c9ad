#include "game/frontend/menu/skin.h"

#include "base/notyet.h"

void feShowBackground() { NOT_YET(); }

void feShowTitle() { NOT_YET(); }

bool fePanelDraw() {
    NOT_YET();
    return {};
}

void feClockPause() { NOT_YET(); }

void feClockResume() { NOT_YET(); }

const ImageRec& feGetButtonPicture() {
    NOT_YET();
    static ImageRec nothing{};
    return nothing;
}

void feAddButton(const FeButton&, std::function<void(int event)>) { NOT_YET(); }

void feAddActionButton(const FeButton&, std::function<void()>) { NOT_YET(); }

void feSetButtonLook(std::string_view, std::string_view, const FeButtonLook&) { NOT_YET(); }

void feAddKeyConfigButton(std::string_view, int, int, int) { NOT_YET(); }

void feDeleteKeyConfigButtons() { NOT_YET(); }

void feAddMovieTestButton(std::string_view, int, int) { NOT_YET(); }

void feDeleteMovieTestButton() { NOT_YET(); }

void fePanelLoad() { NOT_YET(); }

void fePanelFree() { NOT_YET(); }

void fePanelStart() { NOT_YET(); }

void fePanelRefresh() { NOT_YET(); }
