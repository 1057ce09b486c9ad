#include "game/ai/plan/builders.h"

#include "game/ai/power/management.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/helm.h"
#include "game/ai/process/monitors.h"
#include "game/ship/ship.h"

namespace {

class RuledPlan final : public ShipLearningPlan {
public:
    RuledPlan(std::string_view name, PlanType type, ShipCell target, PlanRule rule,
              TreeBuilder build)
        : ShipLearningPlan(name, type),
          target_(std::move(target)),
          rule_(std::move(rule)),
          build_(std::move(build)) {}

    Verdict VetoMandateOrChooseStatus() override {
        return rule_ ? rule_(shipAgentOf(*this), target_.get()) : Verdict::choose;
    }
    ProcessPtr BuildProcessTree() override {
        return build_ ? build_(PlanKit(shipAgentOf(*this), target_)) : nullptr;
    }

private:
    ShipCell target_;
    PlanRule rule_;
    TreeBuilder build_;
};

}  // namespace

PlanKit::PlanKit(RShipAI& own, ShipCell other, int steerFlags)
    : HelmCells(own.ship, steerFlags), agent(own), ship(own.ship), target(std::move(other)) {}

ProcessPtr PlanKit::gone() const { return SucceedWhenShipNoLongerExists(target); }

ProcessPtr PlanKit::fly() const { return helmNear(*this, target); }

ProcessPtr PlanKit::flyU() const {
    return RDisabling(AdjustCollisionAvoidanceFlags(target, flags),
                      UpdateShipCoordsPYZ(target, point, up, heading, flags));
}

ProcessPtr PlanKit::guns(std::optional<double> amfpGap) const {
    const double specialRange = ship->weaponGroups.back().range;
    return RDisabling(RShootAtEnemies(target, shoot), Shoot_GHRC_QCB_Process(target),
                      ShootAMFP(target, NumberCell(amfpGap.value_or(specialRange))));
}

ProcessPtr PlanKit::power(PowerMode mode) const { return powerManagement(mode, target); }

ProcessPtr PlanKit::combatTree(ProcessPtr manoeuvre, PowerMode mode, double seconds) const {
    // The helm makes one more step in the frame in which the manoeuvre ends.
    return RDisabling(gone(), RSequential(RDisabling(std::move(manoeuvre), flyU(), guns(),
                                                     power(mode), waitSeconds(seconds)),
                                          RDisabling(fly(), RSucceed())));
}

ProcessPtr waitSeconds(double seconds) { return SucceedAfterWaitingNSeconds(NumberCell(seconds)); }

Verdict spaceRule(RShipAI& agent, Ship*) {
    return chooseIf(!agent.NearestPlanet() && resourceBelowLimit(agent.ship->impulse));
}

Verdict planetRule(RShipAI& agent, Ship*) {
    return chooseIf(agent.NearestPlanet() && resourceBelowLimit(agent.ship->impulse));
}

Plan leafPlan(std::string_view name, ShipCell target, TreeBuilder build) {
    return shipPlan(name, [target, build = std::move(build)](RShipAI& agent) {
        return build(PlanKit(agent, target));
    });
}

Plan leafPlan(std::string_view name, TreeBuilder build) {
    return leafPlan(name, ShipCell(), std::move(build));
}

Plan learningPlan(std::string_view name, ShipCell target, PlanRule rule, TreeBuilder build) {
    return std::make_shared<RuledPlan>(name, PlanType::leaf, std::move(target), std::move(rule),
                                       std::move(build));
}

Plan learningChoice(std::string_view name, ShipCell target, PlanRule rule,
                    std::vector<Plan> children, TreeBuilder build) {
    const Plan plan = std::make_shared<RuledPlan>(name, PlanType::choice, std::move(target),
                                                  std::move(rule), std::move(build));
    plan->AddChildren(std::move(children));
    return plan;
}
