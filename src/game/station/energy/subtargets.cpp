#include "game/station/energy/subtargets.h"

#include "game/ai/combat/evaluation.h"
#include "game/hud/sensing.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/services.h"
#include "game/ship/systems/resource.h"
#include "game/station/layout/weapons.h"
#include "game/text/langstring.h"

namespace {

namespace layout = stationLayout::weapons;

constexpr const char* kindTexts[] = {"None (Hull)",   "Warp Engines",    "Impulse Engines",
                                     "Sensors",       "Primary Weapons", "Secondary Weapons",
                                     "Heavy Weapons", "Advanced Weapons"};
constexpr size_t hullKind = 0, firstWeaponKind = 4;

std::array<Resource*, std::size(kindTexts)> systemsByKind(const Ship& ship) {
    const auto& groups = ship.weaponSystems;
    return {ship.hull, ship.warp, ship.impulse, ship.sensors,
            groups[0], groups[1], groups[2],    groups[4]};
}

std::string buttonName(int row) { return layout::subtarget(row).name + std::to_string(row); }

}  // namespace

SubtargetList::SubtargetList(StationScreen& screen)
    : screen_(screen), noTarget_(imageRecLoadRaw(screen.file("weapl.gfx"))) {
    setTarget(nullptr);
}

void SubtargetList::setTarget(const Ship* target) {
    for (int row = 0; row < std::ssize(entries_); ++row) screen_.deleteButton(buttonName(row));
    entries_.clear();
    screen_.clear(layout::subtargets);
    target_ = target && !shipHasCelestialFlag(target) ? target : nullptr;
    if (!target_) {
        screen_.drawPicture(noTarget_, layout::noSubtargets);
        return screen_.refresh(layout::subtargets);
    }

    screen_.print(layout::subtargetHeading, langTranslate("SUBTARGETING"), {stationFont14});
    for (size_t kind = 0; Resource* const system : systemsByKind(*target)) {
        if (system) entries_.push_back({kind, system});
        ++kind;
    }
    for (int row = 0; const Entry& entry : entries_) {
        screen_.addButton(buttonName(row), layout::subtarget(row), [this, entry](bool down) {
            if (down) choose(entry);
        });
        ++row;
    }
}

void SubtargetList::choose(const Entry& entry) {
    Ship* const ship = screen_.ship();
    if (entry.kind != hullKind) return shipSetSubtarget(ship, entry.system.get());
    shipClearSubtarget(ship);
    ship->lastSubtargetShip.reset();
    ship->lastSubtargetResource.reset();
}

bool SubtargetList::isChosen(const Entry& entry) const {
    const Resource* const chosen = shipGetSubtargetResource(screen_.ship());
    return chosen ? entry.system == chosen : entry.kind == hullKind;
}

void SubtargetList::update() {
    if (!target_) return;
    const SteadyNoise steady;
    const float quality = shipDetectionLevel(screen_.ship(), target_.get());
    screen_.clear(layout::subtargetList);
    for (int row = 0; const Entry& entry : entries_) {
        const bool chosen = isChosen(entry);
        const float state =
            hudNoisyResourceReading(entry.system.get(), entry.kind >= firstWeaponKind, quality);
        screen_.setDown(buttonName(row), chosen);
        const auto line = layout::subtargetLine(row++);
        screen_.print(line, langTranslate(kindTexts[entry.kind]), {.role = chosen ? 6 : 5});
        screen_.print(line, hudPercentText(state) + '%', {stationFont10, 6, justifyRight});
    }
    screen_.refresh(layout::subtargets);
}
