#include "game/weapon/effects/filecache.h"

#include "base/notyet.h"

std::span<const uint8_t> fileCacheGet(std::string_view,
                                      const std::function<void(std::span<const uint8_t>)>&) {
    NOT_YET();
    return {};
}

void fileCacheFreeAll() { NOT_YET(); }
