// The engineering station: a row of controls for each system, the banks' arcs, and the macros.
#include "game/station/layout/engineering.h"

#include "base/text.h"
#include "game/screen/windowimages.h"
#include "game/ship/record.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/macros.h"
#include "game/ship/systems/resource.h"
#include "game/station/energy/banks.h"
#include "game/station/energy/destruct.h"
#include "game/station/energy/gauges.h"
#include "game/station/energy/rowcontrols.h"
#include "game/station/frame/macropanel.h"
#include "game/station/frame/power.h"
#include "game/station/medical.h"
#include "game/station/stations.h"

#include <deque>
#include <utility>

namespace {

namespace layout = stationLayout::engineering;
using enum EngineeringRowKind;

constexpr size_t labelLength = 31;

// What a row has of these depends on its kind.
struct RowControls {
    explicit RowControls(const EngineeringRow& shown) : row(shown) {}

    const EngineeringRow& row;
    std::string onOff = {}, expand = {};  // the buttons' names
    std::optional<PowerSlider> slider = {};
    std::optional<DriveSlider> drive = {};
    std::optional<PriorityBox> priority = {};

    Resource* system() const { return row.resource.get(); }
    bool liesInBankArea() const { return row.kind == bank || row.kind == cloak; }
};

class EngineeringStation {
public:
    explicit EngineeringStation(Ship* ship);
    void run();

private:
    void addRow(const EngineeringRow& row);
    void addOnOff(RowControls& controls);
    void addExpand(RowControls& controls);
    void applyMacro(Ship* ship, int number);
    void drawBankPicture(const ImageRec& picture, int width);
    void drawOverview(int width);
    void openBank(const RowControls& opened);
    void closeBank();
    void showSickBay(const Resource* system);
    void updateRow(RowControls& controls);
    void update();

