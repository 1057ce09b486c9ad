#include "game/ai/agent/shipprocess.h"

#include "game/ai/motion/shipgeometry.h"
#include "game/ship/ship.h"

namespace {

class ShipProcess final : public RProcess {
public:
    ShipProcess(const char* name, RRSVarList in, RRSVarList out, ShipStepFunction step,
                ShipReleaseFunction onRelease)
        : RProcess(name, std::move(in), std::move(out)),
          step_(std::move(step)),
          onRelease_(std::move(onRelease)) {}

    ~ShipProcess() override {
        if (onRelease_ && started_ && hasShip()) onRelease_(agent());
    }

    ProcessPtr Clone() const override {
        return shipProcess(name(), in(), out(), step_, onRelease_);
    }

private:
    RShipAI& agent() const { return static_cast<RShipAI&>(*GetIA()); }
    bool hasShip() const { return !agent().isDismissed() && shipIsValid(agent().ship); }

    Status Step() override {
        if (!hasShip()) return Status::running;
        started_ = true;
        return step_({agent(), agent().ship, motionFrameTime(), isFirstStep()});
    }

    ShipStepFunction step_;
    ShipReleaseFunction onRelease_;
    bool started_ = false;
};

class ShipPlan final : public RPlan {
public:
    ShipPlan(std::string_view name, std::function<ProcessPtr(RShipAI&)> build)
        : RPlan(name), build_(std::move(build)) {}

    ProcessPtr BuildProcessTree() override { return build_(shipAgentOf(*this)); }

private:
    std::function<ProcessPtr(RShipAI&)> build_;
};

}  // namespace

ProcessPtr shipProcess(const char* name, RRSVarList in, RRSVarList out, ShipStepFunction step,
                       ShipReleaseFunction onRelease) {
    return std::make_unique<ShipProcess>(name, std::move(in), std::move(out), std::move(step),
                                         std::move(onRelease));
}

Status holdCourse(const Ship* ship, const VectorCell& point, const VectorCell& heading) {
    point.set(shipPosition(ship));
    heading.set(shipAxisZ(ship));
    return Status::running;
}

Plan shipPlan(std::string_view name, std::function<ProcessPtr(RShipAI&)> build) {
    return std::make_shared<ShipPlan>(name, std::move(build));
}
