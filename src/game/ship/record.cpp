#include "game/ship/record.h"

#include "game/ship/systems/resource.h"

Ship::Ship() = default;
Ship::~Ship() = default;
Ship& Ship::operator=(Ship&&) = default;
