#include "game/zrnet/sync/status.h"

#include "base/state.h"
#include "game/core/netstate.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/people.h"
#include "game/ship/ship.h"
#include "game/ship/systems/power.h"
#include "game/zrnet/sync/boarding.h"
#include "game/zrnet/sync/wire.h"

#include <algorithm>
#include <array>
#include <bit>
#include <map>
#include <optional>
#include <vector>

// By tag, as bit patterns. Empty: never sent.
struct SystemStatusCopy : std::array<std::optional<uint64_t>, 11> {};

namespace {

enum Tag { efficiencyTag = 0, interferenceTag = 1, flagsTag = 2, chargeTag = 4, prioritiesTag = 5 };
enum Marker { endOfValues = 253, beginOfValues = 254, endOfMessage = 255 };

// By tag; null for the two that are no floats.
constexpr std::array<float Resource::*, 11> floatFields{
    &Resource::efficiency,     &Resource::interference,  nullptr,
    &Resource::output,         &Resource::charge,        nullptr,
    &Resource::powerRequest,   &Resource::receivedPower, &Resource::maxCharge,
    &Resource::repairPriority, &Resource::damageModifier};
constexpr size_t tagCount = floatFields.size();

struct Status {
    Ref<Ship> visited;  // by the periodic sender
    size_t nextSystem = 0;
    // The id of a ship's target, by its own id. One of the two is another machine's.
    std::map<int, int> targetLinks;
};
MissionState<Status> status;

// --- Tagged values

uint64_t valueOf(const Resource& system, size_t tag) {
    if (tag == flagsTag) return uint64_t{system.flags2.word()} << 32 | system.flags.word();
    if (tag == prioritiesTag)
        return static_cast<uint16_t>(system.abovePowerLowPriority << 8 | system.powerLowPriority);
    const float value = system.*floatFields[tag];
    return value == 0 ? 0 : std::bit_cast<uint32_t>(value);
}

bool isStale(const Resource& system, size_t tag) {
    return !system.lastSent || (*system.lastSent)[tag] != valueOf(system, tag);
}

void markSent(Resource& system) {
    if (!system.lastSent) system.lastSent = std::make_shared<SystemStatusCopy>();
    for (size_t tag = 0; tag < tagCount; ++tag) (*system.lastSent)[tag] = valueOf(system, tag);
}

void markUnsent(const ResourceList& systems) {
    resourceForEach(systems, [](Resource& system) { system.lastSent.reset(); });
}

void writeIfStale(Outgoing& out, const Resource& system, size_t tag) {
    if (!isStale(system, tag)) return;
    out.byte(static_cast<int>(tag));
    if (tag == flagsTag)
        out.int64(valueOf(system, tag));
    else if (tag == prioritiesTag)
        out.int16(static_cast<int>(valueOf(system, tag)));
    else
        out.real(system.*floatFields[tag]);
}

void readValue(Incoming& in, Resource* system, size_t tag) {
    if (tag == flagsTag) {
        const uint64_t both = in.int64();
        if (!system || !in.sound()) return;
        system->flags = Flags<ResourceFlag>::fromWord(static_cast<uint32_t>(both));
        system->flags2 = Flags<ResourceFlag2>::fromWord(static_cast<uint32_t>(both >> 32));
    } else if (tag == prioritiesTag) {
        const int both = in.int16();
        if (!system || !in.sound()) return;
        system->powerLowPriority = std::min(both & 0xFF, lowestPowerPriority);
        system->abovePowerLowPriority = std::min(both >> 8 & 0xFF, lowestPowerPriority);
    } else if (tag < tagCount) {
        const float value = in.anyReal();
        if (system && in.sound() && netIsReasonable(value)) system->*floatFields[tag] = value;
    }
}

// Without a system they are read and dropped.
void readValues(Incoming& in, Resource* system) {
    for (int tag = in.byte(); in.sound() && tag != endOfValues; tag = in.byte())
        readValue(in, system, static_cast<size_t>(tag));
}

Resource* systemAt(const ResourceList& systems, int index) {
    return index < std::ssize(systems) ? systems[static_cast<size_t>(index)].get() : nullptr;
}

// A higher index would be read as a marker.
int addressable(const ResourceList& systems) {
    return std::min<int>(static_cast<int>(systems.size()), endOfValues);
}

int netWriteSystemSubtree(Outgoing& out, Resource& system, std::vector<int>& path) {
    int written = 0;
    if (resourceCountStaleFields(&system) > 0) {
        for (const int index : path) out.byte(index);
        out.byte(beginOfValues);
        for (size_t tag = 0; tag < tagCount; ++tag) writeIfStale(out, system, tag);
        out.byte(endOfValues);
        markSent(system);
        ++written;
    }
    for (int index = 0; index < addressable(system.children); ++index) {
        path.push_back(index);
        written += netWriteSystemSubtree(out, *systemAt(system.children, index), path);
        path.pop_back();
    }
    return written;
}

// --- People

// By their number on the wire. Each may be null.
std::array<PeopleGroup*, 3> peopleOf(const Ship* ship) {
    return {ship->crew.get(), ship->militia.get(), shipGetMarines(ship)};
}

uint64_t peopleDigest(const PeopleGroup& group, int selector) {
    uint64_t digest = 0x0C1D2E3F4B5A6978 ^ static_cast<uint32_t>(selector);
    for (const int count : group.count)
        digest = std::rotr(digest ^ static_cast<uint64_t>(int64_t{count}), 2);
    for (const float rate : {group.experience, group.staffing})
        digest = std::rotr(digest ^ std::bit_cast<uint32_t>(rate), 2);
    return digest;
}

void markBoardersUnsent(const Ship& ship) {
    for (const auto& party : ship.boardingParties) party->people.sentDigest = 0;
}

void sendChangedPeople(Ship* ship) {
    const auto groups = peopleOf(ship);
    for (size_t selector = 0; selector < groups.size(); ++selector)
        if (groups[selector]) netSendPeople(ship, static_cast<int>(selector), *groups[selector]);
    netSendBoarders(ship);
}

// --- Targets

void sendTargetLink(bool added, int shipId, int targetId) {
    Outgoing(NetMessage::targetLink)
        .flag(added)
        .int32(shipId)
        .int32(targetId)
        .toSlot(netIdOwnerSlot(targetId));
}

void netSendTargetSystems(int shipId, const Ship* target) {
    if (!netOwnsShip(target)) return;
    Outgoing out(NetMessage::targetSystems);
    out.ship(target);
    bool any = false;
    for (int index = 0; index < addressable(target->resources); ++index) {
        const Resource& system = *systemAt(target->resources, index);
        if (!isStale(system, efficiencyTag) && !isStale(system, interferenceTag) &&
            !isStale(system, flagsTag))
            continue;
        out.byte(index);
        for (const Tag tag : {efficiencyTag, flagsTag, chargeTag}) writeIfStale(out, system, tag);
        out.byte(endOfValues);
        any = true;
    }
    if (any) out.byte(endOfMessage).toSlot(netIdOwnerSlot(shipId));
}

}  // namespace

