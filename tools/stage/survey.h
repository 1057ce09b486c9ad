// The attack points of the small world's ships (".atk"), which the game would otherwise work out
// at the first loading of each class. Only the game can do that, so it is run for it.
#pragma once

#include <filesystem>

// Writes them beside the classes in the data folder that a Stage reads.
[[nodiscard]] bool surveyShips(const std::filesystem::path& data);
