// Music, ambient sound and discs.
#include "game/sound/music.h"

#include "game/builtin/table.h"
#include "game/frontend/credits.h"
#include "game/frontend/discs.h"
#include "game/sound/sfx.h"
#include "game/sound/voices.h"

namespace {

void setSong(const Arguments& arguments) {
    arguments.give(musicSelectSong(arguments.numberedInt(1)));
}

// Songs 1 to 4 and 5 to 8 are two sets of explore, loose, tie and win.
void changeMood(const Arguments& arguments) {
    const int kind = arguments.integer(1), song = musicCurrentSong();
    if (song == 3 || song == 7 || kind < 0 || kind > 4) return;
    const int base = song == 0 ? 0 : song >= 5 ? 5 : 1;
    musicSelectSong(kind == 0 ? 0 : base + kind - 1);
}

void restart(const Arguments&) { musicSelectSong(musicCurrentSong()); }
void stop(const Arguments&) { musicStopSong(); }
void fade(const Arguments& arguments) { musicFadeOut(arguments.numberedInt(1)); }

void setCombatDelay(const Arguments& arguments) {
    arguments.integer(1, "Invalid arg1 passed to shipsetcombatmusicdelay.");
}

void playAmbient(const Arguments& arguments) {
    const int fadeTime = arguments.numberedInt(2);
    sfxScriptSoundPlay(arguments.numberedText(1), fadeTime);
}

void stopAmbient(const Arguments& arguments) { sfxScriptSoundStop(arguments.numberedInt(1)); }
void pauseAmbientsForMovies(const Arguments& arguments) {
    sfxBridgeWaitsForMovie(arguments.numberedInt(1) != 0);
}
void setArea(const Arguments& arguments) { sfxSetGameArea(arguments.numberedInt(1)); }
void checkDisk(const Arguments& arguments) { arguments.give(movieIsOnDisk(arguments.text(1))); }
void setDisc(const Arguments& arguments) { cdSetSwapDisc(arguments.numberedInt(1)); }
void showCredits(const Arguments&) { creditsShow(); }

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x815C, "musicSetSong", 1, result, setSong,
     "(song) plays it, after the present part: 0 none, 1 calm, 2 defeat, 3 fight, 4 victory, 26 "
     "title"},
    {0x815D, "musictransong", 1, none, changeMood,
     "(0 none, or 1 to 4) that song of the present set of four; nothing while song 3 or 7 plays"},
    {0x817D, "shipsetcombatmusicdelay", 1, none, setCombatDelay,
     "(seconds) no effect: only scripts choose songs"},
    {0x818B, "showcredits", 0, none, showCredits, "() returns when the credits are over"},
    {0x818C, "checkcd", 1, result, checkDisk,
     "(file) whether the movie of this full name, as \"VID00300.rlv\", lies on the hard disk"},
    {0x8238, "musicrestart", 0, none, restart, "() the song that plays stays"},
    {0x8240, "musicstop", 0, none, stop, "() silence at once"},
    {0x824B, "musicFade", 1, none, fade, "(milliseconds) the music fades out"},
    {0x825A, "setProperCD", 1, none, setDisc, "(disc) the one that the prompt for a disc shows"},
    {0x825F, "pausePlayerShipAmbientsWhenMoviePlays", 1, none, pauseAmbientsForMovies,
     "(on) the next conversation or movie also stops the sounds of the player's own bridge"},
    {0x8260, "playAmbientSound", 2, none, playAmbient,
     "(sound, fade) loops it, in place of the last one: a name from sounds/stereo without its "
     "ending, "
     "and milliseconds"},
    {0x8261, "stopAmbientSound", 1, none, stopAmbient, "(fade) ends that"},
    {0x8263, "setGameArea", 1, none, setArea, "(area) which set of voices the crew reports with"},
};

}  // namespace

std::span<const BuiltinRow> musicBuiltins() { return rows; }
