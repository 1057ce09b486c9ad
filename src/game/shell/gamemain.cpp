#include "game/shell/gamemain.h"

#include "base/log.h"
#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/camera.h"
#include "engine3d/library.h"
#include "engine3d/light.h"
#include "engine3d/object.h"
#include "engine3d/polyrender.h"
#include "engine3d/renderer.h"
#include "engine3d/sprite.h"
#include "engine3d/texture.h"
#include "game/core/clock.h"
#include "game/core/config.h"
#include "game/core/debug.h"
#include "game/core/debugmemory.h"
#include "game/core/events.h"
#include "game/core/files.h"
#include "game/core/forcefeedback.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/paths.h"
#include "game/core/version.h"
#include "game/frontend/discs.h"
#include "game/frontend/menu.h"
#include "game/frontend/movie.h"
#include "game/frontend/movie/sprites.h"
#include "game/frontend/options.h"
#include "game/frontend/pointer.h"
#include "game/frontend/screenblit.h"
#include "game/hud/images.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/dispatch.h"
#include "game/hud/keys/joykeys.h"
#include "game/hud/keys/joystick.h"
#include "game/hud/keys/keys.h"
#include "game/hud/keys/scriptkeys.h"
#include "game/hud/keys/steering.h"
#include "game/hud/layout.h"
#include "game/picture/aaf.h"
#include "game/picture/flic.h"
#include "game/picture/icons.h"
#include "game/picture/images.h"
#include "game/screen/dialog/frames.h"
#include "game/screen/history.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/screen/screenstart.h"
#include "game/screen/widget.h"
#include "game/script/interpret.h"
#include "game/shell/configread.h"
#include "game/shell/design/designtools.h"
#include "game/shell/design/painttool.h"
#include "game/shell/framerate.h"
#include "game/shell/hooks.h"
#include "game/shell/mainview.h"
#include "game/shell/mission.h"
#include "game/shell/missiondata.h"
#include "game/shell/screenshots.h"
#include "game/shell/switches.h"
#include "game/shell/tick.h"
#include "game/shell/viewblits.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/damageparams.h"
#include "game/ship/load/debris.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipload.h"
#include "game/ship/show/effects.h"
#include "game/ship/show/starfield.h"
#include "game/sound/audiofiles.h"
#include "game/sound/music.h"
#include "game/sound/sfx.h"
#include "game/sound/soundlib.h"
#include "game/sound/soundservices.h"
#include "game/sound/uisounds.h"
#include "game/station/library.h"
#include "game/text/langstring.h"
#include "game/text/stringsfile.h"
#include "game/text/strmgr.h"
#include "game/world/galaxy.h"
#include "game/world/objects.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/netgame.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/window.h"
#include "Wbx/assoc.h"
#include "Wbx/color.h"
#include "Wbx/database.h"
#include "Wbx/debug.h"
#include "Wbx/dialogs.h"
#include "Wbx/entry.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/keyboard.h"
#include "Wbx/memory.h"
#include "Wbx/mouse.h"
#include "Wbx/screenshot.h"

#include <algorithm>
#include <cstdio>
#include <memory>

