#include "game/ai/core/difficulty.h"
#include "game/ai/gunnery/standoff.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/process/attacksite.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/dive.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/pursuit.h"
#include "game/ai/process/tractoring.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/teams.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/tractor.h"
#include "math/interpolate.h"
#include "math/rotation.h"
#include "tests/support/testship.h"

#include <numbers>
#include <random>

namespace {

using std::numbers::pi;
using N = NumberCell;

constexpr double topSpeed = 1000, dt = 0.125;

double distanceOf(const DVector& a, const DVector& b) { return vec3dLength(a - b); }

// Two ships of radius 100. The own one, at the origin and facing +z, has a top speed of 1000, a
// thrust of 200 and turns of 0.5. The other lies 20000 ahead and faces +x.
class Tactics : public ShipTest {
protected:
    Tactics() {
        mainRestoreFrame({.step = 125, .stepSeconds = float(dt)});
        ship = launch(0);
        other = launch(1);
        place(other, {0, 0, 20000}, {1, 0, 0});
        target.set(other);
    }
    ~Tactics() override { mainForgetFrame(); }

    Ship* launch(int team) {
        Ship* made = addShip("Ship", {}, team);
        Resource* drive = addSystem(made, "Impulse");
        drive->outputParams = testCurve(10, 0, 20, topSpeed);
        resourcePrepareTree(drive);
        switchOn(drive);
        runSystems();
        made->MaxAngularVelocity = {0.5, 0.5, 0.5};
        made->MaxAngularAcceleration = {1, 1, 1};
        made->MaxAcceleration = {50, 50, 200};
        made->Mass = 1000;
        made->radius = 100;
        made->lastFrameMs = 0;  // no history is kept here
        GetOrMakeShipAI(made);
        shipSetAIFlags(made, AiFlag::AI_FLYS_SHIP);
        return made;
    }

    // The own ship learns of it at once.
    void place(Ship* whom, const DVector& position, const DVector& forward = {0, 0, 1},
               float speed = 0) {
        DMatrix orientation;
        mat3dTurnAxis2Toward(orientation, vec3Normalized(forward));
        shipPlaceWithOrientation(whom, position, orientation);
        whom->object->localVelocity.z = speed;
        ship->ai->RemoveCombatEvaluation(whom);
    }

    Status step(const ProcessPtr& process) {
        mainCountFrame();
        process->SetReactor(&ship->ai->reactor);
        return process->Execute();
    }

    // Sets the ship onto each desired point, until the process ends or the time is up.
    Status follow(const ProcessPtr& process, double seconds = 120) {
        for (double time = 0; time < seconds; time += dt) {
            const Status status = step(process);
            lastSpeed = speed();
            if (!(lastSpeed <= topSpeed * 1.001 &&
                  std::abs(vec3dLength(heading.get()) - 1) < 1e-4)) {
                ADD_FAILURE() << process->name() << " at " << time << " s: speed " << lastSpeed;
                return Status::failed;
            }
            place(ship, point.get(), heading.get());
            if (other) closest = std::min(closest, range());
            if (status != Status::running) return status;
        }
        return Status::running;
    }

    // With the helm and the motion step.
    Status fly(const ProcessPtr& process, double seconds = 120) {
        for (double time = 0; time < seconds; time += dt) {
            if (const Status status = step(process); status != Status::running) return status;
            shipSteer(ship, other, {point.get(), heading.get()}, {});
            shipUpdateMotion(ship);
            shipUpdateMotion(other);
            closest = std::min(closest, range());
        }
        return Status::running;
    }

    double speed() const { return distanceOf(point.get(), shipPosition(ship)) / dt; }
    double range() const { return shipDistance(ship, other); }
    double facing() const { return vec3Dot(shipAxisZ(ship), shipVectorTo(ship, other)); }
    DVector siteAt(const DVector& direction, double distance) const {
        return shipPosition(other) + shipOrientation(other) * vec3Normalized(direction) * distance;
    }
    bool takeRequest(AgentMode request) {
        const bool made = ship->ai->mode.has(request);
        ship->ai->mode.clear(request);
        return made;
    }
    void cloak() {
        addSystem(ship, "Cloak");
        ship->flags = ShipState::cloaked;
    }
    ProcessPtr veer(double radius, double start) {
        return REvasiveVeer(target, N(radius), N(pi / 2), N(500), N(start), point, heading, side);
    }

