#include "game/ai/fight/repertoire.h"

#include "base/text.h"
#include "game/ai/agent/conditions.h"
#include "game/ai/combat/fighters.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/fight/cloakattack.h"
#include "game/ai/fight/dives.h"
#include "game/ai/fight/engage.h"
#include "game/ai/fight/nearplanet.h"
#include "game/ai/fight/orbitattack.h"
#include "game/ai/fight/potshots.h"
#include "game/ai/fight/retreats.h"
#include "game/ai/fight/reversals.h"
#include "game/ai/fight/search.h"
#include "game/ai/fight/turningwar.h"
#include "game/ai/plan/attackplans.h"
#include "game/ai/plan/boardingplans.h"
#include "game/ai/plan/flyawayplan.h"
#include "game/ai/plan/tractorplans.h"
#include "game/ai/plan/travelplans.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/orbit.h"
#include "game/ai/warp/chaseplans.h"
#include "game/core/debug.h"
#include "game/ship/ship.h"

#include <algorithm>
#include <numbers>

namespace {

using std::numbers::pi;
using Plans = std::vector<Plan>;

Plans joined(std::initializer_list<Plans> lists) {
    Plans all;
    for (const Plans& list : lists) all.insert(all.end(), list.begin(), list.end());
    return all;
}

// --- The groups of which the graphs are made

Plans specialCases(Ship* target) {
    return {DelayUntilNewPlanLoadedPlan(target),
            RetrieveFightersPlan(target),
            LeaveTerrainBeforeWarpingPlan(target),
            TurningWarManeuverPlan(target),
            GDDSRamAttackPlan(target),
            StickToTargetShipNearPlanetPlan(target, nullptr),
            FlyAwayFromTargetShipNearPlanetPlan(target, nullptr, pi / 4),
            FlyAwayFromTargetShipNearPlanetPlan(target, nullptr, pi / 6),
            DiveAtTargetShipNearPlanetPlan(target, nullptr),
            CloakFlyToSideDecloakUnloadHeaviesPlan(target)};
}

Plans standOffAttacks(Ship* target) {
    return {WebCannonAndPummelPlan(target), HighSpeedPotShotsFromDistancePlan(target)};
}

Plans chases(Ship* target) {
    constexpr double distant = 70000;
    return {FollowTargetShipDuringInSystemWarpPlan(target),
            FollowTargetShipDuringOutSystemWarpPlan(target),
            WarpToTargetShipDuringCombat(target),
            LookForEnemyNearPlanetPlan(target),
            FlyToDistantShipPlan(target, distant),
            AttackFleeingEnemyPlan(target),
            SearchForCloakedShipWhileFightingPlan(target)};
}

Plans plainManeuvers(Ship* target) {
    return {DiveFullVelPlan(target),
            DiveHalfVelPlan(target),
            DiveQuarterVelPlan(target),
            FightInPlacePlan(target),
            SimpleRetreatPlan(target),
            FlyAwayFromTargetShipPlan("FlyAwayFromTargetShipPlan_PId2", target, pi / 2),
            FlyAwayFromTargetShipPlan("FlyAwayFromTargetShipPlan_PId3", target, pi / 3),
            PolarRetreatPlan(target),
            HideBehindPlanetPlan(nullptr),
            FastOrbitAttackPlan(target),
            CloakFlyToSideDecloakUnloadHeaviesPlan(target),
            CircleBehindEnemyPlan(nullptr, 1, target),
            FaceAndFollowPlan(target),
            FaceAndFollowEnemyPlan(target),
            GDDSRamAttackPlan(target)};
}

Plans beginnersManeuvers(Ship* target) {
    return {EvadePlan(target), CircleBehindEnemyPlan(nullptr, 1, target)};
}

Plans closeQuarters(Ship* target) {
    return {TractorChooseTargetPlan(target),        FaceAndShootPlan2(target, Shoot::starboard),
            FaceAndFollowEnemyPlan(target),         MainFightPlan(target),
            EmergencyReverseManeuverPlan1(target),  EmergencyReverseManeuverPlan2(target),
            EmergencyStopManeuverPlan1(target),     TractorAndPummelSubPlan(target),
            TractorAndPummelSubPlanB(target),       LastStandPlan(target),
            BoardingPartyAttackResourcePlan(target)};
}

// --- Preferred systems

struct Preference {
    std::string_view name;
    const Resource* (*system)(const Ship&);
};

template <Resource* ShipSlots::*slot>
const Resource* inSlot(const Ship& ship) {
    return ship.*slot;
}

template <size_t group>
const Resource* weapons(const Ship& ship) {
    return ship.weaponSystems[group];
}

constexpr Preference preferences[] = {
    {"PTP_auxiliary", inSlot<&ShipSlots::auxiliary>},
    {"PTP_cloak", inSlot<&ShipSlots::cloak>},
    {"PTP_ecm", inSlot<&ShipSlots::ecm>},
    {"PTP_hull", inSlot<&ShipSlots::hull>},
    {"PTP_heavy", weapons<2>},
    {"PTP_heavy2", weapons<3>},
    {"PTP_impulse", inSlot<&ShipSlots::impulse>},
    {"PTP_phasers", weapons<0>},
    {"PTP_planetTargets", inSlot<&ShipSlots::planetTargets>},
    {"PTP_secondary", weapons<1>},
    {"PTP_scanners", inSlot<&ShipSlots::scanners>},
    {"PTP_specialWeaponResource", weapons<4>},
    {"PTP_tractor", inSlot<&ShipSlots::tractorBeam>},
    {"PTP_transporter", inSlot<&ShipSlots::transporter>},
    {"PTP_warp", inSlot<&ShipSlots::warp>},
};

// It does nothing itself: it only gives what follows it statistics of its own.
class PreferredTargetPlan final : public ShipLearningPlan {
public:
    PreferredTargetPlan(const Preference& preference, Ship* target, Plan child)
        : ShipLearningPlan(preference.name, PlanType::sequence),
          preference_(preference),
          target_(target) {
        AddChildren({std::move(child)});
    }

