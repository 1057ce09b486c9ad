// The readers of outside files, each as a function that reads any bytes to their end. libFuzzer
// feeds them (tests/fuzz/run), and a test gives them the files that once found something.
#pragma once

#include "base/reader.h"
#include "base/state.h"
#include "game/ai/agent/conditions.h"
#include "game/ai/core/memory.h"
#include "game/bridge/screenfile.h"
#include "game/core/effectsfile.h"
#include "game/frontend/credits.h"
#include "game/frontend/discs.h"
#include "game/frontend/menu/savegames.h"
#include "game/frontend/menu/slotlist.h"
#include "game/frontend/options.h"
#include "game/frontend/options/screenfile.h"
#include "game/frontend/pointer.h"
#include "game/hud/keys/bindings.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/layout.h"
#include "game/picture/aaf.h"
#include "game/picture/flic.h"
#include "game/picture/images.h"
#include "game/screen/windowimages.h"
#include "game/script/exports.h"
#include "game/shell/configread.h"
#include "game/shell/missiondata.h"
#include "game/ship/record.h"
#include "game/ship/statusrules.h"
#include "game/ship/systems/macros.h"
#include "game/ship/systems/resource.h"
#include "game/sound/sfxtable.h"
#include "game/text/langstring.h"
#include "game/text/stringsfile.h"
#include "game/weapon/attackfile.h"
#include "game/weapon/effects/phaserlook.h"
#include "game/weapon/effects/tractorsounds.h"
#include "game/world/convex.h"
#include "game/world/galaxy/encounters.h"
#include "game/world/galaxy/sectors.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/sysfile.h"
#include "game/world/galaxy/zrsfile.h"
#include "game/world/nebula.h"
#include "game/zrnet/lobby/scenarios.h"
#include "platform/fakes.h"
#include "platform/files.h"
#include "platform/settings.h"
#include "tests/support/datafolder.h"
#include "Wbx/assoc.h"
#include "Wbx/audiostream.h"
#include "Wbx/color.h"
#include "Wbx/database.h"
#include "Wbx/font.h"
#include "Wbx/lzss.h"
#include "Wbx/record.h"
#include "Wbx/scheme.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <span>
#include <vector>

// A machine whose only file has these bytes, whatever it is called.
class OneFile : public Files {
public:
    explicit OneFile(std::span<const uint8_t> bytes) : bytes_(bytes), installed_(*this) {}

    ResolvedPath find(std::string_view) override { return {}; }
    ResolvedPath place(std::string_view) override { return {}; }
    std::unique_ptr<FileStream> open(std::string_view, std::string_view mode) override {
        return mode.starts_with('r') ? std::make_unique<Stream>(bytes_) : nullptr;
    }
    std::unique_ptr<FileStream> openLog(std::string_view, bool) override { return nullptr; }
    std::optional<FileInfo> info(std::string_view) override {
        return FileInfo{false, bytes_.size()};
    }
    bool remove(std::string_view) override { return false; }
    bool rename(std::string_view, std::string_view) override { return false; }
    bool makeFolder(std::string_view) override { return false; }
    std::vector<std::string> listFiles(std::string_view) override { return {}; }
    std::vector<std::string> listFolders(std::string_view) override { return {}; }
    std::optional<uint64_t> freeSpace(std::string_view) override { return {}; }
    std::optional<std::string> volumeLabel(std::string_view) override { return {}; }
    void allowFolder(std::string_view) override {}
    std::string userRoot() override { return {}; }

private:
    struct Stream : FileStream {
        explicit Stream(std::span<const uint8_t> all) : bytes(all) {}
        size_t read(void* to, size_t count) override {
            const size_t got = std::min(count, bytes.size() - std::min(position, bytes.size()));
            if (got > 0) std::memcpy(to, bytes.data() + position, got);
            position += got;
            ended = ended || got < count;
            return got;
        }
        int getByte() override {
            uint8_t byte;
            return read(&byte, 1) == 1 ? byte : -1;
        }
        int ungetByte(int byte) override { return position > 0 ? (--position, byte) : -1; }
        size_t write(const void*, size_t) override { return 0; }
        bool flush() override { return true; }
        bool seek(int64_t offset, SeekFrom from) override {
            const int64_t base = from == SeekFrom::start     ? 0
                                 : from == SeekFrom::current ? tell()
                                                             : length();
            if (base + offset < 0) return false;
            position = size_t(base + offset);
            ended = false;
            return true;
        }
        int64_t tell() override { return int64_t(position); }
        int64_t length() override { return int64_t(bytes.size()); }
        bool atEnd() override { return ended; }
        bool close() override { return true; }

