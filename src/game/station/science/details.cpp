#include "game/station/science/details.h"

#include "base/state.h"
#include "game/ai/combat/evaluation.h"
#include "game/hud/sensing.h"
#include "game/ship/life/services.h"
#include "game/station/frame/targetpanel.h"
#include "game/station/layout/science.h"
#include "game/text/langstring.h"

namespace {

namespace layout = stationLayout::science;

constexpr size_t factLines = 4, longestLine = 63;
constexpr int scanLines = 20, lineSpacing = 1, listRole = 1;

struct Details {
    std::vector<std::string> lines;  // empty while no station shows them
};
ProgramState<Details> details;

void setLine(size_t index, std::string_view text) {
    if (index >= details->lines.size()) details->lines.resize(index + 1);
    details->lines[index] = text.substr(0, longestLine);
}

}  // namespace

void scienceSetScanLine(int line, std::string_view text) {
    if (!details->lines.empty() && line >= 1 && line <= scanLines)
        setLine(factLines + size_t(line) - 1, text);
}

std::vector<std::string> scienceDetailLines() { return details->lines; }

ScienceDetails::ScienceDetails(const StationScreen& screen)
    : screen_(screen), list_(screen, layout::details, layout::detailsBar, tinyFont, lineSpacing) {
    clear();
}

ScienceDetails::~ScienceDetails() { details->lines.clear(); }

void ScienceDetails::clear() {
    details->lines.assign(factLines, {});
    const int color = screen_.textColor(listRole);
    list_.setItems(details->lines, color, color);
}

void ScienceDetails::drawReadings(const Ship& contact) const {
    const SteadyNoise steady;
    const float quality = shipDetectionLevel(screen_.ship(), &contact);
    if (quality < hudKnowsDetails)
        return screen_.print(layout::noDetails, langTranslate("<NO DETAILS>"),
                             {stationFont12, 7, justifyCenter});
    for (int row = 0; const HudReading& reading : hudReadings(contact, quality)) {
        const stationLayout::Box box = layout::reading(row++);
        screen_.print(box, langTranslate(reading.label), {tinyFont, 5});
        screen_.print(box, hudPercentText(reading.share) + '%', {tinyFont, 6, justifyRight});
    }
}

void ScienceDetails::drawContact(const Ship& contact) const {
    if (&contact == screen_.ship())
        return screen_.print(layout::noTarget, langTranslate("<No Target>"),
                             {stationFont14, 7, justifyCenter});
    const auto facts =
        stationDescribeTarget(screen_, contact, {layout::picture.x, layout::picture.y});
    for (size_t line = 0; const std::string& fact : facts) setLine(line++, fact);
    if (!shipHasCelestialFlag(&contact)) drawReadings(contact);
}

void ScienceDetails::update(const Ship& contact) {
    scrollDevMouse(list_.bar());
    screen_.clear(layout::picture);
    drawContact(contact);
    screen_.refresh(layout::picture);
    const int color = screen_.textColor(listRole);
    list_.updateItems(details->lines, color, color);
}
