#include "game/sound/sfxtable.h"

#include "base/log.h"
#include "base/random.h"
#include "base/state.h"
#include "base/sweeplist.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/sound/memoryaudio.h"
#include "game/sound/sfx.h"
#include "Wbx/debug.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::array<std::string_view, sfxIdCount> names{
    "BRIDGE_ENGINE_RUMBLE",
    "BRIDGE_COMPUTER_AMBIENT_ALLUMBRINE",
    "BRIDGE_COMPUTER_AMBIENT_VARKESH",
    "BRIDGE_COMPUTER_AMBIENT_NOLVARI",
    "BRIDGE_COMPUTER_AMBIENT_CRYSAND",
    "BRIDGE_COMPUTER_AMBIENT_MORIVANTH",
    "BRIDGE_COMPUTER_AMBIENT_DASK",
    "BRIDGE_COLLISION_ALERT",
    "BRIDGE_GENERAL_ALERT_ALLUMBRINE",
    "BRIDGE_GENERAL_ALERT_VARKESH",
    "BRIDGE_GENERAL_ALERT_NOLVARI",
    "BRIDGE_GENERAL_ALERT_CRYSAND",
    "BRIDGE_GENERAL_ALERT_MORIVANTH",
    "BRIDGE_GENERAL_ALERT_DASK",
    "BRIDGE_ETURN_START",
    "BRIDGE_ETURN_LOOP",
    "BRIDGE_ETURN_END",
    "BRIDGE_ESTOP_START",
    "BRIDGE_ESTOP_LOOP",
    "BRIDGE_ESTOP_END",
    "BRIDGE_EREVERSE_START",
    "BRIDGE_EREVERSE_LOOP",
    "BRIDGE_EREVERSE_END",
    "BRIDGE_BREAKDOWN_START",
    "BRIDGE_BREAKDOWN_LOOP",
    "BRIDGE_BREAKDOWN_END",
    "BRIDGE_WARP_RAMPUP",
    "BRIDGE_WARP_IDLE",
    "BRIDGE_WARP_ACCEL",
    "BRIDGE_WARP_BOOM",
    "BRIDGE_WARP_DECEL",
    "BRIDGE_ISWARP_AMBIENT",
    "BRIDGE_TRANSPORT",
    "INTERFACE_BUTTON_COMPUTER",
    "INTERFACE_BUTTON_MECHANICAL",
    "INTERFACE_LBX_TEXT",
    "INTERFACE_MAIN_MENU_BUTTONS",
    "ENGSTATION_AMBIENT",
    "ENGSTATION_SELF_DESTRUCT_BUTTON_TOUCH",
    "ENGSTATION_SELF_DESTRUCT_BUTTON_MECHANICAL",
    "ENGSTATION_POWER_ON",
    "ENGSTATION_POWER_OFF",
    "COMMSTATION_AMBIENT",
    "COMMSTATION_HAIL_FREQ_OPEN",
    "SECSTATION_AMBIENT",
    "MEDSTATION_AMBIENT",
    "SCISTATION_AMBIENT",
    "SCISTATION_SCAN",
    "SCISTATION_LAUNCH_PROBE",
    "LIBSTATION_AMBIENT",
    "WEAPSTATION_AMBIENT",
    "WEAPSTATION_TARGET_LOCK",
    "HELMSTATION_AMBIENT",
    "HELMSTATION_SYSTEM",
    "HELMSTATION_SECTOR",
    "HELMSTATION_ENGAGE",
    "DMGSTATION_AMBIENT",
    "WEAPONS_PRIMARY_HIT_SHIELD",
    "WEAPONS_PRIMARY_HIT_HULL",
    "WEAPONS_SECONDARY_HIT_SHIELD",
    "WEAPONS_SECONDARY_HIT_HULL",
    "WEAPONS_PRIMARY_HIT_SHIELD_INTERNAL",
    "WEAPONS_PRIMARY_HIT_HULL_INTERNAL",
    "WEAPONS_SECONDARY_HIT_SHIELD_INTERNAL",
    "WEAPONS_SECONDARY_HIT_HULL_INTERNAL",
    "WEAPONS_COW",
    "WEAPONS_PHASER_UFO",
    "WEAPONS_PHASER_NORMAL_ALLUMBRINE",
    "WEAPONS_PHASER_NORMAL_CRYSAND",
    "WEAPONS_PHASER_NORMAL_DASK",
    "WEAPONS_PHASER_NORMAL_MORIVANTH",
    "WEAPONS_PHASER_ASSAULT",
    "WEAPONS_DISRUPTOR_NORMAL",
    "WEAPONS_DISRUPTOR_RAPID",
    "WEAPONS_DISRUPTOR_HEAVY",
    "WEAPONS_PHOTON_NORMAL",
    "WEAPONS_PHOTON_HEAVY",
    "WEAPONS_PLASMA_HEAVY",
    "WEAPONS_PLASMA_MEDIUM",
    "WEAPONS_PLASMA_LIGHT",
    "WEAPONS_PLASMA_DASK",
    "WEAPONS_MULTI_FIRE",
    "WEAPONS_MULTI_BURST",
    "WEAPONS_ACTIVE_GUIDANCE_FIRE",
    "WEAPONS_BALLISTIC_FIRE",
    "WEAPONS_CFDIC_FIRE",
    "WEAPONS_FMPA_FIRE",
    "WEAPONS_FMPA_HIT_SHIELD",
    "WEAPONS_ANTIMATTER_FIELD",
    "WEAPONS_CLOAK",
    "WEAPONS_DECLOAK",
    "WEAPONS_COLLISION_MAJOR",
    "WEAPONS_COLLISION_MINOR",
    "WEAPONS_ENGINE_RUMBLE_ALLUMBRINE",
    "WEAPONS_ENGINE_RUMBLE_VARKESH",
    "WEAPONS_ENGINE_RUMBLE_NOLVARI",
    "WEAPONS_ENGINE_RUMBLE_CRYSAND",
    "WEAPONS_ENGINE_RUMBLE_MORIVANTH",
    "WEAPONS_ENGINE_RUMBLE_DASK",
    "WEAPONS_TRACTOR_REPEL",
    "WEAPONS_TRACTOR",
    "WEAPONS_TRACTOR_ON",
    "WEAPONS_TRACTOR_OFF",
    "WEAPONS_TRACTOR_SUSTAIN",
    "WEAPONS_GDDS",
    "WEAPONS_GDDS_ON",
    "WEAPONS_GDDS_OFF",
    "WEAPONS_GDDS_SUSTAIN",
    "WEAPONS_GHRC",
    "WEAPONS_GHRC_ON",
    "WEAPONS_GHRC_OFF",
    "WEAPONS_GHRC_SUSTAIN",
    "WEAPONS_QCB",
    "WEAPONS_QCB_ON",
    "WEAPONS_QCB_OFF",
    "WEAPONS_QCB_SUSTAIN",
    "WEAPONS_WEB",
    "WEAPONS_WEB_ON",
    "WEAPONS_WEB_OFF",
    "WEAPONS_WEB_SUSTAIN",
    "WEAPONS_WEB_CAGE_OFF",
    "TERRAIN_TURBULENCE_HEAVY",
    "TERRAIN_TURBULENCE_LIGHT",
    "GASGIANT_HURRICANE_HOWL",
    "CORONA_HEAT_DAMAGE",
    "BLACKHOLE_EVENT_HORIZON_HOWL",
    "NEBULA_AMBIENT",
    "NEBULA_VIDEO_STATIC",
    "PLANETARY_RING_AMBIENT",
    "ASTEROID_BELT_AMBIENT",
    "EXPLOSION_GENERAL_SEVERE",
    "EXPLOSION_GENERAL_MEDIUM",
    "EXPLOSION_GENERAL_SMALL",
    "EXPLOSION_GINSU",
};
static_assert(names[SoundId::systemBlast] == "EXPLOSION_GINSU");
constexpr int unknownName = SoundId::disruptor;
constexpr std::string_view noAlternate = "NO_ALTERNATE";