        std::span<const uint8_t> bytes;
        size_t position = 0;
        bool ended = false;
    };

    std::span<const uint8_t> bytes_;
    Installed<Files> installed_;
};

// Opens the file's own name in a database that has only loose files.
class OneFileDatabase {
public:
    explicit OneFileDatabase(std::span<const uint8_t> bytes) : file_(bytes) {
        dbSelect(dbOpen(std::nullopt, "", ""));
    }
    ~OneFileDatabase() { dbCloseAll(); }

private:
    OneFile file_;
};

inline void readArchive(std::span<const uint8_t> bytes) {
    const OneFile file(bytes);
    if (!dbOpen("data.dat", "", std::nullopt)) return;
    std::vector<std::string> folders = dbListDirs(".");
    folders.push_back("");
    for (const std::string& folder : folders) {
        const std::string path = folder.empty() ? "" : folder + "\\";
        for (const std::string& name : dbListFiles(path + "*.txt")) {
            DbFilePtr entry = dbfOpen(path + name, "r");
            std::string line;
            for (int i = 0; i < 100 && dbfReadLine(line, 80, entry); ++i) continue;
            dbfSeek(entry, dbfLength(entry) / 2, dbfFromStart);
            dbfUngetc(dbfGetc(entry), entry);
            for (int i = 0; i < 100000 && !dbfEof(entry); ++i) dbfGetc(entry);
        }
    }
    dbCloseAll();
}

inline void readLzss(std::span<const uint8_t> bytes) {
    std::array<uint8_t, 5000> decoded;
    for (const size_t room : {decoded.size(), bytes.size()})
        (void)lzssDecode(bytes, std::span(decoded).first(std::min(room, decoded.size())));
}

inline void readSound(std::span<const uint8_t> bytes) {
    // Large blocks go the same ways as small ones, only slowly.
    if (bytes.size() > 13 && ((bytes[12] >> 4 | bytes[13] << 4) << (bytes[12] & 15)) > 10000)
        return;
    AudioStreamHeader header;
    const auto read = [bytes](void* to, size_t count) mutable {
        count = std::min(count, bytes.size());
        if (count > 0) std::memcpy(to, bytes.data(), count);
        bytes = bytes.subspan(count);
        return count;
    };
    const AudioStreamPtr stream = audioStreamOpen(read, header);
    std::array<int16_t, 1001> samples;
    for (int i = 0; i < 20; ++i)
        if (audioStreamRead(stream, samples.data(), sizeof samples) == 0) break;
}

inline void printEverything() {
    std::string text;
    for (int code = 0; code < 256; ++code) text += char(code);
    std::vector<uint8_t> pixels(60 * 20);
    for (const int flags : {0, textShadow | textUnderline, textMonospaced}) {
        for (const int x : {-30, 5})
            fontCurrent().print({pixels.data(), 60, 20, 60, x, x}, text, 1000, flags | 7);
        fontCurrent().stringArea(text);
        fontCurrent().monoWidth(text);
    }
}

inline void readBitmapFont(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    if (fontInit() == 0) printEverything();
    fontExit();
}

inline void readAntialiasedFont(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    if (fontGetCurrent() != 100) {
        fontAddManager(aafManager());
        fontSelect(100);
    }
    if (aafLoadFonts() == 0) printEverything();
    aafFreeFonts();
}

inline void readPalette(std::span<const uint8_t> bytes) {
    colorSetFileHooks({[bytes](std::string_view, uint32_t) {
                           return const_cast<void*>(static_cast<const void*>(bytes.data()));
                       },
                       [bytes](void*, void* to, size_t count) {
                           count = std::min(count, bytes.size());
                           std::copy_n(bytes.begin(), count, static_cast<uint8_t*>(to));
                           return count;
                       },
                       [](void*) {}});
    colorLoadTable("color.pal");
}

inline void readPcx(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    imageLoadRemapped(GamePath("a.pcx"));
}

inline void readBmp(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    imageLoadRemapped(GamePath("a.bmp"));
}

inline void readAnimation(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    const FlicPtr flic = flicLoad("a.flc");
    if (!flic) return;
    flicSingleStepOn();  // a frame is due without a wait
    flicRead(flic);
    flicSingleStepOff();
    flicPreload(flic);
    for (int i = 0; i < 5; ++i) flicRead(flic);
}

inline void readPointer(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    mouseSetFrame("a.mdf", 3);
    mouseAnimate();
    mouseShutdown();
}

inline void readOptionsScreen(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    optionsLoadScreenFile("a.oef");
}

// Whatever was set can be read again.
inline void readOptionValues(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    optionsReadValues("a.kmf");
    for (const OptionsRegistryRow& row : optionsRegistry()) row.get();
}

