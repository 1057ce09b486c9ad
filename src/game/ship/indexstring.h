// Scripts tag ships with an index string and find them again by it, even after their deletion.
//
// Exact look-ups ignore letter case. A pattern doesn't; it matches indexes of its own length, "?"
// any character. Patterns give their ships in the order of the indexes.
#pragma once

#include "game/names.h"

#include <optional>
#include <string>
#include <string_view>

void shipSetIndexString(Ship* ship, std::string_view index);
std::optional<std::string> shipGetIndexString(const Ship* ship);

Ship* shipFindIndexed(std::string_view index);  // among those that are not deleted

enum class IndexStatus { unknown, deleted, hulk, alive };  // scripts see the numbers
IndexStatus shipGetStatusByIndex(std::string_view index);

bool shipIsInMask(const Ship* ship, std::string_view mask);  // the mask and four more characters

// Living ships only: not dying, retired or a hulk.
Ship* shipFindFirstMatch(std::string_view pattern);
Ship* shipFindNextMatch(const Ship* ship, std::string_view pattern);
// Dead or alive.
Ship* shipFindMatchAfter(std::string_view pattern, std::optional<std::string_view> after);
Ship* shipFindFirstMatchDOA(std::string_view pattern);
Ship* shipFindNextMatchDOA(const Ship* ship, std::string_view pattern);
