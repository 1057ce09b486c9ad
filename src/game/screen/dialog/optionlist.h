// The window in which the player picks one of a reply's options with the mouse.
#pragma once

#include "game/screen/dialog/frames.h"

#include <span>
#include <vector>

struct DialogOption {
    DialogText text;
    std::string media;  // a sound plays under the pointer, a movie after the choice
    DialogText targetReply;
    std::optional<int> targetProcedure;
    int score = 0;
    int font = 0, justification = 0;
};

// Waits for the choice: the option's index, or -1 when the dialog is asked to quit or the list
// can't be shown. `first` is the option at the top, before and afterwards.
int dialogRunOptionList(std::span<const DialogOption> options, int& first);

// At most two lines; the second ends with an ellipsis when there is more.
std::vector<std::string> dialogWrapReply(std::string_view text, int width);
