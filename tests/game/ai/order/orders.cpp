// What orders do beside installing a plan. The scene "commands" shows the plans.
#include "game/ai/agent/shipprocess.h"
#include "game/ai/order/combatorders.h"
#include "game/ai/order/commands.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/lookup.h"
#include "game/ship/flight/target.h"
#include "game/ship/handles.h"
#include "tests/game/ai/process/airfield.h"

namespace {

class Orders : public Airfield {
protected:
    void command(std::string_view word) {
        const ScriptValue who{interpretGetShipHandle(ship)};
        processAICommand(nullptr, word, {&who, 1});
    }

    Ship *ship = launch(), *other = launch({0, 0, 9000});
    RShipAI* agent = GetOrMakeShipAI(ship);
};

// As a fight does, it forgets its enemy when it goes.
struct ForgetfulPlan : RPlan {
    ForgetfulPlan(RShipAI* of, std::function<void()> step)
        : RPlan("Forgetful"), owner(of), deed(std::move(step)) {}
    ~ForgetfulPlan() override { owner->toldToAttack.reset(); }
    ProcessPtr BuildProcessTree() override {
        return makeProcess("deed", {}, {}, [this](RProcess&) { return deed(), Status::running; });
    }

    RShipAI* owner;
    std::function<void()> deed;
};

TEST_F(Orders, AFriendCountsAsAnEnemyAfterTheOldFightHasGone) {
    for (const auto against : {orderFaceAndShoot, orderTractorFight1}) {
        order(ship, std::make_shared<ForgetfulPlan>(agent, [] {}));
        against(agent, other);
        EXPECT_TRUE(agent->IsEnemy(other));

        order(ship, std::make_shared<ForgetfulPlan>(agent, [&] { against(agent, other); }));
        agent->Tick();
        EXPECT_NE(GetShipCurrentPlanName(ship), "Forgetful");
        EXPECT_TRUE(agent->IsEnemy(other));
    }
}

TEST_F(Orders, ARefusalChangesNothingAndShootingLeavesTheHelm) {
    EXPECT_FALSE(orderAttack(agent, ship));
    EXPECT_FALSE(orderDiveAtNearPlanet(agent, ship, nullptr));
    EXPECT_FALSE(orderAllButArcGunning(agent, Shoot(48)));
    EXPECT_FALSE(orderGetBoardingParty(agent, other));
    EXPECT_FALSE(agent->mode.has(AgentMode::attackOrder));
    EXPECT_FALSE(ship->aiFlags.has(AiFlag::AI_ON));

    EXPECT_TRUE(orderStickToNearPlanet(agent, other, nullptr));
    EXPECT_EQ(shipTargetShip(ship), other);
    EXPECT_TRUE(ship->aiFlags.has(AiFlag::AI_FLYS_SHIP));
    EXPECT_TRUE(orderAllButArcGunning(agent, Shoot::aft));
    EXPECT_EQ(ship->aiFlags, AiFlag::AI_ON);
}

TEST_F(Orders, EachSwitchOfTheScriptsSetsAndClearsItsOwnBit) {
    const struct {
        const char *on, *off;
        uint64_t bit;
    } switches[] = {
        {"staycloaked", "cloakatwill", 0x8000},
        {"stayuncloaked", "cloakatwill", 0x10000},
        {"caoff", "caon", 0x20000},
        {"shotcaoff", "shotcaon", 0x40000},
        {"shotcaoff", "caon", 0x40000},
        {"xtargeton", "xtargetoff", 0x80000},
        {"immovable", "movable", 0x800000},
        {"RealPhysics", "phonyphysics", 0x4000000},
        {"UnaffectedByGravity", "AffectedByGravity", 0x10000000},
        {"UnaffectedByTractoring", "AffectedByTractoring", 0x20000000},
        {"FollowEnemyIntoInSystemWarp", "DontFollowEnemyIntoInSystemWarp", 0x80000000},
        {"ShieldsDownWhileWaiting", "ShieldsNOTDownWhileWaiting", 0x2'0000'0000},
        {"AIFollowsEnemiesOutOfSystem", "AIDoesNotFollowEnemiesOutOfSystem", 0x8'0000'0000},
        {"WarpingNOTAllowed", "WarpingAllowed", 0x10'0000'0000},
    };
    agent->mode = {};
    command("staycloaked");
    EXPECT_EQ(agent->mode.word(), 0u) << "without a cloak";
    addSystem(ship, "Cloak");
    for (const auto& [on, off, bit] : switches) {
        command(on);
        EXPECT_EQ(agent->mode.word(), bit) << on;
        command(off);
        EXPECT_EQ(agent->mode.word(), 0u) << off;
    }
}

TEST_F(Orders, ATextNamesAShipByNumberAsTheTargetOrByName) {
    ship->name = "2";
    other->name = "T";
    EXPECT_EQ(shipListFindByText(ship, "2"), other);
    EXPECT_EQ(shipListFindByText(ship, "t"), other);
    shipSetTargetObject(other, ship);
    EXPECT_EQ(shipListFindByText(other, "T"), ship);
    for (const char* none : {"0", "-1", "3", "", "Nobody"})
        EXPECT_EQ(shipListFindByText(ship, none), nullptr) << none;
}

}  // namespace
