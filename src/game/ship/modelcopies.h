// The object viewer keeps a copy of a ship's model, which must not outlive the mission's ships.
#pragma once

void shipsSetFreeCopiesHook(void (*hook)());  // shipsFreeAll calls it
