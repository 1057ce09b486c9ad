#include "game/ai/order/commands.h"

#include "base/notyet.h"

int IssueAICommand(Ship*, std::string_view) {
    NOT_YET();
    return {};
}
