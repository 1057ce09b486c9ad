// Speed profiles: where something will be on its track dt seconds from now.
//
// A profile gives the speed as a function of the track's coordinate, which is negative before the
// profile's reference point. Each function takes the present coordinate s and returns the new one.
// A profile that ends in a stop returns exactly the stopping point in the step that reaches it.
#pragma once

// From vHigh down to vLow, which is reached at 0.
double PositionTimeDtFromNowForStepDown(double s, double dt, double vLow, double vHigh,
                                        double rate);
// From vLow, which is left at 0, up to vHigh.
double PositionTimeDtFromNowForStepUp(double s, double dt, double vLow, double vHigh, double rate);
// Down to vLow at 0, and up again: at once, after the distance `hold`, or with that stretch
// centred on 0.
double PositionTimeDtFromNowForStepDownThenUpNoHold(double s, double dt, double vLow, double vHigh,
                                                    double decel, double accel);
double PositionTimeDtFromNowForStepDownThenUp(double s, double dt, double hold, double vLow,
                                              double vHigh, double decel, double accel);
double PositionTimeDtFromNowForStepDownThenUpCentred(double s, double dt, double hold, double vLow,
                                                     double vHigh, double decel, double accel);
// From vIni at 0 up toward vMax, and down to vArr at X.
double PositionTimeDtFromNowForStepUpThenDown(double s, double dt, double X, double vIni,
                                              double vMax, double vArr, double decel, double accel);
// From vStart down to vMid at X1 < 0, and down to vEnd at 0.
double PositionTimeDtFromNowForStepDown2x(double s, double dt, double X1, double vEnd, double vMid,
                                          double vStart, double rate);
// From vIni at 0 up to vMid, and from X on up to vEnd.
double PositionTimeDtFromNowForStepUp2x(double s, double dt, double X, double vIni, double vMid,
                                        double vEnd, double rate);

// Both give 1e30 for a distance that is never covered.
double TimeToTravelDistance(double distance, double vIni, double vMax, double accel);
double MinTimeToTravel(double distance, double vMax, double accel, double decel);  // rest to rest
