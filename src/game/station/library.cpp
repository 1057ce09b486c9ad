#include "game/station/library.h"

#include "base/notyet.h"

int libraryCreate(std::string_view) {
    NOT_YET();
    return 1;
}

int libraryDelete(std::string_view) {
    NOT_YET();
    return 1;
}

int libraryAddEntry(std::string_view, std::string_view, std::string_view, std::string_view, int) {
    NOT_YET();
    return 1;
}

int libraryDeleteEntry(std::string_view, std::string_view) {
    NOT_YET();
    return 1;
}

int librarySetDatabaseLocation(std::string_view, std::string_view) {
    NOT_YET();
    return 0;
}

void libraryFreeAll() { NOT_YET(); }

void libraryStationSetImage(const uint8_t*, const uint16_t*, int, int) { NOT_YET(); }
