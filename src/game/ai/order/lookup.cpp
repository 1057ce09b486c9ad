#include "game/ai/order/lookup.h"

#include "base/text.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/world/objects.h"

#include <algorithm>

namespace {

template <class Thing>
Thing* findByName(Thing* (*next)(const Thing*), std::string_view name) {
    Thing* thing = next(nullptr);
    while (thing && !textEqualNoCase(thing->name, name)) thing = next(thing);
    return thing;
}

template <class Thing>
Thing* findByNumber(Thing* (*next)(const Thing*), int number) {
    Thing* thing = number >= 1 ? next(nullptr) : nullptr;
    while (thing && --number > 0) thing = next(thing);
    return thing;
}

}  // namespace

Ship* shipListFindByName(std::string_view name) { return findByName(shipGetNext, name); }

Ship* shipListFindByNumber(int number) { return findByNumber(shipGetNext, number); }

Ship* shipListFindByText(const Ship* ship, std::string_view text) {
    const std::string_view bare = textBareNumber(text);
    int number = 0;
    if (std::from_chars(bare.data(), bare.data() + bare.size(), number).ec == std::errc())
        return shipListFindByNumber(number);
    Ship* target = textEqualNoCase(text, "t") ? shipTargetShip(ship) : nullptr;
    return target ? target : shipListFindByName(text);
}

WorldObject* objectListFindByName(std::string_view name) { return findByName(objmgrNext, name); }

WorldObject* objectListFindByNumber(int number) { return findByNumber(objmgrNext, number); }

std::string aiCommandUnderscoresToBlanks(std::string_view text) {
    std::string result(text);
    std::ranges::replace(result, '_', ' ');
    return result;
}

float shipDistanceBetween(const Ship* ship, const Ship* other) {
    return shipIsValid(ship) && shipIsValid(other) ? float(shipDistance(ship, other)) : 1e30f;
}
