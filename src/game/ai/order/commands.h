// Command words for a ship's agent.
#pragma once

#include "game/names.h"

#include <string_view>

int IssueAICommand(Ship* ship, std::string_view word);
