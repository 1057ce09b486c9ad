#include "game/ship/shipload.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/scene.h"
#include "game/ai/gunnery/targetvalue.h"
#include "game/core/bridge.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/picture/icons.h"
#include "game/resource/medical.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/place.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/damageareas.h"
#include "game/ship/load/damageparams.h"
#include "game/ship/load/defaultcurves.h"
#include "game/ship/load/definition.h"
#include "game/ship/load/definitionline.h"
#include "game/ship/load/model.h"
#include "game/ship/load/modelmarks.h"
#include "game/ship/load/radarimage.h"
#include "game/ship/load/resourcelines.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/load/soundset.h"
#include "game/ship/load/weapongroups.h"
#include "game/ship/ship.h"
#include "game/ship/statusrules.h"
#include "game/ship/systems/autopaint.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/ship/systems/generators.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/macros.h"
#include "game/ship/systems/power.h"
#include "game/ship/systems/sensors.h"
#include "game/sound/sfx.h"
#include "game/weapon/attackinfo.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/tractorsounds.h"
#include "game/weapon/effects/transporter.h"
#include "Wbx/color.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr Vector usualMaxAngularVelocity{3, 6, 6};
constexpr std::string_view cameraName = "External Camera";

struct Loader {
    bool textureProfileBegun = false;
    std::vector<std::string> classesLoading;
};
ProgramState<Loader> loader;

// Pictures are mapped to the palette as they load: that has to be the game's, not a station's.
class GamePalette {
public:
    GamePalette() : pushed_(bridge().stationIsActive() && colorPaletteStackPush()) {
        if (pushed_) colorLoadTable("color.pal");
    }
    ~GamePalette() {
        if (pushed_) colorPaletteStackPop();
    }
    GamePalette(const GamePalette&) = delete;

private:
    bool pushed_;
};

// --- The systems

struct NamedSlot {
    std::string_view name;
    Resource* ShipSlots::*slot;
};
constexpr NamedSlot namedSlots[] = {
    {"Transporter", &Ship::transporter},
    {"Shields", &Ship::shields},
    {"Photons", &Ship::photons},
    {"Warp", &Ship::warp},
    {"Impulse", &Ship::impulse},
    {"Hull", &Ship::hull},
    {"Sensors", &Ship::sensors},
    {"Scanners", &Ship::scanners},
    {"ECM", &Ship::ecm},
    {"Communications", &Ship::communications},
    {"Comm", &Ship::comm},
    {"Jamming", &Ship::jamming},
    {"Life Support", &Ship::lifeSupport},
    {"Tractor Beam", &Ship::tractorBeam},
    {"Cloak", &Ship::cloak},
    {"Probe", &Ship::probe},
    {"Medical", &Ship::medical},
    {"Security", &Ship::security},
    {"DamageControl", &Ship::damageControl},
    {"Shuttle", &Ship::shuttle},
    {"Workbees", &Ship::workbees},
    {"ShieldFore", &Ship::ShieldFore},
    {"ShieldAft", &Ship::ShieldAft},
    {"ShieldStarboard", &Ship::ShieldStarboard},
    {"ShieldPort", &Ship::ShieldPort},
    {"ShieldTop", &Ship::ShieldTop},
    {"ShieldBottom", &Ship::ShieldBottom},
    {"Auxiliary", &Ship::auxiliary},
    {"Bridge", &Ship::bridge},
    {"PlanetTargets", &Ship::planetTargets},
};

void fillSlots(Ship* ship) {
    for (const auto& [name, slot] : namedSlots) ship->*slot = shipFindResource(ship, name);
    for (size_t i = 0; i < weaponGroupCount; ++i)
        ship->weaponSystems[i] = shipFindResource(ship, ship->weaponGroups[i].name);
}

void setSystemDefaults(Ship* ship) {
    for (Resource* const facing : shipShieldFacings(ship))
        if (facing) facing->flags2.set(ResourceFlag2::statusSound);
    if (ship->medical) medicalInit(ship->medical);
    if (ship->shields) shipAddShieldRadarSections(ship);
    if (ship->warp) ship->warp->warpFactor = 4;
    if (ship->impulse) {
        ship->impulse->impulseSetting = 4;
        resourceSetPowerRequest(ship->impulse, 10);
    }
    if (ship->hull) ship->hull->flags.set(ResourceFlag::DeathCondition);
}

// The deeper a system lies, the longer its messages wait.
void setMessagePriority(Resource* system, int priority) {
    if (!system) return;
    system->priority = priority;
    for (const auto& child : system->children) setMessagePriority(child.get(), priority + 100);
}