    StationScreen screen_;
    ImageRec arcsPicture_, overviewPicture_;
    DestructButton destruct_{screen_};
    PowerGauges gauges_{screen_};
    MacroPanel macros_;
    const std::vector<EngineeringRow> rows_;
    std::deque<RowControls> controls_;
    int onOffCount_ = 0, bankCount_ = 0;
    std::optional<ArcPanel> panel_;
    std::optional<MedicalLevel> level_;  // that the sick bay's button shows
};

// Cloak and tractor beam have sounds of their own.
void switchRow(Resource* system, bool on) {
    if (!system) return;
    const bool isCloak = textEqualNoCase(system->name, "cloak");
    const bool silent = isCloak || (!on && textEqualNoCase(system->name, "Tractor Beam"));
    if (!silent || !resourceIsLeaf(system)) return stationSwitchBank(system, on);
    isCloak ? stationSwitchCloak(system, on) : resourceDeactivate(system);
}

bool hasFixedPower(const Resource* arc) {
    return resourceGetPowerLow(arc) == resourceGetPowerHigh(arc);
}

EngineeringStation::EngineeringStation(Ship* ship)
    : screen_(ship, Station::engineering),
      arcsPicture_(imageRecLoadRaw(screen_.file("engk.gfx"))),
      overviewPicture_(imageRecLoadRaw(screen_.file("engp.gfx"))),
      macros_(screen_, layout::macros,
              {loadPowerMacroName, [this](Ship* own, int number) { applyMacro(own, number); },
               savePowerMacro, powerMacroRewriteTitles}),
      rows_(engineeringRowsOf(*ship)) {
    for (const EngineeringRow& row : rows_) addRow(row);
}

// --- The rows

void EngineeringStation::addRow(const EngineeringRow& row) {
    RowControls& controls = controls_.emplace_back(row);
    const auto changed = [this] { macros_.release(); };
    const bool isDrive = row.kind == impulse || row.kind == warp;
    screen_.print(layout::label(row.y, row.kind == plain ? 135
                                       : isDrive         ? 105
                                                         : 102),
                  textUpper(row.label.substr(0, labelLength)), {});
    controls.priority.emplace(screen_, layout::priority(row.y), controls.system(), changed);
    if (isDrive)
        controls.drive.emplace(screen_, controls.system(), changed);
    else
        addOnOff(controls);
    if (row.kind == plain)
        controls.slider.emplace(screen_, layout::slider(row.y), controls.system(), changed);
    if (row.kind == bank) addExpand(controls);
    if (row.kind == sickBay)
        screen_.addButton(layout::alert, [&controls](bool down) {
            if (down) medicalStepAlert(controls.system());
        });
}

void EngineeringStation::addOnOff(RowControls& controls) {
    const auto button = layout::onOff(controls.row.y);
    controls.onOff = stationNumbered(button, onOffCount_++);
    screen_.addButton(controls.onOff, button, [this, &controls](bool on) {
        switchRow(controls.system(), on);
        if (panel_) panel_->readBack();
        macros_.release();
    });
}

void EngineeringStation::addExpand(RowControls& controls) {
    const auto button = layout::expand(controls.row.y);
    controls.expand = stationNumbered(button, bankCount_++);
    screen_.addButton(controls.expand, button,
                      [this, &controls](bool down) { down ? openBank(controls) : closeBank(); });
}

// Sliders and priorities follow by themselves.
void EngineeringStation::applyMacro(Ship* ship, int number) {
    applyPowerMacro(ship, number);
    for (const RowControls& controls : controls_)
        if (!controls.drive) screen_.setDown(controls.onOff, stationSystemIsOn(controls.system()));
    if (panel_) panel_->readBack();
}

// --- The bank area

void EngineeringStation::drawBankPicture(const ImageRec& picture, int width) {
    constexpr auto area = layout::bankArea;
    if (picture)
        nwinBlit(picture.pixels.data(), picture.width, picture.height, area.x, area.y, width,
                 area.height);
    else
        screen_.clear({area.x, area.y, width, area.height});
}

void EngineeringStation::drawOverview(int width) {
    drawBankPicture(overviewPicture_, width);
    for (int index = 0; const EngineeringRow& row : rows_)
        if (row.kind == bank)
            stationDrawArcLamps(screen_, layout::lamps, layout::firstLamp(index++),
                                row.resource.get());
    screen_.refresh(layout::bankArea);
}

void EngineeringStation::openBank(const RowControls& opened) {
    panel_.reset();
    for (const RowControls& controls : controls_)
        if (controls.row.kind == bank) screen_.setDown(controls.expand, &controls == &opened);
    drawBankPicture(arcsPicture_, layout::bankArea.width);
    const auto raise = [this, &opened] { screen_.setDown(opened.onOff, false); };
    panel_.emplace(screen_, layout::arcButtons, opened.system(),
                   ArcPanel::Rules{hasFixedPower, raise});
    screen_.refresh(layout::bankArea);
}

void EngineeringStation::closeBank() {
    panel_.reset();
    drawOverview(layout::bankArea.width);
    for (RowControls& controls : controls_)
        if (controls.liesInBankArea()) controls.priority->redraw();
}

// --- Each pass

void EngineeringStation::showSickBay(const Resource* system) {
    stationDrawOutputPercent(screen_, layout::sickBayOutput, system);
    const MedicalLevel level = medicalPowerLevel(system);
    if (std::exchange(level_, level) != level)
        screen_.setLabel(layout::alert.name, layout::alert, medicalLevelText(level), stationFont10);
}

void EngineeringStation::updateRow(RowControls& controls) {
    if (controls.slider) controls.slider->update();
    if (controls.drive)
        controls.drive->update();
    else if (stationSystemIsOn(controls.system()))
        screen_.setDown(controls.onOff, true);
    if (!panel_ || !controls.liesInBankArea()) controls.priority->update();
    if (controls.row.kind == sickBay) showSickBay(controls.system());
}

void EngineeringStation::update() {
    destruct_.update();
    for (RowControls& controls : controls_) updateRow(controls);
    if (!screen_.ship()) return;  // a drive's script has run
    if (!panel_) drawOverview(layout::bankArea.width - layout::priorityColumnWidth);
    gauges_.update(rows_);
    macros_.drawMessage();
}

void EngineeringStation::run() {
    update();
    screen_.show();
    while (screen_.poll()) {
        macros_.hear();
        update();
    }
}

}  // namespace

void stationEngineering(Ship* ship) { EngineeringStation(ship).run(); }
