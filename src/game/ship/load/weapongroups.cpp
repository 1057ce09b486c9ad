#include "game/ship/load/weapongroups.h"

#include "base/log.h"
#include "base/text.h"
#include "engine3d/object.h"
#include "game/ship/load/curveline.h"
#include "game/ship/load/definitionline.h"
#include "game/ship/record.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/lookup.h"
#include "game/sound/sfxtable.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/phaserlook.h"
#include "game/weapon/effects/shot.h"
#include "game/weapon/effects/tractorbeam.h"
#include "game/weapon/fire.h"

#include <algorithm>
#include <limits>

namespace {

struct GroupNames {
    std::string_view word, name, weaponObject;
};
constexpr GroupNames groupNames[weaponGroupCount] = {
    {"Primary", "Phasers", "phaser"}, {"Secondary", "Photons", "photon"},
    {"Heavy", "Heavy", "photon"},     {"Heavy2", "Heavy2", "photon"},
    {"Special", "Heavy2", "photon"},
};

struct Kind {
    std::string_view word;
    WeaponFlag flag;
    WeaponFireRoutine fire;
};
constexpr Kind kinds[] = {
    {"Beam", WeaponFlag::beam, weaponFireBeam},
    {"Projectile", WeaponFlag::projectile, weaponFireProjectile},
    {"Tractor", WeaponFlag::tractor, weaponFireTractor},
    {"GDDS", WeaponFlag::gdds, weaponFireGDDS},
    {"AMFP", WeaponFlag::amfp, weaponFireAMFP},
};

struct Modifier {
    std::string_view word;
    WeaponFlag flag;
};
constexpr Modifier modifiers[] = {
    {"ShieldWeapon", WeaponFlag::shieldWeapon},
    {"BrownOut", WeaponFlag::brownOut},
    {"Radiation", WeaponFlag::radiation},
    {"BreakdownStress", WeaponFlag::breakdownStress},
    {"NotBolt", WeaponFlag::notBolt},
    {"Seeking", WeaponFlag::seeking},
    {"Dissipating", WeaponFlag::dissipating},
    {"BleedThrough", WeaponFlag::bleedThrough},
    {"Submunitions", WeaponFlag::submunitions},
    {"Turbulence", WeaponFlag::turbulence},
    {"Pulses", WeaponFlag::pulses},
    {"Cage", WeaponFlag::cage},
};

constexpr int firstCategory = 55;
constexpr std::string_view categoryNames[] = {"Web",  "GDDS", "Assault Phasers", "MultiWarhead",
                                              "AMFP", "QCB",  "Hvy Plasma"};
constexpr std::string_view bankPrefixes[weaponArcCount] = {"Fwd", "Aft", "Port", "Stbd"};

template <class Row, size_t count>
const Row* findWord(const Row (&table)[count], std::string_view word) {
    const Row* const row = std::ranges::find_if(
        table, [word](const Row& one) { return textEqualNoCase(one.word, word); });
    return row == std::end(table) ? nullptr : row;
}

void setArc(WeaponGroup& group, float degrees) {
    group.arc = static_cast<float>(degrees * 6.2831855 / 360);
    group.arcCos = std::cos(group.arc);
}

enum Token : size_t {
    nameToken = 1,
    objectToken,
    firstNumberToken,
    arcToken = 10,
    ammunitionToken = 15,
    soundToken,
    kindToken
};

// What the line lacks stays as it was.
void readValues(WeaponGroup& group, const std::vector<std::string_view>& tokens) {
    const auto has = [&tokens](size_t index) { return index < tokens.size(); };
    if (has(nameToken)) group.name = tokens[nameToken];
    if (const auto known = std::ranges::find(categoryNames, group.name);
        known != std::end(categoryNames))
        group.category = firstCategory + static_cast<int>(known - categoryNames);
    if (has(objectToken)) group.weaponObject = tokens[objectToken];

    float degrees = 0;
    size_t index = firstNumberToken;
    for (float* const number :
         {&group.damage, &group.startSpeed, &group.topSpeed, &group.acceleration, &group.turnRate,
          &group.turnAcceleration, &group.range, &degrees, &group.param11, &group.color.x,
          &group.color.y, &group.color.z})
        if (has(index)) *number = definitionFloat(tokens[index++]);
    if (has(arcToken)) setArc(group, degrees);

    if (has(ammunitionToken)) {
        const int count = textLeadingInt(tokens[ammunitionToken]);
        group.ammunition = group.maxAmmunition = count == 0 ? unlimitedAmmunition : count;
    }
    if (has(soundToken)) group.sound = sfxIdFromName(tokens[soundToken]);
}

void bindMount(Ship* ship, WeaponMount& mount) {
    const auto fault = [ship](const std::string& what) {
        logDataFault(shipFolderPath(ship->folderName, ship->fileName + ".shp"), 0, {}, what);
    };
    mount.system = shipFindResource(ship, mount.name);
    if (!mount.system) return fault("can't find resource " + mount.name + " for shotLocation.");
    mount.system->mount = &mount;
    mount.system->onEngageRequest = weaponFireAtShipTarget;
    if (mount.group->flags.has(WeaponFlag::tractor))
        mount.system->onEngagedTick = resourceTractorReleaseCheck;

    Resource* const bank = mount.system->parent;
    for (size_t arc = 0; bank && arc < weaponArcCount; ++arc) {
        if (!textStartsNoCase(bank->name, bankPrefixes[arc])) continue;
        mount.group->arcSystems[arc] = bank;
        return resourceInstallArcHooks(bank);
    }
    fault("Unable to establish the bank of " + mount.name + ".");
}

void scaleByDifficulty(Resource& system) {
    system.flags2.set(ResourceFlag2::difficultyScaled);
    for (const auto curve : resourceCurves) resourceParamsPrepare(&system, system.*curve);
}

}  // namespace