void setPriorities(Ship* ship) {
    for (const auto& system : ship->resources) setMessagePriority(system.get(), 50);
    setMessagePriority(ship->hull, 3);
    if (ship->shields) {
        ship->shields->priority = 3;
        for (const auto& facing : ship->shields->children) setMessagePriority(facing.get(), 4);
    }
    for (Resource* const system :
         {ship->impulse, ship->warp, ship->weaponSystems[0], ship->photons})
        setMessagePriority(system, 5);

    if (!ship->lifeSupport) return;
    resourceSetPriorities(ship->lifeSupport, 0);
    ship->lifeSupport->flags.set(ResourceFlag::online);  // or the first frame would wound the crew
}

void bindGenerators(Ship* ship) {
    const double blastPerOutput = ship->HullClass * (netGameActive() ? 0.1 : 1.0) * 0.309948;
    const std::array bound{ship->warp, ship->impulse, ship->auxiliary};
    for (size_t i = 0; i < bound.size(); ++i) {
        auto& generator = ship->generators[i];
        if (!generator) continue;
        generator->resource = bound[i];
        ship->explosionEnergy += static_cast<float>(blastPerOutput * generator->ratedOutput);
    }
}

void numberSystems(Ship* ship) {
    int count = 0;
    resourceForEach(ship->resources, [&count](Resource& system) { system.treeIndex = count++; });
}

void finishSystems(Ship* ship) {
    shipBindDamageParameters(ship);
    numberSystems(ship);
    shipMarkManagedResources(ship);
    cloakInstallHooks(ship);
    scannerInstallHooks(ship);
    tractorInstallResourceOps(ship);
    transporterInstallResourceOps(ship);
    commInstallHooks(ship);
    shieldInstallHooks(ship);
    damageInitRepairSections(ship);
    if (!ship->fileName.empty()) {
        loadPowerMacro(ship, 0, false, true);
        loadDamageMacro(ship, 0);
    }
    shipCollectDamageAreaNodes(ship);
}

// --- The definition

DefinitionExtras readDefinition(Ship* ship) {
    const std::string path = shipFolderPath(ship->folderName, ship->fileName + ".shp");
    const auto text = definitionReadFile(path);
    if (!text) {
        logMissing("ship definition", path);
        return {};
    }
    if (netGameActive())
        for (const char byte : *text) ship->definitionChecksum += static_cast<uint8_t>(byte);

    loader->classesLoading.push_back(ship->fileName);
    DefinitionExtras extras = shipReadDefinition(ship, *text, path);
    loader->classesLoading.pop_back();

    if (ship->className.empty()) ship->className = ship->name;
    fillSlots(ship);
    setSystemDefaults(ship);
    for (size_t i = 0; i < ship->sequences.size(); ++i)
        if (!extras.followOns[i].empty())
            ship->sequences[i].next = shipFindSequence(ship, extras.followOns[i]);
    shipApplyDefaultResourceParameters(ship);
    for (const auto& system : ship->resources) resourceRefreshTree(system.get());
    ship->targetingMode = TargetingMode::enemies;
    shipLoadRadarImages(ship);
    shipFinishWeaponGroups(ship);
    setPriorities(ship);
    bindGenerators(ship);
    shipComputeFlightTimes(ship);
    return extras;
}

// --- The model

void loadShield(Ship* ship, std::string_view name, const Vector& place) {
    const std::string path = shipFolderPath(ship->folderName, std::string(name) + ".lwb");
    if (!ship->shields && !fileExists(path)) return;  // it needs none
    ship->shield = shieldLoadMesh(path, place.x, place.y, place.z);
    if (!ship->shield) return;
    ship->shield->ship = ship;
    ship->shield->object->pivot = ship->object->pivot;
    shipBindShieldSurfaces(ship);
}

Vector findEyePoint(const Ship& ship) {
    for (const DetailLevel& level : ship.scenes)
        for (const Object3D* const object : level.scene->objects)
            for (const Polygon& polygon : object->polygons)
                if (polygon.has(PolygonFlag::camera) && polygon.vertexCount > 0)
                    return object->point(polygon, 0);
    return {};
}

// Everything that is read from the model, at its final size.
void readModel(Ship* ship, const Vector& place) {
    shipApplyScale(ship);
    ship->eyePoint = findEyePoint(*ship);
    bridge().widgetStatusBarProgress(0.5);
    ship->radius = ship->object->radius;
    shipPlaceAt(ship, place);
    soundServiceAll();

    if (ship->scene) shipScanLaunchPoints(ship, ship->scenes[0].scene->root);
    setupDamageAreas(ship);
    shipAutoPaint(ship);
    for (const auto& system : ship->resources) resourceScaleDamageAreas(system.get());
    bridge().widgetStatusBarProgress(0.75);
    soundServiceAll();

    shipBindWeaponMounts(ship);
    sfxBindShipResourceRules(ship);
    shipComputeMountFrames(ship);
    shipSetupAllEmitters(ship);
    shipApplyNameDecals(ship);
}

void loadIcon(Ship* ship) {
    constexpr float pixelSize = 3;
    const std::string own = ship->folderName + "0000.icn", usual = "def0000.gfx";
    const bool hasOwn = fileExists(mainResolvePath(own));
    if (hasOwn || ship->scene || fileExists(mainResolvePath(usual)))
        ship->sprite = iconLoad(0, hasOwn ? own : usual, {}, pixelSize);
}

