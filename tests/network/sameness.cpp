// What one ship does to another is the same, whoever of the players has that one on his machine.
#include "base/text.h"
#include "engine3d/object.h"
#include "engine3d/objectplace.h"
#include "game/ai/gunnery/trigger.h"
#include "game/ai/order/commands.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/shootflags.h"
#include "game/zrnet/sync/status.h"
#include "tests/network/table.h"

#include <bitset>

namespace {

// --- What they do. Each is done again in every round, until all have seen what comes of it.

void aim(Ship& ship, Ship& other) {
    if (shipTargetShip(&ship) != &other) shipSetTargetObject(&ship, &other);
    // A collision or a breakdown may have turned it away.
    objectPointAt(ship.object, other.object, 2, 1, 0, 1);
}

void charge(Resource* system) {
    if (system) resourceSetCharge(system, resourceGetMaxCharge(system));
}

template <int group>
void fires(Ship& ship, Ship& other) {
    aim(ship, other);
    for (const WeaponMount& mount : ship.weaponGroups[group].mounts) {
        charge(mount.system);
        charge(mount.system->parent);
    }
    shipFireWeaponsAtTarget(&ship, shootGroup(group) | shootAllArcs);
}

void usesDevice(Ship& ship, Ship& other) {
    if (ship.tractorBeam) resourceActivate(ship.tractorBeam);
    charge(ship.tractorBeam);
    if (!ship.tractoredShip && !ship.gdds && !ship.amfp) fires<4>(ship, other);
}

// At once again when the other has broken free, so that both machines' orders cross.
void takesHold(Ship& ship, Ship& other) {
    aim(ship, other);
    resourceActivate(ship.tractorBeam);
    charge(ship.tractorBeam);
    if (!ship.tractoredShip && !ship.tractorHolder) tractorBeamOn(&ship, nullptr);
}

void turnsOnCaptor(Ship& ship, Ship& other) {
    if (ship.tractorHolder || ship.tractoredShip) usesDevice(ship, other);
}

// By its own gunners.
void attacks(Ship& ship, Ship& other) {
    if (shipTargetShip(&ship) == &other) return;
    aim(ship, other);
    IssueAICommand(&ship, "attack", &other);
}

void rams(Ship& ship, Ship& other) {
    aim(ship, other);
    ship.object->localVelocity = {0, 0, 400};
}
void ramsField(Ship& ship, Ship& other) {
    if (other.gdds) rams(ship, other);
}
// That of an ordinary ship reaches nobody whom it doesn't touch.
void bursts(Ship& ship, Ship&) {
    if (!ship.flags.has(ShipState::exploding)) ship.explosionEnergy = 1500;
    shipStartExplosion(&ship);
}

void sendsMarines(Ship& ship, Ship& other, const std::string& goal) {
    aim(ship, other);
    resourceActivate(ship.transporter);
    if (FindBoardingParty(&ship, &other) || MarinesGetTransitShip(shipGetMarinesParty(&ship)))
        return;
    SetShipSabotageTargets(&ship, {&goal, 1});
    MarinesBeamOver(ship.security, -1);
}
void boards(Ship& ship, Ship& other) { sendsMarines(ship, other, "Medical"); }
void captures(Ship& ship, Ship& other) { sendsMarines(ship, other, "Bridge"); }
void isHelpless(Ship& ship, Ship&) {
    shipGetMarines(&ship)->count = {};
    ship.bridge->maxCharge = ship.bridge->charge = 1;
}

void keepsShield(Ship& ship, Ship&) { charge(ship.ShieldAft); }
void hasWreckedSickBay(Ship& ship, Ship&) { ship.medical->efficiency = 0.1f; }

// --- What comes of it

bool isHurt(const Ship&, const Ship& other) { return other.hull->efficiency < 1; }
// Nobody aims at it any more, so the others hear of its damage late.
bool feelsBlast(const Ship& ship, const Ship& other) {
    return netIsRemoteObject(&other) || isHurt(ship, other);
}
bool isHeld(const Ship& ship, const Ship& other) {
    return other.tractorHolder == &ship && ship.tractoredShip == &other && !ship.tractorHolder;
}
bool isWebbed(const Ship&, const Ship& other) { return other.flags2.has(ShipState2::caged); }
bool isTaken(const Ship& ship, const Ship& other) { return other.team == ship.team; }
bool isBoarded(const Ship& ship, const Ship& other) {
    const BoardingParty* const party = FindBoardingParty(&ship, &other);
    return party && !party->targets.empty() && party->targets.front() == "Medical";
}
// Shot from behind. Unhurt, the two are always equal.
bool losesShield(const Ship&, const Ship& other) {
    return other.ShieldAft->charge < other.ShieldPort->charge;
}
// Only its own machine knows what the field has left.
bool hasFieldHit(const Ship&, const Ship& other) {
    return other.gdds &&
           (netIsRemoteObject(&other) || other.gdds->strength < other.gdds->initialStrength);
}

bool isScanned(const Ship&, const Ship& other) { return other.medical->efficiency < 0.5f; }

struct Deed {
    const char* name;
    const char* shipClass;
    void (*act)(Ship& ship, Ship& other);
    bool (*effect)(const Ship& ship, const Ship& other);
    int distance = 2000;
    bool shields = false;  // the other's
    const char* otherClass = "Nolvari Cruiser";
    void (*otherActs)(Ship& other, Ship& ship) = nullptr;
};
constexpr Deed deeds[] = {
    {"bolts", "Varkesh Cruiser", fires<0>, isHurt},
    {"bolts at a shield", "Varkesh Cruiser", fires<0>, losesShield, 2000, true},
    {"torpedoes", "Varkesh Cruiser", fires<1>, isHurt},
    {"torpedoes at a shield", "Varkesh Cruiser", fires<1>, losesShield, 2000, true},
    {"torpedoes that burst", "Crysand Cruiser", fires<1>, isHurt, 9000},
    {"shots that fade", "Morivanth Cruiser", fires<2>, isHurt},
    {"a beam that bleeds through", "Test Ship", fires<0>, isHurt, 2000, true, "Nolvari Cruiser",
     keepsShield},
    {"shots that drain all shields", "Test Ship", fires<2>, losesShield, 2000, true},
    {"a fighter's bolts", "Varkesh Fighter", fires<0>, isHurt},
    {"pulses", "Varkesh Cruiser", usesDevice, isHurt},
    {"a tremor", "Crysand Cruiser", usesDevice, isHurt},
    {"a web", "Nolvari Cruiser", usesDevice, isWebbed},
    {"antimatter", "Allumbrine Cruiser", usesDevice, isHurt},
    {"the tractor beam", "Varkesh Cruiser", takesHold, isHeld},
    {"pulses at the captor", "Varkesh Cruiser", turnsOnCaptor, isHeld, 2000, false,
     "Nolvari Cruiser", takesHold},
    {"a collision", "Varkesh Cruiser", rams, isHurt, 1000},
    {"a collision with a field", "Varkesh Cruiser", ramsField, hasFieldHit, 1000, false,
     "Dask Cruiser", usesDevice},
    {"an explosion", "Varkesh Cruiser", bursts, feelsBlast},
    {"an order to attack", "Varkesh Cruiser", attacks, isHurt},
    {"a look at its systems", "Varkesh Cruiser", aim, isScanned, 2000, false, "Nolvari Cruiser",
     hasWreckedSickBay},
    {"marines", "Varkesh Cruiser", boards, isBoarded},
    {"a capture", "Varkesh Cruiser", captures, isTaken, 2000, false, "Nolvari Cruiser", isHelpless},
};

// Each deed is done three times: among the host's own ships, to a guest's, and by a guest's.
enum Between { hosts, toGuest, byGuest, ways };
constexpr std::string_view wayNames[] = {"among the host's", "to a guest's", "by a guest's"};
constexpr size_t pairCount = ways * std::size(deeds);
using Marks = std::bitset<pairCount>;

const Deed& deedOf(size_t pair) { return deeds[pair / ways]; }

struct Pair {
    Ref<Ship> ship, other;
};

std::string nameOf(const char* role, size_t pair) { return role + std::to_string(pair); }

std::string statementsFor(const char* role, size_t pair, const char* shipClass, int z) {
    const Deed& deed = deedOf(pair);
    const int x = 100000 + 40000 * static_cast<int>(pair % 8);
    const int y = 40000 * static_cast<int>(pair / 8);
    const bool isOther = *role == 'O';
    return textFormat(
        "ship = loadshipat(\"%s\", %d, %d, %d); moveto(ship, \"Orrowen\", -1)\n"
        "op_AICommandWith1Arg(\"off\", ship); shipSetJamTeam(ship, %d)\n"
        "%s(ship, \"Shields\"); shipname(ship, \"%s\")\n",
        shipClass, x, y, z, isOther ? 5 : 0, isOther && deed.shields ? "turnon" : "turnoff",
        nameOf(role, pair).c_str());
}

// Who has burst meanwhile is called otherwise, but still found.
const std::vector<Pair>& pairs() {
    static std::vector<Pair> found(pairCount);
    for (Ship& ship : ships())
        for (size_t i = 0; i < pairCount; ++i) {
            if (ship.name == nameOf("Ship", i)) found[i].ship = &ship;
            if (ship.name == nameOf("Other", i)) found[i].other = &ship;
        }
    return found;
}

// On each machine: a round of all that its ships do, and what has come of it so far.
Marks play(Marks done) {
    static Marks seen;
    const std::vector<Pair>& all = pairs();
    for (size_t i = 0; i < pairCount; ++i) {
        Ship *const ship = all[i].ship.get(), *const other = all[i].other.get();
        const Deed& deed = deedOf(i);
        // Who bursts is gone before a slow machine looks.
        if (done[i] || !other || (!ship && deed.act != bursts)) continue;
        if (deed.effect(ship ? *ship : *other, *other)) seen.set(i);
        if (!ship || !shipIsInPlay(ship) || !shipIsInPlay(other)) continue;
        if (deed.otherActs && !netIsRemoteObject(other)) deed.otherActs(*other, *ship);
        if (deed.shields) {
            netSendSystemStatus(other->shields);  // in this crowd its turn comes late
            // Shots pass a shield that is down, or that this machine hasn't heard of.
            if (resourceGetAvailableCharge(other->ShieldAft) == 0) continue;
        }
        if (!netIsRemoteObject(ship)) deed.act(*ship, *other);
    }
    return seen;
}

class Sameness : public Table {};

}  // namespace

