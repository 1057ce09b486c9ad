#include "game/ship/shipsounds.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/object.h"
#include "engine3d/objectplace.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/motion/queries.h"
#include "game/core/clock.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/resource.h"
#include "game/world/galaxy/starsystem.h"
#include "math/vector.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>

namespace {

// --- What the crew says -------------------------------------------------------------------------

// All of the crew's lines are numbered; a weapon group knows its own by its category.
struct NumberedLines {
    std::string_view prefix;
    int first, count;
};
constexpr NumberedLines numberedLines[] = {
    {"eng", 0, 5},   {"helm", 0, 7}, {"comm", 0, 1}, {"secu", 0, 18}, {"secu", 20, 10},
    {"secu", 57, 1}, {"med", 0, 5},  {"sci", 0, 3},  {"weap", 0, 12}, {"comp", 0, 4},
};

std::string lineByNumber(int index) {
    if (index < 0) return {};
    for (const NumberedLines& lines : numberedLines) {
        if (index < lines.count)
            return textFormat("%s%02d", std::string(lines.prefix).c_str(), lines.first + index);
        index -= lines.count;
    }
    return {};
}

// --- The space around the player's ship ---------------------------------------------------------

// A bit of one of the two words of sfxSetTerrain.
struct TerrainBit {
    size_t word;
    unsigned bit;
    constexpr TerrainBit(TerrainKind kind) : word(0), bit(1u << int(kind)) {}
    constexpr TerrainBit(BodyType type) : word(1), bit(1u << int(type)) {}
    constexpr TerrainBit(BodySubtype type) : word(1), bit(1u << int(type)) {}
    constexpr TerrainBit(BodyType type, BodySubtype other)
        : word(1), bit(1u << int(type) | 1u << int(other)) {}
};

struct Terrain {
    TerrainBit where;
    int slot, sound, kind;  // slot -1: only a report
    int role;
    std::string_view line;
};

constexpr int noSlot = -1, turbulence = -2;

constexpr Terrain terrains[] = {
    {TerrainKind::Static, SoundSlot::videoStatic, SoundId::videoStatic, sfxEffect, 0, ""},
    {TerrainKind::Temperature, SoundSlot::coronaHeat, SoundId::coronaHeat, sfxLoop, crewEngineer,
     crewLine::hullHeats},
    {TerrainKind::Turbulence, SoundSlot::turbulence, turbulence, sfxLoop, 0, ""},
    {TerrainKind::Damage, noSlot, 0, 0, crewEngineer, crewLine::hullWears},
    {TerrainKind::Radiation, noSlot, 0, 0, crewMedical, crewLine::radiation},
    {BodyType::nebula, SoundSlot::nebula, SoundId::nebula, sfxLoop, crewHelm,
     crewLine::insideNebula},
    {{BodyType::belt, BodySubtype::planetaryBelt},
     SoundSlot::asteroidBelt,
     SoundId::asteroidBelt,
     sfxLoop,
     0,
     ""},
    {BodySubtype::gasGiant, SoundSlot::gasGiant, SoundId::gasGiant, sfxLoop, crewEngineer,
     crewLine::greatPressure},
    {BodySubtype::atmosphere, noSlot, 0, 0, crewHelm, crewLine::thickAir},
    {BodySubtype::blackHole, SoundSlot::blackHole, SoundId::blackHole, sfxLoop, crewHelm,
     crewLine::blackHole},
    {BodySubtype::ring, SoundSlot::ring, SoundId::ring, sfxLoop, crewEngineer,
     crewLine::insideRing},
};

struct ShipSounds {
    std::array<unsigned, 2> terrain{};
    std::array<bool, std::size(terrains)> reported{};  // of rows without a slot
    double lastTurbulence = 0, turbulencePause = 0;
    double ringTime = 0;
    std::optional<float> ringSpeed;  // that the loop sounds like
    std::array<bool, 5> weaponReported{true, true, true, true, true};
    Location lastBattle;
};

MissionState<ShipSounds> sounds;

void updateLoop(const Terrain& row, bool isSet) {
    constexpr unsigned mode = soundLoadedWhole | soundDeleteWhenDone | soundLoopForever;
    constexpr int fadeOut = 100;
    SoundSlot& slot = sfxSlot(row.slot);
    if (isSet && slot.flags == 0) {
        const unsigned format =
            row.slot == SoundSlot::ring ? sound16Bit | soundFrequencyControl : sound16Bit;
        sfxPlayInSlot(slot, row.sound, mode, format, row.kind, 0, 0, false);
        crewReport(row.role, row.line);
        slot.flags = 1;
        if (row.slot == SoundSlot::ring) sounds->ringSpeed.reset();
    } else if (!isSet && slot.flags != 0) {
        if (soundIsGoingOn(slot.sound.get())) sfxStop(slot.sound.get(), fadeOut);
        slot.flags = 0;
    }
}

void updateTurbulence(bool isSet) {
    SoundSlot& slot = sfxSlot(SoundSlot::turbulence);
    if (soundIsGoingOn(slot.sound.get())) return;
    if (!isSet) {
        if (slot.sound) soundDelete(slot.sound.get());
        return;
    }
    const double now = clockGetRealTime();
    if (now - sounds->lastTurbulence < sounds->turbulencePause) return;
    constexpr float rough = 3.5f;
    sounds->lastTurbulence = now;
    sounds->turbulencePause = 20 + static_cast<double>(randFloat(20));
    const bool isRough = shipAIGetTerrainValue(shipGetPlayer()) > rough;
    sfxPlayInSlot(slot, isRough ? SoundId::heavyTurbulence : SoundId::lightTurbulence,
                  soundLoadedWhole, sound16Bit, sfxLoop, 0, 0, true);
}

// The dust of a ring sounds higher the faster the ship goes through it.
void updateRing() {
    const Ship* player = shipGetPlayer();
    SoundSlot& slot = sfxSlot(SoundSlot::ring);
    const double now = clockGetRealTime();
    if (slot.flags == 0 || !slot.sound || !player || player->speed == sounds->ringSpeed) return;
    if (now - sounds->ringTime < 0.25 || player->MaxVelocity <= 0) return;
    const float part = player->speed / player->MaxVelocity * 7000;
    const int rise = std::min(std::abs(static_cast<int>(std::clamp(part, -1e6f, 1e6f))), 44100);
    soundSetFrequency(slot.sound.get(), 22050 + rise);
    sounds->ringTime = now;
    sounds->ringSpeed = player->speed;
}

// In the star system where the player is.
bool isHere(const Ship* ship) {
    const Ship* player = shipGetPlayer();
    return ship && ship->object && (!player || ship->location == player->location);
}

// --- Weapons ------------------------------------------------------------------------------------

// False for an arc without weapons: it is never ready.
template <class Test>
bool allWeapons(const Resource* arc, Test test) {
    bool hasWeapons = false;
    for (const auto& weapon : arc->children) {
        if (weapon->has(ResourceFlag::damageArea)) continue;
        if (!test(*weapon)) return false;
        hasWeapons = true;
    }
    return hasWeapons;
}

bool isCharged(const Resource& weapon) { return resourceGetChargeFraction(&weapon) == 1; }

bool isReady(const Ship& ship, const WeaponGroup& group) {
    const auto& systems = group.arcSystems;
    if (!ship.flags2.has(ShipState2::gunnery))
        return systems[0] && allWeapons(systems[0], isCharged);
    const Ship* target = shipTargetShip(&ship);
    if (!target) return false;
    return std::ranges::any_of(systems, [&](const Resource* arc) {
        return arc && allWeapons(arc, isCharged) && allWeapons(arc, [&](const Resource& weapon) {
                   return !resourceIsOnline(&weapon) ||
                          mountCanAimAtFloat(&ship, target->object->position, weapon.mount);
               });
    });
}

}  // namespace

