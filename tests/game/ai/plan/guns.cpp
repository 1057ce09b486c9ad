// Who fires at whom.
#include "game/ai/order/combatorders.h"
#include "game/ai/order/creworders.h"
#include "game/ai/plan/builders.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/power.h"
#include "game/weapon/effects/amfp.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/effects/tractor.h"
#include "game/world/galaxy/wingmen.h"
#include "tests/game/ai/plan/story.h"

#include <algorithm>

namespace {

constexpr Story::Actor onlooker{"Varkesh Fighter", "Player", 3, {0, 90000, 0}};

bool wasHit(std::string_view name) {
    return std::ranges::any_of(shipShieldFacings(named(name)), [](const Resource* facing) {
        return facing->charge < facing->maxCharge - 1;
    });
}

void standAndShoot(const char* name, const char* target) {
    agentOf(name)->SetPlan(leafPlan("Guns", ShipCell(named(target)), [](const PlanKit& kit) {
        return RDisabling(kit.guns(), kit.power(PowerMode::fightingInPlace));
    }));
}

TEST(Guns, ThePlayersGunnerFollowsHisOrdersAndSparesFriends) {
    Story story({{"Varkesh Cruiser", "Player", 1, {0, 0, 0}},
                 {"Crysand Freighter", "Friend", 1, {0, 0, 4000}},
                 {"Dask Cruiser", "Near", 2, {-40000, 0, 0}},
                 {"Dask Cruiser", "Far", 2, {60000, 0, 0}}});
    story.then([] {
        shipOrderGunnerCeaseFire(named("Player"));
        shipStorePosition(named("Near"), {-4000, 0, 0});
        shipStorePosition(named("Far"), {6000, 0, 0});
        shipSetTargetObject(named("Player"), named("Near"));
    });
    story.wait(2);
    story.then([] {
        shipSetTargetObject(named("Player"), named("Friend"));
        shipOrderGunnerFireOnTargetOnly(named("Player"));
    });
    story.wait(2);
    story.then([] {
        EXPECT_FALSE(wasHit("Far"));
        shipSetTargetObject(named("Player"), named("Far"));
    });
    story.until("a hit on the target", 3, [] { return wasHit("Far"); });
    story.then([] {
        EXPECT_FALSE(wasHit("Near"));
        shipOrderGunnerCeaseFire(named("Player"));
        resourceDestroy(named("Near")->shields, false);
    });
    story.wait(1);
    story.then([] {
        AddBoardingParty(named("Friend"), named("Near"));
        shipSetTargetObject(named("Player"), named("Near"));
        shipOrderGunnerFireAtAnyEnemy(named("Player"));
    });
    story.wait(2);
    story.then([] {
        EXPECT_EQ(named("Near")->hull->efficiency, 1);  // a friend's marines are taking it
        FindBoardingParty(named("Friend"), named("Near"))->targets = {"Warp", "Bridge"};
    });
    story.until("a hit on the other enemy", 3, [] { return named("Near")->hull->efficiency < 1; });
    story.always([] {
        EXPECT_FALSE(wasHit("Friend"));
        EXPECT_FALSE(named("Player")->aiFlags.has(AiFlag::AI_FLYS_SHIP));
    });
    story.run();
}

// Alone, one with at most half as much left as his own. With escorts, also a sound one that is no
// better off than he.
TEST(Guns, WhereHisOwnMarinesAreTheGunnerKeepsTheShieldDownAndSparesAWornHull) {
    Story story({{"Varkesh Cruiser", "Player", 1, {0, 0, 0}},
                 {"Varkesh Cruiser", "Escort", 1, {0, 0, -20000}},
                 {"Dask Cruiser", "Prize", 2, {0, 0, 40000}}});
    story.then([] {
        named("Prize")->hull->efficiency = 0.1f;  // alone he can't let its shield recover
        for (const char* home : {"Player", "Escort"})
            AddBoardingParty(named(home), named("Prize"))->targets = {"Bridge"};
        shipStorePosition(named("Prize"), {0, 0, 4000});
        shipSetTargetObject(named("Player"), named("Prize"));
        shipOrderGunnerFireAtAnyEnemy(named("Player"));
    });
    story.until("a hit on the shield", 5, [] { return wasHit("Prize"); });
    story.then([] {
        shipOrderGunnerCeaseFire(named("Player"));
        named("Prize")->hull->efficiency = 0.4f;
    });
    story.wait(2);
    story.then([] { resourceDestroy(named("Prize")->shields, false); });
    story.wait(1);
    story.then([] { shipOrderGunnerFireAtAnyEnemy(named("Player")); });
    story.wait(3);
    story.then([] {
        Ship* const prize = named("Prize");
        EXPECT_GE(prize->hull->efficiency, 0.4f);
        RemoveBoardingParty(prize, FindBoardingParty(named("Escort"), prize));
    });
    story.wait(3);
    story.then([] {
        EXPECT_GE(named("Prize")->hull->efficiency, 0.4f);
        named("Player")->hull->efficiency = 0.7f;
    });
    story.until("a hit on the hull", 5, [] { return named("Prize")->hull->efficiency < 0.4f; });
    story.then([] {
        named("Player")->hull->efficiency = 1;
        shipAttachToLeader(named("Player"), named("Escort"));
        shipOrderGunnerCeaseFire(named("Player"));
    });
    story.wait(3);
    story.then([] {
        named("Prize")->hull->efficiency = 1;
        shipOrderGunnerFireAtAnyEnemy(named("Player"));
    });
    story.wait(3);
    story.then([] {
        EXPECT_EQ(named("Prize")->hull->efficiency, 1);
        named("Player")->hull->efficiency = 0.9f;
    });
    story.until("another hit", 15, [] { return named("Prize")->hull->efficiency < 1; });
    story.run();
}

TEST(Guns, AnEscortSparesTheHullThatFriendsMarinesAreTaking) {
    Story story({{"Varkesh Cruiser", "Player", 1, {0, 0, -20000}},
                 {"Varkesh Cruiser", "Friend", 1, {0, 4000, -20000}},
                 {"Varkesh Cruiser", "Escort", 1, {0, 0, 0}},
                 {"Dask Cruiser", "Prize", 2, {0, 0, 40000}}});
    story.then([] {
        shipAttachToLeader(named("Player"), named("Escort"));
        shipOrderWingmanCeasefire(named("Escort"));
        for (const char* home : {"Player", "Friend"})
            AddBoardingParty(named(home), named("Prize"))->targets = {"Bridge"};
        named("Prize")->hull->efficiency = 0.1f;
        shipStorePosition(named("Prize"), {0, 0, 4000});
        standAndShoot("Escort", "Prize");
    });
    story.wait(3);
    story.then([] {
        EXPECT_FALSE(wasHit("Prize"));  // a beam that got through would end it
        named("Prize")->hull->efficiency = 1;
        resourceDestroy(named("Prize")->shields, false);
    });
    story.wait(3);
    story.then([] {
        EXPECT_EQ(named("Prize")->hull->efficiency, 1);
        RemoveBoardingParty(named("Prize"), FindBoardingParty(named("Player"), named("Prize")));
    });
    story.wait(3);
    story.then([] {
        EXPECT_EQ(named("Prize")->hull->efficiency, 1);
        named("Friend")->hull->efficiency = 0.2f;  // he can't wait for it any more
    });
    story.until("a hit", 5, [] { return named("Prize")->hull->efficiency < 1; });
    story.then([] {
        named("Friend")->hull->efficiency = named("Prize")->hull->efficiency = 1;
        BoardingPartyFreeList(named("Prize"));
    });
    story.until("a hit", 5, [] { return named("Prize")->hull->efficiency < 1; });
    story.run();
}

// Their first group needs some seconds, in which three ships would burn a bare hull.
TEST(Guns, GunnerAndEscortSpareTheHullFromWhenMarinesAreSentThere) {
    Story story({{"Varkesh Cruiser", "Player", 1, {0, 0, 0}},
                 {"Varkesh Cruiser", "Escort", 1, {3000, 0, 0}},
                 {"Dask Cruiser", "Prize", 2, {0, 0, 4000}}});
    story.then([] {
        shipAttachToLeader(named("Player"), named("Escort"));
        shipOrderWingmanCeasefire(named("Escort"));
        shipOrderGunnerCeaseFire(named("Player"));
        resourceDestroy(named("Prize")->shields, false);
        resourceActivate(named("Player")->transporter);
        resourceSetPowerFraction(named("Player")->transporter, 1);
        shipSetTargetObject(named("Player"), named("Prize"));
    });
    story.wait(4);
    story.then([] {
        SetShipSabotageTargets(named("Player"), std::vector<std::string>{"Bridge"});
        MarinesBeamOver(named("Player")->security, -1);
        shipOrderGunnerFireAtAnyEnemy(named("Player"));
        standAndShoot("Escort", "Prize");
    });
    story.until("the first marines", 20,
                [] { return FindBoardingParty(named("Player"), named("Prize")) != nullptr; });
    story.then([] { EXPECT_EQ(named("Prize")->hull->efficiency, 1); });
    story.run();
}

TEST(Guns, IdleWeaponsGoForAnotherEnemyUnlessTheShipKeepsToItsTarget) {
    Story story({onlooker,
                 {"Allumbrine Cruiser", "Gun", 1, {0, 0, 0}},
                 {"Dask Cruiser", "Target", 2, {0, 0, -50000}},
                 {"Dask Cruiser", "Other", 2, {5000, 0, 0}},
                 {"Crysand Freighter", "Screen", 1, {2500, 0, 0}}});
    story.then([] { standAndShoot("Gun", "Target"); });
    story.wait(2);
    story.then([] {
        EXPECT_FALSE(wasHit("Screen"));
        shipStorePosition(named("Screen"), {2500, 9000, 0});
        agentOf("Gun")->mode.set(AgentMode::exclusiveTarget);
    });
    story.wait(2);
    story.then([] {
        EXPECT_FALSE(wasHit("Other"));
        agentOf("Gun")->mode.clear(AgentMode::exclusiveTarget);
    });
    story.until("a hit", 2, [] { return wasHit("Other"); });
    story.run();
}

TEST(Guns, EachPeopleUsesItsDevice) {
    Story story({onlooker,
                 {"Varkesh Cruiser", "Pulses", 1, {0, 0, 0}},
                 {"Dask Cruiser", "A", 2, {0, 0, 4000}},
                 {"Crysand Cruiser", "Tremor", 1, {40000, 0, 0}},
                 {"Dask Cruiser", "B", 2, {40000, 0, 4000}},
                 {"Allumbrine Cruiser", "Emitter", 1, {80000, 0, 0}},
                 {"Dask Cruiser", "C", 2, {80000, 0, 4000}},
                 {"Dask Cruiser", "Field", 2, {120000, 0, 0}},
                 {"Crysand Freighter", "D", 1, {120000, 0, 2500}}});
    story.then([] {
        standAndShoot("Pulses", "A");
        standAndShoot("Tremor", "B");
        standAndShoot("Emitter", "C");
        agentOf("Field")->SetPlan(leafPlan("Ram", ShipCell(named("D")), [](const PlanKit& kit) {
            return RSequential(ShootGDDSWhenCloseToTargetShip(kit.target), kit.guns());
        }));
    });
    story.until("the emitter", 2, [] { return shipGetAmfp(named("Emitter")); });
    for (const char* name : {"Pulses", "Tremor"})
        story.until(name, 5, [name] {
            const TractorLink* link = shipGetTractorLink(named(name));
            return link && link->mount;
        });
    story.wait(3);
    story.until("a field that its own guns haven't ended", 0,
                [] { return shipGetGdds(named("Field")); });
    story.run();
}

TEST(Guns, ASingleShotIsOneAndBlindFireNeedsNoTarget) {
    Story story({onlooker,
                 {"Varkesh Cruiser", "Once", 1, {0, 0, 0}},
                 {"Dask Cruiser", "Friend", 1, {5000, 0, 0}},
                 {"Varkesh Cruiser", "Blind", 1, {0, -30000, 0}}});
    const auto fired = [](const char* name) {
        const WeaponGroup& tubes = named(name)->weaponGroups[1];
        return tubes.maxAmmunition - tubes.ammunition;
    };
    story.then([] {
        orderShootPhoton1x(agentOf("Once"), named("Friend"), {Shoot::secondary, Shoot::fore});
        orderBlindlyShoot(agentOf("Blind"));
    });
    story.until("the hit, after a turn", 8, [] { return wasHit("Friend"); });
    story.wait(14);
    story.then([=] {
        EXPECT_EQ(fired("Once"), 1);
        EXPECT_EQ(fired("Blind"), 2);
        EXPECT_LT(vectorLength(named("Once")->currentAngularVelocity), 0.01);
    });
    story.run();
}

}  // namespace