inline void readKeyFiles(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    KeyLists lists;
    (void)keyReadBindingsFile(GamePath("a.kbf"), lists);
    keyfuncLoadAll();
    keyfuncLoadAssignments("a.kmf");
}

inline void readTexts(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    stringsInit();
    for (const int number : {0, 1, 2, 100}) stringsGet("qel_", number);
    stringsClose();
}

inline void readTranslations(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    FakeProcess process;  // keeps the complaints
    const Installed<Process> installed(process);
    const LangString text("%d Kills");
    langLoadTranslations("language.csv");
    langFree();
}

inline void readFillTexture(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    const auto texture = winsysLoadFillTexture("a.lbm");
    if (!texture) return;
    std::vector<uint8_t> pixels(70 * 9);
    drawTextureFill(pixels.data(), 70, 9, 70, *texture, 65534, 65534);
}

// A mask stream over a picture of 13 x 7 pixels.
inline void readSpriteMask(std::span<const uint8_t> bytes) {
    const std::vector<uint8_t> colors(13 * 7, 5), background(13 * 7, 9);
    std::vector<uint8_t> drawn(13 * 7);
    imageRleDecode(colors.data(), 13, 7, 13, background.data(), bytes, drawn.data(), 13);
    imageRleBlend(colors.data(), 13, background.data(), bytes, drawn.data(), 13, -2, 1, 9, 6);
    imageRleBlend(colors.data(), 13, background.data(), bytes, drawn.data(), 13, 3, -1, 20, 7);
}

inline void readBridgeScreen(std::span<const uint8_t> bytes) {
    Ship ship;
    shipParseScreenText(&ship, "main", textOf(bytes), "fuzzed.sdf");
}

inline void readHudLayout(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    hudLayoutLoad("vhud.sdf");
}

inline void readForces(std::span<const uint8_t> bytes) { effectsFileDecode(bytes); }

inline void readBeamTypes(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    for (const PhaserTypeLine& line : phaserParseTypes(textOf(bytes))) const PhaserType type(line);
}

inline void readTractorSounds(std::span<const uint8_t> bytes) { tractorParseSounds(textOf(bytes)); }

inline void readSaveIndex(std::span<const uint8_t> bytes) {
    const OneFile file(bytes);
    feReadSaveIndex();
}

inline void readAttackPoints(std::span<const uint8_t> bytes) {
    const auto points = attackFileDecode(bytes);
    if (!points) return;
    Ship ship;
    ship.weaponGroups[0].mounts.resize(2);
    Resource* hull = resourceAttach(resourceCreate("Hull", {}), &ship, nullptr);
    resourceAttach(resourceCreate("D01", {}), &ship, hull)->paintObjects.emplace_back();
    attackFileIsValidFor(*points, &ship);
    for (const AttackInfo& info : *points) info.Describe(&ship);
    attackFileEncode(*points);
}

inline void readMacros(std::span<const uint8_t> bytes) {
    Ship ship;
    for (const char* name : {"Warp", "Cloak"})
        resourceAttach(resourceCreate(name, ResourceFlag::working), &ship, nullptr);
    applyPowerMacroText(&ship, textOf(bytes), "fuzzed.pmc");
    applyDamageMacroText(&ship, textOf(bytes), "fuzzed.dmc");
}

inline void readStarSystem(std::span<const uint8_t> bytes) {
    encountersRead(textOf(bytes));
    systemsAllocate(1);
    systemParseZrs("fuzzed.zrs", textOf(bytes), 0);
    systemOrbitExtent(starSystems()[0].location);
    systemsFree();
    encountersFree();
}

inline void readSysFile(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    systemReadSys("a.sys");
}

inline void readObjectDefinition(std::span<const uint8_t> bytes) {
    const ObjectData data = objectDataParse("fuzzed", textOf(bytes));
    for (const ObjectAnimation& animation : data.animations)
        objmgrAnimationFileName(data.animations, data.ranges[0].folder, animation.file);
}

inline void readMemory(std::span<const uint8_t> bytes) {
    MemoryDirectory directory("a");
    MemoryFile(directory, "b").read(bytes, true);
}

inline void readConditions(std::span<const uint8_t> bytes) {
    Ship ship;
    resourceAttach(resourceCreate("Hull", ResourceFlag::working), &ship, nullptr);
    for (LineReader lines(textOf(bytes)); const auto line = lines.next();) {
        ParseConditionLine(&ship, ship.fleeConditions, *line);
        shipFleeConditionHolds(&ship);
    }
}

