#include "game/weapon/effects/tractor.h"

#include "base/state.h"
#include "engine3d/poly.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/motion/forces.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/forcefeedback.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/messages.h"
#include "game/weapon/effects/tractorbeam.h"
#include "game/weapon/effects/tractorsounds.h"
#include "game/weapon/effects/tractorweapons.h"
#include "game/world/galaxy/locations.h"

#include <algorithm>
#include <vector>

namespace {

constexpr float leastDistance = 100;
constexpr Flags<ShipState2> cageStates{ShipState2::caged, ShipState2::caging};

using Link = std::shared_ptr<TractorLink>;

struct Tractors {
    // Walks go over a copy, because nearly everything done to a link may release it or others.
    std::vector<Link> tractorLinkList;
    bool releaseVoice = true;
};
MissionState<Tractors> tractors;

bool isLinked(const Link& link) { return link->holder && link->holder->tractorLink == link; }

bool isCage(const WeaponMount* mount) { return mount && mount->group->flags.has(WeaponFlag::cage); }

double pullOf(const Ship* ship, const Ship* other, const WeaponMount* mount) {
    const double pull = shipTractorRangeFactor(ship, other) * resourceGetOutput(ship->tractorBeam);
    return isCage(mount) ? pull * resourceGetOutput(mount->system->parent) : pull;
}

void tellPeers(Ship* holder, Ship* held, TractorMode mode, WeaponMount* mount) {
    if (netGameActive() && shipIsLocal(holder)) peers().netSendTractor(holder, held, mode, mount);
}

void useTractor(const Ship* ship) {
    if (ship->tractorBeam) resourceUse(ship->tractorBeam);
}

void release(Ship* holder, bool silently) {
    if (!shipIsValid(holder) || !holder->tractorBeam) return;
    // A link whose captive has been deleted is still there.
    if (!holder->tractoredShip && !holder->tractorLink) return;
    Ship* held = holder->tractoredShip.get();
    WeaponMount* stored = holder->tractorBeam->tractorMount;
    const WeaponMount* mount = holder->tractorLink ? holder->tractorLink->mount : stored;
    if (holder->tractorLink && mount) resourceUse(mount->system);
    const bool endsByItself =
        stored && stored->group->flags.hasAny({WeaponFlag::turbulence, WeaponFlag::cage});
    if (holder == shipGetPlayer() && tractors->releaseVoice && !endsByItself)
        crewReport(crewWeapons, crewLine::beamReleased);
    holder->flags2.clear(ShipState2::caging);
    tellPeers(holder, held, TractorMode::release, stored);
    if (held && held->tractorHolder == holder) held->tractorHolder.reset();
    holder->tractoredShip.reset();
    if (silently)
        tractorSilence(holder, mount);
    else
        tractorStopEffects(holder, mount);
    tractorFreeLink(holder);
    resourceSetCharge(holder->tractorBeam, 0);
    useTractor(holder);
}

// Another machine's ship lets go there, too.
void releaseEverywhere(Ship* holder, bool silently) {
    if (netIsRemoteObject(holder))
        peers().netSendTractor(holder, holder->tractoredShip.get(), TractorMode::release, nullptr);
    release(holder, silently);
}

// A held ship pulls against its holder. True when it is free then, and may use its weapon.
bool breaksFree(Ship* ship, WeaponMount* mount) {
    if (mount && mount->group->flags.has(WeaponFlag::tractor)) tractorReleaseHolder(ship);
    Ship* holder = ship->tractorHolder.get();
    if (!holder) return true;
    const WeaponMount* theirs = holder->tractorLink ? holder->tractorLink->mount : nullptr;
    if (!mount && theirs) return false;
    if (pullOf(ship, holder, mount) < pullOf(holder, ship, theirs)) {
        if (mount) resourceUse(mount->system);
        useTractor(ship);
        return false;
    }
    tractorReleaseHolder(ship);
    return mount && !ship->tractorHolder;
}

void tractorHookRelease(Resource* tractor) {
    if (tractor->ship->tractoredShip && tractor->has(ResourceFlag2::engaged))
        tractorRelease(tractor->ship);
}

// Says why, unless the target is just out of reach.
bool refusesToLock(Resource* tractor, Ship* target) {
    if (tractor->has(ResourceFlag::destroyed))
        resourceSayMessage(tractor, M_DEFAULT_DESTROYED);
    else if (!target)
        resourceSayMessage(tractor, M_TRACTOR_NO_TARGET);
    else if (!resourceIsCharged(tractor) || resourceGetMaxCharge(tractor) == 0)
        resourceSayMessage(tractor, M_TRACTOR_STUPID);
    else
        return shipTractorCheck(target, tractor->ship) != TractorCheckResult::possible;
    return true;
}

const Object3D* beamModelOf(Ship* holder, const WeaponMount* mount) {
    if (mount && mount->group->tractorBeam) return mount->group->tractorBeam;
    if (!holder->TractorBeamObject) holder->TractorBeamObject = tractorLoadBeamObject("trac");
    return holder->TractorBeamObject;
}

bool goesBefore(const Link& link, const Link& other) {
    if (isCage(link->mount) || isCage(other->mount)) return isCage(link->mount);
    // All machines have to come to the same order.
    if (link->strength == other->strength && netGameActive())
        return static_cast<uint32_t>(other->holder->netId) >
               static_cast<uint32_t>(link->holder->netId);
    return link->strength > other->strength;
}

// Weaker links on the same captive, from it or on the holder give way. A latecomer that breaks an
// older link is thrown off too.
void settleConflicts(const Link& strong, std::span<const Link> weaker) {
    const Ref<Ship> holder = strong->holder, held = strong->held;
    for (const Link& weak : weaker) {
        if (!isLinked(weak) || netIsRemoteObject(weak->holder.get())) continue;
        if (weak->holder != held && weak->held != held && weak->held != holder) continue;
        tractorRelease(weak->holder.get());
        if (!isLinked(strong) || strong->engagedAt <= weak->engagedAt) continue;
        sfxPlayAt(shipSoundTarget(held.get(), true), SoundId::tractorRepel, true);
        releaseEverywhere(holder.get(), true);
    }
}

void dropLinksOfDeletedShips() {
    for (const Link& link : std::vector(tractors->tractorLinkList)) {
        if (!isLinked(link) || link->held) continue;
        tractorRelease(link->holder.get());
        tractorFreeLink(link->holder.get());
    }
    std::erase_if(tractors->tractorLinkList, [](const Link& link) { return !isLinked(link); });
}

}  // namespace

