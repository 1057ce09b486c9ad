#include "game/screen/dialog/media.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/bridge/fullscreen.h"
#include "game/bridge/viewer.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/gamestate.h"
#include "game/frontend/discs.h"
#include "game/frontend/movie.h"
#include "game/frontend/pointer.h"
#include "game/hud/keys/controllers.h"
#include "game/picture/images.h"
#include "game/screen/dialog/messages.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/screen/thermo.h"
#include "game/screen/windowimages.h"
#include "game/script/calls.h"
#include "game/ship/ship.h"
#include "game/sound/soundlib.h"
#include "game/sound/voiceclip.h"
#include "platform/window.h"
#include "Wbx/color.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"

#include <set>
#include <utility>

namespace {

enum class Taken { nothing, frontEnd, station, bridge };  // from where the screen was taken

struct Media {
    int flags = dialogSubtitlesOff;
    bool paused = false, quit = false;
    ProcRef callback;
    std::string fullscreenName = "fullscreen";

    MediaKind kind = MediaKind::none;
    DialogText name;  // still to be reported
    int textWindow = -1;
    Ref<Sound> sound;
    bool silentClip = false;  // it takes its time on the voice channel
    DialogText heldVoice;

    int scopes = 0;
    Taken taken = Taken::nothing;
    bool stationHasViewer = false;
    bool movieColors = false;   // the color tables are those of movies
    bool moviePalette = false;  // the last medium was a movie
    std::set<std::string> discsAskedFor;
};
ProgramState<Media> media;

bool subtitlesOn() { return !(media->flags & dialogSubtitlesOff); }

// The last three characters of a long name are its extension.
GamePath moviePath(std::string_view name) {
    constexpr size_t longest = 8, extension = 3;
    if (name.size() <= longest) return mainResolvePath(std::string(name) + ".mmf");
    const size_t base = name.size() - extension;
    std::string path = mainResolvePath(std::string(name.substr(0, base)) + ".mmf").text();
    path.resize(path.rfind('.') + 1);
    return GamePath(path.append(name.substr(base)));
}

bool voiceExists(const std::string& name) {
    const bool ofMission = !name.empty() && std::string_view("dDgG").find(name[0]) == name.npos;
    if (ofMission) dbSelectMission(1);
    const bool found = fileExists(mainResolvePath(name + ".msf"));
    if (ofMission) dbSelectMission(0);
    return found;
}

void setMovieTextColor() { nwinSetTextColor(1, 156 / 255.0f, 25 / 255.0f); }

// A station goes on below a window of its own.
constexpr const char* overStation = "medium";

void coverStation() {
    media->stationHasViewer = viewerIsActive();
    viewerSetActive(false);
    colorPaletteStackPush();
    nwinCreate(overStation, 0, 0, nwinScreenWidth(), nwinScreenHeight(), 0, WindowFlag::topLayer);
    nwinPushSelect(overStation);
}

void uncoverStation() {
    nwinPopSelect();
    nwinDelete(overStation);
    colorPaletteStackPop();
    nwinRefresh();
    colorSetPalette(colorGetTablePalette());
    viewerSetActive(media->stationHasViewer);
}

void takeScreen() {
    if (media->taken != Taken::nothing) return;
    if (Ship* const player = shipGetPlayer(); !player) {
        media->taken = Taken::frontEnd;
        colorPaletteStackPush();
        nwinSelectByName(media->fullscreenName);
    } else if (stationIsActive()) {
        media->taken = Taken::station;
        thermoSuspendDraw(true);
        coverStation();
    } else {
        media->taken = Taken::bridge;
        fullScreenEnter(player, FullScreenUse::other);
    }
    setMovieTextColor();
}

Taken giveScreenBack() {
    const Taken taken = std::exchange(media->taken, Taken::nothing);
    switch (taken) {
        case Taken::nothing:
            return taken;
        case Taken::frontEnd:
            colorPaletteStackPop();
            break;
        case Taken::station:
            uncoverStation();
            thermoSuspendDraw(false);
            break;
        case Taken::bridge:
            fullScreenLeave();
            break;
    }
    media->movieColors = false;
    nwinResetTextColor();
    mouseRefresh();
    return taken;
}

void clearScreen() {
    nwinSelectByName(media->fullscreenName);
    nwinFill(0, 0, 0);
    colorRestorePalette();
    nwinRefresh();
    colorSetPalette(colorGetTablePalette());
}

void showMovie(std::string_view name) {
    mouseHide();
    takeScreen();
    if (!std::exchange(media->movieColors, true)) {
        colorLoadTable("movies.pal");
        setMovieTextColor();
        mouseRefresh();
    }
    movieSetFlags(subtitlesOn() ? movieCentered | movieSubtitled : movieCentered);
    const int window = nwinGetWbxId();
    winsysWindowFillRect(window, 0, 0, nwinGetWidth(), nwinGetHeight(), 0);
    nwinRefresh();
    moviePlayInWindow(window, moviePath(name));
}

void showStill(std::string_view name) {
    dialogDeleteSound();
    const Image picture = imageLoad(std::string(name) + ".gfx");
    if (!picture) return;
    const ImagePalette palette = imageGetPalette();
    takeScreen();
    media->movieColors = false;
    colorBuildTables(palette);
    colorRestorePalette();
    nwinBlitScaled(picture.pixels.data(), picture.width, picture.height, 0, 0, 640, 480);
    nwinRefresh();
    mouseRefresh();
    colorSetPalette(colorGetTablePalette());
}

// A movie's first and last colors are not for text.
void rebuildColorsAfterMovie() {
    ColorPalette palette;
    std::ranges::transform(colorGetPalette(), palette.begin(),
                           [](uint8_t value) { return static_cast<uint8_t>(value << 2); });
    std::array<uint8_t, 256> excluded{};
    excluded.front() = excluded.back() = 1;
    colorBuildTables(palette, excluded);
}

void dialogVoiceDone(const std::string& name) {
    media->sound.reset();
    media->silentClip = false;
    if (media->paused)
        media->heldVoice = name;
    else
        dialogReportMedia(name);
}

void reportName() {
    if (const DialogText name = std::exchange(media->name, {})) dialogReportMedia(*name);
}

}  // namespace

