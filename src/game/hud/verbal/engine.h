// Verbal orders: digits lead from nine stations down to an order, which an officer acknowledges.
//
// An order's code is the digits of its path: 84 is "Target", "Nearest Enemy". A mission's script
// may forbid any order before it runs.
#pragma once

#include "game/hud/verbal/menu.h"

void verbalMenuSelect(int digit);  // 1 to 9; 10 leads back to the top
// Without the menu, and without an answer. One that is greyed is refused.
void verbalRunOrder(int code);

// Queues an officer's answer. The speaker is a CrewRole.
void verbalAcknowledge(VerbalClip clip, int speaker);

// In the line of orders, such as why one can't be carried out.
void verbalShowNotice(std::string text);

// Once a frame: greys what has become impossible, and leads back to the top 2 seconds after an
// order, 5 after a notice, or 16 after the last digit.
void verbalMenuTimeout();
bool verbalMenuIsOpen();   // one below the top
bool verbalMenuIsShown();  // in the place of the own ship's panel
void verbalMenuCloseSoon();

// For the head-up display.
VerbalMenu verbalRootMenu();
const VerbalMenu& verbalOpenMenu();     // empty unless one is open
const std::string& verbalBreadcrumb();  // the path so far; empty at the top
bool verbalOrderGiven();
bool verbalShowsNotice();  // in place of the path