const TractorRefusal* tractorFindRefusal(Ship* ship) {
    static constexpr TractorRefusal noPower{"rtracof", "The tractor beam has no power."},
        noCharge{"rtracch", "The tractor beam is still charging."},
        noTarget{"rtracnt", "There is nothing to take hold of."},
        tooFar{"nweap00", "They are too far away for the tractor beam."},
        noHold{"nweap01", "The tractor beam finds no hold on that."};
    const Resource* const beam = ship->tractorBeam;
    if (ship->tractorHolder) return nullptr;
    if (beam && !resourceIsOnline(beam)) return &noPower;
    Ship* const target = shipTargetShip(ship);
    if (!target) return &noTarget;
    if (beam && !ship->tractoredShip && !resourceIsCharged(beam)) return &noCharge;
    const TractorCheckResult check = shipTractorCheck(target, ship);
    if (check == TractorCheckResult::possible) return nullptr;
    return check == TractorCheckResult::outOfRange ? &tooFar : &noHold;
}

void tractorBeamOn(Ship* ship, WeaponMount* mount) {
    if (!shipGetTargetRecord(ship) && !ship->tractorHolder) return;
    const Ship* target = shipTargetShip(ship);
    if (ship->tractoredShip) {
        tractorRelease(ship);
        if (!mount) return;
    }
    if (ship->flags2.hasAny(cageStates)) return;
    if (target && (target->flags.hasAny(shipCloakStates) || target->flags2.hasAny(cageStates)))
        return;
    if (ship->tractorHolder && !breaksFree(ship, mount)) return;
    if (target && tractorSetWeaponAndEngage(ship, mount) && mount)
        resourceSetCharge(mount->system, 0);
}

bool tractorSetWeaponAndEngage(Ship* ship, WeaponMount* mount) {
    Resource* tractor = ship->tractorBeam;
    if (!tractor) return false;
    tractor->tractorMount = mount;
    if (mount && !(resourceIsOnline(tractor) && resourceIsCharged(tractor))) return false;
    resourceEngage(tractor);
    return shipIsValid(ship);
}

void tractorInstallResourceOps(Ship* ship) {
    if (!ship->tractorBeam) return;
    const auto refuse = [](Resource*, ResourceProblems) { return false; };
    static_cast<ResourceHooks&>(*ship->tractorBeam) = {
        .onActivationResult = [](Resource*, bool newlyPowered,
                                 ResourceProblems problems) { return newlyPowered && !problems; },
        .onPowerLost = tractorHookRelease,
        .onDeactivate = tractorHookRelease,
        .onUse = [](Resource* tractor, int) { tractorHookRelease(tractor); },
        .onEngageRequest = tractorResourceActivate,
        .onEngagePowered = refuse,
        .onEngagePoweredAlt = refuse,
    };
}

bool tractorResourceActivate(Resource* tractor, ResourceProblems problems) {
    Ship* ship = tractor->ship;
    Ship* target = shipTargetShip(ship);
    if (problems || refusesToLock(tractor, target)) {
        tractor->flags2.clear(ResourceFlag2::engageWanted);
        return false;
    }
    if (ship->tractoredShip && ship->tractoredShip != target) {
        tractorRelease(ship);
        tractor->flags2.set(ResourceFlag2::engageWanted);  // the release took this request along
    }
    tractorEngage(ship, target, tractor->tractorMount);
    tractorEngageEffects(ship, tractor->tractorMount);
    return true;
}

