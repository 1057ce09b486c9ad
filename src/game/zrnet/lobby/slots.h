// Operations on the twelve slots. playerSlot(n) of link/session.h is the record itself.
#pragma once

#include <string_view>

bool slotSetString(int slot, int index, std::string_view text, bool localOnly);  // false: unchanged