SfxTarget shipSoundTarget(Ship* ship, bool follow) {
    return {.kind = SfxTargetKind::ship,
            .object = ship,
            .ship = ship,
            .follow = follow,
            .place = [ref = Ref<Ship>(ship)](Vector& position) {
                if (!isHere(ref.get())) return false;
                position = ref->object->position;
                return true;
            }};
}

SfxTarget mountSoundTarget(const WeaponMount* mount, bool follow) {
    return {.kind = SfxTargetKind::mount,
            .object = mount,
            .ship = mount->group->ship,
            .follow = follow,
            // The mount is as old as its ship.
            .place = [mount, ship = Ref(mount->group->ship)](Vector& position) {
                if (!isHere(ship.get())) return false;
                Vector onShip = mount->position;
                if (mount->object)
                    objectPointToAncestor(onShip, ship->object, mount->position,
                                          mount->object.get());
                objectToWorld(position, ship->object, onShip);
                return true;
            }};
}

SfxTarget pointSoundTarget(const Vector& point, bool follow) {
    const Ship* player = shipGetPlayer();
    return {.kind = SfxTargetKind::point,
            .object = nullptr,
            .ship = nullptr,
            .follow = follow,
            .place = [point, location = player ? player->location : Location()](Vector& position) {
                const Ship* const listener = shipGetPlayer();
                if (listener && !(listener->location == location)) return false;
                position = point;
                return true;
            }};
}

