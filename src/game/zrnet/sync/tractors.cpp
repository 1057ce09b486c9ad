#include "game/zrnet/sync/tractors.h"

#include "base/state.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/lookup.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/tractorsounds.h"
#include "game/zrnet/sync/status.h"
#include "game/zrnet/sync/wire.h"

#include <vector>

namespace {

// By the ships and not by their ids, so a link outlasts a hand-over.
struct TractorNetLink {
    Ref<Ship> holder, held;
    const WeaponMount* emitter = nullptr;  // the holder's
};

struct Tractors {
    std::vector<TractorNetLink> links;
};
MissionState<Tractors> tractors;

void announce(const Ship* holder, const Ship* held, TractorMode mode, const WeaponMount* emitter) {
    netSendSystemStatus(holder->tractorBeam);
    Outgoing(NetMessage::tractor)
        .ship(holder)
        .ship(held)
        .real(holder->tractorDistance)
        .int32(static_cast<int>(mode))
        .text(emitter ? emitter->name : "")
        .real(resourceGetOutput(holder->tractorBeam))
        .toAll();
}

}  // namespace

void netSendTractor(Ship* holder, Ship* held, TractorMode mode, WeaponMount* emitter) {
    if (!netKnowsShip(holder)) return;
    announce(holder, held, mode, emitter);
    std::erase_if(tractors->links, [holder](const auto& link) { return link.holder == holder; });
    if (held && mode != TractorMode::release) tractors->links.push_back({holder, held, emitter});
}

void netOnTractor(Incoming& in) {
    Ship* const holder = in.ship();
    Ship* const held = in.ship();
    const float distance = in.real();
    const auto mode = static_cast<TractorMode>(in.int32());
    const std::string emitterName = in.text();
    const float output = in.real();
    if (!in.sound() || !holder || !holder->tractorBeam) return;

    holder->tractorDistance = distance;
    holder->tractorBeam->output = output;
    if (mode == TractorMode::adjust || !held || held == holder) return;
    if (mode != TractorMode::release) {
        const Resource* const emitter = shipFindResource(holder, emitterName);
        WeaponMount* const mount = emitter ? emitter->mount : nullptr;
        tractorEngage(holder, held, mount);
        return tractorEngageEffects(holder, mount);
    }
    if (holder->tractoredShip != held) return;
    tractorRelease(holder);
    netSendSystemStatus(holder->tractorBeam);
}

void netTractorRefreshAll() {
    std::erase_if(tractors->links, [](const auto& link) { return !link.holder || !link.held; });
    for (const TractorNetLink& link : tractors->links)
        if (netOwnsShip(link.holder.get()))
            announce(link.holder.get(), link.held.get(), TractorMode::adjust, link.emitter);
}
