// The AI's work of each frame beside that of single ships, and its settings from files.
#pragma once

void UpdateSquadronAIs();
void statBatUpdateAll();
void readShipDefaultFile();
void SetAIDifficulty(int level);  // 0 easy, 1, 2