struct SfxVariant {
    std::string fileName;
    int number = 1;
    float value1 = 0, value2 = 0, level = 1;
    int detail = 0;
    int alternate = sfxNone;
    bool memStream = false;
};

struct SfxEntry {
    std::array<int, 3> instanceCounts{};  // by sound quality
    float minDistance = 0, maxDistance = 0;
    std::vector<SfxVariant> variants;
    std::vector<SfxInstance> instances;
    int refCount = 0;
    // What each reference loaded: itself, or the alternate of that moment.
    std::vector<int> preloaded;
};

struct Table {
    bool loaded = false;
    std::array<SfxEntry, sfxIdCount> entries;
    SweepList<Ref<Sound>> effects;
    int loadedBytes = 0;
    DecorRandom random{17};  // which variant is heard changes nothing in the game
};

ProgramState<Table> table;

SfxEntry* entryOf(int id) {
    return id >= 0 && id < sfxIdCount ? &table->entries[static_cast<size_t>(id)] : nullptr;
}

int quality() { return sfxGetSetting(sfxDetail); }

// --- "sounds.dat" -----------------------------------------------------------------------------

void readLine(std::string_view line) {
    if (line.starts_with('#')) return;
    std::vector<std::string_view> tokens;
    for (const std::string_view token : textSplit(line, ':'))
        if (!token.empty() && tokens.size() < 64) tokens.push_back(token);
    constexpr size_t firstPair = 12;
    if (tokens.size() < firstPair) return;
    if (!sfxHasName(tokens[0])) logDataFault("sounds.dat", 0, tokens[0], "unknown sound");
    SfxEntry* entry = entryOf(sfxIdFromName(tokens[0]));
    if (!entry) return;

    SfxVariant variant;
    variant.detail = sfxDetailFromName(tokens[4]);
    variant.alternate = sfxIdFromName(tokens[5]);
    variant.memStream = sfxMemStreamFromName(tokens[6]) != 0;
    variant.number = textLeadingInt(tokens[9]);
    variant.value1 = static_cast<float>(textLeadingDouble(tokens[10]));
    variant.value2 = static_cast<float>(textLeadingDouble(tokens[11]));
    for (size_t i = firstPair; i + 1 < tokens.size(); i += 2) {
        variant.fileName = textTrim(tokens[i]);
        variant.level = static_cast<float>(textLeadingInt(tokens[i + 1])) / 100;
        entry->variants.push_back(variant);
        for (size_t k = 0; k < entry->instanceCounts.size(); ++k)
            entry->instanceCounts[k] = std::clamp(textLeadingInt(tokens[k + 1]), 0, 64);
        entry->minDistance = static_cast<float>(textLeadingDouble(tokens[7]));
        entry->maxDistance = static_cast<float>(textLeadingDouble(tokens[8]));
    }
}

