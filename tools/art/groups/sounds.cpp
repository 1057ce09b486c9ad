// The sounds of ships, weapons and screens.
#include "tools/art/group.h"
#include "tools/paint/synth.h"

namespace make {

Made makeGroup(const fs::path&) {
    Files files;
    for (const Recipe& recipe : recipes())
        for (int take = 0; take < takesOf(recipe); take++) {
            const std::string name = takeName(recipe, take);
            files["sounds/" + name + ".acm"] = packCompressed(play(recipe, 1, take));
            files["sounds/stereo/" + name + ".scm"] = packCompressed(play(recipe, 2, take), 2, 8);
        }
    return files;
}

}  // namespace make