namespace {

constexpr uint64_t neededSpace = 12582912;
constexpr int videoMode = 1;
constexpr int gameFont = 100;
constexpr int ticksPerSecond = 1000;
constexpr int subtitleFont = 104;
constexpr int keyEnter = 13;

struct Game {
    std::unique_ptr<NamedLock> autorunLock;
    std::string programDir;
    Switches switches;
    std::unique_ptr<FileStream> secondLog;
    bool worldDefinitions = false;  // classes of ships and objects are loaded
    int dumpNumber = 0;             // next "sc%06d.rix"
};
ProgramState<Game> game;

// The game can't go on. The screen, if there is one, comes back before the program ends.
void refuse(std::string_view reason) {
    std::fprintf(stderr, "%.*s\n", static_cast<int>(reason.size()), reason.data());
    nwinShutdown();
    game->autorunLock.reset();
    Process::get().exit(1);
}

void tellBroken(std::string_view file) {
    logDataFault(file, 0, "", "missing or damaged in " + Files::get().dataFolder());
}

// --- Start-up, in its order -------------------------------------------------------------------

void findProgram(const char* path) {
    const std::string_view name = path;
    game->programDir = name.substr(0, std::min(name.rfind('\\'), name.size()));
    objectSetTexturePath("");
    pathSettings() = {};
}

void checkDisk() {
    const auto space = Files::get().freeSpace("");
    if (!space || *space >= neededSpace) return;
    mouseShowCursor();
    Process::get().errorBox("Insufficient disk space to run Vostrane: Varkesh Dromery.",
                            "Low Disk Space Notification");
    refuse("Insufficient disk space");
}

void openDatabases() {
    dbSetAllocators({});
    assocSetAllocators({});
    const bool hasArchive = dbOpen("data.dat", "", "");
    // Loose files may replace the archive, and then one of them is the first font.
    if (!hasArchive && (Files::get().info("data.dat") || !Files::get().info("font0.fon")))
        tellBroken("data.dat");
    if (!hasArchive && !dbOpen(std::nullopt, "", "")) {
        std::fputs("Error initializing database subsystem\n", stdout);
        refuse("Error initializing database subsystem");
    }
    patchInit();
    dbSetMainDatabase(dbGetCurrent());
    langInit();
    if (game->switches.debugTarget == DebugTarget::file)
        Files::get().openLog(game->switches.debugFile, false);
}

void showIcon() {
    const Image image = imageLoad("window.gfx");
    if (!image || image.width != image.height) return;
    const ImagePalette& palette = imageGetPalette();
    std::vector<uint32_t> pixels;
    for (const uint8_t index : image.pixels) {
        const uint8_t* const color = &palette[size_t{index} * 3];
        const auto rgb = static_cast<uint32_t>(color[0] << 16 | color[1] << 8 | color[2]);
        pixels.push_back(index == 0 ? 0 : 0xFF000000 | rgb);
    }
    Window::get().setIcon(pixels);
}

void startScreen() {
    memSetAllocators({});
    nwinStartVideo(videoMode, WinsysStartFlag::backBuffer);
    if (!colorTableWasLoaded()) tellBroken(mainResolvePathText("color.pal"));
    cameraSetResolution(displayWidth(), displayHeight());
    showIcon();
    nwinSetEnableImages({}, {}, {});

    if (!fileExists("qel.cfg")) tellBroken("qel.cfg");
    configRead("qel.cfg");
    if (!textEqualNoCase(mainGetVersionString(), gameVersion))
        refuse("\"qel.cfg\" is missing or belongs to another version");
}

void readPlayerFiles() {
    joystickInit();
    stringsInit();
    configRead("options.cfg");
    hudLayoutLoad("vhud.sdf");
    keyfuncLoadAll();
    mainShared().forceFeedback = FFInit() >= 0;
    if (mainHasForceFeedback())
        debugPrint("Force-feedback support detected!\n");
    else
        debugPrint("No force-feedback.\n");
    for (const char* const defaults : {"default.kmf", "defoptns.kmf"})
        if (!fileExists(defaults)) logMissing("defaults", defaults);
    keyfuncLoadAssignments("default.kmf");
    keyfuncLoadAssignments("custom.kmf");
    optionsReadValues("defoptns.kmf");
    optionsReadValues("options.kmf");
    inputSetPauseKey(-1, {});
    // The windows' own pictures are black where the space outside is.
    inputSetScreenshotKey(keyAltC, [](int, int, auto, auto) {
        screenshotSave();
        return 0;
    });
}

// A calibration is kept for the day that the player takes the stick up again.
void noteUnusedJoystick() {
    bool calibrated = false;
    (void)configForEach("options.cfg", [&](std::string_view key, std::string_view value) {
        if (textEqualNoCase(key, "joystick")) calibrated = textTokens(value, " \t").size() >= 10;
    });
    if (mainGetUseJoystick() || calibrated) return;
    if (configWriteValue("options.cfg", "joystick = -1\n") != 0)
        std::fputs("\"options.cfg\" could not be written\n", stderr);
}

void startFonts() {
    if (aafLoadFonts() == -1) debugPrint("No antialiased fonts\n");
    fontAddManager(aafManager());
    fontSelect(gameFont);
}

void logToDebugOutput(std::string_view line) {
    const std::string text = std::string(line) + '\n';
    if (debugPrintString(text) == -1) std::fputs(text.c_str(), stderr);
}

void startDebugOutput() {
    if (game->switches.debugTarget != DebugTarget::none) logSetSink(logToDebugOutput);
    DebugSink sink = nullptr;
    switch (game->switches.debugTarget) {
        case DebugTarget::none:
            return;
        case DebugTarget::monoScreen:
            debugUseMono();
            objectSetMessageSink(debugPrintString);
            return;
        case DebugTarget::window:
            sink = winsysDebugWindowPrint;
            break;
        case DebugTarget::file:
            sink = debugFileOutput;
            break;
        case DebugTarget::debugger:
            sink = debugOutputString;
            break;
    }
    debugSetOutput(sink);
    objectSetMessageSink(sink);
}

void startSound() {
    soundSetHardware3D(false);
    soundSetup(sfxGetSetting(sfxSoundEnabled));
    musicOpenList();
}

void start3DLibrary() {
    objectSetClock(mainGetFrameTimeMs, ticksPerSecond);
    installSceneServices();
    if (const int failures = objectLibInit()) {
        soundClose();
        const std::string text = objectLibErrorText(failures);
        std::printf("%s\n", text.c_str());
        refuse(text);
    }
    objectSetTickSource(clockGetGameTimeMs);
    objectSetTickRate(ticksPerSecond);
}

void loadWorldDefinitions() {
    if (std::exchange(game->worldDefinitions, true)) return;
    objmgrLoadDefinitions();
    shipsInitClasses();
    objmgrInit();
    shipsInit();
    missionCreateNullObject();
}

void prepareScreens() {
    libraryCreate(mainLibrary);
    librarySetDatabaseLocation(mainLibrary, "");
    if (!Files::get().makeFolder(".\\savegame")) debugPrint("Couldn't make the savegame folder\n");
    constexpr std::string_view frame = "dlg3x3.gfx";
    dialogSetOptionWindow(0, 0, 0, 0, frame);
    dialogSetReplyWindow(0, 0, 0, 0, frame);
    dialogSetBorder(24, 14);
    mainSaveBlits();
    blitHookWbxOnly();
}

// False when they want no game.
bool readSwitches(int argc, const char* const* argv) {
    game->switches = switchesRead(argc, argv);
    if (game->switches.outcome != Switches::Outcome::run) {
        game->autorunLock.reset();
        if (game->switches.outcome != Switches::Outcome::showedHelp)
            Process::get().exit(game->switches.outcome == Switches::Outcome::incomplete);
        return false;
    }
    mainShared().printsTextureProfile = !game->switches.textureProfile;
    if (game->switches.secondLog) game->secondLog = Files::get().openLog("zrdbg2.txt", false);
    return true;
}

bool prepareProgram(int argc, const char* const* argv) {
    std::setvbuf(stdout, nullptr, _IONBF, 0);
    winsysSetTitle(std::string("Varkesh Dromery v") + gameVersion);
    lightInitTables();
    game->autorunLock = Process::get().lockName("QuenmarchGenericAutorunMutex");
    if (!game->autorunLock) debugPrint("Couldn't create mutex\n");
    randSetSeed(0);
    findProgram(argc > 0 ? argv[0] : "");
    checkDisk();
    polySetRenderLevel(6);
    strmgrInit();
    return readSwitches(argc, argv);
}

void startLibraries() {
    installHooks();
    displayReadSettings();
    d3d_SetDisplayDevice(displayDevice());
    uikitInit();
    openDatabases();
    startScreen();
    readPlayerFiles();
    startFonts();
    startDebugOutput();
    startSound();
    cameraLibStartup();
    movieInit();
    movieSetOptions(subtitleFont);
    movieSetNameHook(movieLocaliseName);
    cdReadList();
    keyRegisterFunctions();
    keyStackReset();
    start3DLibrary();
}

void startGame() {
    interpretInitOpcodes();
    eventInit();
    feLoadMainButtons();
    loadWorldDefinitions();

    sfxLoadTables();
    ambientSoundsInit();
    explosionsInit();
    galaxyInstall();
    hudLoadImages();
    flicInit();
    screenshotsCount();
    mainRestartFrameRateText();
    prepareScreens();
    effectsInitTables();
    netStartup();
    shipAddDiedCallback(mainViewShipDeleted);
    mouseShow();
    inputAddBackgroundTask(mainTick);
    readShipDefaultFile();
}

bool runFirstScript() {
    const std::string name = mainResolvePathText("main.int");
    ScriptProgram* const program = interpretLoadProgram(name);
    if (!program) {
        tellBroken(name);
        return false;
    }
    const ProgramHold hold(program);
    interpretListProgram(program);
    return true;
}

// --- The main loop ------------------------------------------------------------------------------

void dispatchKey(int code) {
    scriptKeysSetEnabled(1);
    keyProcessFrame(joyKeyPoll(code));
}

// The chat line and the list of players take keys before the game does.
void offerKey(int code, int (*take)(int code), void (*close)(int)) {
    const int answer = take(code);
    if (answer == 0) {
        close(0);
        scriptKeysSetEnabled(1);
    } else if (answer == -1) {
        dispatchKey(code);
        scriptKeysSetEnabled(0);
    }
}

void handleEvent(int code) {
    if (code == eventMouse) {
        if (mainShipEditIsOn())
            mainPickPolygonTool();
        else if (mainObjEditIsOn())
            mainNameTargetTool();
        return;
    }
    if (code == keyEnter && netGameActive()) {
        scriptKeysSetEnabled(0);
        chatSetEntryMode(1);
    }
    if (chatIsEntryMode())
        offerKey(code, chatHandleKey, chatSetEntryMode);
    else if (netOverlayShown())
        offerKey(code, netPlayerListKey, netSetOverlayShown);
    else
        dispatchKey(code);
}

// A capture tool beside the game makes the ".rix" file; the game gives it its number.
void dumpScreen() {
    winsysScreenshot();
    const std::string from = "screen00.rix";
    const std::string to = textFormat("sc%06d.rix", game->dumpNumber++);
    if (Files::get().rename(from, to)) return;
    debugPrint("Unable to rename file %s to file %s\n", from.c_str(), to.c_str());
    mainToggleScreenDumping();
}

void runLoop() {
    for (;;) {
        handleEvent(nwinPollInput());
        debugFlushTypedLine();
        if (mainQuitRequested()) return;
        if (mainScreenDumpingIsOn()) dumpScreen();
        frameWait();
    }
}

// --- Shut-down, in its order --------------------------------------------------------------------

void shutDown() {
    FFShutdown();
    netShutdown();
    if (const double rate = mainAverageFrameRate()) debugPrint("Frames per second:  %g.\n", rate);
    interpretFreeAll();
    cdFreeList();
    noteUnusedJoystick();
    mainRemoveView();

    libraryDelete(mainLibrary);
    keyFreeAll();
    interpretCleanup();
    movieSpritesFree();
    missionDeleteDataFiles();
    galaxyFree();
    mainFreeMissionWorld();

    explosionsFree();
    ambientSoundsFree();
    sfxUnloadTables();
    if (std::exchange(game->worldDefinitions, false)) {
        mainSetViewShip(nullptr);
        missionForgetNullObject();
        objmgrFreeDefinitions();
        shipsFreeClasses();
    }

    eventFreeAll();
    aafFreeFonts();
    stringsClose();
    nwinShutdown();
    uikitShutdown();
    objectLibShutdown();
    hudFreeImages();
    effectsFreeTables();
    flicShutdown();
    joystickStub();
    cameraLibShutdown();
    movieShutdown();
    musicShutdown();
    soundClose();
    audioFileHooksFree();
    iconMgrClose();
    feShutdown();
    spriteModuleShutdown();
    objectLibStartup();
    damageParamsFree();
    strmgrFree();

    game->autorunLock.reset();
    langFree();
    debugMemReport();
}

}  // namespace

void gameMain(int argc, const char* const* argv) {
    if (!prepareProgram(argc, argv)) return;
    startLibraries();
    startGame();
    const bool hasScript = runFirstScript();
    if (hasScript) runLoop();
    shutDown();
    if (!hasScript) Process::get().exit(1);
}

const std::string& mainGetProgramDir() { return game->programDir; }

int debugFileOutput(std::string_view text) {
    const auto file = Files::get().openLog(game->switches.debugFile, true);
    if (file && file->write(text.data(), text.size()) == text.size() && file->close()) return 1;
    return 0;
}
