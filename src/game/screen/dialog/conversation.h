// Conversations: a script opens a block, adds replies (what the other party says) and to each the
// player's options, and runs it.
//
// An option leads to another reply by name, or to a procedure of the script, which may run a block
// of its own. A run pauses the game unless it is a network game, and closes its block. What gives
// a bool is false, and does nothing, when the block or reply that it needs is missing.
#pragma once

#include "game/names.h"
#include "game/screen/dialog/frames.h"

#include <functional>
#include <variant>

void dialogInit();
void dialogShutdown();
void dialogMissionEnd();
// Hears which option the player picked, and its score.
void dialogSetChoiceHook(
    std::function<void(std::string_view reply, int optionIndex, int score)> hook);

[[nodiscard]] bool dialogBegin(ScriptProgram* program);  // at most four inside each other
int dialogDepth();                                       // -1: no block is open
void dialogSetTitle(DialogText title);                   // of the replies that follow
// One without a name becomes the current reply.
[[nodiscard]] bool dialogAddReply(DialogText name, DialogText text, const DialogText& media = {});
using DialogTarget = std::variant<DialogText, int>;  // a reply's name, or a procedure
[[nodiscard]] bool dialogAddOption(DialogText text, DialogTarget target, int score = 0,
                                   const DialogText& media = {});
[[nodiscard]] bool dialogGoto(const DialogText& name);  // no name: the first reply
[[nodiscard]] bool dialogRestart();

enum class DialogEnd { chosen = 1, withoutChoice = -1, deferred = -2 };  // until a station closes
// From where dialogGetChoice left off; -1: from the current reply.
DialogEnd dialogRun(int resume);
void dialogRunDeferred();  // once a tick; not in the simulation, which would wait for its end
bool dialogIsRunning();
void dialogQuit();
int dialogGetChoice();  // reply x 65536 + list position
void dialogClearPendingMedia();