    double uniform(double low, double high) { return low + (high - low) * double(dice()) / 0x1p32; }
    DVector anyDirection() {
        return vec3Normalized(DVector{uniform(-1, 1), uniform(-1, 1), uniform(-1, 1)});
    }

    struct Manoeuvre {
        ProcessPtr process;
        Status end;                  // running: it never ends
        std::function<bool()> done;  // whether the ship is where it should be by then
    };
    // All that go by the other ship. The size scales their distances, speeds and angles.
    std::vector<Manoeuvre> manoeuvres(const DVector& direction, double size) {
        using enum Status;
        const VectorCell way(direction);
        const auto n = [size](double value) { return N(value * size); };
        const auto atSite = [=, this](double within) {
            return [=, this] {
                return distanceOf(shipPosition(ship), siteAt(direction, 3000)) < within;
            };
        };
        const auto beyond = [this](double least) { return [=, this] { return range() > least; }; };
        const auto within = [this](double most) { return [=, this] { return range() < most; }; };
        const auto onAxis = [=, this] {
            return vec3Dot(shipVectorTo(other, ship), direction) > 0.9999 && facing() > 0.9999;
        };
        const auto atGap = [this] { return std::abs(range() - 1200) < 1 && facing() > 0.999; };
        const auto facingIt = [this] { return range() == 0 || facing() > 0.998; };

        Manoeuvre all[] = {
            {RFlyToRelativePosition(target, way, n(3000), point, heading), running, atSite(0.01)},
            {RFlyBeelineFrom(target, n(20000), n(22000), point, heading), running, beyond(21990)},
            {RCircularFlyAway(target, n(1500), n(1), point, heading), running, beyond(20000)},
            {REvasiveDive(target, n(3000), n(300), point, side, heading), succeeded, within(4001)},
            {RDiveDirectlyAt(target, n(3000), n(0), point, heading), succeeded, within(3001)},
            {RDiveToSide(target, n(3000), point, heading), succeeded, within(3200)},
            {REvasiveVeer(target, n(1000), n(pi / 2), n(500), n(2000), point, heading, side),
             succeeded, beyond(4000)},
            {RVeerAway(target, n(1000), n(2), n(500), n(2000), point, heading, side), succeeded,
             beyond(4000)},
            {RStickToTargetShip(target, n(1000), point, heading), running, atGap},
            {RFlyToAttackSite(target, n(3000), n(700), way, point, heading, secondsLeft), succeeded,
             atSite(700)},
            {RStickToAttackSite(target, n(3000), n(700), way, point, heading), succeeded,
             atSite(700)},
            {RPrepareFlybyApproachB(target, way, n(700), point, heading), succeeded, onAxis},
            {REvasiveEscape(target, N(2), N(4), n(25000), point, heading), succeeded,
             beyond(24800)},
            {RStopAndFace(target, n(2500), point, heading), running, beyond(2499)},
            {RStopFaceSucceed(target, point, heading), succeeded, facingIt},
        };
        return {std::make_move_iterator(std::begin(all)), std::make_move_iterator(std::end(all))};
    }