void tractorEngage(Ship* holder, Ship* held, WeaponMount* mount) {
    if (Ship* former = holder->tractoredShip.get(); former && former->tractorHolder == holder)
        former->tractorHolder.reset();
    holder->flags2.clear(ShipState2::caging);
    tractorFreeLink(holder);

    const auto link = std::make_shared<TractorLink>();
    link->holder = holder;
    link->held = held;
    link->mount = mount;
    link->length = vectorDistance(holder->object->position, held->object->position) - held->radius;
    if (const Object3D* model = beamModelOf(holder, mount))
        link->beam = std::make_shared<TractorBeamShape>(*model, *holder, *held, link->length);
    link->now = link->engagedAt = clockGetGameTime();
    tellPeers(holder, held, TractorMode::engage, mount);
    holder->tractoredShip = held;
    held->tractorHolder = holder;
    holder->tractorLink = link;
    tractors->tractorLinkList.insert(tractors->tractorLinkList.begin(), link);
}

void tractorRelease(Ship* holder) { release(holder, false); }

void tractorSetReleaseVoice(bool on) { tractors->releaseVoice = on; }

TractorLink* shipGetTractorLink(const Ship* holder) {
    return holder ? holder->tractorLink.get() : nullptr;
}

Ship* shipGetTractorTarget(const Ship* holder) {
    return holder ? holder->tractoredShip.get() : nullptr;
}

Ship* shipGetTractorHolder(const Ship* held) { return held ? held->tractorHolder.get() : nullptr; }

void tractorFreeLink(Ship* holder) {
    std::erase(tractors->tractorLinkList, std::exchange(holder->tractorLink, nullptr));
}

void tractorAdjustHoldDistance(Ship* holder, float amount) {
    if (!holder->tractorBeam || !holder->tractoredShip) return;
    const float most = static_cast<float>(shipDefaults().MaxTractorRange) - leastDistance;
    const float distance =
        std::max(std::min(holder->tractorDistance + amount, most), leastDistance);
    if (std::exchange(holder->tractorDistance, distance) != distance)
        tellPeers(holder, holder->tractoredShip.get(), TractorMode::adjust,
                  holder->tractorBeam->tractorMount);
}

void tractorReleaseHolder(Ship* held) {
    if (Ship* const holder = held->tractorHolder.get()) releaseEverywhere(holder, false);
}

void tractorUpdateAll() {
    dropLinksOfDeletedShips();
    for (const Link& link : std::vector(tractors->tractorLinkList))
        if (isLinked(link) && link->held) tractorUpdateLink(link.get());
    dropLinksOfDeletedShips();
    for (const Link& link : std::vector(tractors->tractorLinkList))
        if (isLinked(link) && !netIsRemoteObject(link->holder.get()) &&
            shipTractorRangeFactor(link->holder.get(), link->held.get()) <= 0)
            tractorRelease(link->holder.get());

    tractorCheckRange();
    const std::vector<Link> sorted = tractors->tractorLinkList;
    for (size_t i = 0; i < sorted.size(); ++i)
        if (isLinked(sorted[i])) settleConflicts(sorted[i], std::span(sorted).subspan(i + 1));
    for (const Link& link : tractors->tractorLinkList) {
        link->holder->tractoredShip = link->held;
        link->held->tractorHolder = link->holder;
    }
}

void tractorUpdateLink(TractorLink* link) {
    const Link kept = link->holder->tractorLink;
    Ship* holder = link->holder.get();
    Ship* held = link->held.get();
    link->length = link->beam ? link->beam->stretch(*holder, *held)
                              : vectorDistance(tractorBeamOrigin(*holder), held->object->position);
    const double now = clockGetGameTime();
    if (link->mount && !tractorWeaponWorks(*link, now)) return tractorRelease(holder);
    link->now = now;
    if (!FFIsActive() || holder != shipGetPlayer() || !link->held) return;
    const RelativeBearing bearing = shipBearingTo(holder, held);
    debugPrint("FFUpdateTractor(%0.4f, %0.4f)\n", bearing.x, bearing.y);
    FFUpdateTractor(static_cast<int>(bearing.x), static_cast<int>(bearing.y));
}

void tractorCheckRange() {
    dropLinksOfDeletedShips();
    std::vector<Link> sorted;
    for (const Link& link : tractors->tractorLinkList) {
        link->strength = pullOf(link->holder.get(), link->held.get(), link->mount);
        const auto isWeaker = [&](const Link& other) { return goesBefore(link, other); };
        sorted.insert(std::ranges::find_if(sorted, isWeaker), link);
    }
    tractors->tractorLinkList = std::move(sorted);
}

void tractorDrawBeams() {
    for (const Link& link : tractors->tractorLinkList) tractorDrawLink(link.get());
}

void tractorDrawLink(const TractorLink* link) {
    const Ship* holder = link->holder.get();
    if (link->beam && holder && link->held && !holder->flags.has(ShipState::hidden) &&
        spaceIsCurrentLocation(holder->location))
        polyDrawObject(link->beam->object(), polyDrawFullBright | polyDrawNoCulling);
}

void tractorFreeAll() {
    tractorFreeDefaultBeamObject();
    tractorFreeSounds();
}
