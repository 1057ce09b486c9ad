// The damage control station: a slider and a lock for each repair section, and the repair macros.
#include "game/station/layout/damage.h"

#include "game/hud/sensing.h"
#include "game/screen/racecolors.h"
#include "game/ship/record.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/macros.h"
#include "game/ship/systems/resource.h"
#include "game/station/frame/interval.h"
#include "game/station/frame/macropanel.h"
#include "game/station/frame/missionclock.h"
#include "game/station/frame/power.h"
#include "game/station/repairorders.h"
#include "game/station/stations.h"
#include "game/text/langstring.h"

#include <deque>
#include <utility>

namespace {

namespace layout = stationLayout::damage;
using stationLayout::Box;

constexpr int steps = 1000, stepsPerShare = 4000;  // a full slider is a quarter of the work

struct SystemRow {
    const char* label;
    Resource* ShipSlots::*system;
    int y = 0;  // 0: the next of those that close up
};
constexpr SystemRow systemRows[] = {
    {"Hull", &Ship::hull, 98},
    {"Warp", &Ship::warp, 113},
    {"Impulse", &Ship::impulse, 128},
    {"Auxiliary", &Ship::auxiliary, 143},
    {"Security", &Ship::security, 216},
    {"Transporters", &Ship::transporter, 231},
    {"Sick Bay", &Ship::medical, 267},
    {"Life Support", &Ship::lifeSupport, 282},
    {"Sensors", &Ship::sensors, 318},
    {"Tractor", &Ship::tractorBeam},
    {"Cloak", &Ship::cloak},
    {"Shields", &Ship::shields},
};
constexpr size_t weaponRows[] = {0, 1, 2, 4};
constexpr const char* arcNames[] = {"Fwd", "Aft", "Prt", "Stbd"};

constexpr StationText heading{stationFont12, 5, justifyCenter};
constexpr StationText reading{stationFont10, 6, justifyCenter};

int positionOf(double share) { return int(std::clamp(share * stepsPerShare, 0.0, double{steps})); }

struct Section {
    Ref<Resource> system;
    layout::Row place;
    std::string lockName;
    ScrollDevicePtr slider;
    bool isBank = false, visible = false;
    std::optional<float> shownShare = {};
};

class DamageStation {
public:
    explicit DamageStation(Ship* ship)
        : screen_(ship, Station::damage),
          macros_(screen_, layout::macros,
                  {loadDamageMacroName, loadDamageMacro, saveDamageMacro, damageMacroTitlesSave}),
          shipPicture_(imageLoad(screen_.file("damgp.gfx"))) {}
    void run();

private:
    Ship& ship() const { return *screen_.ship(); }

    void drawFrame(Box track);
    Section& addSection(Resource* system, const layout::Row& place, std::string lockName);
    void showSection(Section& section);
    void addWeaponRow(Resource* group, int y);
    void addRows();
    void applyLockLimits();
    void hideBanks();
    void openBankPanel(const Resource* group);
    void closeBankPanel();
    void drawSection(const Section& section);
    void follow(Section& section);
    void update();

