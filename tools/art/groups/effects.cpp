// The moving pictures of fire, shots and dust.
#include "tools/art/effects.h"

#include "base/text.h"
#include "tools/art/group.h"

namespace make {

Made makeGroup(const fs::path&) {
    Files files;
    for (const auto& [name, frames] : paintEffects()) {
        for (size_t i = 0; i < frames.size(); i++) {
            const std::string path = "gfx/" + name + textFormat("%02zu", i + 1);
            files[path + ".bmp"] = packBmp(toPhoto(frames[i]));
            files[path + ".pcx"] = packPcx(toMask(frames[i]), greyPalette());
        }
    }
    return files;
}

}  // namespace make
