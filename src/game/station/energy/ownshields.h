// The lower right of the weapons station: the charge of the own ship's six facings.
#pragma once

class StationScreen;

void weaponsDrawOwnShields(const StationScreen& screen);
