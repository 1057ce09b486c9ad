#include "math/profiles.h"

#include "base/notyet.h"

double PositionTimeDtFromNowForStepDown(double, double, double, double, double) {
    NOT_YET();
    return {};
}

double PositionTimeDtFromNowForStepUp(double, double, double, double, double) {
    NOT_YET();
    return {};
}

double PositionTimeDtFromNowForStepDownThenUpNoHold(double, double, double, double, double,
                                                    double) {
    NOT_YET();
    return {};
}

double PositionTimeDtFromNowForStepDownThenUp(double, double, double, double, double, double,
                                              double) {
    NOT_YET();
    return {};
}

double PositionTimeDtFromNowForStepDownThenUpCentred(double, double, double, double, double, double,
                                                     double) {
    NOT_YET();
    return {};
}

double PositionTimeDtFromNowForStepUpThenDown(double, double, double, double, double, double,
                                              double, double) {
    NOT_YET();
    return {};
}

double PositionTimeDtFromNowForStepDown2x(double, double, double, double, double, double, double) {
    NOT_YET();
    return {};
}

double PositionTimeDtFromNowForStepUp2x(double, double, double, double, double, double, double) {
    NOT_YET();
    return {};
}

double TimeToTravelDistance(double, double, double, double) {
    NOT_YET();
    return {};
}

double MinTimeToTravel(double, double, double, double) {
    NOT_YET();
    return {};
}
