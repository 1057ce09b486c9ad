// The player's keys: the registry of key functions, the bindings, and their work in each pass.
#pragma once

#include <string_view>

void keyRegisterFunctions();
void keyStackReset();
void keyLoadBindings();
void keyFreeAll();
void keyProcessFrame(int code);  // -1: held keys and buttons only
void keyDrawSubMenu();

void keyfuncLoadAll();
void keyfuncLoadAssignments(std::string_view fileName);
