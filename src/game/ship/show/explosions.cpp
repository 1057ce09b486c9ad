#include "game/ship/show/explosions.h"

#include "base/log.h"
#include "base/random.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/sprite.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/options.h"
#include "game/core/paths.h"
#include "game/picture/icons.h"
#include "game/ship/show/effects.h"
#include "game/sound/sfx.h"
#include "game/sound/sfxtable.h"
#include "Wbx/color.h"

#include <algorithm>
#include <array>
#include <deque>
#include <optional>
#include <utility>
#include <vector>

namespace {

constexpr std::string_view configName = "explos.xcg";
constexpr std::string_view classNames[] = {"fire1", "fire2", "phaser"};
constexpr int soundIds[] = {SoundId::beamOnHull,      SoundId::torpedoOnHull,
                            SoundId::beamOnShield,    SoundId::torpedoOnShield,
                            SoundId::beamOnOwnHull,   SoundId::torpedoOnOwnHull,
                            SoundId::beamOnOwnShield, SoundId::torpedoOnOwnShield,
                            SoundId::shipBlast,       SoundId::otherShipBlast,
                            SoundId::burst,           SoundId::systemBlast,
                            SoundId::shieldDrain};

struct Explosions {
    std::deque<ExplosionGraphic> graphics;  // ships point into it
    std::array<std::vector<const ExplosionGraphic*>, std::size(classNames)> classes;
    bool soundsPreloaded = false;
};
ProgramState<Explosions> explosions;

// Takes the text before the next colon off the line.
std::optional<std::string_view> takeField(std::string_view& line) {
    const size_t colon = line.find(':');
    if (colon == line.npos) return {};
    const std::string_view field = line.substr(0, colon);
    line = textTrim(line.substr(colon + 1));
    return field;
}

int nearestColor(std::string_view triple) {
    const auto parts = textSplit(triple, ',');
    size_t index = 0;
    for (size_t i = 0; i < 3; ++i) {
        const int part = i < parts.size() ? textLeadingInt(parts[i]) : 0;
        index = index * 32 + static_cast<size_t>(std::clamp(part, 0, 31));
    }
    return colorTables().inverse[index];
}

std::unique_ptr<SpriteTemplate> loadFrames(const std::string& name) {
    constexpr int flags = 0x8002;
    const auto frameName = [&](int number) { return name + textFormat("%02d.xpl", number); };
    const int first = fileExists(mainResolvePath(frameName(0))) ? 0 : 1;
    int width = 0, height = 0;
    return loadNumberedSprite(name + "%02d.xpl", flags, width, height, 0.5f, first);
}

// What is wrong with the line, or nothing.
std::string_view readLine(std::string_view line) {
    const auto className = takeField(line);
    const auto kind = takeField(line);
    if (!kind) return "a colon is missing";
    const auto classAt = std::ranges::find_if(
        classNames, [&](std::string_view name) { return textEqualNoCase(name, *className); });
    const bool transparent = textEqualNoCase(*kind, "transparent");
    if (classAt == std::end(classNames) || (!transparent && !textEqualNoCase(*kind, "opaque")))
        return "Invalid type in explosions config file";
    const auto color = transparent ? takeField(line) : std::nullopt;
    if (transparent && !color) return "a colon is missing";
    const std::string name(line);
    auto sprite = loadFrames(name);
    if (!sprite) return "its pictures are missing";
    explosions->graphics.push_back({name, std::move(sprite), color ? nearestColor(*color) : 0});
    explosions->classes[static_cast<size_t>(classAt - classNames)].push_back(
        &explosions->graphics.back());
    return {};
}

}  // namespace

void explosionsInit() {
    effectsFreeAll();
    if (sfxGetSetting(sfxSoundEnabled)) explosionSoundsPreload();
    if (const auto file = fileLoadWhole(configName))
        explosionsRead(textOf(*file));
    else
        logMissing("explosions", mainResolvePath(configName));
}

void explosionsFree() {
    debugPrint("calling fireClose()\n");
    effectsFreeAll();
    explosions->classes = {};
    for (ExplosionGraphic& graphic : explosions->graphics) spriteFreeTemplate(graphic.sprite);
    explosions->graphics.clear();
    explosionSoundsRelease();
}

void explosionsWorldStub() {}

void explosionsRead(std::string_view text) {
    LineReader lines(text);
    for (int number = 1; const auto line = lines.next(); ++number) {
        if (line->starts_with('#') || textTrim(*line).empty()) continue;
        if (const std::string_view fault = readLine(*line); !fault.empty())
            logDataFault(configName, number, line->substr(0, line->find(':')), fault);
    }
}

void explosionSoundsPreload() {
    if (!sfxTablesLoaded() || std::exchange(explosions->soundsPreloaded, true)) return;
    for (const int id : soundIds)
        sfxPreloadId(id, soundLoadedWhole | sound3D,
                     soundVolumeControl | soundPanControl | sound16Bit);
}

void explosionSoundsRelease() {
    if (!std::exchange(explosions->soundsPreloaded, false)) return;
    for (const int id : soundIds) sfxReleaseId(id);
}

const ExplosionGraphic* explosionFind(std::string_view name) {
    for (auto graphic = explosions->graphics.rbegin(); graphic != explosions->graphics.rend();
         ++graphic)
        if (textEqualNoCase(graphic->name, name)) return &*graphic;
    debugPrint("Unable to find explosion %s.\n", std::string(name).c_str());
    return nullptr;
}

const ExplosionGraphic* explosionPick(ExplosionClass kind) {
    const auto index = static_cast<size_t>(kind);
    if (index >= explosions->classes.size() || explosions->classes[index].empty()) return nullptr;
    const auto& graphics = explosions->classes[index];
    const float share = std::clamp(optionValues().explosionCountScale, 0.0f, 1.0f);
    const int count = std::max(static_cast<int>(static_cast<float>(graphics.size()) * share), 1);
    return graphics[static_cast<size_t>(randNext() % count)];
}

const Vector& explosionLightColour() {
    static constexpr Vector color{1, 1, 0.75f};
    return color;
}