// --- Switches -----------------------------------------------------------------------------------

int dialogGetFlags() { return media->flags; }

void dialogToggleFlags(int bits) {
    const bool all = (media->flags & bits) == bits;
    media->flags = all ? media->flags & ~bits : media->flags | bits;
}

void dialogSetFlag(DialogFlag flag, bool set) {
    if (((media->flags & flag) != 0) != set) dialogToggleFlags(flag);
}

void dialogSetPauseFlag(bool paused) { media->paused = paused; }
bool dialogIsPaused() { return media->paused; }
void dialogSetMediaCallback(ProcRef callback) { media->callback = std::move(callback); }

void dialogSetFullscreenName(std::string_view name) {
    media->fullscreenName = name.empty() ? "fullscreen" : screenName(name);
}

// --- Media --------------------------------------------------------------------------------------

MediaKind dialogFindMedia(std::string_view wanted, MediaSearch search) {
    if (textEqualNoCase(wanted, noMedia)) return MediaKind::none;
    const std::string name(wanted);
    if (search == MediaSearch::all && name.starts_with("VID")) {
        const GamePath path = moviePath(name);
        debugPrint("ZR - Searching for movie %s\n", path.c_str());
        if (fileExists(path)) return MediaKind::movie;
        if (textEqualNoCase(name, "VID00100")) return MediaKind::absentIntro;
        if (media->discsAskedFor.insert(name).second && cdShowSwapScreen(path) && fileExists(path))
            return MediaKind::movie;
    }
    if (voiceExists(name)) return MediaKind::sound;
    return fileExists(mainResolvePath(name + ".gfx")) ? MediaKind::still : MediaKind::none;
}

MediaKind dialogShowMedia(std::string_view name) {
    if (textEqualNoCase(name, noMedia)) return MediaKind::none;
    const MediaKind kind = dialogFindMedia(name);
    media->moviePalette = kind == MediaKind::movie;
    switch (kind) {
        case MediaKind::none:
            debugPrint("Warning: Absolutly no media resources found for file %s.\n",
                       std::string(name).c_str());
            if (!name.empty()) logMissing("voice, movie or picture", name);
            [[fallthrough]];
        case MediaKind::absentIntro:
            return kind;
        case MediaKind::sound:
            dialogPlayVoice(name);
            break;
        case MediaKind::movie:
            showMovie(name);
            break;
        case MediaKind::still:
            showStill(name);
            break;
    }
    media->name = name;
    return kind == MediaKind::sound && !media->sound ? MediaKind::none : kind;
}

MediaKind dialogStartMedia(std::string_view name) { return media->kind = dialogShowMedia(name); }

bool dialogMediaNeedsText() {
    return media->kind == MediaKind::none || media->kind == MediaKind::absentIntro ||
           (media->kind == MediaKind::sound && subtitlesOn());
}

void dialogOpenMediaText(const DialogText& title, const DialogText& text, int y,
                         int justification) {
    dialogCloseMediaText();
    if (media->moviePalette) rebuildColorsAfterMovie();
    const int window = dialogOpenWindow(title, text, y, true, justification);
    media->textWindow = window != 0 ? window : -1;
}

bool dialogMediaDone(bool clicksAllowed) {
    switch (media->kind) {
        case MediaKind::movie:
            return !movieIsPlaying();
        case MediaKind::sound:
            return (clicksAllowed && media->textWindow != -1 && dialogClicked()) ||
                   !dialogSoundPlaying();
        case MediaKind::still:
            return true;
        default:
            return !clicksAllowed || media->textWindow == -1 || dialogClicked();
    }
}

