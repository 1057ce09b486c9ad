// The group of the small world that needs the game: its scripts.
#include "game/builtin/table.h"
#include "tools/art/group.h"
#include "tools/script/assembler.h"

#include <cstdio>

namespace make {

Made makeGroup(const fs::path& folder) {
    if (const std::string fault = builtinTableFault(); !fault.empty()) {
        std::fprintf(stderr, "src/game/builtin/family: %s\n", fault.c_str());
        return std::nullopt;
    }
    Files files;
    bool fine = true;
    std::error_code none;  // there may be no scripts yet
    for (const auto& entry : fs::recursive_directory_iterator(folder, none)) {
        fs::path name = entry.path().lexically_relative(folder);
        // What lies in "shared" is there to be included.
        if (name.extension() != ".script" || name.parent_path().filename() == "shared") continue;
        AssembledScript script = assembleScript(readText(entry.path()), entry.path().string());
        if (!script.error.empty()) std::fprintf(stderr, "%s\n", script.error.c_str());
        fine = fine && script.error.empty();
        files["scripts/" + name.replace_extension(".int").generic_string()] =
            std::move(script.code);
    }
    return fine ? Made(files) : std::nullopt;
}

}  // namespace make