    StationScreen screen_;
    MacroPanel macros_;
    Image shipPicture_;
    std::optional<PowerBox> power_;
    std::deque<Section> sections_;  // their callbacks keep their addresses
    std::vector<std::string> bankButtons_;
    Interval redraw_{0.03};
};

// --- Building

void DamageStation::drawFrame(Box track) {
    const Box frame = track.inset(-1);
    stationFillRaceRect(2, screen_.race(), frame.x, frame.y, frame.width, frame.height);
    screen_.clear(track);
}

Section& DamageStation::addSection(Resource* system, const layout::Row& place,
                                   std::string lockName) {
    Section& section = sections_.emplace_back(
        Section{system, place, std::move(lockName), screen_.makeSlider(place.slider)});
    const auto moved = [this, &section](int position) {
        if (!section.system) return;
        damageSetRepairShare(section.system.get(), float(position) / stepsPerShare);
        section.shownShare = section.system->repairPriority;
        macros_.release();
    };
    scrollDevSetRange(section.slider, steps, steps / 10);
    scrollDevSetCallbacks(section.slider, moved,
                          [this, &section](int, int, int, int) { drawSection(section); }, {});
    return section;
}

void DamageStation::showSection(Section& section) {
    section.visible = true;
    section.shownShare.reset();
    drawFrame(section.place.slider.track);
    screen_.addButton(section.lockName, section.place.lock, [this, &section](bool locked) {
        if (section.system) section.system->flags.set(ResourceFlag::repairLock, locked);
        applyLockLimits();
        macros_.release();
    });
    follow(section);
}

void DamageStation::addWeaponRow(Resource* group, int y) {
    screen_.print(layout::systemRow(y).label, group->name, {});
    if (group->children.empty()) return;
    const std::string name = std::to_string(sections_.size() + bankButtons_.size()) + "Bank";
    bankButtons_.push_back(name);
    screen_.addButton(name, layout::bankButton(y), [this, name, kept = Ref(group)](bool down) {
        for (const std::string& other : bankButtons_)
            if (other != name) screen_.setDown(other, false);
        if (!down || !kept) return closeBankPanel();
        openBankPanel(kept.get());
    });
    screen_.setLabel(name, layout::bankButton(y), langTranslate("Bank"), stationFont10);
}

void DamageStation::addRows() {
    int closingRows = 0;
    const auto nextY = [&] { return layout::firstClosingRow + layout::rowHeight * closingRows++; };
    for (const SystemRow& row : systemRows) {
        Resource* const system = ship().*row.system;
        if (!system) continue;
        const layout::Row place = layout::systemRow(row.y ? row.y : nextY());
        screen_.print(place.label, langTranslate(row.label), {});
        showSection(addSection(system, place, std::to_string(sections_.size()) + "Lock"));
    }
    for (const size_t index : weaponRows)
        if (Resource* const group = ship().weaponSystems[index]) addWeaponRow(group, nextY());

    // The other sections are banks. One that faces no arc has no line, but keeps its share.
    const std::vector<Resource*> all = damageRepairSections(&ship());
    for (Resource* bank : std::span(all).subspan(sections_.size())) {
        const int arc = resourceDisplayIndex(bank);
        if (arc < 0 || arc >= weaponArcCount) continue;
        addSection(bank, layout::bankRow(arc), std::to_string(arc) + "SubLock").isBank = true;
    }
}

void DamageStation::applyLockLimits() {
    const int limit = positionOf(damageUnlockedShare(&ship()));
    for (const Section& section : sections_)
        if (section.system && !section.system->has(ResourceFlag::repairLock))
            scrollDevSetLimits(section.slider, -1, limit);
}

// --- The bank panel

void DamageStation::hideBanks() {
    for (Section& section : sections_)
        if (section.isBank && std::exchange(section.visible, false))
            screen_.deleteButton(section.lockName);
}

void DamageStation::openBankPanel(const Resource* group) {
    hideBanks();
    screen_.clear(layout::bankPanel);
    screen_.print(layout::bankHeading, group->name, heading);
    for (Section& section : sections_) {
        const Resource* const bank = section.system.get();
        if (!section.isBank || !bank || bank->parent != group) continue;
        screen_.print(section.place.label, langTranslate(arcNames[resourceDisplayIndex(bank)]),
                      {stationFont10, 5, justifyCenter});
        showSection(section);
    }
    screen_.refresh(layout::bankPanel);
}

void DamageStation::closeBankPanel() {
    hideBanks();
    constexpr Box box = layout::bankPanel;
    nwinFillRect(box.x, box.y, box.width, box.height, 0.2f, 0, 0);
    screen_.drawPicture(shipPicture_, box);
    screen_.refresh(box);
}

// --- Each pass

void DamageStation::drawSection(const Section& section) {
    const Box track = section.place.slider.track;
    screen_.clear(track);
    if (const int width = track.width * scrollDevGetPos(section.slider) / steps; width > 0)
        stationFillRaceRect(1, screen_.race(), track.x, track.y, width, track.height);

    const Resource* const system = section.system.get();
    if (!system) return;
    const auto show = [&](Box box, const std::string& text) {
        screen_.printField(box, text, reading);
        screen_.refresh(box);
    };
    show(section.place.efficiency, hudPercentText(system->efficiency) + '%');
    if (!section.isBank) show(section.place.level, damageLevelText(system->efficiency));
    show(section.place.time, damageRepairTimeText(system, damageBaseRepairFactor(&ship())));
}

// Other sliders and macros change its share and its lock.
void DamageStation::follow(Section& section) {
    const Resource* const system = section.system.get();
    if (!system) return;
    const bool locked = system->has(ResourceFlag::repairLock);
    (locked ? scrollDevDisable : scrollDevEnable)(section.slider);
    screen_.setDown(section.lockName, locked);
    if (std::exchange(section.shownShare, system->repairPriority) != system->repairPriority)
        scrollDevShowPos(section.slider, positionOf(system->repairPriority));
    else
        scrollDevDraw(section.slider);
}

void DamageStation::update() {
    for (const Section& section : sections_)
        if (section.visible) scrollDevMouse(section.slider);
    if (power_) power_->update();
    macros_.hear();

    if (!redraw_.isDue()) return;
    for (Section& section : sections_)
        if (section.visible) follow(section);
    stationDrawMissionClock(screen_, layout::clock);
    macros_.drawMessage();
}

void DamageStation::run() {
    screen_.print(layout::macroHeading, langTranslate("Repair Orders"), heading);
    screen_.print(layout::clockHeading, langTranslate("Mission Clock"), heading);
    screen_.print(layout::powerHeading, langTranslate("Damage Control"), heading);
    if (ship().damageControl) {
        drawFrame(layout::power.slider.track);
        power_.emplace(screen_, layout::power, ship().damageControl);
    }
    addRows();
    closeBankPanel();
    applyLockLimits();
    update();
    screen_.show();
    while (screen_.poll()) update();
}

}  // namespace

void stationDamageControl(Ship* ship) { DamageStation(ship).run(); }
