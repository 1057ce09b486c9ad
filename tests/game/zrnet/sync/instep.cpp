#include "base/text.h"
#include "engine3d/scene.h"
#include "game/ai/agent/motionsync.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/order/placement.h"
#include "game/core/teams.h"
#include "game/hud/spoken.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/script/calls.h"
#include "game/script/interpret.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/collide.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/shipupdate.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/life/states.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/areahits.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/statistics.h"
#include "game/sound/voices.h"
#include "game/weapon/blast.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/weapon/fire.h"
#include "game/world/galaxy/wingmen.h"
#include "game/zrnet/callbacks.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/sync/boarding.h"
#include "game/zrnet/sync/combat.h"
#include "game/zrnet/sync/ownership.h"
#include "game/zrnet/sync/shipstate.h"
#include "platform/rasteriser.h"
#include "tests/game/zrnet/sync/machines.h"
#include "tests/support/shipmessages.h"
#include "tools/script/assembler.h"
#include "Wbx/input.h"

#include <algorithm>
#include <bit>
#include <numbers>
#include <random>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::Pair;

namespace {

using enum NetMessage;

float apart(const Ship* a, const Ship* b) {
    return vectorDistance(a->object->position, b->object->position);
}

int countShips() {
    int count = 0;
    for (const Ship& ship : ships()) count += ship.netId != 0;
    return count;
}

int marinesOf(const Ship* ship) { return shipGetMarines(ship)->count[0]; }

// A scenario that writes down what an event tells it.
class Listener {
public:
    Listener(NetEvent event, const char* values, const char* text) {
        make::AssembledScript script = make::assembleScript(
            textFormat("proc hear(%s) { setSlotString(9, 0, %s) }", values, text),
            "listener.script");
        program_ = interpretMakeProgram("listener.int", std::move(script.code));
        netSetEventHandler(event, {program_, interpretFindProcedure(program_, "hear")});
    }
    ~Listener() { interpretFreeProgram(program_); }
    static std::string heard() { return playerSlot(9).strings[0]; }

private:
    ScriptProgram* program_;
};

// --- Motion

TEST(DeadReckoning, SpeedStopsAtItsTarget) {
    const MotionSample state{{}, {0, 0, 10}, {0, 0, 20}, {}, quaternionFromSpin({}), 25, 1000};
    const MotionSample later = motionStateExtrapolate(state, 3000);
    EXPECT_EQ(later.position, DVector(0, 0, 20));
    EXPECT_EQ(later.velocity.z, 25);
    EXPECT_EQ(later.acceleration.z, 7.5);

    MotionSample free = state;
    free.targetSpeed = noTargetSpeed;
    EXPECT_EQ(motionStateExtrapolate(free, 3000).velocity.z, 50);
    EXPECT_EQ(motionStateExtrapolate(state, 500).velocity.z, 10);
}

TEST(DeadReckoning, TheIntervalFollowsTheBandwidth) {
    for (const auto& [routed, ships, interval] :
         {std::array{0, 1, 146}, {0, 10, 1466}, {1, 1, 293}, {1, 4, 1173}, {3, 10, 5866}}) {
        for (int slot = 1; slot <= routed; ++slot) {
            playerSlot(slot).type = SlotType::human;
            playerSlot(slot).routed = true;
        }
        netMotionIntervalUpdate(ships);
        EXPECT_EQ(motionSendInterval(), uint32_t(interval));
    }
}

MACHINES_TEST(Motion, ACopyFollowsAShipThatTurns) {
    meet();
    hosts->velocity.z = hosts->MaxVelocity;
    hosts->angularVelocity = hosts->MaxAngularVelocity * 0.5f;
    shipStorePlayer(hosts);
    float worst = 0;
    fly(12, [&] { worst = std::max(worst, apart(hosts, hostsCopy)); });
    EXPECT_GT(vectorLength(hosts->object->position), 2 * hosts->radius);
    EXPECT_LT(worst, hosts->radius);
    EXPECT_GT(
        vectorDot(hosts->object->orientation.column(2), hostsCopy->object->orientation.column(2)),
        0.98f);
}

MACHINES_TEST(Motion, ACopyTurnsRoundWithAShipThatAScriptHasTurned) {
    meet();
    shipPointAxis2Toward(hosts, {0, 0, -1});
    fly(3);
    EXPECT_LT(hostsCopy->object->orientation.column(2).z, -0.98f);
    shipPointAxis1Toward(hosts, {0, -1, 0});  // and now round another axis
    fly(3);
    EXPECT_LT(hostsCopy->object->orientation.column(1).y, -0.98f);
}

MACHINES_TEST(Motion, AShipAtRestIsSentEveryTwentySeconds) {
    make("probe");
    for (int i = 0; i < 1100; ++i) frame(40);
    EXPECT_EQ(std::ranges::count(handOver(), shipMotion), 2);
}

MACHINES_TEST(Motion, OnlyAPlacementJumpsAndBrokenNumbersAreDropped) {
    meet();
    changeTurn();
    const auto motion = [&](NetMessage code, float x, float orientation, float spin) {
        Packet packet(code);
        packet.WriteInt(hostsCopy->netId);
        for (const float value : {x, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f, orientation, 0.f,
                                  0.f, 0.f, spin, spin, spin, spin})
            packet.WriteFloat(value);
        receive(packet.WriteInt(0));
        return hostsCopy->object->position.x;
    };
    EXPECT_EQ(motion(shipMotion, 100, 1, 0), 0);
    EXPECT_EQ(motion(shipPlacement, 200, 1, NAN), 200);
    EXPECT_EQ(motion(shipPlacement, 300, 0, 0), 200);
    EXPECT_EQ(motion(shipPlacement, 300, NAN, 0), 200);
    EXPECT_EQ(motion(shipPlacement, INFINITY, 1, 0), 200);
    frame();
    EXPECT_EQ(hostsCopy->object->position.x, 200);
}

MACHINES_TEST(Motion, TheCopyOfAShipThatAScriptHasMovedJumpsThere) {
    meet();
    shipPlaceOwnShip(hosts, {40000, 0, 0});
    shipPlaceOwnShip(guestsCopy, {40000, 0, 0});
    EXPECT_THAT(handOver(), ElementsAre(shipPlacement));
    EXPECT_EQ(apart(hosts, hostsCopy), 0);
    EXPECT_EQ(apart(guests, guestsCopy), 0);
}

// --- The wire

MACHINES_TEST(Wire, MessagesHaveTheirBytes) {
    meet();
    shipSetId(hosts, 5);
    shipSetId(guestsCopy, 0x01000007);
    const Location place{{}, {1, 2, 3}, {4, 5, 6}};
    const std::string placeBytes =
        "00000000 00000000 00000000 00000001 00000002 00000003 "
        "00000004 00000005 00000006";
    const auto expect = [this](NetMessage code, int to, const std::string& bytes) {
        EXPECT_EQ(bytesSent(code), hex(bytes)) << int(code);
        EXPECT_EQ(mail.empty() ? -1 : mail.back().to, to) << int(code);
        mail.clear();
    };
    constexpr int all = Outgoing::everybody;
    const std::string hull = "04 48756c6c 00";
    hosts->hull->name = guestsCopy->hull->name = "Hull";

    shipPlaceAt(hosts, 1, 2, -2);
    hosts->object->localVelocity = {0, 0, 0.5f};
    hosts->velocity.z = 4;
    hosts->currentAngularVelocity = {0, std::numbers::pi_v<float> / 2, 0};
    netSendShipMotion(hosts, true);
    expect(shipPlacement, all,
           "00000005 0000803f 00000040 000000c0 00000000 00000000 0000003f 00000000 00000000 "
           "00000000 00008040 0000803f 00000000 00000000 00000000 f304353f 00000000 f304353f "
           "00000000" +
               textFormat("%08x", peers().netGetTime()));
    shipSetFlags(hosts, true, {ShipState::warping, ShipState::deleted},
                 {ShipState2::warpAiTick, ShipState2::warpFlight});
    hosts->flags.clear({ShipState::warping, ShipState::deleted});
    expect(shipFlags, all, "00000005 01 00400000 08000000");
    netSendShipVectors(hosts, place);
    expect(shipLocation, all, "00000005" + placeBytes);
    netSendWarpDestination(guestsCopy, place);
    expect(warpDestination, 1, "01000007" + placeBytes);
    netSendAttach(hosts, guestsCopy);
    expect(attach, all, "00000001 00000005 01000007");
    netSendDetach(hosts);
    expect(attach, all, "00000000 00000000 00000005");
    netSendDamageAreaHit(guestsCopy, 3, 4, {2, hosts, DamageKind::impact, DamageKind::internal});
    expect(damageAreaHit, 1, "01000007 00000040 0003 0004 00000005 01 02");
    netSendShieldDamage(
        guestsCopy->hull,
        {DamageKind::impact, 2, DamageKind::internal, {1, 0, 0}, {0, 0, 1}, 9, hosts, true});
    expect(shieldDamage, 1,
           "01000007" + hull +
               "00000040 01 02 0000803f 00000000 00000000 00000000 00000000 0000803f 0009 00000005 "
               "01 00");
    netSendShieldDown(hosts->hull);
    expect(shieldStrength, all, "00000005" + hull + "0000000065cdcd41");
    netSendBlastDamage(guestsCopy, {{1, 0, 0},
                                    DamageKind::internal,
                                    4,
                                    0.5f,
                                    1,
                                    hosts,
                                    nullptr,
                                    hosts,
                                    DamageKind::collision});
    expect(blastDamage, 1,
           "01000007 0000803f 00000000 00000000 00008040 0002 0000003f 0000803f 00000005 00000000 "
           "00000005 03 00");
    netSendEffect(
        hosts,
        {hosts->object, hosts->object, 7, {1, 2, 0}, place, 2, true, ExplosionClass::phaser, 58});
    expect(effect, all,
           "00000005 00000000 00000007 00000000 00000000 00000040" + placeBytes +
               "00000040 00000001 00000002 0000003a");

    netSendSystemStatus(hosts->hull);
    mail.clear();
    hosts->hull->efficiency = 0.5f;
    hosts->hull->powerLowPriority = 1;
    hosts->hull->abovePowerLowPriority = 128;
    hosts->hull->children.at(1)->charge = 2;
    EXPECT_EQ(netSendSystemStatus(hosts->hull), 2);
    expect(systemStatus, all,
           "00000005" + hull + "fe 00 0000003f 05 8001 fd  01 fe 04 00000040 fd ff");
    EXPECT_EQ(netSendSystemStatus(hosts->hull), 0);

    BoardingParty* const party = AddBoardingParty(guestsCopy, hosts);
    party->people.count = {5, 4, 0, 0};
    EXPECT_EQ(netSendPeopleList(party, 7), 7);
    expect(peopleReturned, 1, "01000007 00000000 00000005 00000001 00000002 ffffffff");
    EXPECT_THAT(party->people.count, ElementsAre(0, 2, 0, 0));
}

// --- Ships come and go

MACHINES_TEST(Creation, ALatecomerGetsEachShipOnceAsItIsNow) {
    Ship* const carrier = make("ncru");
    for (const char* other : {"vcru", "acru", "dcru", "ccru", "mcru"}) make(other);
    shipSetName(carrier, "Old Hand");
    shipSetTeam(carrier, 3);
    resourceDestroy(carrier->tractorBeam, false);
    carrier->flags2.set({ShipState2::warpAiTick, ShipState2::unboardable});
    carrier->flags.set(ShipState::friendly);  // to this machine's player
    carrier->crew->count = {7, 6, 5, 4};
    carrier->impulse->efficiency = 0.25f;
    for (int step = 0; step < 400; ++step) netPeriodicStatusStep();
    const int count = countShips();
    ASSERT_GT(count, 6) << "no class has fighters";
    const Ship* const camera = shipGetCameraShip();
    for (Ship& ship : ships())
        if (!ship.fighters.empty()) shipSetCameraShip(ship.fighters[0].get());  // first in the list
    ASSERT_NE(shipGetCameraShip(), camera);
    mail.clear();

    netSendOwnShipsTo(1);
    for (int step = 0; step < 400; ++step) netPeriodicStatusStep();
    handOver();
    EXPECT_EQ(countShips(), count);
    EXPECT_TRUE(GetOrMakeShipAI(copyOf(carrier))->motionSync) << "it has been told where it points";
    const Ship* const copy = copyOf(carrier);
    EXPECT_EQ(copy->name, "Old Hand");
    EXPECT_EQ(copy->team, 3);
    EXPECT_TRUE(copy->tractorBeam->has(ResourceFlag::destroyed));
    EXPECT_TRUE(copy->flags2.has(ShipState2::unboardable));
    EXPECT_FALSE(copy->flags2.has(ShipState2::warpAiTick));
    EXPECT_FALSE(copy->flags.has(ShipState::friendly));
    EXPECT_EQ(copy->crew->count, carrier->crew->count);
    EXPECT_EQ(copy->impulse->efficiency, 0.25f);
    EXPECT_THAT(mail, IsEmpty());
}

MACHINES_TEST(Creation, AnotherClassReplacesAShipLeftBehindAndADeletedOneGoes) {
    meet();
    Ship* const successor = loadShipSystems("cfre", false, 0, 0, 0);
    shipSetId(successor, std::exchange(hosts->netId, 0));
    netSendShipState(successor);
    handOver();
    EXPECT_FALSE(shipIsInPlay(hostsCopy));
    Ship* const copy = copyOf(successor);
    EXPECT_EQ(copy->fileName, "cfre");

    handOver();
    shipRetireEverywhere(successor);
    handOver();
    EXPECT_FALSE(shipIsInPlay(copy));
}

MACHINES_TEST(Creation, AnotherShipFileIsToldInTheChatAndTheShipStays) {
    Ship* const ship = make("vcru");
    mail.clear();
    ship->name = "Tithe";
    ++ship->definitionChecksum;
    netSendShipState(ship);
    handOver();
    EXPECT_TRUE(copyOf(ship));
    EXPECT_THAT(chatLogLines(), ElementsAre(": Tithe (Varkesh Cruiser) data mismatch."));
}

MACHINES_TEST(Creation, NewIdsSkipZeroAndLivingShips) {
    const int taken = make("probe")->netId;
    for (int i = 0; i < 70000; ++i)
        if (const int id = shipNewId(); id == 0 || id == taken) FAIL() << id;
}

MACHINES_TEST(HandOver, SlotsAndTargetsFollowTheNewId) {
    meet();
    const int hostsId = hosts->netId, oldId = guestsCopy->netId;
    for (int machine = 0; machine < 2; ++machine) {
        playerSlot(0).shipNetId = hostsId;
        playerSlot(4).shipNetId = oldId;
        changeTurn();
    }
    changeTurn();
    shipSetTargetObject(guests, hostsCopy);
    handOver();
    mail.clear();

    const Listener listener(NetEvent::switchShip, "a, b, c, d",
                            R"(a + " " + b + " " + c + " " + d)");
    netSendShipNewId(hosts, guestsCopy);
    const int newId = guestsCopy->netId;
    EXPECT_TRUE(shipIsLocal(guestsCopy));
    EXPECT_EQ(bytesSent(switchShip), textFormat("0000%08x0004%08x", hostsId, newId));
    EXPECT_THAT(handOver(), ElementsAre(shipTakenOver, shipMotion, slotInfo, slotInfo, switchShip));
    EXPECT_EQ(Listener::heard(), textFormat("0 %d 4 %d", hostsId, newId));
    EXPECT_EQ(guests->netId, newId);
    EXPECT_EQ(playerSlot(0).shipNetId, 0);
    EXPECT_EQ(playerSlot(4).shipNetId, newId);
    EXPECT_TRUE(playerSlot(4).shipHeld);
    EXPECT_EQ(netSlotReleaseShip(shipGetPlayer()), -1) << "it has no id";
}

// Otherwise there would be a ship that nobody flies, beside the new one.
MACHINES_TEST(HandOver, WhoHasMissedItHearsOfItWithTheShips) {
    meet();
    const int count = countShips();
    netTakeOverShip(guestsCopy);
    netRenewShips(1);
    mail.clear();  // the link breaks again

    // The last owner still tells of the ship as his, while he is told.
    netRenewShips(1);
    std::vector<Sent> told = std::exchange(mail, {});
    changeTurn();
    netRenewShips(0);
    handOver();
    EXPECT_EQ(countShips(), count);
    mail = std::move(told);
    handOver();
    EXPECT_EQ(copyOf(guestsCopy), guests);
    EXPECT_EQ(countShips(), count);

    // So does a third player, who had lost this one at the same time.
    changeTurn();
    mail.clear();
    netRenewShips(2);
    const auto isHandOver = [](const Sent& sent) { return sent.packet.GetCode() == shipTakenOver; };
    EXPECT_EQ(std::ranges::count_if(std::exchange(mail, {}), isHandOver), 1);
}

MACHINES_TEST(HandOver, WhoHasMissedItHearsThatTheShipHasDiedSince) {
    meet();
    netTakeOverShip(guestsCopy);
    shipDelete(guestsCopy);
    mail.clear();
    netRenewShips(1);
    handOver();
    EXPECT_FALSE(shipIsInPlay(guests));
}

MACHINES_TEST(HandOver, APlayerWhoseShipIsTakenIsLeftWithoutOne) {
    meet();
    changeTurn();
    shipAssignPlayer(shipGetPlayer(), guests);
    ASSERT_EQ(shipGetPlayer(), guests);
    playerSlot(1).shipNetId = guests->netId;
    playerSlot(1).shipHeld = true;
    handOver();

    netTakeOverShip(guestsCopy);
    handOver();
    EXPECT_NE(shipGetPlayer(), guests);
    EXPECT_FALSE(shipIsLocal(guests));
    EXPECT_FALSE(playerSlot(1).shipHeld);
    EXPECT_EQ(std::ranges::count(handOver(), switchShip), 1);
}

// They would hang in space for the rest of the game.
MACHINES_TEST(HandOver, ItsFightersOutsideFightOn) {
    meet("ncru", "vcru");
    ASSERT_EQ(guestsCopy->fighters.size(), 2u);
    shipSetHiddenState(guestsCopy->fighters[0].get(), false);
    netTakeOverShip(guestsCopy);
    EXPECT_NE(GetShipCurrentPlanName(guestsCopy->fighters[0].get()), "");
    EXPECT_EQ(GetShipCurrentPlanName(guestsCopy->fighters[1].get()), "") << "in its bay";
}

MACHINES_TEST(Status, ATargetsSystemsComeAtOnceButStayUnsent) {
    meet();
    guests->hull->efficiency = 0.5f;
    shipSetTargetObject(hosts, guestsCopy);
    EXPECT_THAT(handOver(), ElementsAre(targetLink));
    EXPECT_GT(resourceCountStaleFields(guests->hull), 0);
    EXPECT_THAT(handOver(), ElementsAre(targetSystems));
    EXPECT_EQ(guestsCopy->hull->efficiency, 0.5f);

    shipSetTargetObject(hosts, guestsCopy);
    EXPECT_THAT(mail, IsEmpty());
    shipClearTarget(hosts);
    EXPECT_EQ(bytesSent(targetLink), textFormat("00%08x%08x", hosts->netId, guestsCopy->netId));
}

MACHINES_TEST(Status, OnlyWholeAndFiniteValuesAreStored) {
    meet();
    Resource* const hull = guestsCopy->hull;
    hull->charge = 3;
    Packet packet(systemStatus);
    packet.WriteInt(guestsCopy->netId).WriteString(hull->name);
    packet.WriteByte(200).WriteByte(254).WriteByte(0).WriteFloat(0).WriteByte(253);
    packet.WriteByte(254).WriteByte(0).WriteFloat(NAN).WriteByte(77).WriteByte(3).WriteFloat(9);
    receive(packet.WriteByte(5).WriteShort(0xFFFF).WriteByte(4).WriteShort(0));
    EXPECT_EQ(hull->efficiency, 1);
    EXPECT_EQ(hull->output, 9);
    EXPECT_EQ(hull->powerLowPriority, 128);
    EXPECT_EQ(hull->charge, 3);
}

MACHINES_TEST(State, CloakAlertSideAndLeaderReachTheCopyWithoutAnEcho) {
    meet("mcru", "vcru");
    Ship* const wingman = make("cfre");
    ASSERT_TRUE(hosts->cloak);
    shipSetTeam(hosts, 4);
    shipAttachToLeader(hosts, wingman);
    peers().netSendAlertLevel(hosts, 2);
    peers().netSendCloakState(hosts, true);
    shipSetName(guestsCopy, "Pledge");
    peers().netSendShipName(guestsCopy);
    peers().netSendMotionFlag(hosts, true);
    peers().netSendShipRemoval(hosts);
    shipSetUnboardable(hosts);
    shipStartCoreBreach(hosts, true, 10);
    ASSERT_NE(hosts->explosionEnergy, hostsCopy->explosionEnergy);
    handOver();
    EXPECT_THAT(mail, IsEmpty());
    EXPECT_EQ(guests->name, "Pledge");
    EXPECT_TRUE(hostsCopy->netMotionFlag);
    EXPECT_EQ(shipGetLastWarpedShip(), hostsCopy);
    EXPECT_EQ(shipGetLeader(copyOf(wingman)), hostsCopy);
    EXPECT_EQ(copyOf(wingman)->team, 4);
    EXPECT_EQ(hostsCopy->alertLevel, 2);
    EXPECT_TRUE(hostsCopy->flags2.has(ShipState2::unboardable));
    EXPECT_TRUE(hostsCopy->flags.has(ShipState::cloaking));
    EXPECT_EQ(hostsCopy->explosionEnergy, hosts->explosionEnergy) << "its core breaches";
}

MACHINES_TEST(State, APursuerLearnsWhereToMeetAShipInWarp) {
    meet();
    guests->flags.set(ShipState::warping);
    guestsCopy->flags.set(ShipState::warping);
    guests->location.system = {7, 8, 9};
    guests->warpDestination = guests->galaxyPosition;
    netSendWarpTo(hosts, guestsCopy);
    handOver();
    handOver();
    ASSERT_TRUE(hosts->destination);
    EXPECT_EQ(hosts->destination->location, guests->location);
}

// --- Fighting

MACHINES_TEST(Combat, AHitCountsOnceOnTheOwnerWhoGivesTheCredit) {
    meet();
    int area = 1;
    while (!shipHasDamageArea(guests, area)) ++area;
    netSendDamageAreaHit(guestsCopy, 30000, area, {40, hosts, DamageKind::internal});
    handOver();
    const float hull = guests->hull->efficiency;
    EXPECT_LT(hull, 1);
    EXPECT_THAT(handOver(), ElementsAre(systemStatus, damageAreaHit));
    EXPECT_EQ(guestsCopy->hull->efficiency, hull);
    EXPECT_THAT(mail, IsEmpty());

    changeTurn();
    shipStartExplosion(guests);
    handOver();
    EXPECT_TRUE(guestsCopy->flags.has(ShipState::exploding));
    EXPECT_FALSE(guestsCopy->flags.has(ShipState::destroyed));
    EXPECT_EQ(guestsCopy->explosionSeed, guests->explosionSeed);
    changeTurn();
    shipDie(guests, 1);
    EXPECT_EQ(shipGetKiller(guests), hostsCopy);
    handOver();
    EXPECT_TRUE(guestsCopy->flags.has(ShipState::destroyed));
    EXPECT_TRUE(guestsCopy->flags2.has(ShipState2::hulk));
}

MACHINES_TEST(Combat, ShieldsAreHitAndDrainedOnTheirOwnersMachine) {
    meet();
    fly(3);
    const float full = guests->ShieldAft->charge;
    ASSERT_GT(full, 0);
    EXPECT_NEAR(guestsCopy->ShieldAft->charge, full, 0.1f * full);
    const float believed = guestsCopy->ShieldAft->charge;
    shieldTakeHit(guestsCopy->ShieldAft,
                  {.amount = 10, .direction = {0, 0, 1}, .polygon = 3, .attacker = hosts});
    EXPECT_EQ(guestsCopy->ShieldAft->charge, believed);
    handOver();
    EXPECT_LT(guests->ShieldAft->charge, full);
    handOver();
    EXPECT_EQ(guestsCopy->shield->hits.size(), 1u);

    shieldAdjustStrength(guestsCopy->ShieldAft, 2 * double{full});
    handOver();
    handOver();
    EXPECT_EQ(guestsCopy->ShieldAft->charge, 0);
    EXPECT_EQ(guestsCopy->ShieldAft->rechargeDelay, 30);
    EXPECT_THAT(mail, IsEmpty());
}

MACHINES_TEST(Combat, ACopyFiresWhenItsOwnerDoes) {
    meet();
    fly(15);
    WeaponMount& mount = hosts->weaponGroups[0].mounts.at(0);
    WeaponMount& copy = hostsCopy->weaponGroups[0].mounts.at(0);
    shipSetTargetObject(hosts, guestsCopy);
    mount.fireDirection = {0, 0, 1};
    mount.aimPoint = {1, 2, 2500};
    ASSERT_TRUE(weaponFireAtShipTarget(mount.system, {}));
    EXPECT_EQ(handOver().back(), weaponFire);
    EXPECT_EQ(copy.aimPoint, mount.aimPoint);
    EXPECT_EQ(copy.flags, mount.flags);
    EXPECT_EQ(copy.system->parent->charge, 0);
    EXPECT_EQ(shipTargetShip(hostsCopy), guests);
}

MACHINES_TEST(Combat, ADestroyedSystemIsGoneAndComesBackOnBothMachines) {
    meet();
    Resource* const beam = hostsCopy->tractorBeam;
    resourceDestroy(hosts->tractorBeam, false);
    netSendWarpSoundCue(hosts, 1);
    EXPECT_THAT(handOver(), testing::IsSupersetOf({systemDestroyed, warpSoundCue}));
    EXPECT_TRUE(beam->has(ResourceFlag::destroyed));
    changeTurn();
    resourceOnRepaired(hosts->tractorBeam);
    EXPECT_THAT(handOver(), ElementsAre(systemRepaired));
    EXPECT_FALSE(beam->has(ResourceFlag::destroyed));
    EXPECT_THAT(mail, IsEmpty());
}

MACHINES_TEST(Combat, APeersTallyCountsUnlessItMakesNoSense) {
    meet();
    const auto tally = [&](int code, double amount, int count) {
        Packet packet(damageStatistics);
        packet.WriteInt(code).WriteInt(1).WriteInt(hosts->netId).WriteInt(0).WriteDouble(amount);
        receive(packet.WriteInt(0).WriteInt(3).WriteInt(count));
        return damageStatsSum(hosts, nullptr, tallyWeapons);
    };
    EXPECT_EQ(tally(DamageReport::damage, 12.5, 0), 12.5);
    EXPECT_EQ(tally(DamageReport::damage, NAN, 0), 12.5);
    EXPECT_EQ(tally(99, 1, 0), 12.5);
    tally(DamageReport::casualties, 0, 2);
    tally(DamageReport::casualties, 0, -5);
    EXPECT_EQ(damageStatsSum(hosts, nullptr, tallyWeapons | 0x4003), 2);
}

MACHINES_TEST(Combat, ABlastCountsOnlyFromTheMachineOfItsSource) {
    meet();
    const auto blast = [](Ship* source, Ship* victim) {
        blastDamageShip(victim, {.damage = 500,
                                 .radius = 9000,
                                 .source = source,
                                 .directShip = victim,
                                 .excluded = source});
    };
    blast(hosts, guestsCopy);
    handOver();
    const float hull = guests->hull->efficiency;
    EXPECT_LT(hull, 1);
    blast(hostsCopy, guests);
    EXPECT_EQ(guests->hull->efficiency, hull);
}

MACHINES_TEST(Combat, AnEffectSitsOnTheSamePartOrIsDropped) {
    meet();
    Object3D* const part = hosts->scenes.front().scene->objects.back();
    effectAttachToObject({hosts->object, part, -1, {}, {}, 1, false, ExplosionClass::fire1});
    std::vector<uint8_t> frame(mail.at(0).packet.GetFrame().begin(),
                               mail[0].packet.GetFrame().end());
    EXPECT_GT(frame.size(), 4 + 80u) << "it has a path";
    const size_t before = effectsCount();
    handOver();
    EXPECT_EQ(effectsCount(), before + 1);
    frame.at(11) = 99;
    receive(Packet::LoadFrame(frame));
    EXPECT_EQ(effectsCount(), before + 1);
}

MACHINES_TEST(Tractor, AHoldIsAnnouncedRefreshedAndEnded) {
    meet();
    hosts->tractorDistance = 700;
    tractorEngage(hosts, guestsCopy, nullptr);
    handOver();
    EXPECT_EQ(guests->tractorHolder, hostsCopy);
    handOver();
    hosts->tractorDistance = 900;
    netTractorRefreshAll();
    handOver();
    EXPECT_EQ(hostsCopy->tractorDistance, 900);

    const float output = hostsCopy->tractorBeam->output;
    Packet wild(tractor);
    wild.WriteInt(hostsCopy->netId).WriteInt(guests->netId).WriteFloat(700).WriteInt(-2);
    receive(wild.WriteString("").WriteFloat(3e38f));
    EXPECT_EQ(hostsCopy->tractorBeam->output, output);

    tractorReleaseHolder(guests);  // the captive breaks free
    handOver();
    EXPECT_FALSE(hosts->tractoredShip);
    mail.clear();
    netTractorRefreshAll();
    EXPECT_THAT(mail, IsEmpty());
}

MACHINES_TEST(Tractor, TheHolderHearsHowItsCaptiveGetsFree) {
    meet();
    const auto fireWeb = [](Ship* ship) {
        tractorBeamOn(ship, &ship->weaponGroups.back().mounts.at(0));
    };
    for (void (*getFree)(Ship*) : {static_cast<void (*)(Ship*)>(fireWeb), breakdownApply}) {
        tractorEngage(hosts, guestsCopy, nullptr);
        handOver();
        getFree(guests);
        handOver();
        EXPECT_FALSE(hosts->tractoredShip);
    }
}

MACHINES_TEST(Tractor, WhoIsCaughtInAPeersWebIsTold) {
    meet("ncru");
    tractorEngage(hosts, guestsCopy, &hosts->weaponGroups.back().mounts.at(0));
    shipStorePlayer(guests);
    handOver();
    sfxVoiceService();
    EXPECT_THAT(hudListVoiceQueue(), Contains(testing::HasSubstr("caught in a web")));
}

MACHINES_TEST(Contact, ItPushesTheOtherShipAwayOnce) {
    meet();
    for (Ship* ship : {guests, guestsCopy}) shipPlaceAt(ship, 0, 0, hosts->radius);
    hosts->object->localVelocity = hostsCopy->object->localVelocity = {0, 0, 100};
    ASSERT_TRUE(shipCollideShips(hosts, guestsCopy));
    const float hostsHull = hosts->hull->efficiency;
    shipCollideShips(hosts, guestsCopy);
    EXPECT_EQ(hosts->hull->efficiency, hostsHull);

    netPairEventClearAll();  // the two machines share the table here
    EXPECT_EQ(std::ranges::count(handOver(), shipContact), 1);
    EXPECT_GT(guests->ai->velocityKick.z, 0);
    const float hull = guests->hull->efficiency;
    EXPECT_LT(hull, 1);
    shipCollideShips(guests, hostsCopy);
    EXPECT_EQ(guests->hull->efficiency, hull);
    Clock::get().sleepMicroseconds(5'000'000);
    EXPECT_FALSE(netPairEventQuery(guests, hostsCopy));
}

MACHINES_TEST(Contact, ARammersFieldAlsoTakesWhatAPeerHasNoticedFirst) {
    meet("vcru", "dcru");
    for (Ship* ship : {guests, guestsCopy}) shipPlaceAt(ship, 0, 0, hosts->radius);
    hosts->object->localVelocity = {0, 0, 100};
    gddsCreate(&guests->weaponGroups.back().mounts.at(0));
    guests->gdds->strength = 1e6f;
    ASSERT_TRUE(shipCollideShips(hosts, guestsCopy));
    netPairEventClearAll();
    handOver();
    EXPECT_LT(guests->gdds->strength, 1e6f);
    EXPECT_EQ(guests->hull->efficiency, 1);
}

// --- Boarding

MACHINES_TEST(Boarding, ThePeerHearsOfItsBoarders) {
    meet();
    guests->team = guestsCopy->team = hosts->team + 1;
    static std::vector<std::pair<Ship*, uint32_t>> told;
    shipAddBoardedCallback([](Ship* ship, Ship*, int value) {
        told.emplace_back(ship, static_cast<uint32_t>(value));
    });
    for (const int count : {3, 2}) {
        netSendTransport(hosts, guestsCopy, count);
        handOver();
        changeTurn();
    }
    RemoveBoardingParty(guestsCopy, FindBoardingParty(hosts, guestsCopy));
    handOver();
    EXPECT_THAT(told, ElementsAre(Pair(guests, boardingArrived | boardingFirstOrLast | 3),
                                  Pair(guests, boardingArrived | 2),
                                  Pair(guests, boardingLeft | boardingFirstOrLast)));
}

MACHINES_TEST(Boarding, TheFightIsMirroredAndTheShipChangesHands) {
    meetAsFoes();
    const int marines = marinesOf(hosts);
    SetShipSabotageTargets(hosts, std::array<std::string, 2>{"No such thing", "Bridge"});
    shipGetMarines(hostsCopy)->experience = 1.5f;
    EXPECT_EQ(netSendTransport(hosts, guestsCopy, 1000000), marines);
    EXPECT_EQ(marinesOf(hosts), 0);
    const Ref<BoardingParty> mirror = FindBoardingParty(hosts, guestsCopy);
    EXPECT_FALSE(mirror->battle);
    handOver();
    BoardingParty* const party = FindBoardingParty(hostsCopy, guests);
    ASSERT_TRUE(party);
    EXPECT_TRUE(party->battle);
    EXPECT_EQ(party->people.experience, 1.5f);

    guests->bridge->charge = 1e6f;
    guests->security->output = 3;
    for (int turn = 0; turn < 4; ++turn) MarinesOnArrival(guests, party);
    const int stillFighting = party->people.count[0];
    EXPECT_LT(stillFighting, marines);
    EXPECT_THAT(handOver(), Contains(boardingDamage));
    EXPECT_EQ(mirror->people.count[0], stillFighting);
    EXPECT_THAT(mirror->targets, ElementsAre("Bridge"));

    const int oldId = guestsCopy->netId;
    const Listener listener(NetEvent::takeOver, "taker, taken", R"(taker + " " + taken)");
    changeTurn();
    guests->bridge->charge = 0;
    MarinesOnArrival(guests, party);
    handOver();
    EXPECT_EQ(Listener::heard(), textFormat("%d %d", hosts->netId, oldId));
    EXPECT_TRUE(shipIsLocal(guestsCopy));
    EXPECT_FALSE(mirror);
    EXPECT_GT(marinesOf(guestsCopy), 0);
    handOver();
    EXPECT_FALSE(shipIsLocal(guests));
    EXPECT_EQ(shipGetLeader(guests), hostsCopy);
}

// Only the last owner has known of those aboard.
MACHINES_TEST(Boarding, TheNewOwnerOfAShipHearsWhoIsAboard) {
    meetAsFoes();
    netSendTransport(hosts, guestsCopy, 3);
    handOver();
    const auto changeHands = [&] {
        guests->boardingParties.clear();
        const int oldId = guests->netId;
        guests->netId = shipNewId();
        Outgoing(shipTakenOver).int32(oldId).ship(guests).toAll();
        netSendShipSide(guests, guests->team);
        EXPECT_THAT(handOver(), ElementsAre(shipTakenOver, side));
        EXPECT_THAT(handOver(), Contains(transport));
    };
    changeHands();
    ASSERT_EQ(guests->boardingParties.size(), 1u);
    EXPECT_EQ(guests->boardingParties.front()->people.count[0], 3);
    EXPECT_TRUE(guests->boardingParties.front()->battle);

    // Their own side has taken it now, and then an ally.
    constexpr int allied = 7;
    teamSetRelationship(hosts->team, hosts->team + 1, teamEnemy);
    guests->flags.set(ShipState::friendly);
    for (const int team : {hosts->team, allied}) {
        const int marines = marinesOf(guests), atHome = marinesOf(hosts);
        guests->team = team;
        changeHands();
        EXPECT_THAT(guests->boardingParties, IsEmpty());
        EXPECT_EQ(marinesOf(guests), marines + 3);
        EXPECT_THAT(handOver(), ElementsAre(partyRemoved));
        EXPECT_THAT(guestsCopy->boardingParties, IsEmpty());
        EXPECT_EQ(shipGetMarines(hosts)->count, (std::array{atHome, 0, 0, 0}));
        guests->team = guestsCopy->team = hosts->team + 1;
        netSendTransport(hosts, guestsCopy, 3);
        handOver();
    }
}

MACHINES_TEST(Boarding, MarinesWhoHaveGoneHomeFightNoMore) {
    meetAsFoes();
    netSendTransport(hosts, guestsCopy, 3);
    netSendRecall(hosts, guestsCopy, 2);
    EXPECT_THAT(handOver(), ElementsAre(transport, transport));
    ASSERT_EQ(guests->boardingParties.size(), 1u);
    EXPECT_EQ(guests->boardingParties.front()->people.count[0], 1);
    EXPECT_THAT(handOver(), IsEmpty());
    RemoveBoardingParty(guestsCopy, FindBoardingParty(hosts, guestsCopy));
    EXPECT_THAT(handOver(), ElementsAre(partyRemoved));
    EXPECT_THAT(guests->boardingParties, IsEmpty());
    ASSERT_EQ(mail.size(), 1u);  // a third machine knows of them, too
    EXPECT_EQ(mail.front().to, Outgoing::everybody);
    EXPECT_THAT(handOver(), ElementsAre(partyRemoved));
    EXPECT_THAT(mail, IsEmpty());
}

// Marines of the guest's other ship are aboard, too. The host's machine flies neither.
MACHINES_TEST(Boarding, EverybodyKnowsWhoIsAboardAndWhoComesTooLateGoesHome) {
    meetAsFoes();
    changeTurn();
    Ship* const rival = make("acru", {0, 0, 5000});
    handOver();
    Ship* const rivalsCopy = copyOf(rival);
    changeTurn();
    guests->MaxEnemies = guestsCopy->MaxEnemies = 6;
    BoardingParty* const first = MarinesFoundParty(rival, guests, {});
    first->people.count[0] = 4;
    netPeriodicStatusStep();
    handOver();
    const Ref<BoardingParty> mirror = FindBoardingParty(rivalsCopy, guestsCopy);
    ASSERT_TRUE(mirror);
    EXPECT_EQ(mirror->targets.front(), "Warp");
    EXPECT_EQ(GetBoardingRoom(guestsCopy), 2);
    changeTurn();
    SetSabotageTargets(first, std::array<std::string, 1>{"Bridge"});
    netSendBoardingList(guests, first);
    netPeriodicStatusStep();
    handOver();
    EXPECT_EQ(mirror->targets.front(), "Bridge");
    changeTurn();
    first->targets.clear();  // all are wrecked
    netSendBoardingList(guests, first);
    netPeriodicStatusStep();
    handOver();
    EXPECT_THAT(mirror->targets, IsEmpty());

    // Of the host's first group one finds room, and tries again with the next.
    const int marines = marinesOf(hosts);
    mirror->people.count[0] = 3;  // as if one more had just beamed over
    first->people.count[0] = 5;
    hosts->target = TargetRecord{.type = TargetType::ship, .ship = guestsCopy, .object = {}};
    EXPECT_EQ(netSendTransport(hosts, guestsCopy, 3), 3);
    handOver();
    EXPECT_EQ(FindBoardingParty(hostsCopy, guests)->people.count[0], 1);
    EXPECT_EQ(GetBoardingRoom(guests), 0);
    handOver();
    EXPECT_EQ(marinesOf(hosts), marines - 1);
    EXPECT_EQ(FindBoardingParty(hosts, guestsCopy)->people.count[0], 1);
    EXPECT_EQ(MarinesGetTransitCount(shipGetMarinesParty(hosts)), 2);

    // Their own ship gets a new id, under which they are told of anew.
    changeTurn();
    const int oldId = rival->netId;
    rival->netId = shipNewId();
    Outgoing(shipTakenOver).int32(oldId).ship(rival).toAll();
    handOver();
    EXPECT_FALSE(mirror);
    handOver();
    netPeriodicStatusStep();
    handOver();
    EXPECT_TRUE(FindBoardingParty(rivalsCopy, guestsCopy));

    // Whoever has lost their captain for a moment hears of them again, though nothing has changed.
    netForgetBoardersFrom(rivalsCopy);
    changeTurn();
    netBoardersRefreshAll();
    netPeriodicStatusStep();
    handOver();
    const Ref<BoardingParty> renewed = FindBoardingParty(rivalsCopy, guestsCopy);
    EXPECT_TRUE(renewed);

    changeTurn();
    RemoveBoardingParty(guests, first);
    handOver();
    EXPECT_FALSE(renewed);
}

// Their shield keeps the others from coming home, too.
MACHINES_TEST(Boarding, WhoLosesTheRestOfHisMarinesIsTold) {
    meetAsFoes();
    netSendTransport(hosts, guestsCopy, 3);
    BoardingParty* const mirror = FindBoardingParty(hosts, guestsCopy);
    mirror->flags.set(PartyFlag::someAreHome);
    hosts->target = TargetRecord{.type = TargetType::ship, .ship = guestsCopy, .object = {}};
    MarinesBeamBack(hosts->security);
    ASSERT_TRUE(mirror->transport);
    handOver();
    guests->security->output = 1000;
    MarinesOnArrival(guests, guests->boardingParties.front().get());
    EXPECT_THAT(guests->boardingParties, IsEmpty());
    handOver();
    EXPECT_THAT(guestsCopy->boardingParties, IsEmpty());
    EXPECT_EQ(shipGetMarines(hosts)->count[3], 3);
}

MACHINES_TEST(Boarding, NobodyIsLostOrStaysBehindWhenALinkIsRenewed) {
    meetAsFoes();
    const int marines = marinesOf(hosts);
    netSendTransport(hosts, guestsCopy, 3);
    for (Ship* const boarded : {guests, guestsCopy}) {
        handOver();
        ASSERT_EQ(boarded->boardingParties.size(), 1u);
        netRenewShips(1 - netGetOwnSlot());
        const bool othersAreTold =
            std::ranges::any_of(std::exchange(mail, {}), [](const Sent& sent) {
                return sent.packet.GetCode() == partyRemoved && sent.to == Outgoing::everybody;
            });
        EXPECT_EQ(othersAreTold, boarded == guests);
        shipsUpdateAll();
        EXPECT_THAT(boarded->boardingParties, IsEmpty());
    }
    EXPECT_EQ(marinesOf(hosts), marines);
}

// --- A hostile peer

// Real messages, cut short or with wild numbers in them, and the game goes on between them.
// VARKESH_FUZZ=number tries more of them, and others.
MACHINES_TEST(Hostile, DamagedMessagesHarmNothing) {
    const char* const seed = std::getenv("VARKESH_FUZZ");
    std::mt19937 random(seed ? std::strtoul(seed, nullptr, 10) : 0);
    const int rounds = seed ? 30 : 6;
    shipSetInvulnerableFlag(shipGetPlayer(), true);
    shipPlaceAt(shipGetPlayer(), 0, 500, -5000);
    constexpr uint32_t wild[] = {0,          1,          0xFFFFFFFF, 0x7FFFFFFF, 0x80000000,
                                 0xFFFF7F7F, 0xFFFF7FFF, 0x01000000, 0x0000807F};
    for (int round = 0; round < rounds; ++round) {
        const char* const classes[] = {"vcru", "acru", "ncru", "dcru", "ccru", "mcru"};
        meet(classes[round % 6], classes[(round + 1) % 6]);
        sendEveryShipMessage(hosts, guestsCopy);
        const std::vector<Sent> real = std::exchange(mail, {});
        changeTurn();

        for (int i = 1; i <= 200; ++i) {
            const auto whole = real[random() % real.size()].packet.GetFrame();
            std::vector<uint8_t> bytes(whole.begin(), whole.end());
            const uint32_t word =
                random() % 2 ? wild[random() % std::size(wild)] : uint32_t(random());
            const size_t at = 8 + random() % (bytes.size() - 7);
            for (size_t k = 0; k < 4 && at + k < bytes.size(); ++k)
                bytes[at + k] = uint8_t(word >> (24 - 8 * k));
            if (random() % 8 == 0) bytes.resize(at);
            if (random() % 8 == 0) bytes[3] = uint8_t(17 + random() % 56);
            Packet packet = Packet::LoadFrame(bytes);
            netDispatchSyncMessage(packet);
            if (i % 20 != 0) continue;
            Clock::get().sleepMicroseconds(100'000);
            rasterSetResting(false);
            winsysPollInput();  // a whole frame, with its picture
        }
        changeTurn();
        clearAway();
    }
}

// A flag may promise what the ship or the system doesn't have. Each goes to a copy, and to the ship
// that the player flies.
MACHINES_TEST(Hostile, NoFlagHarmsAShipOrASystem) {
    Ship* const onlooker = shipGetPlayer();
    for (int bit = 0; bit < 32; ++bit) {
        const uint64_t inBothWords = uint64_t{0x1'0000'0001} << bit;
        meet();
        shipAssignPlayer(shipGetPlayer(), hosts);
        shipSetTargetObject(hosts, guestsCopy);
        const auto play = [] {
            for (int i = 0; i < 2; ++i) {
                Clock::get().sleepMicroseconds(100'000);
                rasterSetResting(i == 0);
                winsysPollInput();
            }
        };
        for (const Ship* ship : {hosts, guestsCopy})
            resourceForEach(ship->resources, [&](Resource& system) {
                const uint64_t flags = uint64_t{system.flags2.word()} << 32 | system.flags.word();
                Packet status(systemStatus);
                status.WriteInt(ship->netId).WriteString(system.name).WriteByte(254).WriteByte(2);
                receive(status.WriteInt64(flags ^ inBothWords));
            });
        play();
        for (const int id : {hosts->netId, guestsCopy->netId})
            receive(Packet(shipFlags).WriteInt(id).WriteBool(true).WriteInt64(inBothWords));
        play();

        shipAssignPlayer(shipGetPlayer(), onlooker);
        clearAway();
    }
}

}  // namespace