TEST_F(Sameness, OfWhatOneShipDoesToAnother) {
    LivePlayer &host = add("Host"), &ann = add("Ann");
    ASSERT_TRUE(host.createGame() && host.confirmSettings() && gather(host, {&ann}) && start());
    std::string byHost = "var ship\n", byAnn = byHost;
    for (size_t i = 0; i < pairCount; ++i) {
        const Deed& deed = deedOf(i);
        (i % ways == byGuest ? byAnn : byHost) +=
            statementsFor("Ship", i, deed.shipClass, -deed.distance);
        (i % ways == toGuest ? byAnn : byHost) += statementsFor("Other", i, deed.otherClass, 0);
    }
    ASSERT_EQ(host.run(byHost) + ann.run(byAnn), "00");

    Marks hostSees, annSees;
    (void)LivePlayer::eventually([&] {
        const Marks done = hostSees & annSees;
        hostSees = host.ask([done] { return play(done); });
        annSees = ann.ask([done] { return play(done); });
        for (size_t i = hosts; i < pairCount; i += ways) annSees.set(i);  // she has no part in it
        return (hostSees & annSees).all();
    });
    for (size_t i = 0; i < pairCount; ++i) {
        EXPECT_TRUE(hostSees[i]) << deedOf(i).name << ' ' << wayNames[i % ways];
        EXPECT_TRUE(annSees[i]) << deedOf(i).name << ' ' << wayNames[i % ways] << ", to her";
    }
}
