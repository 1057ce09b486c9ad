// How far damage and repair spread in a ship's tree: "system: toParent: fromParent: repair".
//
// Defaults by a system's name come from "rsrcprms.dft"; a ship's definition may override them.
#pragma once

#include "game/names.h"

struct DefinitionLine;

void damageParamsParseLine(const DefinitionLine& line);  // a default; the first of a name counts
void damageParamsFree();

void shipParseDamageParameters(Ship* ship, const DefinitionLine& line);
void shipBindDamageParameters(Ship* ship);  // the defaults, for all that have none of their own
