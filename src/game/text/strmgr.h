// Texts that many records share: each is kept once, with a count of its users, under a small
// number. A text keeps its place until it is released as often as it was added.
#pragma once

#include <string_view>

void strmgrInit();
int strmgrAddString(std::string_view text);
void strmgrRelease(int index);
const char* strmgrGetString(int index);  // null when the number is free
void strmgrFree();
