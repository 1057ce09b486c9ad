#include "game/ai/plan/wingmanplans.h"

#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/formation.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/orbit.h"
#include "game/ai/warp/wingmanwarp.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/wingmen.h"

#include <limits>

namespace {

bool hasLeaderNearby(const Ship* ship) {
    const Ship* leader = shipGetLeader(ship);
    return !shipIsGoneOrHulked(leader) && shipsInSamePlace(ship, leader);
}

// A leaf that is chosen, and runs, for as long as the ship has a leader in its system, or hasn't.
class WingmanLeaf final : public RPlan {
public:
    WingmanLeaf(std::string_view name, bool withLeader, TreeBuilder build)
        : RPlan(name), withLeader_(withLeader), build_(std::move(build)) {}

    Verdict VetoMandateOrChooseStatus() override {
        return chooseIf(hasLeaderNearby(shipAgentOf(*this).ship) == withLeader_);
    }
    ProcessPtr BuildProcessTree() override {
        const auto changed = [withLeader = withLeader_](const ShipStep& step) {
            return succeedWhen(hasLeaderNearby(step.ship) != withLeader);
        };
        return RDisabling(build_(PlanKit(shipAgentOf(*this), ShipCell(nullptr))),
                          shipProcess("SucceedWhenLeaderComesOrGoes", {}, {}, changed),
                          SucceedWhenWingmanWarpDue());
    }

private:
    bool withLeader_;
    TreeBuilder build_;
};

struct Conduct {
    bool shoots = true, looksForFight = false;
    PowerMode power = PowerMode::goingTowardsEnemy;
};

// The kit has no target, so the guns take whichever enemy is nearest.
ProcessPtr withConduct(const PlanKit& kit, ProcessPtr flight, Conduct conduct) {
    return RDisabling(std::move(flight), conduct.shoots ? kit.guns() : waitSeconds(-1),
                      kit.power(conduct.power));
}

Plan formationFlight(std::string_view name, Conduct conduct) {
    return std::make_shared<WingmanLeaf>(name, true, [conduct](const PlanKit& kit) {
        kit.agent.mode.clear(agentPlanFamilies);
        const PlanKit helm(kit.agent, ShipCell(shipGetLeader(kit.ship)));
        return withConduct(kit,
                           RDisabling(FollowAsWingman(helm.point, helm.heading, helm.target),
                                      SucceedWhenWingmanBossDies(), keepClearOfPlanet(helm),
                                      helmFor(helm, helm.target)),
                           conduct);
    });
}

// About the ship in the cell while there is one, else where it is.
Plan WingmanLoiterAroundPlan(bool shoots, ShipCell centre) {
    const auto build = [=](const PlanKit& kit) {
        const NumberCell radius(loiterRadius(kit.ship) + (centre.get() ? centre.get()->radius : 0));
        ProcessPtr circling =
            RSequential(RDisabling(SucceedWhenShipNoLongerExists(centre),
                                   RBuzzAroundShip(centre, radius, kit.point, kit.heading)),
                        LoiterAroundCurrentLocation(radius, kit.point, kit.heading));
        return RSequential(
            SetLoiteringFlagProcess(),
            withConduct(kit, RDisabling(std::move(circling), keepClearOfPlanet(kit), helmFor(kit)),
                        {.shoots = shoots, .power = PowerMode::flyingAway}));
    };
    return std::make_shared<WingmanLeaf>("WingmanLoiterAroundPlan", false, build);
}

// Nobody sends it into a fight any more.
ProcessPtr DecideAloneWithoutLeader() {
    return shipProcess("DecideAloneWithoutLeader", {}, {}, [](const ShipStep& step) {
        if (step.ship->attachNode && shipIsGoneOrHulked(shipGetLeader(step.ship)))
            step.agent.SendPlannerMessage(PM_SET_PLAN, 0,
                                          WingmanWaitInFormationForEnemyToAttackPlan());
        return Status::running;
    });
}

class WingmanChoice final : public RPlan {
public:
    WingmanChoice(std::string_view name, std::string_view flight, Conduct conduct,
                  ShipCell centre = {})
        : RPlan(name, PlanType::choice,
                {WingmanLeaveTerrainBeforeWarpingPlan(), WingmanInSystemWarpToBossPlan(),
                 WingmanWarpToWhereBossIsWarpingToPlan(), WingmanWarpToMotherShipInAnotherSystem(),
                 formationFlight(flight, conduct),
                 WingmanLoiterAroundPlan(conduct.shoots, std::move(centre))}),
          conduct_(conduct) {
        repeatCount = std::numeric_limits<int>::max();  // it doesn't end below another node either
    }

    ProcessPtr BuildProcessTree() override {
        constexpr double lookout = 100000;
        if (conduct_.looksForFight) return FightFirstEnemyWithin(NumberCell(lookout));
        return conduct_.shoots ? DecideAloneWithoutLeader() : nullptr;
    }

private:
    Conduct conduct_;
};

}  // namespace

Plan FollowAsWingmanPlan() {
    return std::make_shared<WingmanChoice>("FollowAsWingmanPlan", "FollowAsWingmanAuxPlan",
                                           Conduct{});
}

Plan CeasefireWingmanPlan() {
    return std::make_shared<WingmanChoice>("CeasefireWingmanPlan", "CeasefireWingmanAuxPlan",
                                           Conduct{.shoots = false});
}

Plan WingmanWaitInFormationForEnemyToAttackPlan() {
    return std::make_shared<WingmanChoice>(
        "WingmanWaitInFormationForEnemyToAttackPlan", "FollowAsWingmanAuxPlan",
        Conduct{.looksForFight = true, .power = PowerMode::flyingAway});
}

Plan FollowAsWingmanAfterShipCapturedPlan(Ship* leader) {
    return std::make_shared<WingmanChoice>("FollowAsWingmanAfterShipCapturedPlan",
                                           "FollowAsWingmanAuxPlan", Conduct{}, ShipCell(leader));
}
