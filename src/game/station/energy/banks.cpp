#include "game/station/energy/banks.h"

#include "base/text.h"
#include "game/hud/verbal/weapons.h"
#include "game/ship/record.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/power.h"
#include "game/ship/systems/resource.h"
#include "game/station/frame/power.h"
#include "game/station/frame/sounds.h"
#include "game/text/langstring.h"

using namespace stationLayout;

namespace {

constexpr int levelCount = 4;
constexpr float levelStep = 0.25f;
constexpr float rounding = 0.001f;  // a request reads back a little below what was set

constexpr const char* stateTexts[] = {"OFF", "CHARGE", "OVERLOAD"};
constexpr const char* levelTexts[levelCount] = {"125%", "150%", "175%", "200%"};

}  // namespace

WeaponChargeState weaponChargeState(const Resource* arc) {
    const float fraction = resourceGetPowerFraction(arc);
    if (fraction < 0) return WeaponChargeState::off;
    return fraction < levelStep - rounding ? WeaponChargeState::charge
                                           : WeaponChargeState::overload;
}

int weaponOverloadLevel(const Resource* arc) {
    const float steps = (resourceGetPowerFraction(arc) + rounding) / levelStep;
    return int(std::clamp(steps, 1.0f, float(levelCount))) - 1;
}

std::vector<Resource*> stationBanksOf(const Ship& ship) {
    const auto& groups = ship.weaponSystems;
    std::vector<Resource*> banks{ship.shields, groups[0], groups[1], groups[2], groups[4]};
    std::erase(banks, nullptr);
    return banks;
}

std::vector<Resource*> stationPartsOf(const Resource* system) {
    std::vector<Resource*> parts;
    if (!system) return parts;
    for (const auto& child : system->children)
        if (!child->has(ResourceFlag::damageArea)) parts.push_back(child.get());
    return parts;
}

std::array<Resource*, ArcButtons::count> stationArcsOf(const Resource* bank) {
    std::array<Resource*, ArcButtons::count> arcs{};
    for (Resource* const part : stationPartsOf(bank))
        if (const int index = resourceDisplayIndex(part); index >= 0 && index < std::ssize(arcs))
            arcs[size_t(index)] = part;
    return arcs;
}

void stationSwitchBank(Resource* system, bool on) {
    const std::vector<Resource*> parts = stationPartsOf(system);
    if (parts.empty()) return stationSwitchSystem(system, on);
    // Switching runs a system's script, which may delete the ship.
    for (const Ref<Resource>& part : std::vector<Ref<Resource>>(parts.begin(), parts.end()))
        if (part) verbalSwitchResource(part.get(), on);
    stationPlayPowerClick(on);
}

void stationDrawArcLamps(const StationScreen& screen, const ArcLamps& lamps, Spot first,
                         const Resource* bank) {
    Box box{first.x, first.y, lamps.side, lamps.side};
    for (const Resource* const arc : stationArcsOf(bank)) {
        if (const int step = resourcePowerLevelStep(arc); step > 0)
            screen.drawFromSheet(step == 1   ? lamps.charging
                                 : step <= 3 ? lamps.overloaded
                                             : lamps.strained,
                                 box);
        box.x += lamps.pitch;
    }
}

std::string stationNumbered(const Button& button, int number) {
    return textFormat("%s%02d", button.name, number);
}

// --- The panel

ArcPanel::ArcPanel(StationScreen& screen, const ArcButtons& place, Resource* bank, Rules rules)
    : screen_(screen), place_(place), rules_(std::move(rules)) {
    for (int index = 0; Resource* const system : stationArcsOf(bank)) {
        if (system) arcs_.push_back({index, system});
        ++index;
    }
    for (Arc& arc : arcs_) {
        const auto add = [&](const Button& button, void (ArcPanel::*step)(Arc&)) {
            screen.addButton(stationNumbered(button, arc.index),
                             button.moved(0, arc.index * place.rowHeight),
                             [this, &arc, step](bool down) {
                                 if (down && arc.system) (this->*step)(arc);
                             });
        };
        add(place.state, &ArcPanel::stepState);
        add(place.level, &ArcPanel::stepLevel);
    }
    readBack();
}

ArcPanel::~ArcPanel() {
    for (const Arc& arc : arcs_)
        for (const Button& button : {place_.state, place_.level})
            screen_.deleteButton(stationNumbered(button, arc.index));
}

void ArcPanel::readBack() {
    for (Arc& arc : arcs_) {
        arc.state = weaponChargeState(arc.system.get());
        arc.level = weaponOverloadLevel(arc.system.get());
        show(arc);
    }
}

void ArcPanel::stepState(Arc& arc) {
    using enum WeaponChargeState;
    Resource* const system = arc.system.get();
    const bool overloads = resourceIsLeaf(system) || !rules_.gainsNothing(system);
    arc.state = arc.state == off ? charge : arc.state == charge && overloads ? overload : off;
    if (arc.state == overload)
        resourceSetPowerFraction(system, levelStep);
    else
        verbalSwitchResource(system, arc.state == charge);
    if (!arc.system) return;
    if (arc.state == off && !resourceHasActiveChild(system->parent)) rules_.wentOff();
    arc.level = weaponOverloadLevel(system);
    show(arc);
}

void ArcPanel::stepLevel(Arc& arc) {
    if (arc.state != WeaponChargeState::overload) return;
    arc.level = (arc.level + 1) % levelCount;
    resourceSetPowerFraction(arc.system.get(), levelStep * float(arc.level + 1));
    show(arc);
}

void ArcPanel::show(const Arc& arc) {
    const bool overloaded = arc.state == WeaponChargeState::overload;
    Button level = place_.level;
    if (!overloaded) level.up = level.down = place_.blank;
    screen_.setLabel(stationNumbered(place_.state, arc.index), place_.state,
                     langTranslate(stateTexts[size_t(arc.state)]), stationFont10);
    screen_.setLabel(stationNumbered(level, arc.index), level,
                     overloaded ? levelTexts[arc.level] : "", stationFont10);
}
