#include "game/picture/icons.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/picture/images.h"
#include "Wbx/debug.h"

#include <algorithm>
#include <list>
#include <string>

namespace {

struct Icon {
    std::unique_ptr<SpriteInstance> sprite;
    std::shared_ptr<ObjectImage> shown;  // what the sprite draws
    std::vector<uint8_t> pristine;       // the pixels as loaded, in the colours of the palette
    ImagePalette palette;
    std::string name;
};

struct IconHeap {
    std::list<Icon> icons;  // newest first
};
ProgramState<IconHeap> heap;

void iconRestore(SpriteInstance& sprite, intptr_t) {
    const auto icon = std::find_if(heap->icons.begin(), heap->icons.end(),
                                   [&](const Icon& one) { return one.sprite.get() == &sprite; });
    if (icon == heap->icons.end()) return;
    icon->shown->pixels = icon->pristine;
    imageRemapToPalette(icon->shown->pixels, icon->palette);
}

std::string alphaName(std::string name) {
    if (name.size() >= 3) name.replace(name.size() - 3, 3, "opa");
    return name;
}

}  // namespace

SpriteInstance* iconLoad(int spriteFlags, std::string_view pattern, const Vector& position,
                         float pixelSize) {
    const std::string name = textFillNumber(pattern, 0);
    ObjectImage image = imageLoad(name);
    if (!image) return nullptr;

    Icon icon;
    icon.name = pattern;
    icon.palette = imageGetPalette();
    icon.pristine = image.pixels;
    icon.sprite = spriteCreate(spriteFlags | spriteStepWhenDrawn | spriteCallback, iconRestore, 0,
                               position, 1);
    spriteAddFrame(*icon.sprite, std::move(image), pixelSize);
    icon.shown = std::make_shared<ObjectImage>(*icon.sprite->frames[0].image);
    icon.sprite->frames[0].image = icon.shown;
    heap->icons.push_front(std::move(icon));
    return heap->icons.front().sprite.get();
}

void iconFree(SpriteInstance* sprite) {
    heap->icons.remove_if([sprite](const Icon& icon) { return icon.sprite.get() == sprite; });
}

int iconMgrClose() {
    if (!heap->icons.empty())
        debugPrintf("iconMgrClose: data still in icon heap!!! this shouldn't happen\n");
    for (const Icon& icon : heap->icons) debugPrintf("%s\n", icon.name.c_str());
    return static_cast<int>(heap->icons.size());
}

std::unique_ptr<SpriteTemplate> loadNumberedSprite(std::string_view pattern, int flags, int& width,
                                                   int& height, float pixelSize, int first) {
    int count = 0;
    // A pattern without a number names one file for ever.
    const bool numbered = textFillNumber(pattern, 1) != textFillNumber(pattern, 2);
    while ((numbered || count == 0) &&
           fileExists(mainResolvePath(textFillNumber(pattern, first + count))))
        ++count;
    if (count == 0) return nullptr;

    auto sprite = spriteCreate(flags, nullptr, 0, {}, count);
    for (int number = first; number < first + count; ++number) {
        const std::string name = textFillNumber(pattern, number);
        ObjectImage image = flags & spriteSolid ? imageLoadWithAlpha(name, alphaName(name), false)
                                                : imageLoad(name);
        if (!image) break;
        width = image.width;
        height = image.height;
        spriteAddFrame(*sprite, std::move(image), pixelSize);
    }
    return sprite;
}
