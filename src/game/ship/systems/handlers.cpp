#include "game/ship/systems/handlers.h"

#include "base/notyet.h"

ActivateHandler resourceFindActivateHandler(std::string_view) {
    NOT_YET();
    return {};
}

UseHandler resourceFindUseHandler(std::string_view) {
    NOT_YET();
    return {};
}

RepairHandler resourceFindRepairHandler(std::string_view) {
    NOT_YET();
    return {};
}

DamageHandler resourceFindDamageHandler(std::string_view) {
    NOT_YET();
    return {};
}

bool resourceUseCommon(Resource*, int, bool) {
    NOT_YET();
    return {};
}
