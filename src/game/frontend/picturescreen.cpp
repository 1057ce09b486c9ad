#include "game/frontend/picturescreen.h"

#include "game/core/debug.h"
#include "game/frontend/pointer.h"
#include "game/screen/fades.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "Wbx/color.h"

#include <algorithm>

namespace {

constexpr float fadeMs = 500;

}  // namespace

PictureScreen::PictureScreen(std::string_view windowName, int color)
    : name_(windowName), windowBefore_(nwinGetCurrent()), pushed_(colorPaletteStackPush()) {
    if (!pushed_) debugPrint("%s", std::string(colorGetErrorText()).c_str());
    const ColorPaletteView palette = colorGetPalette();
    std::copy(palette.begin(), palette.end(), paletteBefore_.begin());
    nwinSelect(nwinCreate(name_, 0, 0, 640, 480, color, windowFlags));
    mouseHide();
}

PictureScreen::~PictureScreen() {
    nwinDelete(name_);
    if (windowBefore_ != -1) nwinSelect(windowBefore_);
    if (pushed_ && !colorPaletteStackPop())
        debugPrint("%s", std::string(colorGetErrorText()).c_str());
    nwinRefresh();
    colorSetPalette(paletteBefore_);
    mouseShow();
}

void PictureScreen::setPicture(const Image& picture, const ImagePalette& palette) {
    colorBuildTables(palette);
    nwinCopyImage(picture.pixels.data(), picture.width, picture.height, picture.width);
}

void PictureScreen::showAtOnce() {
    colorRestorePalette();
    nwinShow();
    nwinRefresh();
    colorSetPalette(colorGetTablePalette());
}

void PictureScreen::fadeIn() {
    colorRestorePalette();
    nwinShow();
    nwinRefresh();
    paletteFadeIn(fadeMs);
}

void PictureScreen::fadeOut() { paletteFadeOut(fadeMs); }