int openVariant(SoundSlot& slot, const SfxEntry& entry, const SfxVariant& variant, bool memStream,
                unsigned modeFlags, unsigned formatFlags, int kind) {
    if (memStream) modeFlags |= soundStreamed;
    const int status = sfxOpenFile(slot, variant.fileName, modeFlags, formatFlags, kind);
    if (!slot.sound) return status;
    Sound& sound = *slot.sound;
    sound.minDistance = entry.minDistance;
    sound.maxDistance = entry.maxDistance;
    sound.hearingRangeSquared = entry.maxDistance * entry.maxDistance;
    sound.level = variant.level;
    sound.variantNumber = variant.number;
    sound.tableValue1 = variant.value1;
    sound.tableValue2 = variant.value2;
    return status;
}

void freeInstances(SfxEntry& entry) {
    for (SfxInstance& instance : std::exchange(entry.instances, {}))
        if (instance.sound) soundDelete(instance.sound.get());
}

constexpr const char* extensions[] = {".efx", ".sfx", ".vor", ".vod", ".egd", ".scd"};

}  // namespace

// --- The table ----------------------------------------------------------------------------------

int sfxLoadTables() {
    sfxUnloadTables();
    const DbFilePtr file = fileOpen("sounds.dat", "r");
    if (!file) {
        debugPrintf("Unable to open sounds.dat.\n");
        logMissing("sound table", "sounds.dat");
        return sfxNoFile;
    }
    std::string line;
    while (dbfReadLine(line, 2048, file)) readLine(textTrim(line));
    sfxResetSlots();
    table->loaded = true;
    if (sfxHooks().tablesLoaded) sfxHooks().tablesLoaded();
    return sfxDone;
}

