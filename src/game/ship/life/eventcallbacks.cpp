#include "game/ship/life/eventcallbacks.h"

#include "base/notyet.h"

void shipBindEventCallback(Ship*, std::string_view, ScriptProgram*, int) { NOT_YET(); }

ProcRef shipGetEventCallback(const Ship*, ShipAiEvent) {
    NOT_YET();
    return {};
}

void shipClearEventCallbacks(Ship*, const ScriptProgram*) { NOT_YET(); }
