#include "math/profiles.h"

#include "math/diagnostics.h"
#include "math/interpolate.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

namespace {

// The speed at a place. It changes at a constant rate from one knot to the next, and not at all
// before the first and after the last.
struct Knot {
    double x = 0, speed = 0;
};

double rampLength(double from, double to, double rate) {
    return (to * to - from * from) / (2 * rate);
}

// Each stretch is reckoned from its slower end, so that the last digits count near a stop.
double advance(std::initializer_list<Knot> knots, double s, double dt) {
    Knot from{std::min(s, knots.begin()->x), knots.begin()->speed};
    for (const Knot& to : knots) {
        if (s < to.x && from.x < to.x) {
            if (from.speed + to.speed <= 0) return s;
            const Knot slow = to.speed <= from.speed ? to : from;
            const double rate =
                (to.speed * to.speed - from.speed * from.speed) / (2 * (to.x - from.x));
            const double speed =
                std::sqrt(std::max(slow.speed * slow.speed + 2 * rate * (s - slow.x), 0.0));
            const double time = 2 * (to.x - s) / (speed + to.speed);
            if (dt < time) return std::min(s + dt * (speed + rate * dt / 2), to.x);
            dt -= time;
            s = to.x;
        }
        from = to;
    }
    return s + from.speed * dt;
}

// The length of the way up to vMax and down again is more than X.
double peakedProfile(double s, double dt, double X, double vIni, double vArr, double decel,
                     double accel) {
    const bool rising = vIni < vArr;
    if ((rising ? rampLength(vIni, vArr, accel) : rampLength(vArr, vIni, decel)) >= X) {
        if (rising) return PositionTimeDtFromNowForStepUp(s, dt, vIni, vArr, accel);
        return X + PositionTimeDtFromNowForStepDown(s - X, dt, vArr, vIni, decel);
    }
    const double peak = std::sqrt(
        (vIni * vIni * decel + vArr * vArr * accel + 2 * X * decel * accel) / (decel + accel));
    return advance({{0, vIni}, {rampLength(vIni, peak, accel), peak}, {X, vArr}}, s, dt);
}

}  // namespace

double PositionTimeDtFromNowForStepDown(double s, double dt, double vLow, double vHigh,
                                        double rate) {
    if (rate == 0) return s + vLow * dt;
    if (vHigh <= 0) return s;
    if (s >= 0 && vLow == 0) return 0;
    return advance({{std::min(-rampLength(vLow, vHigh, rate), 0.0), vHigh}, {0, vLow}}, s, dt);
}

double PositionTimeDtFromNowForStepUp(double s, double dt, double vLow, double vHigh, double rate) {
    if (vHigh <= 0) return s;
    if (rate == 0) return s + vLow * dt;
    return advance({{0, vLow}, {std::max(rampLength(vLow, vHigh, rate), 0.0), vHigh}}, s, dt);
}

double PositionTimeDtFromNowForStepDownThenUpNoHold(double s, double dt, double vLow, double vHigh,
                                                    double decel, double accel) {
    if (vHigh > 0 && accel == 0) return s + vHigh * dt;
    return PositionTimeDtFromNowForStepDownThenUp(s, dt, 0, vLow, vHigh, decel, accel);
}

double PositionTimeDtFromNowForStepDownThenUp(double s, double dt, double hold, double vLow,
                                              double vHigh, double decel, double accel) {
    if (vHigh <= 0) return s;
    if (decel == 0) return s + vHigh * dt;
    if (accel <= 0) return PositionTimeDtFromNowForStepDown(s, dt, vLow, vHigh, decel);
    const double down = std::max(rampLength(vLow, vHigh, decel), 0.0);
    const double up = std::max(rampLength(vLow, vHigh, accel), 0.0);
    return advance({{-down, vHigh}, {0, vLow}, {hold, vLow}, {hold + up, vHigh}}, s, dt);
}

double PositionTimeDtFromNowForStepDownThenUpCentred(double s, double dt, double hold, double vLow,
                                                     double vHigh, double decel, double accel) {
    return PositionTimeDtFromNowForStepDownThenUp(s + hold / 2, dt, hold, vLow, vHigh, decel,
                                                  accel) -
           hold / 2;
}

double PositionTimeDtFromNowForStepUpThenDown(double s, double dt, double X, double vIni,
                                              double vMax, double vArr, double decel,
                                              double accel) {
    if (vMax <= 0) return s;
    if (accel <= 0) return s + vIni * dt;
    if (decel <= 0) return PositionTimeDtFromNowForStepUp(s, dt, vIni, vMax, accel);
    const double up = rampLength(vIni, vMax, accel), down = rampLength(vArr, vMax, decel);
    if (up + down >= X) return peakedProfile(s, dt, X, vIni, vArr, decel, accel);
    return advance(
        {{0, vIni}, {std::max(up, 0.0), vMax}, {X - std::max(down, 0.0), vMax}, {X, vArr}}, s, dt);
}

double PositionTimeDtFromNowForStepDown2x(double s, double dt, double X1, double vEnd, double vMid,
                                          double vStart, double rate) {
    if (vStart <= 0) return s;
    if (rate == 0) return s + vStart * dt;
    if (vMid == 0) return X1 + PositionTimeDtFromNowForStepDown(s - X1, dt, 0, vStart, rate);
    const double second = std::min(-rampLength(vEnd, vMid, rate), 0.0);
    if (second < X1) return PositionTimeDtFromNowForStepDown(s, dt, vEnd, vStart, rate);
    const double first = X1 - std::max(rampLength(vMid, vStart, rate), 0.0);
    return advance({{first, vStart}, {X1, vMid}, {second, vMid}, {0, vEnd}}, s, dt);
}

double PositionTimeDtFromNowForStepUp2x(double s, double dt, double X, double vIni, double vMid,
                                        double vEnd, double rate) {
    if (vIni <= 0) return s;
    if (vMid == 0) mathDiagnostic("Unexpected Vm == 0.0 in PositionTimeDtFromNowForStepUp2x\n");
    if (rate <= 0) return s + vIni * dt;
    const double first = std::max(rampLength(vIni, vMid, rate), 0.0);
    if (X < first) return PositionTimeDtFromNowForStepUp(s, dt, vIni, vEnd, rate);
    const double second = X + std::max(rampLength(vMid, vEnd, rate), 0.0);
    return advance({{0, vIni}, {first, vMid}, {X, vMid}, {second, vEnd}}, s, dt);
}

double TimeToTravelDistance(double distance, double vIni, double vMax, double accel) {
    if (distance < 0 || accel == 0) return vIni == 0 ? never : distance / vIni;
    const double rampTime = (vMax - vIni) / accel, ramp = (rampTime * accel / 2 + vIni) * rampTime;
    if (distance > ramp) return vMax == 0 ? never : rampTime + (distance - ramp) / vMax;
    return (std::sqrt(std::max(vIni * vIni + 2 * accel * distance, 0.0)) - vIni) / accel;
}

double MinTimeToTravel(double distance, double vMax, double accel, double decel) {
    if (vMax <= 0 || accel <= 0 || decel <= 0) return never;
    const double ramps = rampLength(0, vMax, accel) + rampLength(0, vMax, decel);
    if (ramps < distance) return (distance - ramps) / vMax + vMax / decel + vMax / accel;
    return std::sqrt(2 * std::max(distance, 0.0) * (accel + decel) / (accel * decel));
}
