// What each key does: a table of all functions that can be put on one, but for the orders, which
// have their own (../orders.cpp). A function without a line fails the test.
#include "engine3d/camera.h"
#include "engine3d/object.h"
#include "game/core/options.h"
#include "game/hud/hudoptions.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/verbal/weapons.h"
#include "game/shell/mainview.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/sound/sfx.h"
#include "game/world/viewcamera.h"
#include "platform/fakes.h"
#include "tools/stage/stage.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

namespace {

Ship& flown() { return *shipGetPlayer(); }

// --- What a key changes

template <int axis>
double turnRate() {
    return flown().angularVelocity[axis];
}
double wantedSpeed() { return flown().velocity.z; }
template <int group>
double charge() {
    double sum = 0;
    for (const WeaponMount& mount : flown().weaponGroups[group].mounts)
        sum += mount.system->parent->charge;
    return sum;
}
double sounds() { return sfxPlayingCount(); }
double hasTractorPower() { return flown().tractorBeam->has(ResourceFlag::switchedOn); }
double boreSight() { return shipHasBoreSight(flown()); }
double subtarget() { return shipGetSubtarget(&flown()) != nullptr; }
double targetList() { return double(flown().targetingMode); }
double radarRange() { return flown().scanMode; }
double magnification() { return hudGetMagnify(); }
double cameraMode() { return double(viewGetCameraMode()); }
double cameraDistance() { return flown().cameraDistance; }
double aim() { return flown().gunneryYaw.angle; }
template <int axis>
double lineOfSight() {
    return cameraGetObject(mainViewCamera())->orientation.column(2)[axis];
}

bool falls(double before, double now) { return now < before; }
bool rises(double before, double now) { return now > before; }
bool changes(double before, double now) { return now != before; }
auto is(double wanted) {
    return [wanted](double, double now) { return std::abs(now - wanted) < 0.01; };
}

// --- The table

constexpr double pi = std::numbers::pi;

struct KeyLine {
    const char* function;
    double (*value)();
    std::function<bool(double before, double now)> holds;
    bool inChair = false;
};
const KeyLine keyLines[] = {
    {"TurnLeft", turnRate<1>, falls},
    {"TurnRight", turnRate<1>, rises},
    {"PitchUp", turnRate<0>, falls},
    {"PitchDown", turnRate<0>, rises},
    {"RollLeft", turnRate<2>, rises},
    {"RollRight", turnRate<2>, falls},
    {"Accelerate", wantedSpeed, rises},
    {"AllStop", wantedSpeed, is(0)},
    {"Decelerate", wantedSpeed, falls},
    {"FirePrimary", charge<0>, falls},
    {"FireSecondary", charge<1>, falls},
    {"FireSecondary", sounds, rises},
    {"FireHeavy", charge<2>, falls},
    {"FireAll", charge<2>, falls},
    {"PowerOnOffTractor", hasTractorPower, changes},
    {"CycleFiringMode", boreSight, changes},
    {"NextSubtarget", subtarget, is(1)},
    {"CycleTargetingMode", targetList, changes},
    {"CycleSensorRange", radarRange, changes},
    {"MagnifyPlus", magnification, rises},
    {"MagnifyMinus", magnification, falls},
    {"AftView", lineOfSight<2>, is(-1)},
    {"PortView", lineOfSight<0>, is(-1)},
    {"StarboardView", lineOfSight<0>, is(1)},
    {"DorsalView", lineOfSight<1>, is(1)},
    {"VentralView", lineOfSight<1>, is(-1)},
    {"ForwardView", lineOfSight<2>, is(1)},
    {"ChaseCamera", cameraMode, is(double(CameraMode::chase))},
    {"ExternalCamera", cameraMode, is(double(CameraMode::external))},
    {"ExternalZoomIn", cameraDistance, falls},
    {"ExternalZoomOut", cameraDistance, rises},
    {"ExternalCamera", cameraMode, is(double(CameraMode::eye))},
    {"GunneryAft", aim, is(pi), true},
    {"GunneryPort", aim, is(1.5 * pi), true},
    {"GunneryStarboard", aim, is(0.5 * pi), true},
    {"GunneryFore", aim, is(0), true},
};
// Weapons that this ship lacks, and the chat.
constexpr const char* others[] = {"FireSpecial",    "FireHeavy2",     "ChatMacro1",
                                  "ChatMacro2",     "ChatMacro3",     "ChatMacro4",
                                  "ProgChatMacro1", "ProgChatMacro2", "ProgChatMacro3",
                                  "ProgChatMacro4", "SetChatMode",    "TogglePing"};

// --- The test

void expectLineForEachFunction() {
    const auto functionAt = [](const char* name) -> const KeyFuncRecord& {
        return keyfuncRecords()[size_t(keyfuncFindFunction(name))];
    };
    for (const KeyFuncRecord& record : keyfuncRecords()) {
        const auto isIt = [&](const char* name) {
            return functionAt(name).argument == record.argument;
        };
        if (record.handler == functionAt("AllStop").handler && std::ranges::none_of(others, isIt) &&
            std::ranges::none_of(keyLines, isIt, &KeyLine::function))
            ADD_FAILURE() << record.name << " needs a line in the table";
    }
}

void loadGuns() {
    for (const WeaponGroup& group : flown().weaponGroups)
        for (const WeaponMount& mount : group.mounts)
            for (Resource* const system : {mount.system, mount.system->parent})
                resourceSetCharge(system, resourceGetMaxCharge(system));
}

TEST(KeyFunctions, DoWhatTheySay) {
    constexpr uint8_t keyP = 0x19;
    Stage stage(Stage::Source{R"(
        include "shared/gunnery.script"
        openRange()
        takeOver("Test Ship")
        ahead = target("Dask Cruiser", 0, 0, 3000)
        shipsettarget(gun, ahead)
        wait 60000)"});
    stage.at(0.5, expectLineForEachFunction);
    double second = 1, before = 0;
    for (const KeyLine& line : keyLines) {
        stage.at(second, [&] {
            keyfuncAssignButton(keyfuncFindButton("P"), keyfuncFindFunction(line.function));
            optionsPadlock() = 0;  // in the chair the guns stay where they are turned
            flown().flags2.set(ShipState2::gunnery, line.inChair);
            loadGuns();
            before = line.value();
            stage.input().press(keyP);
        });
        stage.at(second + 0.2, [&] {
            EXPECT_TRUE(line.holds(before, line.value()))
                << line.function << ": " << before << ", then " << line.value();
            stage.input().release(keyP);
        });
        second += 0.5;
    }
    stage.endAt(second);
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
