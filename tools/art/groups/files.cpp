// Settings, tables and definitions, which go to the game as they are.
#include "tools/art/group.h"

namespace make {

Made makeGroup(const fs::path& folder) {
    Files files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        files[fs::relative(entry.path(), folder).generic_string()] =
            toBytes(readText(entry.path()));
    }
    return files;
}

}  // namespace make
