// How well the AI fights: 0 easy, 1, 2. At 0 it makes no use of what it has learned.
#pragma once

int GetAIDifficulty();
constexpr int GetMaxAIDifficulty() { return 2; }
void SetAIDifficulty(int level);  // the ships that exist follow at once
