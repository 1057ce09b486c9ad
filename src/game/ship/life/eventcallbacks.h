// Procedures by which scripts hear that a ship's AI has finished its plan, or that the ship has
// entered or left a terrain. The null ship stands for all that have none of their own.
#pragma once

#include "game/script/procref.h"

#include <string_view>

enum class ShipAiEvent { planDone, terrainEntered, terrainExited };

void shipBindEventCallback(Ship* ship, std::string_view event, ScriptProgram* program,
                           int procedure);
ProcRef shipGetEventCallback(const Ship* ship, ShipAiEvent event);  // false when there is none
// A program that ends needs no such call: a ProcRef empties itself.
void shipClearEventCallbacks(Ship* ship, const ScriptProgram* program);
