// Numbered texts in the player's language, from files such as "qel_en.SDB".
//
// A table is opened when it is first asked for. Two of them, "qel_" and "script", stay open; a
// third place is shared by all others.
#pragma once

#include <string>
#include <string_view>

int stringsInit();
int stringsOpen(std::string_view table);
int stringsClose();

// Null when there is no such text. The text is overwritten by the fourth call after this one that
// reads the same table, so whoever keeps it copies it.
const char* stringsGet(std::string_view table, int number);
std::string stringsText(int number);  // from "qel_"; empty when there is none
