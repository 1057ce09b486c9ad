#include "game/ship/systems/lifesupport.h"

#include "game/resource/people.h"
#include "game/ship/life/states.h"
#include "game/ship/ship.h"
#include "game/ship/systems/messages.h"

#include <algorithm>
#include <utility>

namespace {

void suffer(Ship* ship, int step) {
    constexpr int stepMs = 3000, stepsBetweenReports = 10;
    eventDelete(std::exchange(ship->lifeSupportEvent, {}));
    Resource* const system = ship->lifeSupport;
    if (!system || resourceIsOnline(system) || ship->flags2.has(ShipState2::hulk)) return;
    if (step % stepsBetweenReports == 0) resourceSayMessage(system, M_LIFE_OFFLINE);

    PeopleGroup* const crew = ship->crew.get();
    const int fainting = std::max(PeopleGetQuantity(crew, PeopleKind::healthy) / 100, 1);
    PeopleTransfer(crew, PeopleKind::healthy, PeopleKind::wounded, fainting);
    if (PeopleGetQuantity(crew, PeopleKind::healthy) == 0) return shipDisable(ship);
    ship->lifeSupportEvent = eventAdd(
        [suffering = Ref<Ship>(ship), step] {
            if (!suffering) return;
            suffering->lifeSupportEvent = {};
            suffer(suffering.get(), step + 1);
        },
        stepMs);
}

}  // namespace

void shipUpdateLifeSupport(Ship* ship) { suffer(ship, 0); }
