// How hard the ships that the AI flies are to beat: 0 easy, 1 medium, 2 hard.
#pragma once

int GetAIDifficulty();
constexpr int GetMaxAIDifficulty() { return 2; }
void SetAIDifficulty(int level);  // and applies it to the systems of all ships
