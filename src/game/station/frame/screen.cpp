#include "game/station/frame/screen.h"

#include "base/text.h"
#include "engine3d/light.h"
#include "game/bridge/stationmenu.h"
#include "game/frontend/pointer.h"
#include "game/screen/racecolors.h"
#include "game/screen/widget.h"
#include "game/screen/windowimages.h"
#include "game/ship/life/services.h"
#include "game/ship/record.h"
#include "game/sound/uisounds.h"
#include "game/station/frame/selectbar.h"
#include "game/station/frame/sounds.h"
#include "game/station/layout/selectbar.h"
#include "Wbx/color.h"
#include "Wbx/font.h"
#include "Wbx/mouse.h"
#include "Wbx/scheme.h"

#include <cmath>
#include <utility>

using namespace stationLayout;

namespace {

constexpr std::string_view pointerFile = "default.mdf";

struct StationKind {
    std::string_view picture;
    int ambientSound, ambientSlot;
    bool hasViewer = false;  // which changes the ambient light
};
constexpr StationKind kinds[] = {
    {"weap", SoundId::weaponsStation, SoundSlot::weaponsStation, true},
    {"eng", SoundId::engineeringStation, SoundSlot::engineeringStation},
    {"damg", SoundId::damageStation, SoundSlot::damageStation},
    {"med", SoundId::medicalStation, SoundSlot::medicalStation},
    {"comm", SoundId::commStation, SoundSlot::commStation, true},
    {"secu", SoundId::securityStation, SoundSlot::securityStation},
    {"lib", SoundId::libraryStation, SoundSlot::libraryStation, true},
    {"sci", SoundId::scienceStation, SoundSlot::scienceStation, true},
    {"helm", SoundId::helmStation, SoundSlot::helmStation},
};

const StationKind& kindOf(Station station) { return kinds[size_t(station) - 1]; }

void showBackground(const std::string& file) {
    if (!nwinDisplayImage(file)) return;
    std::array<uint8_t, 256> excluded{};
    excluded.front() = excluded.back() = 1;
    colorBuildTables(imageGetPalette(), excluded);
}

void addStrip(std::string_view name, Box strip, Box tab, RegionCallback callback, int value) {
    const bool isUpper = strip.y == 0;
    const int edge = isUpper ? 0 : strip.bottom(), inner = isUpper ? strip.bottom() : strip.y;
    const int tabEnd = isUpper ? tab.bottom() : tab.y;
    const Spot outline[] = {{strip.x, edge},      {strip.right(), edge}, {strip.right(), inner},
                            {tab.right(), inner}, {tab.right(), tabEnd}, {tab.x, tabEnd},
                            {tab.x, inner},       {strip.x, inner}};
    nwinRegionBegin(std::ssize(outline));
    for (const Spot corner : outline) nwinRegionAddPoint(corner.x, corner.y, 1);
    nwinRegionSetName(name);
    nwinRegionEnd();
    nwinSetRegionCallback(name, std::move(callback), value);
}

void stationLeaveStationCb(Region&, int, int event) {
    if (event == eventRelease) stationRequestExit();
    if (event != eventEnter && event != eventExit) return;
    mouseSetFrame(pointerFile, event == eventEnter ? leavePointerFrame : 0);
    mouseRefresh();
}

const uint8_t* cut(const ImageRec& sheet, Spot spot, Box box) {
    return imageRecPixel(sheet, spot.x, spot.y, box.width, box.height);
}

void cutPictures(std::string_view name, const Button& button, const ImageRec& sheet) {
    nwinSetButtonImages(name, cut(sheet, button.down, button.box),
                        cut(sheet, button.up, button.box), nullptr, button.box.width,
                        button.box.height, sheet.width);
}

ScrollDevicePtr makeDevice(const ImageRec& sheet, Box track, Box thumb, int flags) {
    ScrollDevicePtr device = scrollDevNew();
    scrollDevSetRect(device, track.x, track.y, track.width, track.height);
    scrollDevSetFlags(device, flags);
    scrollDevSetThumb(device, cut(sheet, {thumb.x, thumb.y}, thumb), thumb.width, thumb.height,
                      sheet.width);
    scrollDevSetArrowCallbacks(device, ambientSoundStarters()[0], ambientSoundStarters()[1]);
    return device;
}

}  // namespace

