#include "game/zrnet/lobby/slots.h"

#include "base/notyet.h"

bool slotSetString(int, int, std::string_view, bool) {
    NOT_YET();
    return {};
}
