// The engineering station's two gauges of dots: the power in reserve, and the power in use.
#pragma once

#include "game/station/energy/rows.h"
#include "game/station/frame/screen.h"

// How many dots are lit, and up to which one the first and the second share reach.
struct GaugeReading {
    int first = 0, second = 0, lit = 0;
    friend bool operator==(const GaugeReading&, const GaugeReading&) = default;
};

// A full gauge is `maxPower`. The reserve is shared as the generators' outputs are, from the last
// to the first; what is used, into banks and cloak, all other systems, and drives.
GaugeReading engineeringReserve(const Ship& ship, double maxPower);
GaugeReading engineeringPowerInUse(std::span<const EngineeringRow> rows, double maxPower);

class PowerGauges {
public:
    explicit PowerGauges(const StationScreen& screen);

    void update(std::span<const EngineeringRow> rows);  // once a pass

private:
    const StationScreen& screen_;
    ImageRec background_;
    double maxPower_;
    std::optional<std::pair<GaugeReading, GaugeReading>> shown_;
};

// A bar of the power that a system receives, whose end flickers. No screen has one at present.
void engineeringDrawFlickerBar(const StationScreen& screen, stationLayout::Box box,
                               const Resource* system);