void sfxResetAmbient() { sounds->reported.fill(false); }

void sfxSetTerrain(unsigned effects, unsigned bodies) { sounds->terrain = {effects, bodies}; }

void sfxUpdateAmbient() {
    if (!sfxTablesLoaded()) return;
    for (size_t i = 0; i < std::size(terrains); ++i) {
        const Terrain& row = terrains[i];
        const bool isSet = sounds->terrain[row.where.word] & row.where.bit;
        if (row.sound == turbulence) {
            updateTurbulence(isSet);
        } else if (row.slot != noSlot) {
            updateLoop(row, isSet);
        } else {
            if (isSet && !sounds->reported[i]) crewReport(row.role, row.line);
            sounds->reported[i] = isSet;
        }
    }
    updateRing();
}

// The mixer has no listener: sounds are placed by the camera, see sfxUpdate3D.
void sfxUpdateListener() {}

void sfxWeaponVoiceUpdate() {
    const Ship* player = shipGetPlayer();
    if (!player) return;
    for (size_t i = 0; i < player->weaponGroups.size(); ++i) {
        const WeaponGroup& group = player->weaponGroups[i];
        if (group.category == -1) continue;
        const bool ready = isReady(*player, group);
        if (ready && !sounds->weaponReported[i])
            crewReport(crewWeapons, lineByNumber(group.category));
        sounds->weaponReported[i] = ready;
    }
}

void sfxProximitySounds() {
    Ship* player = shipGetPlayer();
    if (!sfxGetSetting(sfxSoundEnabled) || !player || !player->object) return;
    struct Candidate {
        Ship* ship;
        float distanceSquared;
    };
    std::map<int, std::vector<Candidate>> candidates;  // by engine sound, as it is played
    const auto silent = Flags<ShipState2>{ShipState2::celestialBody, ShipState2::hulk,
                                          ShipState2::silent, ShipState2::carriedFighter};
    for (Ship* ship = shipGetNext(nullptr); ship; ship = shipGetNext(ship)) {
        const bool isLinked = ship->parentShip == player || player->parentShip == ship;
        const bool isSilent = isLinked || ship->MaxVelocity == 0 || ship->flags2.hasAny(silent);
        if (ship == player || !ship->object) continue;
        const int id = sfxResolveId(ship->raceSound);
        SfxVariantInfo engine;
        if (sfxGetVariant(id, 0, engine) != sfxDone) continue;
        const Vector away = ship->object->position - player->object->position;
        const float distanceSquared = vectorDot(away, away);
        const bool isNear = distanceSquared < engine.maxDistance * engine.maxDistance;
        if (isNear && !isSilent && isHere(ship)) {
            candidates[id].push_back({ship, distanceSquared});
        } else if (ship->flags2.has(ShipState2::engineHeard)) {
            sfxStopAt(shipSoundTarget(ship, true), id, 0);
            ship->flags2.clear(ShipState2::engineHeard);
        }
    }
    for (auto& [id, ships] : candidates) {
        std::ranges::sort(ships, std::greater(), &Candidate::distanceSquared);
        const size_t instances = sfxInstances(id).size();
        const size_t surplus = ships.size() > instances ? ships.size() - instances : 0;
        for (size_t i = 0; i < ships.size(); ++i) {
            const SfxTarget target = shipSoundTarget(ships[i].ship, true);
            if (i < surplus) {
                sfxStopAt(target, id, 0);
            } else if (!sfxIsPlayingAt(target, id) && sfxPlayAt(target, id, true)) {
                ships[i].ship->flags2.set(ShipState2::engineHeard);
            }
        }
    }
}

void sfxListenerFollow(Ship* damaged, Ship* other) {
    if (!damaged || !other || damaged != shipGetPlayer()) return;
    if (other->location == sounds->lastBattle) return;
    sounds->lastBattle = other->location;
    crewReport(crewMedical, crewLine::radiation);
}
