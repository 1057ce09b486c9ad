#include "game/ship/race.h"

#include "base/text.h"
#include "game/ship/ship.h"

int shipGetRaceIndex(const Ship* ship) {
    constexpr std::string_view letters = "avncmd";
    constexpr int usual = 1;
    if (!ship) return usual;
    const size_t index = letters.find(textLower(static_cast<char>(ship->raceLetter)));
    return index == letters.npos ? usual : static_cast<int>(index);
}
