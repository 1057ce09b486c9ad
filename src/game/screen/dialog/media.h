// What goes with a reply or a message: a voice clip, a movie or a still picture, found by its name;
// the window with its text; and the wait for its end.
//
// Movies and stills take the whole screen until the outermost DialogScope ends. A script's media
// callback hears the name of each medium that is over.
#pragma once

#include "game/screen/dialog/frames.h"
#include "game/script/procref.h"

constexpr std::string_view noMedia = "empty";

// --- Switches

enum DialogFlag : int { dialogSubtitlesOff = 2, dialogSpeechOff = 4, dialogOneOptionPause = 8 };
int dialogGetFlags();
void dialogToggleFlags(int bits);  // clears them when all are set, else sets them
void dialogSetFlag(DialogFlag flag, bool set);
void dialogSetPauseFlag(bool paused);
bool dialogIsPaused();
void dialogSetMediaCallback(ProcRef callback);
void dialogSetFullscreenName(std::string_view name);  // of the front end's window; "": the usual

// --- Media

enum class MediaKind { none, sound, movie, still, absentIntro };
enum class MediaSearch { all, soundsOnly };
MediaKind dialogFindMedia(std::string_view name, MediaSearch search = MediaSearch::all);
// A clip that makes no sound counts as none.
MediaKind dialogShowMedia(std::string_view name);
// The same, and it becomes the current medium, which the next five are about.
MediaKind dialogStartMedia(std::string_view name);
bool dialogMediaNeedsText();
void dialogOpenMediaText(const DialogText& title, const DialogText& text, int y, int justification);
bool dialogMediaDone(bool clicksAllowed);
void dialogSilenceMedia();  // a movie leaves its last frame
void dialogMediaStop();     // closes the text, and reports the name
void dialogCloseMediaText();
void dialogForgetMediaName();  // without a report

void dialogPlayVoice(std::string_view name);
bool dialogSoundHeld();
bool dialogSoundPlaying();
void dialogDeleteSound();
void dialogMovieStopKeepFrame();
void dialogReportMedia(std::string_view name);
void dialogReportHeldVoice();  // one that ended during a pause
void dialogDropHeldVoice();

// --- Waiting

// Around everything that shows a dialog's windows. Only the outermost one begins and ends anything.
class DialogScope {
public:
    // Without a player's ship, whose bridge or station comes back by itself.
    enum class Afterwards { keepScreen, clearScreen };
    explicit DialogScope(Afterwards afterwards = Afterwards::keepScreen);
    ~DialogScope();
    DialogScope(const DialogScope&) = delete;
    DialogScope& operator=(const DialogScope&) = delete;

private:
    Afterwards afterwards_;
};

// The pointer is afterwards as visible as it was.
class KeptPointer {
public:
    KeptPointer();
    ~KeptPointer();
    KeptPointer(const KeptPointer&) = delete;
    KeptPointer& operator=(const KeptPointer&) = delete;

private:
    bool wasHidden_;
};

int dialogPoll();                // one pass of a loop that waits
void dialogDrainInput();         // a key that is still held has to be pressed anew
bool dialogIsSkipKey(int code);  // Space or Esc
void dialogRequestQuit(bool quit);
bool dialogQuitRequested();  // or the whole program's end

// --- A message whose caller does the polling

enum class MediaProgress { running, quit, skipped, done, nothingShown };
MediaKind dialogScriptMediaStart(const DialogText& title, const DialogText& text,
                                 std::string_view media);
MediaProgress dialogScriptMediaPoll(int code);
void dialogScriptMediaEnd(bool stop);
int dialogScriptMediaState();  // the text's window, or -1
