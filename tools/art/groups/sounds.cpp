// The sounds of ships, weapons and screens.
#include "tools/art/group.h"
#include "tools/paint/synth.h"

namespace make {

Made makeGroup(const fs::path&) {
    Files files;
    for (const Recipe& recipe : recipes()) {
        const std::string name(recipe.name);
        files["sounds/" + name + ".acm"] = packCompressed(play(recipe, 1));
        files["sounds/stereo/" + name + ".scm"] = packCompressed(play(recipe, 2), 2, 8);
    }
    return files;
}

}  // namespace make