int sfxUnloadTables() {
    if (!table->loaded) return sfxNotLoaded;
    if (sfxHooks().tablesUnloaded) sfxHooks().tablesUnloaded();
    for (SfxEntry& entry : table->entries) {
        freeInstances(entry);
        entry = {};
    }
    sfxFreeSlots(0, sfxSlotCount);
    table->loaded = false;
    return sfxDone;
}

bool sfxTablesLoaded() { return table->loaded; }

int sfxIdFromName(std::string_view name) {
    if (name == noAlternate) return sfxNone;
    const auto found = std::ranges::find(names, name);
    return found == names.end() ? unknownName : static_cast<int>(found - names.begin());
}

bool sfxHasName(std::string_view name) {
    return name == noAlternate || std::ranges::find(names, name) != names.end();
}

int sfxDetailFromName(std::string_view word) {
    return word == "DETAIL_MED" ? 1 : word == "DETAIL_HIGH" ? 2 : 0;
}
int sfxMemStreamFromName(std::string_view word) { return word == "MEMSTREAM" ? 1 : 0; }

int sfxGetVariantCount(int id) {
    const SfxEntry* entry = entryOf(id);
    return entry ? static_cast<int>(entry->variants.size()) : 0;
}

namespace {

// Where a question about a variant ends; sfxDone: with an answer.
int variantStatus(int id, int variant) {
    if (!table->loaded) return sfxNotLoaded;
    const int count = sfxGetVariantCount(id);
    if (count == 0) return sfxNoVariants;
    return variant >= 0 && variant < count ? sfxDone : sfxPastEnd;
}

}  // namespace

int sfxGetVariant(int id, int variant, SfxVariantInfo& out) {
    if (table->loaded && id == sfxNone) return sfxDone;
    const int status = variantStatus(id, variant);
    if (status == sfxPastEnd) out = {{}, 1, 0, 1, 0};
    if (status != sfxDone) return status;
    const SfxEntry& entry = *entryOf(id);
    const SfxVariant& found = entry.variants[static_cast<size_t>(variant)];
    out = {found.fileName, found.number, found.value1,      found.value2,
           found.level,    found.detail, entry.minDistance, entry.maxDistance};
    return status;
}

int sfxGetVariantAlternate(int id, int variant, int& alternate, int& memoryStream) {
    if (table->loaded && id == sfxNone) return sfxDone;
    const int status = variantStatus(id, variant);
    if (status == sfxPastEnd) alternate = unknownName, memoryStream = 0;
    if (status != sfxDone) return status;
    const SfxVariant& found = entryOf(id)->variants[static_cast<size_t>(variant)];
    alternate = found.alternate;
    memoryStream = found.memStream ? 1 : 0;
    return status;
}

int sfxResolveId(int id) {
    if (!table->loaded) return sfxNotLoaded;
    // Alternates may name each other: after so many steps there is none.
    for (int step = 0; step < sfxIdCount; ++step) {
        const SfxEntry* entry = entryOf(id);
        if (!entry) return sfxNone;
        if (entry->variants.empty()) return id;
        if (entry->variants.front().detail <= quality()) return id;
        id = entry->variants.front().alternate;
    }
    return sfxNone;
}

// --- Pools --------------------------------------------------------------------------------------

