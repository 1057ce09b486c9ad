// The ships of a running game, by their names.
#pragma once

#include "game/ship/ship.h"

#include <string_view>

inline Ship* named(std::string_view name) {
    for (Ship& ship : ships())
        if (ship.name == name) return &ship;
    return nullptr;
}
