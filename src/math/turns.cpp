#include "math/turns.h"

#include "base/notyet.h"

TurnOffset ClothoidTurnOffset(double, double, double, double) {
    NOT_YET();
    return {};
}

SubmunitionFlight SubmunitionTrajectory(double, double, double, double) {
    NOT_YET();
    return {};
}

DVector OffsetTowardPerpendicular(const DVector&, const DVector&, double, const DVector&) {
    NOT_YET();
    return {};
}

HalfAngleTurn TurnCircleGeometry(const DVector&, const DVector&, const DVector&, double) {
    NOT_YET();
    return {};
}

std::optional<TurnCircle> TurnCircleThroughPoint(const DVector&, const DVector&, const DVector&) {
    NOT_YET();
    return {};
}

std::optional<DVector> CommonTangentDirection(const DVector&, const DVector&, double, double,
                                              const DVector&) {
    NOT_YET();
    return {};
}

double RateDecayRoot(double, double, double) {
    NOT_YET();
    return {};
}

std::optional<OrbitAttackPaths> OrbitAttackPathSolver(const DVector&, const DVector&, double,
                                                      const DVector&) {
    NOT_YET();
    return {};
}

std::optional<std::array<OrbitAttackPath2, 2>> OrbitAttackPathSolver2(const DVector&,
                                                                      const DVector&, double,
                                                                      const DVector&) {
    NOT_YET();
    return {};
}

std::optional<OrbitAttackSpirals> OrbitAttackPathSolver3(const DVector&, const DVector&, double,
                                                         const DVector&, const DVector&) {
    NOT_YET();
    return {};
}

int ArcSolutionCheck(const DVector&, const DVector&, double, const DVector&,
                     const OrbitAttackPaths&) {
    NOT_YET();
    return {};
}
