#include "game/ship/life/eventcallbacks.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/script/program.h"
#include "game/ship/ship.h"

namespace {

constexpr std::string_view eventNames[] = {"SetAIPlanDoneCallback", "TerrainEnteredCallback",
                                           "TerrainExitedCallback"};

using Bindings = decltype(Ship::eventCallbacks);
struct ForAllShips {
    Bindings bindings;
};
ProgramState<ForAllShips> forAll;

Bindings& bindingsOf(Ship* ship) { return ship ? ship->eventCallbacks : forAll->bindings; }

}  // namespace

void shipBindEventCallback(Ship* ship, std::string_view event, ScriptProgram* program,
                           int procedure) {
    for (size_t i = 0; i < std::size(eventNames); ++i) {
        if (!textEqualNoCase(eventNames[i], event)) continue;
        bindingsOf(ship)[i] = ProcRef(program, procedure);
        return;
    }
    debugPrint("Event %s not found - callback not set.\n", std::string(event).c_str());
}

ProcRef shipGetEventCallback(const Ship* ship, ShipAiEvent event) {
    const auto index = static_cast<size_t>(event);
    return ship && ship->eventCallbacks[index] ? ship->eventCallbacks[index]
                                               : forAll->bindings[index];
}

void shipClearEventCallbacks(Ship* ship, const ScriptProgram* program) {
    for (ProcRef& binding : bindingsOf(ship))
        if (binding.program() == program) binding = {};
}