char stationRaceOf(const Ship* ship) {
    return ship ? textLower(char(shipGetRaceLetter(ship))) : 'v';
}

int stationAddButton(std::string_view name, const Button& button, const ImageRec& sheet) {
    ButtonFlags flags;
    flags.set(ButtonFlag::twoState, button.kind == Kind::toggle || button.kind == Kind::radio);
    flags.set(ButtonFlag::transparent, button.kind == Kind::shaped);
    flags.set(ButtonFlag::staysDown, button.kind == Kind::radio);
    nwinAddButton(name, button.box.x, button.box.y, button.box.width, button.box.height, flags);
    cutPictures(name, button, sheet);
    if (const NamedButton* const added = nwinGetButton(name); added && button.kind == Kind::shaped)
        nwinSetButtonImage(name, added->upImage.data());
    return nwinFindButton(name);
}

// --- The loop

StationScreen::StationScreen(Ship* ship, Station station)
    : ship_(ship),
      station_(station),
      race_(stationRaceOf(ship)),
      window_(nwinGetCurrent()),
      pushedPalette_(colorPaletteStackPush()) {
    if (kindOf(station).hasViewer) ambientLight_ = lightGetAmbient();
    stationMenuLoad(nullptr);
    nwinDeleteAllRegions();
    showBackground(file(kindOf(station).picture) + ".gfx");
    if (const uint8_t* const pixels = nwinGetBuffer())
        background_.assign(pixels, pixels + nwinGetWidth() * nwinGetHeight());
    addStrips();
}

StationScreen::~StationScreen() {
    animations_.clear();
    if (nwinSelect(window_)) {
        for (const std::string& name : buttons_) nwinDeleteButton(name);
        nwinDeleteRegion("newStation");
        nwinDeleteRegion("leaveStation");
        widgetRegisterFreeWindow(nwinGetWbxId());
    }
    mouseSetPointer(pointerFile);  // it may have been over the lower strip
    colorRestorePalette();
    if (pushedPalette_) colorPaletteStackPop();
    if (ambientLight_) lightSetAmbient(*ambientLight_);
}

void StationScreen::addStrips() {
    addStrip("leaveStation", leaveStationStrip, leaveStationTab, stationLeaveStationCb, 99);
    const auto stationNewStationCb = [self = Ref(this)](Region&, int, int event) {
        if (event == eventEnter && self && self->ship()) self->openSelectBar();
    };
    addStrip("newStation", newStationStrip, newStationTab, stationNewStationCb, int(station_));
}

void StationScreen::openSelectBar() {
    nwinSelect(window_);
    if (stationSelectHook_) stationSelectHook_();
    stationSelectScreen(station_);
    if (stationSelectDoneHook_) stationSelectDoneHook_();

    // After Esc the pointer may still be in the strip, which is no reason to open the bar again.
    int x, y;
    mouseGetPosition(x, y);
    if (Region* const strip = nwinGetRegion("newStation"))
        strip->hovered = regionContainsPoint(strip, x, y);
}

void StationScreen::setSelectHooks(std::function<void()> before, std::function<void()> after) {
    stationSelectHook_ = std::move(before);
    stationSelectDoneHook_ = std::move(after);
}

void StationScreen::show(Ambience ambience) {
    colorRestorePalette();
    mouseSetPointer(pointerFile);
    colorSetPalette(colorGetTablePalette());
    nwinRefresh();
    stationExit().stationLeaveScreen = false;
    if (ambience == Ambience::own)
        stationPlaySound(kindOf(station_).ambientSound, kindOf(station_).ambientSlot);
}

