// Damaged files of a ship class: the ship loads or it doesn't, and what loads can be powered, hit
// and deleted. The first byte tells which of the files the rest is.
#include "base/log.h"
#include "game/core/paths.h"
#include "game/script/interpret.h"
#include "game/shell/hooks.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/damageareas.h"
#include "game/ship/load/damageparams.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/areahits.h"
#include "game/ship/systems/power.h"
#include "tests/fuzz/seeds.h"
#include "tests/support/datafolder.h"
#include "tools/formats/lightwave.h"

namespace {

struct ShipFile {
    const char* name;
    std::string good;
};

const ShipFile files[] = {
    {"ships/bird/bird.shp",
     "Name: Bird\nRace: V\nScale: 2\nAnimation: default: bird_def.lws: red\n"
     "Animation: red: -bird_def.lws\nMaxAcceleration: 1 2 3\nGenerator: Core: 500\n"
     "Resource: Hull: default: default: default: default: 1000: 0: on\n"
     "Resource: D01(Hull): default: default: default: default: 1000: 0: on\n"
     "Resource: Shields: default: default: default: default: 1000: 0: on\n"
     "Resource: ShieldFore(Shields): default: default: default: default: 1000: 0: on\n"
     "Resource: Security: default: default: default: default: 1000: 0: off\n"
     "Resource: Fwd: default: default: default: default: 1000: 0: on\n"
     "Resource: Gun(Fwd): default: default: default: default: 1000: 0: on\n"
     "ResourceOutputFunctionParams: Fwd: LEAVESONLY: y: 1: 2: 3: 4: 1: 1: 1: 1: 0\n"
     "ResourceHitPoints: Hull: 500\nActivateTime: Shields: 5\nMurderSuicide: Gun:Hull:0.5\n"
     "DeathCondition: (Hull,Gun)\nCrew: 9: 8: 7: 1: 1\nMarines: 5: 4: 1: 1\n"
     "WeaponInfo: Primary:Phasers:beam:5:1:2:3:4:5:6:60:0:1:1:1:0:none:Beam:Pulses\n"
     "RadarSection: a.rad: Hull, Gun: off\nFighters: 1 bird\nDamageParameters: Gun: 1: 1: 1\n"
     "FleeWhen: Hull < 0.5\n"},
    {"ships/bird/bird.dmg", "1\nResources: Hull, Gun\nSystems: \n1\n0 2\n1\n0\n"},
    {"ships/bird/shield.sld", std::string("\0\3\0\0\0\1\0\2", 8) + std::string(20, '\0')},
    {"ships/rsrcprms.dft",
     "ScannerParameters: 1: 2: 9: 0.1\nDamageParameters: Hull: 0: 1: "
     "1\nAIMaxTimeInSecWithAGlimpse: 3\n"
     "BeginResourceParameters:\nShields: CHILDRENONLY\nOutputParams: y: 1: 2: 3: 4: 1: 1: 1: 1\n"
     "ChargeRateParams: 1: 2: 3: 4: 1: 1: 1: 1: 0\nMaxChargeParams: n: 1: 2: 3: 4: 1: 1: 1: 1\n"
     "EndResourceParameters:\n#\n"},
};

const OpenDataFolder& folder() {
    static const OpenDataFolder one;
    return one;
}

Bytes triangles(const char* first, const char* second) {
    return make::packModel({.points = {{0, 0, 9}, {0, 9, 0}, {9, 0, 0}},
                            .polygons = {{{0, 1, 2}, 0}, {{2, 1, 0}, 1}},
                            .surfaces = {{first}, {second}}});
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    logSetSink([](std::string_view) {});
    for (size_t i = 0; i < std::size(files); ++i) {
        folder().put(files[i].name, files[i].good);
        fuzzSeed(*argc, *argv, std::to_string(i), bytesOf(static_cast<char>(i) + files[i].good));
    }
    folder().put("ships/bird/bird_def.lws", make::packScene({.objects = {{.file = "hull.lwo"}}}));
    folder().put("ships/bird/obj/hull.lwo", triangles("PrimaryStart Gun", "PrimaryDir Gun"));
    folder().put("ships/bird/shield.lwb", triangles("ShieldFore", "ShieldAft"));
    installSceneServices();
    interpretSetPathHook(mainResolvePathText);
    shipsScanClassFiles();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const ShipFile& file = files[data[0] % std::size(files)];
    folder().put(file.name, {data + 1, size - 1});
    readShipDefaultFile();
    if (Ship* const ship = loadShipSystems("bird", false, 0, 0, 0)) {
        shipAllocatePower(ship);
        shieldShowHit(ship, ship->shield.get(), 0, -1, 1);
        shieldUpdateHits(ship->shield.get());
        for (int area = 0; area < 3; ++area) shipDamageAreaHit(ship, area, {.amount = 0.01f});
    }
    shipsFreeAll();
    freeDefaultResourceParameters();
    damageParamsFree();
    folder().put(file.name, file.good);
    return 0;
}
