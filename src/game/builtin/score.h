// The score: what the player's answers in conversations and the mission itself add up to.
#pragma once

#include <string_view>

void scoreAddChoice(std::string_view reply, int optionIndex, int score);  // for each answer
int scoreGet();
void scoreSet(int score);