bool StationScreen::poll() {
    if (stationExit().stationLeaveScreen) return false;
    key_ = stationPollInput();
    // A script may have selected another window meanwhile, or deleted this one.
    if (!nwinSelect(window_) || !ship()) stationRequestExit();
    return !stationExit().stationLeaveScreen;
}

Ship* StationScreen::ship() const { return stationExit().stationShipGone ? nullptr : ship_.get(); }

std::string StationScreen::file(std::string_view name) const { return race_ + std::string(name); }

const ImageRec& StationScreen::sheet() const {
    if (!sheet_) sheet_ = imageRecLoadRaw(file(kindOf(station_).picture) + "b.gfx");
    return *sheet_;
}

// --- Buttons

void StationScreen::addButton(const Button& button, Action action) {
    addButton(button.name, button, std::move(action));
}

void StationScreen::addButton(std::string_view name, const Button& button, Action action) {
    hear(name, button, [action = std::move(action)](int event) {
        if (action && event <= eventRelease) action(event == eventPress);
    });
}

void StationScreen::addHeldButton(std::string_view name, const Button& button, Action action) {
    hear(name, button, [this, action = std::move(action)](int event) {
        if (event == eventPress)
            action(held_ = true);
        else if (event != eventEnter && std::exchange(held_, false))
            action(false);
    });
}

void StationScreen::hear(std::string_view name, const Button& button,
                         std::function<void(int event)> tell) {
    stationGiveButtonSounds(stationAddButton(name, button, sheet()));
    if (std::ranges::find(buttons_, name) == buttons_.end()) buttons_.emplace_back(name);
    const auto callback = [self = Ref(this), tell = std::move(tell)](int, int event) {
        if (self && self->ship() && nwinSelect(self->window_)) tell(event);
    };
    nwinSetButtonCallback(name, callback, 0);
}

void StationScreen::addClick(const Button& button, std::function<void()> action) {
    addButton(button, [action = std::move(action)](bool down) {
        if (!down) action();
    });
}

void StationScreen::addRadioGroup(std::span<const Button> buttons, int down,
                                  std::function<void(int)> chosen) {
    std::vector<std::string> names;
    for (const Button& button : buttons) names.emplace_back(button.name);
    for (int index = 0; const Button& button : buttons) {
        addButton(button, [=, this](bool pressed) {
            if (!pressed) return;
            for (const std::string& other : names) setDown(other, other == button.name);
            chosen(index);
        });
        setDown(button.name, index++ == down);
    }
}

void StationScreen::deleteButton(std::string_view name) {
    const NamedButton* const button = nwinGetButton(name);
    if (!button) return;
    const Box box{button->x, button->y, button->width, button->height};
    nwinDeleteButton(name);
    restore(box);
    refresh(box);
}

void StationScreen::setDown(std::string_view name, bool down) {
    winsysButtonSetState(nwinFindButton(name), down, 0);
}

bool StationScreen::isDown(std::string_view name) const {
    return winsysButtonIsDown(nwinFindButton(name));
}

void StationScreen::setLabel(std::string_view name, const Button& pictures, std::string_view text,
                             int font) {
    const SelectedFont selected(font);
    const int flags = nwinGetTextFlags();
    cutPictures(name, pictures, sheet());
    nwinSetTextFlags(textNoBackground);
    nwinSetTextColor(0, 0, 0);
    nwinSetButtonTextEx(name, text, 1, 1, 1, 1);
    nwinResetTextColor();
    nwinSetTextFlags(flags);
}

// --- Devices

ScrollDevicePtr StationScreen::makeSlider(const Slider& slider) const {
    const Box thumb{slider.thumb.x, slider.thumb.y, slider.thumbWidth, slider.track.height};
    return makeDevice(sheet(), slider.track, thumb, scrollTransparent);
}

