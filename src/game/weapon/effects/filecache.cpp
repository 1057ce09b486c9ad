#include "game/weapon/effects/filecache.h"

#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/core/options.h"

#include <map>
#include <string>

namespace {

struct Cache {
    std::map<std::string, Bytes, TextLessNoCase> files;
};
ProgramState<Cache> cache;

}  // namespace

std::span<const uint8_t> fileCacheGet(std::string_view name,
                                      const std::function<void(std::span<const uint8_t>)>& loaded) {
    if (!optionsFlagTest(optionSoundEnable)) return {};
    const auto [entry, isNew] = cache->files.try_emplace(std::string(name));
    if (!isNew) return entry->second;
    if (std::optional<Bytes> data = fileLoadWhole(name)) {
        entry->second = std::move(*data);
        if (loaded) loaded(entry->second);
    }
    return entry->second;
}

void fileCacheFreeAll() { cache->files.clear(); }
