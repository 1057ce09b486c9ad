#include "game/station/library/exhibit.h"

#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/light.h"
#include "engine3d/texturecache.h"
#include "game/bridge/viewer.h"
#include "game/frontend/displayspan.h"
#include "game/ship/handles.h"
#include "game/ship/load/classes.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/station/frame/pads.h"
#include "game/station/layout/library.h"
#include "game/station/library.h"
#include "game/station/space/map.h"
#include "game/text/langstring.h"
#include "game/world/galaxy/starsystem.h"

namespace {

namespace layout = stationLayout::library;
using layout::view;

constexpr float cameraDistance = 2.77f, modelLight = 0.5f;
constexpr MapFlags systemView{MapFlag::system, MapFlag::gridX, MapFlag::gridY, MapFlag::gridZ};
constexpr ViewerRotation shipSpin{24, 6}, planetSpin{1, 0};
constexpr int loadingRole = 3;

// Screen colors of the whole view, so that a picture keeps its own palette. Empty: there is none.
ProgramState<std::vector<uint16_t>> picture;

void drawPicture() {
    const BufferAccess target(lockColour);
    if (!target || picture->empty()) return;
    const DisplaySpan rows(view.y, view.bottom() - 1, 480, target.height());
    const DisplaySpan columns(view.x, view.right() - 1, 640, target.width());
    for (int y = rows.from; y < rows.to; ++y) {
        const uint16_t* const source = picture->data() + (rows.at(y) - view.y) * view.width;
        uint16_t* const row = target.row(y);
        for (int x = columns.from; x < columns.to; ++x) row[x] = source[columns.at(x) - view.x];
    }
}

// The viewer has a copy of the model. The ship itself stands in the player's system, where scripts
// and captains would meet it in the next frame. No script hears of its end either.
void discard(Ship* ship) {
    interpretWithdrawHandle(ship);
    for (const Ref<Ship>& fighter : std::exchange(ship->fighters, {}))
        if (fighter) discard(fighter.get());
    shipDelete(ship);
}

}  // namespace

void libraryStationSetImage(const uint8_t* pixels, const uint16_t* colors, int width, int height) {
    picture->assign(size_t(view.width * view.height), 0);
    for (int y = 0; y < std::min(height, view.height); ++y)
        for (int x = 0; x < std::min(width, view.width); ++x)
            (*picture)[size_t(y * view.width + x)] = colors[pixels[ptrdiff_t(y) * width + x]];
}

LibraryExhibit::LibraryExhibit(StationScreen& screen)
    : screen_(screen), map_(screen.ship(), view, cameraDistance), viewer_(screen, view) {
    drawLogo();
}

LibraryExhibit::~LibraryExhibit() { clear(); }

void LibraryExhibit::clear() {
    movie_ = {};
    viewer_.close();
    mapFreeBodyIcons();
    *picture = {};
    shown_ = Shown::nothing;
}

const char* LibraryExhibit::show(const LibraryEntry& entry) {
    switch (entry.kind) {
        case LibraryKind::none:
            drawLogo();
            return nullptr;
        case LibraryKind::movie:
            return showMovie(entry.data);
        case LibraryKind::object:
            return "Error - No support for QEL type objects.";
        case LibraryKind::ship:
        case LibraryKind::planet:
            return showModel(entry.data, entry.kind == LibraryKind::planet);
        case LibraryKind::image:
            return showPicture(entry.data);
        case LibraryKind::library:
            return "Error - No support for embedded libraries.";
        case LibraryKind::system:
            return showSystem(entry.data);
    }
    return "Error - Library has an unrecognizable type.";
}

void LibraryExhibit::drawLogo() const {
    screen_.drawPicture(imageLoad(screen_.file("libl.gfx")), view);
}

void LibraryExhibit::openPictureView() {
    shown_ = Shown::picture;
    viewer_.open(nullptr, 0);
    viewerSetDrawCallback(drawPicture);
}

const char* LibraryExhibit::showModel(const std::string& className, bool isPlanet) {
    const char* const notice =
        isPlanet ? "Loading planet information..." : "Loading ship information...";
    screen_.printInColor(layout::loading, langTranslate(notice), readoutFont, loadingRole,
                         justifyCenter);
    screen_.refresh(view);
    const std::string file = shipClassGetFileName(className);
    Ship* const ship = file.empty() ? nullptr : loadShipSystems(file, false, 0, 0, 0);
    screen_.clear(view);
    if (!ship)
        return file.empty() ? "Error - Could not find that ship."
                            : "Error - Could not load that ship.";

    shown_ = Shown::model;
    viewer_.open(ship, modelLight);
    discard(ship);
    const ViewerRotation spin = isPlanet ? planetSpin : shipSpin;
    viewerSetRotation(spin.x, spin.y);
    return nullptr;
}

const char* LibraryExhibit::showMovie(const std::string& file) {
    ThermometerPtr movie =
        thermoNewRegistered(nwinGetWbxId(), file, view.x, view.y, view.width, view.height);
    if (!thermoFlicSetFlags(movie, flicToLibrary)) return "Error - Loading flic.";
    thermoSetFlags(movie, thermoNoRefresh);
    movie_ = std::move(movie);
    openPictureView();
    return nullptr;
}

const char* LibraryExhibit::showPicture(const std::string& file) {
    const Image image = imageLoad(file);
    if (image.pixels.empty()) return "Error - Loading picture.";
    std::array<uint16_t, 256> colors;
    for (const uint8_t* rgb = imageGetPalette().data(); uint16_t & color : colors) {
        color = d3d_MakeColour(rgb[0] / 255.0f, rgb[1] / 255.0f, rgb[2] / 255.0f);
        rgb += 3;
    }
    libraryStationSetImage(image.pixels.data(), colors.data(), image.width, image.height);
    openPictureView();
    return nullptr;
}

const char* LibraryExhibit::showSystem(const std::string& name) {
    const std::optional<Location> location = spaceGetPositionByName(name);
    if (!location) return "Error - Could not find that system.";
    shown_ = Shown::map;
    if (std::exchange(mapIsFresh_, false)) map_.resetView();
    mapShowSector(*location);
    mapLoadBodyIcons();
    mapSelectBody(-1);
    return nullptr;
}

void LibraryExhibit::draw() {
    if (viewer_.isOpen()) viewerDraw();
    if (shown_ != Shown::map) return;
    mapUpdate(screen_.ship(), systemView);
    map_.slowDown();
}

void LibraryExhibit::turn(int direction, bool pressed) {
    if (shown_ == Shown::model) stationTurnViewer(direction, pressed);
    if (shown_ == Shown::map) stationTurnMap(direction, pressed);
}

void LibraryExhibit::zoom(float fraction) {
    if (shown_ == Shown::model) viewerZoomFromDefault(fraction);
    if (shown_ == Shown::map) mapZoomFromDefault(fraction);
}

void LibraryExhibit::setLight(float intensity) {
    if (shown_ == Shown::model) lightSetAmbient(intensity);
}