    Verdict VetoMandateOrChooseStatus() override {
        const RShipAI& own = shipAgentOf(*this);
        if (!target_.get()) {
            debugPrint(
                "ERROR: Null targetShip for %s in PreferredTargetPlan::VetoMandateOrChooseStatus\n",
                own.GetName());
            return Verdict::veto;
        }
        const Resource* system = preference_.system(*target_.get());
        if (!system) return Verdict::veto;
        const bool ordered = own.mode.has(AgentMode::preferredTarget) &&
                             textEqualNoCase(own.preferredTarget, system->name);
        return ordered ? Verdict::mandate : Verdict::choose;
    }

private:
    const Preference& preference_;
    ShipCell target_;
};

}  // namespace

Plans fightManeuvers(Ship* target) {
    return joined({specialCases(target), standOffAttacks(target), chases(target),
                   GetAIDifficulty() > 0 ? plainManeuvers(target) : beginnersManeuvers(target),
                   closeQuarters(target)});
}

Plans defenceManeuvers(Ship* target) {
    return joined({specialCases(target), plainManeuvers(target), closeQuarters(target),
                   standOffAttacks(target)});
}

Plan MainFightPlan(Ship* target) {
    const Plan common = std::make_shared<RPlan>("CommonNodeAfterSettingPreferredTarget",
                                                PlanType::choice, plainManeuvers(target));
    Plans children;
    for (const Preference& preference : preferences)
        children.push_back(std::make_shared<PreferredTargetPlan>(preference, target, common));
    children.push_back(common);
    const auto rule = [](RShipAI& agent, Ship*) {
        if (agent.NearestPlanet()) return Verdict::veto;
        return shipAttackConditionHolds(agent.ship) ? Verdict::mandate : Verdict::choose;
    };
    return learningChoice("MainFightPlan", ShipCell(target), rule, std::move(children),
                          [](const PlanKit&) { return SetAttackingFlagProcess(); });
}

Plan DelayUntilNewPlanLoadedPlan(Ship* target) {
    const auto rule = [](RShipAI&, Ship* other) { return mandateIf(!shipIsValid(other)); };
    const auto build = [](const PlanKit& kit) {
        const NumberCell radius(std::max(10.0 * kit.ship->radius, 5000.0));
        kit.agent.mode.clear(agentPlanFamilies);
        kit.agent.mode.set(AgentMode::loitering);
        return RSequential(
            SetLoiteringFlagProcess(),
            RDisabling(LoiterAroundCurrentLocation(radius, kit.point, kit.heading), helmFor(kit)));
    };
    return learningPlan("DelayUntilNewPlanLoadedPlan", ShipCell(target), rule, build);
}
