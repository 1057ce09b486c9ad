// Bodies that let the game run until the bridge stations are there.
#include "base/notyet.h"
#include "game/station/library.h"
#include "game/station/station.h"

bool stationIsActive(const Ship*) { return false; }

int libraryCreate(std::string_view) { return 1; }
int libraryDelete(std::string_view) { return 1; }
int libraryAddEntry(std::string_view, std::string_view, std::string_view, std::string_view, int) {
    NOT_YET();
    return 1;
}
int libraryDeleteEntry(std::string_view, std::string_view) {
    NOT_YET();
    return 1;
}
int librarySetDatabaseLocation(std::string_view, std::string_view) { return 0; }
void libraryFreeAll() {}
int stationRequestExit() { return 1; }
