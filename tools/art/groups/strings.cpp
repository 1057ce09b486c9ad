// The numbered texts.
#include "tools/formats/strings.h"

#include "tools/art/group.h"

namespace make {

Made makeGroup(const fs::path& folder) {
    Files files;
    for (const auto& entry : fs::directory_iterator(folder)) {
        files["strings/" + entry.path().stem().string() + "en.sdb"] =
            packStrings(readNumberedTexts(readText(entry.path())));
    }
    return files;
}

}  // namespace make
