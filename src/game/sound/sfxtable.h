// The game's effect sounds by number: what "sounds.dat" says of each, the pools of sounds that are
// loaded before they are needed, and the opening of single files.
#pragma once

#include "game/sound/soundids.h"
#include "game/sound/soundlib.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

constexpr int sfxIdCount = 134;
constexpr int sfxNone = -1;  // no sound

// What most operations of the game's sound layer answer.
enum SfxStatus {
    sfxDone = 1,
    sfxNoFile = 2,
    sfxPastEnd = 3,
    sfxNoVariants = 4,
    sfxNotLoaded = 6,
    sfxAlternate = 7,
};

// A place for one sound that its owner starts again and again.
struct SoundSlot {
    // The shared ones (sfxSlot). The first nine are those of PlayerSound, in ship/life.
    enum : int {
        engine = 0,
        hum = 2,
        turnStart = 9,
        stopStart = 10,
        reverseStart = 11,
        reverseEnd = 13,
        breakdownStart = 14,
        breakdownLoop = 15,
        breakdownEnd = 16,
        nebula = 21,
        videoStatic = 22,
        coronaHeat = 23,
        turbulence = 24,
        gasGiant = 25,
        blackHole = 26,
        ring = 27,
        asteroidBelt = 28,
        transporter = 30,
        scan = 31,
        probeLaunch = 32,
        destructCover = 33,
        targetLock = 34,
        chosenSystem = 36,
        chosenSector = 37,
        engage = 38,
        powerOn = 39,
        powerOff = 40,
        script = 43,
        engineeringStation = 44,  // from here on the stations' ambiences
        commStation = 45,
        securityStation = 46,
        medicalStation = 47,
        scienceStation = 48,
        libraryStation = 49,
        weaponsStation = 50,
        helmStation = 51,
        damageStation = 52,
    };

    Ref<Sound> sound;
    unsigned flags = 0;  // the owner's own
};

int sfxLoadTables();
int sfxUnloadTables();
bool sfxTablesLoaded();

int sfxIdFromName(std::string_view name);
bool sfxHasName(std::string_view name);  // otherwise it has another one's id
int sfxDetailFromName(std::string_view word);
int sfxMemStreamFromName(std::string_view word);

struct SfxVariantInfo {
    std::string fileName;  // without extension
    int number = 1;
    float value1 = 0, value2 = 0, level = 1;
    int detail = 0;  // from which sound quality on it is heard
    float minDistance = 1000, maxDistance = 30000;
};
int sfxGetVariantCount(int id);
int sfxGetVariant(int id, int variant, SfxVariantInfo& out);
int sfxGetVariantAlternate(int id, int variant, int& alternate, int& memoryStream);
int sfxResolveId(int id);  // what is played for it at the present quality

// Whoever preloads an id releases that same id, once for each time.
int sfxPreloadId(int id, unsigned modeFlags, unsigned formatFlags);
int sfxReleaseId(int id);
// One of the id's variants by chance, or a certain one. The slot stays empty when the player's
// quality leaves it out.
int sfxLoad(SoundSlot& slot, int id, unsigned modeFlags, unsigned formatFlags, int kind);
int sfxLoadVariant(SoundSlot& slot, int id, int variant, unsigned modeFlags, unsigned formatFlags,
                   int kind);

// Kinds of files: effects, loops in stereo, and four kinds of spoken lines.
enum SfxFileKind { sfxEffect, sfxLoop, sfxReply, sfxAcknowledge, sfxReport, sfxDialogue };
int sfxOpenFile(SoundSlot& slot, std::string_view baseName, unsigned modeFlags,
                unsigned formatFlags, int kind);

// --- For the game's sound layer -----------------------------------------------------------------

struct SfxTarget;

// One of the sounds that are kept ready for an id.
struct SfxInstance {
    Ref<Sound> sound;
    std::shared_ptr<const SfxTarget> target;  // whom it follows, or nobody
};
std::vector<SfxInstance>& sfxInstances(int id);

// All effect sounds; the visitor may delete them.
void sfxForEachEffect(const std::function<void(Sound*)>& visit);
int sfxLoadedBytes();
