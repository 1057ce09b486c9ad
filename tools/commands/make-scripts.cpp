// The group of the small world that needs the game: its scripts.
#include "tools/art/group.h"
#include "tools/script/assembler.h"

#include <cstdio>

namespace make {

Made makeGroup(const fs::path& folder) {
    Files files;
    bool fine = true;
    std::error_code none;  // there may be no scripts yet
    for (const auto& entry : fs::directory_iterator(folder, none)) {
        if (entry.path().extension() != ".script") continue;
        AssembledScript script = assembleScript(readText(entry.path()), entry.path().string());
        if (!script.error.empty()) std::fprintf(stderr, "%s\n", script.error.c_str());
        fine = fine && script.error.empty();
        files["scripts/" + entry.path().stem().string() + ".int"] = std::move(script.code);
    }
    return fine ? Made(files) : std::nullopt;
}

}  // namespace make
