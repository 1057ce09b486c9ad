// Makes the data folder of the small world: everything that the game reads.
//
// Texts, tables and definitions lie open in the folder, where players can read and change them.
// Pictures, models, fonts and the rest go into "data.dat".
#pragma once

#include <filesystem>

namespace make {

// `sources` is the folder data/ of this project. What fails is said on stderr.
[[nodiscard]] bool makeWorld(const std::filesystem::path& sources,
                             const std::filesystem::path& out);

}  // namespace make
