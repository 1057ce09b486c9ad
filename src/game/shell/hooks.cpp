#include "game/shell/hooks.h"

#include "base/log.h"
#include "base/text.h"
#include "engine3d/camera.h"
#include "engine3d/light.h"
#include "engine3d/object.h"
#include "engine3d/renderer.h"
#include "engine3d/scene.h"
#include "engine3d/texture.h"
#include "game/builtin/registrar.h"
#include "game/core/clock.h"
#include "game/core/files.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/optionalfiles.h"
#include "game/frontend/movie.h"
#include "game/frontend/options.h"
#include "game/frontend/screenblit.h"
#include "game/picture/images.h"
#include "game/script/interpret.h"
#include "game/shell/mainview.h"
#include "game/shell/pause.h"
#include "game/shell/shellbridge.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/load/soundset.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/ship/show/explosions.h"
#include "game/ship/show/shimmer.h"
#include "game/ship/statusrules.h"
#include "game/sound/music.h"
#include "game/sound/soundservices.h"
#include "game/sound/uisounds.h"
#include "game/world/galaxy.h"
#include "game/world/spaceview.h"
#include "game/zrnet/link/session.h"
#include "platform/settings.h"
#include "Wbx/color.h"
#include "Wbx/input.h"
#include "Wbx/keyboard.h"
#include "Wbx/notices.h"
#include "Wbx/video.h"
#include "Wbx/windows.h"

namespace {

DbFile* fileOf(ObjectFile file) { return static_cast<DbFile*>(file); }

void takeSoundRules() {
    sfxResetAmbient();
    sfxLoadResourceRules();
}

void loadOwnersSounds() {
    ambientSoundsInit();
    for (Ship& ship : ships()) {
        sfxBindShipResourceRules(&ship);
        shipLoadSounds(&ship);
    }
    shipLoadPlayerSounds(shipGetPlayer());
    explosionSoundsPreload();
}

void releaseOwnersSounds() {
    ambientSoundsFree();
    for (Ship& ship : ships()) shipFreeSounds(&ship);
    shipFreePlayerSounds(shipGetPlayer());
    explosionSoundsRelease();
}

char playerRace() {
    const Ship* const player = shipGetPlayer();
    return player ? static_cast<char>(player->raceLetter) : '\0';
}

// What the game's sounds ask of ships, menus, music and movies.
void installSoundServices() {
    sfxSetHooks({.tablesLoaded = takeSoundRules,
                 .tablesUnloaded = sfxFreeResourceRules,
                 .loadOwners = loadOwnersSounds,
                 .releaseOwners = releaseOwnersSounds,
                 .setMovieVolume = movieSetVolume,
                 .setMusicVolume = [](int volume) { musicSetVolume(volume); }});
    uiSetPlayerRaceHook(playerRace);
}

}  // namespace

ObjectFile objFileOpen(std::string_view name, int flags) { return fileOpen(name, flags).release(); }
void objFileClose(ObjectFile file) { dbfClose(fileOf(file)); }
int objFileRead(ObjectFile file, void* buffer, int count) {
    return static_cast<int>(dbfRead(buffer, 1, static_cast<size_t>(count), fileOf(file)));
}
int objFileWrite(ObjectFile file, const void* buffer, int count) {
    return static_cast<int>(dbfWrite(buffer, 1, static_cast<size_t>(count), fileOf(file)));
}
int objFileSeek(ObjectFile file, long offset, ObjectSeek origin) {
    return dbfSeek(fileOf(file), offset, static_cast<int>(origin));
}
long objFileTell(ObjectFile file) { return static_cast<long>(dbfTell(fileOf(file))); }

std::string movieLocaliseName(std::string_view name) {
    constexpr std::string_view letters = "sfgic";  // English, French, German, Italian, Spanish
    std::string localised(name);
    const size_t dot = localised.rfind('.');
    const auto layout = static_cast<size_t>(kbGetLayout());
    if (dot != localised.npos && dot + 1 < localised.size() && layout < letters.size())
        localised[dot + 1] = letters[layout];
    return localised;
}