inline void readAssociations(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    AssocList list;
    assocInit(list, 0, 3);
    const DbFilePtr file = dbfOpen("a.dat", "rb");
    assocReadDb(file, list);
    for (const AssocEntry& entry : list.entries) assocFindVariant(list, entry.key(), -1);
    assocFree(list);
}

inline void readSavegame(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    const DbFilePtr file = dbfOpen("a.sav", "rb");
    exportLoad(file);
    exportGetVariableList();
    exportClear();
}

inline void readConfiguration(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    FakeInput input;
    const Installed<DirectInput> installed(input);
    configRead("options.cfg");
}

inline void readColorScheme(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    winsysLoadColorScheme("a.sch");
}

inline void readRecording(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    FakeClock clock;
    FakeInput input;
    FakeWindow window;
    const Installed<Clock> installedClock(clock);
    const Installed<DirectInput> installedInput(input);
    const Installed<Window> installedWindow(window);
    inputPlaybackStart("a.rec", 0, {});
    for (int i = 0; i < 50; ++i) inputRecordUpdate();
    inputRecordStop();
    inputRecordUpdate();
}

inline void readNebula(std::span<const uint8_t> bytes) {
    nebulaParseFile(textOf(bytes));
    nebulaUpdateAll(0.1f);
    Geometry geometry(textOf(bytes));
    geometry.Move({1, 2, 3});
    geometry.SetScale(2);
    geometry.Contains({});
    stateReset(StateLife::program);
}

inline void readSoundTables(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    sfxLoadResourceRules();
    sfxFreeResourceRules();
    sfxLoadTables();
    sfxUnloadTables();
}

// The small ones, each with a line for a thing.
inline void readLists(std::span<const uint8_t> bytes) {
    const OneFileDatabase database(bytes);
    cdReadList();
    cdFindDiscForFile("VID00100.rlv");
    cdFreeList();
    feReadList("missions.mfl", ':', 80);
    creditsReadLines("credits.txt");
    galaxyBuildTables();
    netScenarioReload();
    netScenarioClear();
}

// With a disc drive of the player's, and a line that the game changes.
inline void readSettings(std::span<const uint8_t> bytes) {
    const DataFolder folder;
    std::ofstream(Files::get().userRoot() + "/settings.txt", std::ios::binary) << textOf(bytes);
    settingsNumber("xRes");
    Files::get().allowFolder("D:\\sounds");
    Files::get().info("D:\\sounds\\a.acm");
    if (!settingsWrite("address", "here") || settingsText("address") != "here") std::abort();
}

// It names files that are deleted: those beside it, and no others.
struct VoiceFolder : OneFile {
    using OneFile::OneFile;
    bool remove(std::string_view name) override {
        if (!name.starts_with("voice\\") || name.find_first_of("\\/", 6) != name.npos) std::abort();
        return true;
    }
};
inline void readMissionNumber(std::span<const uint8_t> bytes) {
    const VoiceFolder folder(bytes);
    dbSelect(dbOpen(std::nullopt, "", ""));
    missionDeleteDataFiles();
    dbCloseAll();
}

struct FileReader {
    std::string_view name;
    void (*read)(std::span<const uint8_t> bytes);
};
inline constexpr FileReader fileReaders[] = {
    {"archive", readArchive},
    {"associations", readAssociations},
    {"savegame", readSavegame},
    {"configuration", readConfiguration},
    {"settings", readSettings},
    {"missionnumber", readMissionNumber},
    {"colorscheme", readColorScheme},
    {"recording", readRecording},
    {"nebula", readNebula},
    {"soundtables", readSoundTables},
    {"lists", readLists},
    {"keys", readKeyFiles},
    {"optionsscreen", readOptionsScreen},
    {"optionvalues", readOptionValues},
    {"bridgescreen", readBridgeScreen},
    {"hudlayout", readHudLayout},
    {"forces", readForces},
    {"memory", readMemory},
    {"conditions", readConditions},
    {"lzss", readLzss},
    {"beamtypes", readBeamTypes},
    {"tractorsounds", readTractorSounds},
    {"saveindex", readSaveIndex},
    {"attackpoints", readAttackPoints},
    {"macros", readMacros},
    {"sound", readSound},
    {"bitmapfont", readBitmapFont},
    {"aaf", readAntialiasedFont},
    {"palette", readPalette},
    {"pcx", readPcx},
    {"bmp", readBmp},
    {"flic", readAnimation},
    {"pointer", readPointer},
    {"strings", readTexts},
    {"language", readTranslations},
    {"filltexture", readFillTexture},
    {"spritemask", readSpriteMask},
    {"starsystem", readStarSystem},
    {"sysfile", readSysFile},
    {"objectdefinition", readObjectDefinition},
};
