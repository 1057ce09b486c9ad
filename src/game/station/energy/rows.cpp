#include "game/station/energy/rows.h"

#include "base/text.h"
#include "game/core/debug.h"
#include "game/ship/record.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/macros.h"
#include "game/ship/systems/power.h"
#include "game/ship/systems/resource.h"
#include "game/station/energy/banks.h"
#include "game/station/frame/power.h"
#include "game/station/layout/engineering.h"
#include "game/text/langstring.h"

#include <cmath>

namespace {

namespace layout = stationLayout::engineering;
using enum EngineeringRowKind;

constexpr struct {
    const char* label;
    Resource* ShipSlots::*slot;
    EngineeringRowKind kind;
    int y;
} fixedRows[] = {
    {"Damage Control", &Ship::damageControl, plain, layout::damageControlRow},
    {"Security", &Ship::security, plain, layout::securityRow},
    {"Transporters", &Ship::transporter, plain, layout::transporterRow},
    {"Sick Bay", &Ship::medical, sickBay, layout::sickBayRow},
    {"Sensors", &Ship::scanners, plain, layout::sensorsRow},
    {"ECM", &Ship::ecm, plain, layout::ecmRow},
    {"Tractor Beam", &Ship::tractorBeam, plain, layout::tractorRow},
    {"Impulse", &Ship::impulse, impulse, layout::impulseRow},
    {"Warp", &Ship::warp, warp, layout::warpRow},
    {"Cloak", &Ship::cloak, cloak, layout::cloakRow},
};

// With six decimals. Rounded down, a system at its least power would come back as switched off.
double powerToWrite(const Resource* system) {
    // What a warp takes ends with it. Saved, it would starve the guns from then on.
    if (system == system->ship->warp && system->ship->flags.hasAny(shipWarpStates)) return 0;
    constexpr double decimals = 1e6;
    const float asked = stationAskedPower(system), low = resourceGetPowerLow(system);
    const double rounded = std::round(double{asked} * decimals) / decimals;
    return asked >= low && float(rounded) < low ? rounded + 1 / decimals : rounded;
}

}  // namespace

std::vector<EngineeringRow> engineeringRowsOf(const Ship& ship) {
    std::vector<EngineeringRow> rows;
    for (const auto& [label, slot, kind, y] : fixedRows) {
        if (ship.*slot)
            rows.push_back({langTranslate(label), kind, ship.*slot, y});
        else
            debugPrint("%s resource not on this ship.  No slider created.\n", label);
    }
    for (int index = 0; Resource* const system : stationBanksOf(ship))
        rows.push_back({system == ship.shields ? langTranslate("Shields") : system->name, bank,
                        system, layout::bankRow(index++)});
    return rows;
}

bool savePowerMacro(const Ship* ship, int number, std::string_view title) {
    std::string lines;
    for (const EngineeringRow& row : engineeringRowsOf(*ship)) {
        const auto add = [&](const Resource* system, double power, const Resource* ranked) {
            const int priority = resourceGetAbovePowerLowPriority(ranked);
            const int leastPriority = resourceGetPowerLowPriority(ranked);
            lines +=
                textFormat("%s:%d:%f:%d", system->name.c_str(), int(row.kind), power, priority);
            lines += leastPriority == priority ? "\n" : textFormat(":%d\n", leastPriority);
        };
        const Resource* const system = row.resource.get();
        const auto arcs = stationPartsOf(row.kind == bank ? system : nullptr);
        for (const Resource* const arc : arcs) add(arc, powerToWrite(arc), arc);
        arcs.empty() ? add(system, powerToWrite(system), system) : add(system, 0, arcs.back());
    }
    return writePowerMacro(ship, number, title, lines);
}