void mainWindowFlagsHook(std::string_view name, WindowFlags& flags) {
    if (textEqualNoCase(name, "fullscreen")) {
        flags.clear({WindowFlag::startFlags, WindowFlag::draggable});
        flags.set({WindowFlag::neverRaised, WindowFlag::noRaise});
    }
    flags.clear(WindowFlag::aligned);
}

void mainWindowCloseHook(std::string_view name) {
    if (textEqualNoCase(name, mainViewWindowName())) mainForgetViewWindow();
}

void mainWindowDrawHook(std::string_view name) {
    if (textEqualNoCase(name, mainViewWindowName())) cameraInvalidate();
}

NamedWindowHooks mainWindowHooks() {
    return {.create = [](int, std::string_view name,
                         WindowFlags& flags) { mainWindowFlagsHook(name, flags); },
            .select = {},
            .close = [](int, std::string_view name) { mainWindowCloseHook(name); },
            .display = [](int, NamedWindow& window, const uint8_t*, int,
                          int) { mainWindowDrawHook(window.name); }};
}

void installSceneServices() {
    objectSetFileHooks({.open = objFileOpen,
                        .close = objFileClose,
                        .read = objFileRead,
                        .seek = objFileSeek,
                        .write = objFileWrite,
                        .tell = objFileTell});
    objectLibServices() = {.frameStartTime = mainGetFrameStartTime,
                           .frameTimeMs = mainGetFrameTimeMs,
                           .gameTime = clockGetGameTime,
                           .atmosphereFogAt = atmosphereFogAt,
                           .atmosphereGetFogAlpha = atmosphereGetFogAlpha,
                           .cloakDrawEffect = cloakDrawEffect,
                           .movieFrameBuffer = movieFrameBuffer};
    sceneSetHooks({.mapPath = interpretMapPath, .aimMainLight = [](const Vector& place) {
                       if (const Object3D* const sun = spaceGetSunObject())
                           mainLightForward(place - sun->position);
                   }});
    sceneSetObjectLoader(
        [](std::string_view path, std::string_view pool, float x, float y, float z) {
            return objectLoadWithName(mainResolvePath(path), pool, x, y, z);
        });
    lightSetLocationHook([](const Location& location) { return spaceIsCurrentLocation(location); });
}

void installHooks() {
    shellInstallServices();
    logSetOptionalTest(fileIsOptional);
    d3d_InstallVideoRenderer();
    inputSetActivateCallback(mainOnActivate);
    // A network game and its lobby go on while this player looks at something else.
    inputSetIdleCallback([] { return netPhase() != NetPhase::none; });
    videoSetPaletteChangedHook(mainOnNewPalette);
    imageSetNameHook([](std::string_view name) { return mainResolvePath(name); });
    objectSetImageLoader([](std::string_view name) { return imageLoadRemapped(name); });
    objectSetRawImageLoader([](std::string_view name) { return imageLoad(name); });
    objectSetAlphaImageLoader(imageLoadWithAlpha);
    colorSetNameHook(mainResolvePathText);
    interpretSetOutput(winsysDebugWindowPrint);
    interpretSetPathHook(mainResolvePathText);
    nwinSetHooks(mainWindowHooks());
    builtinsInstall();
    shellInstallBridge();
    installSoundServices();
}

bool displayReadSettings() {
    SharedState& shared = mainShared();
    const auto width = settingsNumber("xRes"), height = settingsNumber("yRes");
    if (width) shared.displayWidth = *width;
    if (width && height) shared.displayHeight = *height;
    const auto device = width && height ? settingsText("DisplayDevice") : std::nullopt;
    if (width && height) shared.displayDevice = device.value_or("");
    return width && height && device;
}