void shipSetWeaponDefaults(Ship* ship) {
    for (size_t i = 0; i < weaponGroupCount; ++i) {
        WeaponGroup& group = ship->weaponGroups[i];
        group.name = groupNames[i].name;
        group.weaponObject = groupNames[i].weaponObject;
        group.ship = ship;
        group.damage = 25;
        group.fire = weaponFireBeam;
        setArc(group, 30);
        group.topSpeed = 200;
        group.acceleration = 60;
        group.turnRate = 6;
        group.turnAcceleration = 0.012f;
        group.range = 3000;
        group.color = {1, 0.01f, 0};
        group.ammunition = group.maxAmmunition = 100;
    }
    shipComputeFlightTimes(ship);
}

void shipParseWeaponInfo(Ship* ship, const DefinitionLine& line) {
    const auto tokens = textTokens(line.value, ":\t");
    const auto unrecognized = [&](const char* what, size_t index) {
        line.fault(std::string("Unrecognized ") + what + " \"" +
                   std::string(definitionField(tokens, index)) + "\".");
    };
    const GroupNames* const names = findWord(groupNames, definitionField(tokens, 0));
    if (!names) return unrecognized("weapon category", 0);
    WeaponGroup& group = ship->weaponGroups[static_cast<size_t>(names - groupNames)];
    readValues(group, tokens);

    if (soundToken < tokens.size() && !sfxHasName(tokens[soundToken]))
        unrecognized("sound", soundToken);

    const Kind* const kind = findWord(kinds, definitionField(tokens, kindToken));
    if (!kind) return unrecognized("behavior", kindToken);
    if (kind->flag == WeaponFlag::beam) {
        const PhaserType* const look = phaserFindType(group.weaponObject);
        if (look && !textEqualNoCase(look->name, group.weaponObject))
            unrecognized("beam type", objectToken);
    }
    group.fire = kind->fire;
    group.flags.set(kind->flag);
    for (size_t i = kindToken + 1; i < tokens.size(); ++i) {
        if (const Modifier* const modifier = findWord(modifiers, tokens[i]))
            group.flags.set(modifier->flag);
        else
            unrecognized("weapon attribute", i);
    }

    if (group.flags.has(WeaponFlag::tractor))
        objectFreeTree(std::exchange(group.tractorBeam, tractorLoadBeamObject(group.weaponObject)));
    if (group.flags.hasAny({WeaponFlag::tractor, WeaponFlag::gdds}))
        ship->tractorWeaponGroup = &group;
}

int weaponFlightTime(const WeaponGroup& group, double distance) {
    const double start = group.startSpeed, top = group.topSpeed, gain = group.acceleration;
    double seconds = 0;
    if (distance < 0 || gain == 0) {
        const double speed = start != 0 ? start : top;
        if (speed != 0) seconds = distance / speed;
    } else {
        const double speedUpTime = (top - start) / gain;
        const double speedUpWay = speedUpTime * (start + gain * speedUpTime / 2);
        if (distance <= speedUpWay)
            seconds = (std::sqrt(start * start + 2 * distance * gain) - start) / gain;
        else if (top != 0)
            seconds = speedUpTime + (distance - speedUpWay) / top;
    }
    if (!(seconds > 0)) return 0;
    return static_cast<int>(std::min<double>(seconds * 1000, std::numeric_limits<int>::max()));
}

void shipComputeFlightTimes(Ship* ship) {
    for (WeaponGroup& group : ship->weaponGroups)
        group.flightTime = weaponFlightTime(group, double{group.range} + ship->radius);
}

void shipFinishWeaponGroups(Ship* ship) {
    for (WeaponGroup& group : ship->weaponGroups) {
        if (group.flags.has(WeaponFlag::beam)) {
            group.phaserType = phaserFindType(group.weaponObject);
            if (group.phaserType) continue;
            logMissing("beam type", group.weaponObject);
            group.phaserType = phaserFindType("Phaser");
        } else if (group.flags.has(WeaponFlag::projectile) &&
                   !shotGraphicRegister(group.weaponObject)) {
            logMissing("shot graphic", group.weaponObject);
            group.weaponObject = "photon";
            shotGraphicRegister(group.weaponObject);
        }
    }
}

WeaponMount& weaponGroupFindMount(WeaponGroup& group, std::string_view name) {
    for (WeaponMount& mount : group.mounts)
        if (textEqualNoCase(mount.name, name)) return mount;
    WeaponMount& mount = group.mounts.emplace_back();
    mount.name = name;
    mount.group = &group;
    mount.index = static_cast<int>(group.mounts.size()) - 1;
    return mount;
}

void shipBindWeaponMounts(Ship* ship) {
    for (WeaponGroup& group : ship->weaponGroups)
        for (WeaponMount& mount : group.mounts) bindMount(ship, mount);
}

void shipComputeMountFrames(Ship* ship) {
    for (WeaponGroup& group : ship->weaponGroups) {
        for (WeaponMount& mount : group.mounts) {
            mount.direction = vectorNormalized(mount.direction - mount.position);
            mount.arc = group.arc;
            mount.arcCos = group.arcCos;
        }
    }
}

void shipScaleBanksByDifficulty(Ship* ship) {
    for (const WeaponGroup& group : ship->weaponGroups) {
        for (Resource* const bank : group.arcSystems) {
            if (!bank) continue;
            scaleByDifficulty(*bank);
            for (const auto& weapon : bank->children) scaleByDifficulty(*weapon);
        }
    }
}