void showEndOf(Ship* ship, std::string_view sequence) {
    const int index = shipFindSequence(ship, sequence);
    if (index < 0) return;
    shipSetAnimation(ship, sequence);
    SceneAnimation& animation = *ship->scene->current();
    const bool forward = ship->sequences[static_cast<size_t>(index)].mode > 0;
    animation.currentFrame = forward ? animation.frameCount - 1 : 0;
    sceneApplyFrame(ship->scene);
}

// Weapons may come out only at red alert, so that is the pose in which their reach is measured.
void loadAttackPoints(Ship* ship) {
    showEndOf(ship, "red");
    shipLoadAttackInfo(ship);
    showEndOf(ship, "green");
}

// --- The sounds

void chooseSounds(Ship* ship) {
    constexpr std::string_view races = "AVNCMD";  // in the order of their engines' sound ids
    if (const size_t race = races.find(static_cast<char>(ship->raceLetter)); race != races.npos) {
        const int id = SoundId::otherShipsEngine + static_cast<int>(race);
        ship->raceSound = sfxTablesLoaded() ? sfxResolveId(id) : id;
    }
    if (const auto* const set = ship->tractorBeam ? tractorFindSounds(ship, nullptr) : nullptr)
        ship->tractorSounds = {set->engage, set->sustain, set->release};
    const WeaponGroup* const group = ship->tractorWeaponGroup;
    if (const auto* const set = group ? tractorFindSounds(ship, group) : nullptr)
        ship->tractorWeaponSounds = {set->engage, set->sustain, set->release, set->damage};
}

Ship* giveUp(Ship* ship) {
    debugPrint("couldn't find object %s\n", ship->fileName.c_str());
    shipDelete(ship);
    bridge().widgetStatusBarProgress(1);
    return nullptr;
}

// A ship with its definition and its model, or null.
Ship* build(std::string_view className, const Vector& place) {
    const ShipLoadingScope loading;
    Ship* const ship = shipCreate();
    ship->MaxAngularVelocity = usualMaxAngularVelocity;

    if (const ShipClass* const shipClass = shipClassFindByFile(className)) {
        ship->folderName = shipClass->folder;
        ship->fileName = className;
        DefinitionExtras extras = readDefinition(ship);
        if (!shipLoadAnimations(ship, ship->fileName)) return giveUp(ship);
        shipCreateModelObject(ship);
        ship->object->mipDistances = std::move(extras.mipDistances);
        loadShield(ship, extras.shieldName, place);
    } else {
        ship->object = objectCreate();
        objectComputeBounds(ship->object);
        shipSetName(ship, cameraName);
    }
    bridge().widgetStatusBarProgress(0.25);
    readModel(ship, place);
    loadIcon(ship);
    bridge().widgetStatusBarProgress(1);
    return ship;
}

}  // namespace

Ship* loadShipSystems(std::string_view className, bool applyUserPowerMacro, float x, float y,
                      float z) {
    if (!std::exchange(loader->textureProfileBegun, true)) textureClearProfile();
    Ship* ship = nullptr;
    {
        const GamePalette palette;
        ship = build(className, {x, y, z});
        if (!ship) return nullptr;
        if (ship->scene) loadAttackPoints(ship);
    }
    finishSystems(ship);
    chooseSounds(ship);
    if (sfxGetSetting(sfxSoundEnabled) > 0) shipLoadSounds(ship);
    shipInitResourceTargetValues(ship);
    shipScaleBanksByDifficulty(ship);
    ship->totalMaxPower = static_cast<float>(shipTotalMaxPower(ship));
    peers().shipSyncAllResources(ship);
    if (applyUserPowerMacro) loadPowerMacro(ship, 0, true, false);
    return ship;
}

bool shipClassIsLoading(std::string_view className) {
    return std::ranges::any_of(loader->classesLoading, [className](const std::string& loading) {
        return textEqualNoCase(loading, className);
    });
}

Ship* shipCreateFromModel(std::string_view modelName, float x, float y, float z) {
    const ShipLoadingScope loading;
    Ship* const ship = shipCreate();
    ship->fileName = modelName;
    ship->MaxAngularVelocity = usualMaxAngularVelocity;
    ship->folderName = shipClassGetFolder(modelName);
    if (ship->folderName.empty()) return giveUp(ship);

    ship->sequences.push_back({"default", ship->fileName + "_def.scs"});
    ship->scenes.push_back({"high/"});
    ship->texturePath = shipFolderPath(modelName, "texture");
    if (!shipLoadAnimations(ship, modelName)) return giveUp(ship);
    shipCreateModelObject(ship);
    ship->radius = ship->object->radius;
    shipPlaceAt(ship, x, y, z);
    return ship;
}