int netSendSystemStatus(Resource* system) {
    if (!system || !netOwnsShip(system->ship)) return 0;
    Outgoing out(NetMessage::systemStatus);
    std::vector<int> path;
    const int written = netWriteSystemSubtree(out.system(system), *system, path);
    if (written > 0) out.byte(endOfMessage).toAll();
    return written;
}

void netOnSystemStatus(Incoming& in) {
    Resource* const named = in.system();
    Resource* current = named;
    for (int next = in.byte(); in.sound() && next != endOfMessage; next = in.byte()) {
        if (next == beginOfValues)
            readValues(in, std::exchange(current, named));
        else if (current)
            current = systemAt(current->children, next);
    }
}

void shipSyncAllResources(Ship* ship) {
    if (!netGameActive()) return;
    markUnsent(ship->resources);
    for (const auto& system : ship->resources) markSent(*system);
}

void shipMarkSystemsUnsent(Ship* ship) {
    markUnsent(ship->resources);
    for (PeopleGroup* const group : peopleOf(ship))
        if (group) group->sentDigest = 0;
    markBoardersUnsent(*ship);
}

void netBoardersRefreshAll() {
    for (const Ship& ship : ships()) markBoardersUnsent(ship);
}

void netMarkAllSystemsUnsent() {
    for (Ship& ship : ships()) shipMarkSystemsUnsent(&ship);
}

