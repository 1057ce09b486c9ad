// Composes a ship's definition from templates, so that what classes share is written once.
//
//   @set NAME VALUE             holds for the rest of this file and what it includes
//   @default NAME VALUE         the same, unless NAME has a value already
//   @include FILE A=1, B=two    the lines of common/FILE.inc, with these values added
//   {NAME}, {NAME*2/OTHER}      a value, or a product of values and numbers
//
// Empty lines are left out, since the game takes them for faults.
#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace make {

using Values = std::map<std::string, std::string, std::less<>>;

struct Definition {
    struct System {
        std::string name, parent;
        bool on = false;
    };

    std::string text;
    Values values;  // those that the outermost file had in the end
    // What the text says, for the files that have to agree with it.
    std::vector<System> systems;
    double power = 0;  // of all generators
    Values groups;     // "Primary" and so on, and the system of each

    const System* find(std::string_view name) const;
    std::vector<std::string> childrenOf(std::string_view name) const;
    std::string value(std::string_view name, std::string_view otherwise = {}) const;
};

// Nothing after a missing file or value, or one that no template asks for: it is told on stderr
// with file and line.
std::optional<Definition> composeDefinition(const std::filesystem::path& file,
                                            const std::filesystem::path& common, Values values);

}  // namespace make