void dialogSilenceMedia() {
    if (media->kind == MediaKind::movie)
        dialogMovieStopKeepFrame();
    else if (media->kind == MediaKind::sound || media->silentClip)
        voiceStop();
}

void dialogMediaStop() {
    const MediaKind kind = media->kind;
    if (kind != MediaKind::sound || !dialogSoundPlaying()) media->kind = MediaKind::none;
    if (kind == MediaKind::movie || kind == MediaKind::still)
        reportName();
    else
        dialogCloseMediaText();
}

void dialogCloseMediaText() {
    if (media->textWindow == -1) return;
    winsysWindowDelete(std::exchange(media->textWindow, -1));
    reportName();
}

void dialogForgetMediaName() { media->name.reset(); }

void dialogPlayVoice(std::string_view name) {
    constexpr unsigned modeFlags = 6, formatFlags = 8;
    voiceStop();
    if (!mmQueueEnabled()) return;
    Sound* sound = nullptr;
    const bool taken = voicePlay(std::string(name) + ".msf", &sound, modeFlags, formatFlags, 0,
                                 [name = std::string(name)] { dialogVoiceDone(name); });
    media->sound = sound;
    media->silentClip = taken && !sound;
}

bool dialogSoundHeld() { return media->sound.get() != nullptr; }
bool dialogSoundPlaying() { return dialogSoundHeld() && soundIsPlaying(media->sound.get()); }

void dialogDeleteSound() {
    if (dialogSoundHeld()) voiceStop();
}

void dialogMovieStopKeepFrame() {
    if (movieIsPlaying()) {
        movieRequestStop();
        movieStep();
    }
    const std::optional<MovieLastFrame> frame = movieGetFrameInfo();
    if (!frame) return;
    nwinBlitScaled(frame->pixels.data(), frame->sourceWidth, frame->sourceHeight, frame->x,
                   frame->y, frame->width, frame->height);
    nwinRefreshRect(frame->x, frame->y, frame->x + frame->width, frame->y + frame->height);
}

void dialogReportMedia(std::string_view name) {
    const ProcRef callback = media->callback;
    const ScriptArg argument[] = {name};
    if (callback) interpretCallProcedure(callback.program(), callback.procedure(), argument);
}

void dialogReportHeldVoice() {
    if (const DialogText name = std::exchange(media->heldVoice, {})) {
        debugPrint("------------------------------Calling pending callback 1\n");
        dialogReportMedia(*name);
    }
}

void dialogDropHeldVoice() { media->heldVoice.reset(); }

// --- Waiting ------------------------------------------------------------------------------------

DialogScope::DialogScope(Afterwards afterwards) : afterwards_(afterwards) {
    if (media->scopes++ > 0) return;
    keyfuncEndHolds();
    media->quit = media->moviePalette = false;
    winsysSetWindowDrawHook(1);
}

DialogScope::~DialogScope() {
    if (--media->scopes > 0) return;
    keyfuncEndHolds();
    // The bridge and the stations have drawn themselves again.
    const bool fromFrontEnd = giveScreenBack() == Taken::frontEnd;
    if (fromFrontEnd && afterwards_ == Afterwards::clearScreen) clearScreen();
    media->quit = media->moviePalette = false;
    media->discsAskedFor.clear();
    winsysSetWindowDrawHook(0);
}

KeptPointer::KeptPointer() : wasHidden_(mouseIsHidden()) {}

KeptPointer::~KeptPointer() {
    if (wasHidden_) {
        mouseHide();
        return;
    }
    mouseRefresh();
    mouseShow();
}

int dialogPoll() {
    const int code = nwinPollInput();
    frameWait();
    return code;
}

void dialogDrainInput() {
    keyfuncEndHolds();
    while (!mainQuitRequested() && dialogPoll() != eventNone) {
    }
}

bool dialogIsSkipKey(int code) { return code == ' ' || code == keyEscape; }
void dialogRequestQuit(bool quit) { media->quit = quit; }
bool dialogQuitRequested() { return media->quit || mainQuitRequested(); }

// --- A message whose caller does the polling ----------------------------------------------------

MediaKind dialogScriptMediaStart(const DialogText& title, const DialogText& text,
                                 std::string_view name) {
    dialogCloseMediaText();
    const MediaKind kind = dialogStartMedia(name);
    if (dialogMediaNeedsText())
        dialogOpenMediaText(title, text, dialogCentered, dialogLook().reply.justification);
    return kind;
}

MediaProgress dialogScriptMediaPoll(int code) {
    const bool hasText = media->textWindow != -1;
    if (!hasText && media->kind != MediaKind::movie) return MediaProgress::nothingShown;
    if (dialogQuitRequested()) return MediaProgress::quit;
    if (dialogIsSkipKey(code)) return MediaProgress::skipped;
    return dialogMediaDone(hasText) ? MediaProgress::done : MediaProgress::running;
}

void dialogScriptMediaEnd(bool stop) {
    if (stop) dialogSilenceMedia();
    dialogMediaStop();
}

int dialogScriptMediaState() { return media->textWindow; }
