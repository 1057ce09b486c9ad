#include "game/ship/load/classes.h"

#include "base/notyet.h"

void shipsScanClassFiles() { NOT_YET(); }

std::span<const ShipClass> shipClasses() {
    NOT_YET();
    return {};
}

int shipClassGetCount() {
    NOT_YET();
    return {};
}

int shipClassFindIndex(std::string_view) {
    NOT_YET();
    return {};
}

const ShipClass* shipClassFindByFile(std::string_view) {
    NOT_YET();
    return {};
}

std::string shipClassGetFileName(std::string_view) {
    NOT_YET();
    return {};
}

std::string shipClassGetFolder(std::string_view) {
    NOT_YET();
    return {};
}

std::span<SubtargetEntry> subtargetOrder() {
    NOT_YET();
    return {};
}
