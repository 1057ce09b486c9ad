#include "game/station/energy/gauges.h"

#include "base/random.h"
#include "base/state.h"
#include "game/screen/racecolors.h"
#include "game/ship/life/services.h"
#include "game/ship/record.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/generators.h"
#include "game/ship/systems/resource.h"
#include "game/station/energy/banks.h"
#include "game/station/layout/engineering.h"

#include <utility>

namespace {

namespace layout = stationLayout::engineering;
using Shares = std::array<double, 3>;

ProgramState<DecorRandom> flicker;

double sumOf(const Shares& shares) { return shares[0] + shares[1] + shares[2]; }

GaugeReading readingOf(double power, double maxPower, const Shares& shares) {
    constexpr double dots = layout::DotGauge::dotCount;
    const int lit = maxPower > 0 ? int(std::clamp(power / maxPower * dots, 0.0, dots)) : 0;
    const double sum = sumOf(shares);
    if (sum <= 0) return {0, 0, lit};
    return {int(lit * shares[0] / sum), int(lit * (shares[0] + shares[1]) / sum), lit};
}

double receivedBy(const EngineeringRow& row) {
    const auto arcs =
        stationPartsOf(row.kind == EngineeringRowKind::bank ? row.resource.get() : nullptr);
    double power = arcs.empty() ? resourceGetReceivedPower(row.resource.get()) : 0;
    for (const Resource* const arc : arcs) power += double{resourceGetReceivedPower(arc)};
    return power;
}

void drawGauge(const StationScreen& screen, const layout::DotGauge& gauge, GaugeReading reading) {
    for (int dot = 0; dot < reading.lit; ++dot)
        screen.drawFromSheet(layout::shareDots[(dot >= reading.first) + (dot >= reading.second)],
                             gauge.dot(dot));
}

}  // namespace

GaugeReading engineeringReserve(const Ship& ship, double maxPower) {
    const auto output = [&](size_t index) {
        return ship.generators[index] ? generatorCurrentOutput(&*ship.generators[index]) : 0;
    };
    return readingOf(ship.unallocatedPower, maxPower, {output(2), output(1), output(0)});
}

GaugeReading engineeringPowerInUse(std::span<const EngineeringRow> rows, double maxPower) {
    constexpr size_t shareOfKind[] = {1, 2, 2, 1, 0, 0};
    Shares shares{};
    for (const EngineeringRow& row : rows) shares[shareOfKind[size_t(row.kind)]] += receivedBy(row);
    return readingOf(sumOf(shares), maxPower, shares);
}

PowerGauges::PowerGauges(const StationScreen& screen)
    : screen_(screen),
      background_(imageRecLoadRaw(screen.file("engr.gfx"))),
      maxPower_(shipGetGeneratorMaxPower(screen.ship())) {}

void PowerGauges::update(std::span<const EngineeringRow> rows) {
    const std::pair now(engineeringReserve(*screen_.ship(), maxPower_),
                        engineeringPowerInUse(rows, maxPower_));
    if (std::exchange(shown_, now) == now) return;
    screen_.clear(layout::gauges);
    screen_.drawPicture(background_, layout::gauges);
    drawGauge(screen_, layout::reserve, now.first);
    drawGauge(screen_, layout::inUse, now.second);
    screen_.refresh(layout::gauges);
}

void engineeringDrawFlickerBar(const StationScreen& screen, stationLayout::Box box,
                               const Resource* system) {
    constexpr float scale = 8;        // pixels for a unit of power
    constexpr float unsteady = 0.1f;  // of its length
    constexpr int barRole = 1;
    const float level = std::clamp(resourceGetReceivedPower(system) * scale, 0.f, float(box.width));
    screen.clear(box);
    if (const int lit = int(level - flicker->below(unsteady * level)); lit > 0)
        stationFillRaceRect(barRole, screen.race(), box.x, box.y, lit, box.height);
    screen.refresh(box);
}