int resourceCountStaleFields(const Resource* system) {
    int count = 0;
    for (size_t tag = 0; tag < tagCount; ++tag) count += isStale(*system, tag);
    return count;
}

void netPeriodicStatusStep() {
    for (Ship& ship : ships())
        if (netOwnsShip(&ship)) sendChangedPeople(&ship);

    if (!netOwnsShip(status->visited.get())) {
        status->visited = shipGetNextLocalWithId(nullptr);
        status->nextSystem = 0;
    }
    const Ship* const ship = status->visited.get();
    if (!ship) return;
    while (status->nextSystem < ship->resources.size())
        if (netSendSystemStatus(ship->resources[status->nextSystem++].get()) > 0) return;
    status->visited = shipGetNextLocalWithId(ship);  // after the last one it starts again
    status->nextSystem = 0;
}

bool netSendPeople(const Ship* ship, int selector, PeopleGroup& group) {
    const uint64_t digest = peopleDigest(group, selector);
    if (std::exchange(group.sentDigest, digest) == digest) return false;
    Outgoing out(NetMessage::people);
    out.ship(ship).int32(selector);
    for (const int count : group.count) out.int32(count);
    out.real(group.experience).real(group.staffing).toAll();
    return true;
}

void netOnPeople(Incoming& in) {
    Ship* const ship = in.ship();
    const int selector = in.int32();
    std::array<int, 4> counts{};
    for (int& count : counts) count = in.int32();
    const float experience = in.real(), staffing = in.real();
    if (!in.sound() || !ship || std::ranges::min(counts) < 0) return;

    const auto groups = peopleOf(ship);
    PeopleGroup* const group = selector < 0                    ? netBoardersOf(ship, selector)
                               : selector < std::ssize(groups) ? groups[size_t(selector)]
                                                               : nullptr;
    if (!group) return;
    for (size_t kind = 0; kind < counts.size(); ++kind)
        group->count[kind] = std::min(counts[kind], mostPeople);
    PeopleSetRate(group, PeopleRate::experience, experience);
    PeopleSetRate(group, PeopleRate::staffing, staffing);
}

void netTrackShipTarget(Ship* ship, Ship* target) {
    if (!netOwnsShip(ship)) return;
    auto& links = status->targetLinks;
    if (const auto link = links.find(ship->netId); link != links.end()) {
        if (link->second == netIdOf(target)) return;
        sendTargetLink(false, ship->netId, link->second);
        links.erase(link);
    }
    if (!netIsRemoteObject(target)) return;
    sendTargetLink(true, ship->netId, target->netId);
    links[ship->netId] = target->netId;
}

void netOnTargetLink(Incoming& in) {
    const bool added = in.flag();
    const int shipId = in.int32(), targetId = in.int32();
    if (!in.sound()) return;
    status->targetLinks.erase(shipId);
    if (!added || !shipFindById(shipId)) return;
    status->targetLinks[shipId] = targetId;
    netSendTargetSystems(shipId, shipFindById(targetId));
}

void netOnTargetSystems(Incoming& in) {
    const Ship* const target = in.ship();
    if (!target) return;
    for (int index = in.byte(); in.sound() && index != endOfMessage; index = in.byte())
        readValues(in, systemAt(target->resources, index));
}

void netTargetLinksRefresh() {
    std::erase_if(status->targetLinks, [](const auto& link) {
        return !shipFindById(link.first) || !shipFindById(link.second);
    });
    for (const auto& [shipId, targetId] : status->targetLinks)
        netSendTargetSystems(shipId, shipFindById(targetId));
}

void netTargetLinksClear() { status->targetLinks.clear(); }