    Ship *ship = nullptr, *other = nullptr;
    const ShipCell target{nullptr};
    const VectorCell point{DVector()}, heading{DVector()}, side{DVector()};
    const NumberCell secondsLeft{0};
    double lastSpeed = 0, closest = never;
    std::mt19937 dice{7};
};

TEST_F(Tactics, FromAnywhereAShipOnTheDesiredPointsKeepsItsSpeedAndReachesTheGoal) {
    for (int round = 0; round < 12; ++round) {
        const DVector centre = anyDirection() * (round % 2 ? 2e7 : 1e4);
        const DVector direction = anyDirection(), forward = anyDirection();
        // The first rounds start on the target, and on the site's line before and behind it.
        place(other, centre, anyDirection());
        const DVector start = round == 0   ? centre
                              : round <= 4 ? siteAt(direction, round * 4000 - 10000)
                                           : centre + anyDirection() * uniform(300, 9000);
        for (const auto& [process, end, done] : manoeuvres(direction, 1)) {
            place(ship, start, forward);
            EXPECT_EQ(follow(process, 50), end) << process->name() << " in round " << round;
            EXPECT_TRUE(done()) << process->name() << " in round " << round << " at " << range();
        }
    }
}

TEST_F(Tactics, NoStateGivesANumberThatIsNotFinite) {
    const auto oftenZero = [&](double most) { return dice() % 3 ? uniform(0, most) : 0; };
    for (int round = 0; round < 300; ++round) {
        const DVector centre = anyDirection() * oftenZero(4e7);
        place(other, centre, anyDirection(), float(oftenZero(3000)));
        place(ship, centre + anyDirection() * oftenZero(6000), anyDirection(),
              float(oftenZero(1000)));
        const float turn = float(oftenZero(1)), thrust = float(oftenZero(400));
        ship->MaxAngularVelocity = ship->MaxAngularAcceleration = {turn, turn, turn};
        ship->MaxAcceleration = {thrust, thrust, thrust};
        ship->impulse->efficiency = float(oftenZero(1));
        mainRestoreFrame({.stepSeconds = float(oftenZero(0.1))});
        SetAIDifficulty(round % 3);

        auto all = manoeuvres(anyDirection() * oftenZero(5), oftenZero(3));
        all.push_back({RFleeEnemies(point, heading), {}, {}});
        all.push_back({CoastThenStop(N(0), point, heading), {}, {}});
        for (const Manoeuvre& each : all) {
            for (int frame = 0; frame < 2; ++frame) step(each.process);
            const double sum = vec3dLength(point.get() + side.get()) + secondsLeft.get();
            ASSERT_TRUE(std::isfinite(sum)) << each.process->name() << " in round " << round;
            ASSERT_NEAR(vec3dLength(heading.get()), 1, 1e-4) << each.process->name() << round;
        }
    }
}

TEST_F(Tactics, WithoutItsTargetAManoeuvreHoldsTheCourse) {
    place(ship, {1, 2, 3});
    const auto all = manoeuvres({1, 0, 0}, 1);
    shipDelete(std::exchange(other, nullptr));
    for (const Manoeuvre& each : all) {
        point.set({});
        heading.set({});
        EXPECT_EQ(step(each.process), Status::running) << each.process->name();
        EXPECT_EQ(point.get(), shipPosition(ship)) << each.process->name();
        EXPECT_EQ(heading.get(), shipAxisZ(ship)) << each.process->name();
    }
}

TEST_F(Tactics, AnAttackRunPassesTheTargetOnTheSideOfItsTail) {
    EXPECT_EQ(follow(RDiveDirectlyAt(target, N(2000), N(500), point, heading)), Status::succeeded);
    EXPECT_NEAR(lastSpeed, 500, 20);
    EXPECT_EQ(follow(veer(1000, 2000)), Status::succeeded);
    EXPECT_LT(distanceOf(side.get(), {-1, 0, 0}), 1e-6);
    EXPECT_LT(distanceOf(shipAxisZ(ship), {-1, 0, 0}), 1e-3);
    EXPECT_NEAR(closest, std::hypot(2000, 1000) - 1000, 15);
    EXPECT_NEAR(range(), 4200 + 190, 190);
    EXPECT_TRUE(takeRequest(AgentMode::cloakRequested));

    cloak();
    place(ship, {0, 0, 18000});
    EXPECT_EQ(follow(veer(1000, 2000)), Status::succeeded);
    EXPECT_NEAR(range(), 6200 + 190, 190);
}

TEST_F(Tactics, AShipWithItsRealLimitsFliesTheAttackRuns) {
    EXPECT_EQ(fly(REvasiveDive(target, N(3000), N(500), point, side, heading)), Status::succeeded);
    EXPECT_EQ(fly(veer(1200, 3000)), Status::succeeded);
    EXPECT_GT(closest, 1000);

    const VectorCell port({-1, 0, 0});
    for (const bool stick : {false, true}) {
        place(ship, {9000, 3000, 22000}, {-1, 0, 0});
        const ProcessPtr run =
            stick ? RStickToAttackSite(target, N(3700), N(2000), port, point, heading)
                  : RFlyToAttackSite(target, N(3700), N(2000), port, point, heading, secondsLeft);
        EXPECT_EQ(fly(run, 40), Status::succeeded) << stick;
        EXPECT_LT(distanceOf(shipPosition(ship), siteAt(port.get(), 3700)), 800) << stick;
        EXPECT_GT(facing(), 0.9) << stick;
    }
}

TEST_F(Tactics, ADiveEndsInTimeToTurnAwayAndToDecloak) {
    const auto dive = [&] { return REvasiveDive(target, N(500), N(300), point, side, heading); };
    place(ship, {0, 0, 18600});
    EXPECT_EQ(step(dive()), Status::succeeded) << "too near to begin";
    EXPECT_FALSE(takeRequest(AgentMode::uncloakRequested));

    place(ship, {}, {0, 0, 1}, 1000);
    const double standoff = shipTurnStandoffDistance(ship, other, 1200);
    ASSERT_GT(standoff, 1000);
    const ProcessPtr fast = dive();
    for (const double margin : {2000, 200, -1}) {
        place(ship, {0, 0, 20000 - standoff - margin}, {0, 0, 1}, 1000);
        EXPECT_EQ(step(fast), succeedWhen(margin < 0));
        EXPECT_EQ(takeRequest(AgentMode::uncloakRequested), margin > 0);
    }

    cloak();
    ship->object->visibility = 0;
    ship->DecloakTime = 40;
    ship->MinTimeInSecToRecloak = 0;
    place(ship, {});
    EXPECT_EQ(step(dive()), Status::running);
    EXPECT_NEAR(speed(), 19500 / (0.95 * 40 + 1), 0.1);
    place(other, {0, 0, 20000}, {0, 0, -1}, 600);
    EXPECT_EQ(step(dive()), Status::succeeded) << "the target would be there first";

    for (const int difficulty : {0, 1}) {
        SetAIDifficulty(difficulty);
        place(ship, {}, {1, 0, 0});
        step(dive());
        EXPECT_NEAR(vec3dLength(side.get()), difficulty, 1e-4) << "its up vector";
    }
}

TEST_F(Tactics, AnAttackSiteIsPassedNoseOnAtTheTimeForetold) {
    const VectorCell top({0, 5, 0});
    const ProcessPtr pass =
        RFlyToAttackSite(target, N(3700), N(2000), top, point, heading, secondsLeft);
    follow(pass, dt);
    EXPECT_EQ(secondsLeft.get(), never);
    follow(pass, 1);
    const double foretold = secondsLeft.get();
    EXPECT_EQ(follow(pass, foretold - 2 * dt), Status::running);
    EXPECT_EQ(follow(pass, 3 * dt), Status::succeeded);
    EXPECT_LT(distanceOf(shipPosition(ship), {0, 3700, 20000}), topSpeed * dt);
    EXPECT_GT(facing(), 0.99);

    for (const bool hasCloak : {false, true}) {
        if (hasCloak) cloak();
        place(ship, {0, 12000, 20000});
        const ProcessPtr stick = RStickToAttackSite(target, N(3700), N(2000), top, point, heading);
        while (range() > 3700 + 3500) follow(stick, dt);
        EXPECT_FALSE(takeRequest(AgentMode::uncloakRequested));
        EXPECT_EQ(follow(stick), Status::succeeded);
        EXPECT_NEAR(range(), 3700, 0.2);
        EXPECT_LT(lastSpeed, 15);
        EXPECT_EQ(takeRequest(AgentMode::uncloakRequested), hasCloak);
    }
}

TEST_F(Tactics, AStationBehindTheTargetIsReachedAroundItAndFacesIt) {
    follow(RFlyToRelativePosition(target, VectorCell({-1, 0, 0.2}), N(3000), point, heading), 60);
    EXPECT_NEAR(closest, 3000, 0.01);
    EXPECT_GT(shipPosition(ship).z, 22000);
    EXPECT_GT(facing(), 0.9999);
}

TEST_F(Tactics, ThePursuitLawClosesKeepsPaceAndBacksOff) {
    const struct {
        double distance, receding, speed;
    } rows[] = {{50000, 0, 800},  {50000, 900, 800}, {50000, -500, 800}, {1800, 300, 693.75},
                {1000, 300, 300}, {500, 0, -200},    {500, -900, -200},  {964, 100, -7.5}};
    for (const auto& [distance, receding, expected] : rows) {
        const Pursuit pursuit{{0, 0, distance}, {70, 0, receding}, 1000, 800, 200};
        EXPECT_NEAR(pursuitAdvance(Pilot(ship, dt), pursuit) / dt, expected, 1e-6) << distance;
    }
    EXPECT_EQ(shipLineOfSightRate(*ship->ai, {0, 0, 1000}, {100, 0, 50}), DVector(0, 0.1, 0));
    EXPECT_EQ(shipLineOfSightRate(*ship->ai, {}, {100, 0, 0}), DVector());
}

TEST_F(Tactics, AShipSticksToAMovingTargetAndDecloaksWithinReach) {
    cloak();
    ship->weaponGroups[0].range = 5000;
    ship->weaponGroups[0].mounts.resize(1);
    other->velocity.z = other->object->localVelocity.z = 300;
    const ProcessPtr stick = RStickToTargetShip(target, N(2000), point, heading);
    fly(stick, 10);
    EXPECT_FALSE(takeRequest(AgentMode::uncloakRequested));
    EXPECT_EQ(fly(stick, 90), Status::running);
    EXPECT_NEAR(shipGapDistance(ship, other), 2000, 100);
    EXPECT_GT(facing(), 0.99);
    EXPECT_TRUE(takeRequest(AgentMode::uncloakRequested));
}

TEST_F(Tactics, OnlyAShipThatIsFarHeavierDoesNotDodge) {
    addSystem(ship, "Hull");
    place(other, {0, 0, 2000}, {0, 0, -1}, 500);
    for (const float mass : {5000.f, 5001.f}) {
        ship->Mass = mass;
        for (const ProcessPtr& process : {RStopAndFace(target, {}, point, heading),
                                          RStickToTargetShip(target, N(0), point, heading)}) {
            step(process);
            EXPECT_EQ(heading.get().z > 0.9999, mass > 5000) << process->name();
        }
    }
}

TEST_F(Tactics, ACloakWaitsUntilItIsSafe) {
    WeaponGroup& torpedoes = other->weaponGroups[1];
    torpedoes.range = 5000;
    torpedoes.ammunition = 1;
    WeaponMount& tube = torpedoes.mounts.emplace_back();
    tube.direction = {0, 0, 1};
    tube.arc = 0.1f;
    tube.arcCos = std::cos(tube.arc);
    tube.group = &torpedoes;
    tube.system = other->weaponSystems[1] = addSystem(other, "Torpedoes");
    constexpr uint32_t nebula = 0x40, corona = 0x500;
    const struct {
        double angle, distance;
        uint32_t terrain;
        bool may;
    } rows[] = {{0, 5100, 0, false},  {0, 5300, 0, true},       {0.55, 3000, 0, false},
                {0.7, 3000, 0, true}, {2, 3000, nebula, false}, {2, 3000, corona, true}};
    for (const auto& [angle, distance, terrain, may] : rows) {
        place(ship, siteAt({std::sin(angle), 0, std::cos(angle)}, distance));
        ship->terrain = terrain;
        step(REvasiveEscape(target, {}, {}, N(9000), point, heading));
        EXPECT_EQ(takeRequest(AgentMode::cloakRequested), may) << angle << " " << distance;
    }
    addSystem(ship, "ShieldTop");
    EXPECT_FALSE(shipMayEvade(ship, other)) << "it needs its shields in a corona";
}

TEST_F(Tactics, AShipFleesTheEnemiesAroundItTheNearestMost) {
    teamSetRelationship(0, 1, teamEnemy);
    Ship *second = launch(1), *hidden = launch(1), *elsewhere = launch(1), *neutral = launch(0);
    place(second, {-40000, 0, 0});
    for (Ship* ignored : {hidden, elsewhere, neutral}) place(ignored, {0, 500, 0});
    hidden->flags.set(ShipState::hidden);
    elsewhere->flags2.set(ShipState2::inStatisticalBattle);
    const DVector away = vec3Normalized(DVector(1, 0, -2));
    place(ship, {}, away);

    const ProcessPtr flee = RFleeEnemies(point, heading);
    step(flee);
    EXPECT_LT(distanceOf(point.get(), away * (topSpeed * dt)), 1e-3);
    shipDelete(other);
    step(flee);
    EXPECT_NEAR(speed(), topSpeed / 2, 1e-3);
    place(second, {});
    step(flee);
    EXPECT_EQ(point.get(), DVector());
    EXPECT_LT(distanceOf(heading.get(), away), 1e-6);
}

TEST_F(Tactics, ACircularFlightTurnsByItsAngle) {
    place(ship, {}, {1, 0, 1}, 100);
    follow(RCircularFlyAway(target, N(2000), N(1), point, heading), 5);
    const DVector exit{std::cos(1), 0, std::sin(1)}, end{2000 * exit.z, 0, 2000 * (1 - exit.x)};
    EXPECT_LT(distanceOf(shipAxisZ(ship), exit), 1e-6);
    EXPECT_LT(distanceOf(shipPosition(ship), end + exit * 3000), 5);
}

TEST_F(Tactics, AShipThatFacesItsGoalWaitsSixStepsForItsRotationToEnd) {
    EXPECT_EQ(step(RStopFaceSucceed(target, point, heading)), Status::succeeded);
    ship->currentAngularVelocity = ship->angularVelocity = {0, 0, 0.1f};
    const ProcessPtr face = RStopFaceSucceed(target, point, heading);
    for (int frame = 0; frame <= 6; ++frame) EXPECT_EQ(step(face), succeedWhen(frame == 6));
    EXPECT_EQ(ship->currentAngularVelocity, Vector());
    EXPECT_EQ(ship->angularVelocity, Vector());
}

TEST_F(Tactics, ACoastingShipSlowsOnlyAfterItsTime) {
    place(ship, {}, {0, 0, 1}, 600);
    const ProcessPtr coast = CoastThenStop(N(3), point, heading);
    for (const double expected : {600.0, 600.0, 600 * std::exp(-dt / 15)}) {
        step(coast);
        EXPECT_NEAR(speed(), expected, 1e-6);
        passTime(2);
    }
}

TEST_F(Tactics, TheTractorIsChargedEngagedWatchedAndReleased) {
    shipDefaults().MaxTractorRange = 8000;
    shipDefaults().MinimumSensorLevelForSeeingShips = 0.5;
    place(other, {0, 0, 3000});
    const ProcessPtr keepTrying = TractorShipSucceedWhenTractored(target, N(900));
    EXPECT_EQ(step(keepTrying), Status::failed) << "without a beam";

    Resource* beam = addSystem(ship, "Tractor Beam");  // it gets no power, and never charges
    tractorInstallResourceOps(ship);
    const ProcessPtr once = RTractorShip(target, N(700));
    int frames = 0;
    while (step(once) == Status::running && frames < 1000) ++frames;
    EXPECT_EQ(frames * dt, 10.5);
    EXPECT_TRUE(beam->has(ResourceFlag::switchedOn));
    EXPECT_FALSE(ship->tractoredShip) << "a beam without charge holds nothing";

    const auto charge = [beam] {
        beam->flags.set(ResourceFlag::online);
        beam->charge = beam->maxCharge = 100;
    };
    charge();
    EXPECT_EQ(step(RTractorShip(target, N(700))), Status::succeeded);
    EXPECT_EQ(ship->tractorDistance, 700);
    EXPECT_EQ(step(SucceedWhenShipTractored(target)), Status::succeeded);
    EXPECT_EQ(step(FailWhenShipNotTractored(target)), Status::running);
    EXPECT_EQ(step(StopTractoringShip()), Status::succeeded);
    EXPECT_EQ(step(FailWhenShipNotTractored(target)), Status::failed);
    EXPECT_EQ(step(SucceedWhenShipTractored(ShipCell(nullptr))), Status::running);

    tractorEngage(ship, launch(1), nullptr);
    beam->flags2 = ResourceFlag2::engaged;
    EXPECT_EQ(step(keepTrying), Status::running);
    EXPECT_FALSE(ship->tractoredShip) << "it lets go of another first";
    beam->flags2 = ResourceFlag2::engageWanted;
    step(keepTrying);
    EXPECT_FALSE(ship->tractoredShip) << "while an engagement is pending";
    beam->flags2 = {};
    charge();
    EXPECT_EQ(step(keepTrying), Status::running);
    EXPECT_EQ(ship->tractoredShip.get(), other);
    EXPECT_EQ(step(keepTrying), Status::succeeded);
    EXPECT_EQ(ship->tractorDistance, 900);
}

TEST_F(Tactics, APlanFamilyReplacesTheFormerOneAndNoOtherMode) {
    const auto others = Flags<AgentMode>::fromWord(0x10'80204007);
    ship->ai->mode = others;
    step(SetLoiteringFlagProcess());
    EXPECT_EQ(step(SetAttackingFlagProcess()), Status::succeeded);
    EXPECT_EQ(ship->ai->mode, Flags<AgentMode>::fromWord(0x10'8020400f));
}

}  // namespace
