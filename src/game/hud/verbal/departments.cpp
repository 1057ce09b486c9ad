#include "game/hud/verbal/departments.h"

#include "base/notyet.h"

VerbalMenu verbalBuildHelmMenu(Ship&) {
    NOT_YET();
    return {};
}

VerbalMenu verbalBuildCommMenu(Ship&) {
    NOT_YET();
    return {};
}

VerbalMenu verbalBuildSecurityMenu(Ship&) {
    NOT_YET();
    return {};
}

VerbalMenu verbalBuildMedicalMenu(Ship&) {
    NOT_YET();
    return {};
}

VerbalMenu verbalBuildStationMenu(Ship&) {
    NOT_YET();
    return {};
}