ScrollDevicePtr StationScreen::makeScrollBar(const ScrollBar& bar) const {
    ScrollDevicePtr device = makeDevice(sheet(), bar.track, bar.thumb, scrollVertical);
    for (const ScrollBar::Arrow* arrow : {&bar.up, &bar.down}) {
        const Box box = arrow->box;
        (arrow == &bar.up ? scrollDevSetUpArrow : scrollDevSetDownArrow)(
            device, cut(sheet(), arrow->normal, box), cut(sheet(), arrow->pressed, box), box.x,
            box.y, box.width, box.height, sheet().width);
    }
    scrollDevDrawArrows(device, false, false);
    return device;
}

void StationScreen::addAnimation(std::string_view name, Box box) {
    animations_.push_back(
        thermoNewRegistered(nwinGetWbxId(), file(name), box.x, box.y, box.width, box.height));
}

// --- Drawing

void StationScreen::print(Box box, std::string_view text, const StationText& style) const {
    const SelectedFont font(style.font);
    if (style.role != 0) stationSetRaceTextColor(style.role, race_);
    // A line that is higher than its box would not be drawn at all.
    const int height = std::max(box.height, fontCurrent().lineHeight());
    nwinPrint(text, box.x, box.y, box.width, height, style.justify);
    if (style.role != 0) nwinResetTextColor();
}

void StationScreen::printInColor(Box box, std::string_view text, int font, int role,
                                 TextJustify justify) const {
    const SelectedFont selected(font);
    nwinPrintColored(text, box.x, box.y, box.width,
                     std::max(box.height, fontCurrent().lineHeight()), justify,
                     textColor(role) | textNoBackground);
}

int StationScreen::color(int role) const { return stationRaceColorIndex(role, race_); }
int StationScreen::textColor(int role) const { return stationRaceTextIndex(role, race_); }

void StationScreen::printField(Box box, std::string_view text, const StationText& style) const {
    clear(box);
    print(box, text, style);
}

void StationScreen::clear(Box box) const { deviceEraseBlack(box.x, box.y, box.width, box.height); }

void StationScreen::restore(Box box) const {
    const int width = nwinGetWidth(), height = nwinGetHeight();
    Rect area;
    if (std::ssize(background_) != width * height ||
        rectIntersect(rectOf(box.x, box.y, box.width, box.height), rectOf(0, 0, width, height),
                      area) != 0)
        return;
    const int first = area.y1 * width + area.x1;
    drawCopy(background_.data() + first, area.width(), area.height(), width,
             nwinGetBuffer() + first, width);
}

void StationScreen::drawFromSheet(Spot from, Box to) const {
    if (const uint8_t* const pixels = cut(sheet(), from, to))
        nwinBlitTransparent(pixels, sheet().width, to.height, to.x, to.y, to.width, to.height);
}

void StationScreen::drawPicture(const Image& picture, Box to) const {
    if (picture)
        nwinBlitScaled(picture.pixels.data(), picture.width, picture.height, to.x, to.y, to.width,
                       to.height);
}

void StationScreen::drawShaded(const RleImage& picture, Spot at) const {
    constexpr int role = 14;
    const int width = nwinGetWidth();
    if (picture && at.x + picture.width <= width && at.y + picture.height <= nwinGetHeight())
        blitRleShaded8(picture, nwinGetBuffer() + at.y * width + at.x, width,
                       stationRaceColorIndex(role, race_));
}

void StationScreen::drawLine(Spot from, Spot to, const std::function<uint8_t(int)>& colorOf) const {
    const int dx = to.x - from.x, dy = to.y - from.y;
    const int last = std::max(std::abs(dx), std::abs(dy)), width = nwinGetWidth();
    const Rect window = rectOf(0, 0, width, nwinGetHeight());
    uint8_t* const pixels = nwinGetBuffer();
    for (int pixel = 0; pixels && pixel <= last; ++pixel) {
        const auto along = [&](int way) {
            return int(std::lround(double(way * pixel) / std::max(last, 1)));
        };
        const int x = from.x + along(dx), y = from.y + along(dy);
        if (window.contains(x, y)) pixels[y * width + x] = colorOf(pixel);
    }
}

void StationScreen::refresh(Box box) const { deviceRefresh(box.x, box.y, box.width, box.height); }
