#include "game/hud/verbal/fleetcommander.h"

#include "base/state.h"
#include "game/ship/record.h"
#include "game/text/langstring.h"

namespace {

constexpr size_t longestItem = 31;

LangString defaultText = "Hail Fleet Commander";

struct FleetCommander {
    Ref<Ship> ship;
    std::string text;
};
MissionState<FleetCommander> fleetCommander;

}  // namespace

void verbalSetFleetCommander(Ship* commander, std::string_view text) {
    fleetCommander->ship = commander;
    fleetCommander->text = text.substr(0, longestItem);
}

Ship* verbalGetFleetCommander() { return fleetCommander->ship.get(); }

std::string verbalFleetCommanderText() {
    return fleetCommander->ship ? fleetCommander->text : defaultText.Get();
}
