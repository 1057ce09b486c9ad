// A group of the small world's files: the ships, the sounds, the menus.
//
// Each source of groups/ defines makeGroup and becomes a program of its own, so that a change
// repaints only what it touches. The group NAME is also made anew when data/NAME/ changes.
#pragma once

#include "tools/art/screens.h"
#include "tools/formats/files.h"
#include "tools/formats/lightwave.h"

#include <filesystem>
#include <functional>
#include <map>
#include <optional>

namespace make {

namespace fs = std::filesystem;
using Files = std::map<std::string, Bytes>;  // by path below the data folder
using Made = std::optional<Files>;           // nothing after an error, which was told

Made makeGroup(const fs::path& sources);  // gets data/NAME

Made makeSideBySide(const std::vector<std::function<Made()>>& makers);

// The narrow face is preferred, any DejaVu will do.
struct Faces {
    fs::path plain, bold;
};
std::optional<Faces> findFaces();
std::optional<Lettering> drawLettering();

void addPictures(Files& files, const Pictures& pictures);
// One model that stands still, as the scenes of ships and planets need it.
void addScene(Files& files, const std::string& folder, const std::string& name, const Model& model);

}  // namespace make
