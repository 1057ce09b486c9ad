// The main menu: one loop with a column of buttons at the right, and one screen at a time beside
// it.
//
// A script runs it, for the title, as the pause of a mission and after one. The menu only collects
// a choice: when it ends, it starts the script's procedure for that. Its screens are the rows of
// menu/screentable.cpp; what they draw with is in menu/skin.h.
#pragma once

#include "game/names.h"

#include <span>
#include <string_view>

// Scripts know these numbers.
enum class FeScreen : int {
    none = -1,
    title,
    newGame,
    load,
    save,
    crew,
    options,
    multiplayer,
    intro,
    quit,
    credits,
    resume,
    simulator,
    restart,
    video,
    audio,
    keys,
    keyboard,  // the same
    back,
    exit,
    missionCreation,
    replay,
    gameSettings,
    hudOptions,
    controls,
    quickBattle,
    debrief,
    statistics,
    objectives,
    movieTest,
};

enum class FeExit { running = -1, quit, load, mission, newGame, resume, replay, networkGame };

// --- For the shell and the builtins

bool feMainMenuActive();
void feLoadMainButtons();
void feShutdown();
// Binds a script's procedures (new or load, simulator, save, exit, multiplayer; 0 for none) and
// runs the menu until the player has chosen.
void feMainMenuSetProcs(ScriptProgram* program, std::span<const int, 5> procedures, int layout,
                        int firstScreen);

// --- For its screens. The loop switches after the present poll.

FeScreen feShownScreen();
bool feScreenEnabled(FeScreen screen);
void feSetNextScreen(FeScreen screen);
inline void feResetNextScreen() { feSetNextScreen(FeScreen::title); }
// As its button would: only an enabled one, with a click.
void feMenuButtonPressed(FeScreen screen);
void feGoToControls();
void feGoToAudio();

FeExit feMenuExit();
void feEndMenu(FeExit exit);
void feEndWithLoad(int slot);
void feEndWithMission(std::string_view fileName);
[[nodiscard]] bool feCallSaveProcedure(int slot);  // false when the game was not saved

// Plays over the whole screen until its end, Esc or Space, while scripts stand still.
void feWatchMovie(std::string_view path);
