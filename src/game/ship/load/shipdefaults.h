// "ships/rsrcprms.dft": what holds for all ships. It has the parameters of scanners, sensors and
// tractor beams, the default curves of systems by their names, and their damage parameters.
#pragma once

#include "game/ship/systems/resource.h"

#include <array>
#include <span>
#include <string>
#include <string_view>

// The scanners' quality is 1 up to fullDistance and floorQuality from floorDistance on. Between
// them it is f + (1 - f) (1 - ln(1 + (d - fullDistance) slope) / ln y).
struct ScannerCurve {
    double fullDistance = 0, floorDistance = 0, floorQuality = 0;
    double y = 0, slope = 0, lnY = 0, inverseLnY = 0;
};

// How a ship that the sensors can't hold is glimpsed and lost again, at the two precisions.
struct GlimpseParameters {
    double ProbShipSeenIn1SecAtSensorPrecision1 = 0, ProbShipSeenIn1SecAtSensorPrecision2 = 0;
    double ProbGlimpseOfShipLostIn1SecAtSensorPrecision1 = 0;
    double ProbGlimpseOfShipLostIn1SecAtSensorPrecision2 = 0;
    double MaxTimeInSecWithoutAGlimpse = 30, MaxTimeInSecWithAGlimpse = 30;
};

struct ShipDefaults {
    ScannerCurve scanner;
    double SensorThresholdForTransporters = 0;
    double MaxTractorRange = 0, TractorDistance = 0;
    double SensorPrecision1 = 0, SensorPrecision2 = 0;
    GlimpseParameters glimpse, aiGlimpse;  // the second for viewers that the AI flies
    double MinimumSensorLevelForSeeingShips = 0;
    double SensorBoostForSeeingTractoredShips = 0;
    double SensorBoostForSeeingDamagedShips = 0, SensorBoostForSeeingDamagedShipsDecayRate = 0;
};
ShipDefaults& shipDefaults();

enum class CurveScope { NODEONLY = 2, CHILDRENONLY = 4, LEAVESONLY = 8 };

struct RDefaultResourceParameters {
    std::string name;
    std::array<ResourceFunctionParams, 3> sets;  // output, charge rate, maximum charge
    CurveScope scope = CurveScope::NODEONLY;
};
std::span<const RDefaultResourceParameters> defaultResourceParameters();  // in file order
void freeDefaultResourceParameters();

void readShipDefaultFile();  // once at start-up
// The first error ends the reading; so does an empty line. The very last line is never used.
void readShipDefaultText(std::string_view text, std::string_view fileName);