int sfxPreloadId(int id, unsigned modeFlags, unsigned formatFlags) {
    SfxEntry* wanted = entryOf(id);
    if (!wanted || !table->loaded) return sfxNotLoaded;
    const int played = sfxResolveId(id);
    wanted->preloaded.push_back(played);
    SfxEntry* entry = entryOf(played);
    const int status = played == id ? sfxDone : sfxAlternate;
    if (!entry || entry->refCount++ > 0 || entry->variants.empty()) return status;

    const int count = entry->instanceCounts[static_cast<size_t>(std::clamp(quality(), 0, 2))];
    for (int i = 0; i < count; ++i) {
        const SfxVariant& variant =
            entry->variants[static_cast<size_t>(i) % entry->variants.size()];
        SoundSlot slot;
        openVariant(slot, *entry, variant, entry->variants.front().memStream, modeFlags,
                    formatFlags, sfxEffect);
        entry->instances.push_back({slot.sound, nullptr});
    }
    return status;
}

int sfxReleaseId(int id) {
    SfxEntry* wanted = entryOf(id);
    if (!wanted || !table->loaded || wanted->preloaded.empty()) return 0;
    SfxEntry* entry = entryOf(wanted->preloaded.back());
    wanted->preloaded.pop_back();
    if (!entry || entry->refCount == 0) return 0;
    if (--entry->refCount == 0) freeInstances(*entry);
    return entry->refCount;
}

std::vector<SfxInstance>& sfxInstances(int id) {
    static std::vector<SfxInstance> none;
    SfxEntry* entry = entryOf(id);
    return entry ? entry->instances : none;
}

int sfxLoad(SoundSlot& slot, int id, unsigned modeFlags, unsigned formatFlags, int kind) {
    if (!table->loaded) return sfxNotLoaded;
    const SfxEntry* entry = entryOf(id);
    if (!entry || entry->variants.empty()) return sfxDone;
    const SfxVariant& variant =
        entry->variants[static_cast<size_t>(table->random.next()) % entry->variants.size()];
    if (quality() < variant.detail) return sfxDone;
    return openVariant(slot, *entry, variant, entry->variants.front().memStream, modeFlags,
                       formatFlags, kind);
}

int sfxLoadVariant(SoundSlot& slot, int id, int variant, unsigned modeFlags, unsigned formatFlags,
                   int kind) {
    const int status = variantStatus(id, variant);
    if (status != sfxDone) return status;
    const SfxEntry& entry = *entryOf(id);
    const SfxVariant& wanted = entry.variants[static_cast<size_t>(variant)];
    if (quality() < wanted.detail) return sfxDone;
    return openVariant(slot, entry, wanted, wanted.memStream, modeFlags, formatFlags, kind);
}

// --- Files --------------------------------------------------------------------------------------

int sfxOpenFile(SoundSlot& slot, std::string_view baseName, unsigned modeFlags,
                unsigned formatFlags, int kind) {
    slot.sound.reset();
    if (!table->loaded || kind < sfxEffect || kind > sfxDialogue) return sfxNotLoaded;
    constexpr unsigned inMemory = soundLoadedWhole | soundStreamed;
    const bool isMemoryStream = (modeFlags & inMemory) == inMemory;
    if (isMemoryStream) modeFlags &= ~unsigned{soundLoadedWhole};
    Sound* sound = soundAllocate(modeFlags, formatFlags);
    if (!sound) return sfxNotLoaded;
    if (isMemoryStream) {
        soundSetIoHooks(sound, sfxCompressedHooks());
        soundSetStreamBuffers(sound, 2, 16384);
    }
    if (kind == sfxLoop) soundSetFormat(sound, 3);
    if (soundLoad(sound, std::string(baseName) + extensions[kind]) != 0) {
        soundDelete(sound);
        return sfxNotLoaded;
    }
    slot.sound = sound;
    if (kind == sfxEffect || kind == sfxLoop) table->effects.addFirst(sound);
    return sfxDone;
}

void sfxForEachEffect(const std::function<void(Sound*)>& visit) {
    table->effects.removeIf([](const Ref<Sound>& sound) { return !sound; });
    table->effects.forEach([&visit](const Ref<Sound>& sound) {
        if (sound) visit(sound.get());
    });
}

void sfxAddLoadedBytes(int bytes) { table->loadedBytes += bytes; }
int sfxLoadedBytes() { return table->loadedBytes; }
