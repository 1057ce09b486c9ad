#include "game/station/medical.h"

#include "base/text.h"
#include "game/resource/crew.h"
#include "game/ship/load/radarimage.h"
#include "game/ship/record.h"
#include "game/ship/systems/display.h"
#include "game/station/frame/interval.h"
#include "game/station/frame/power.h"
#include "game/station/layout/medical.h"
#include "game/station/stations.h"
#include "game/text/langstring.h"
#include "game/text/stringsfile.h"

#include <utility>

namespace {

namespace layout = stationLayout::medical;
using stationLayout::Box;

constexpr int noOfficersText = 144;

// By the bits of Officer.
constexpr const char* officerNames[] = {"Captain",
                                        "Chief Engineer",
                                        "Helmsman",
                                        "Weapons Officer",
                                        "Science Officer",
                                        "Security Officer",
                                        "Communications Officer",
                                        "Chief Medical Officer",
                                        "Librarian"};
constexpr const char* rowLabels[layout::rowCount] = {
    "Crew Experience", "Staffing Level", "Active Duty", "Wounded", "Critical", "Dead"};

struct Color {
    float red, green, blue;
};
// By PeopleKind.
constexpr Color barColors[] = {
    {1, 0.6f, 0}, {0.9f, 0.5f, 0.2f}, {0.7f, 0.2f, 0}, {0.4f, 0.4f, 0.4f}};

constexpr StationText heading{stationFont14, 5, justifyCenter};
constexpr StationText number{stationFont12, 6, justifyRight};
constexpr StationText reading{stationFont12, 6, justifyCenter};

class MedicalStation {
public:
    explicit MedicalStation(Ship* ship)
        : screen_(ship, Station::medical),
          power_(screen_, layout::onOff, layout::priority, ship->medical) {}
    void run();

private:
    Ship& ship() const { return *screen_.ship(); }

    void drawOfficers();
    void drawShip();
    void drawComplements();
    void showSickBay();
    void drawBar(Box box, int count, int total, Color color);
    void drawColumn(const layout::Column& column, const PeopleGroup* group,
                    const PeopleGroup* converted);
    void update();

    StationScreen screen_;
    PowerButtons power_;
    std::optional<MedicalLevel> level_;  // that the alert button shows
    Interval redraw_{0.1};
};

void MedicalStation::drawOfficers() {
    constexpr StationText style{stationFont12, 6};
    int line = 0;
    for (uint32_t bit = 1; const char* name : officerNames) {
        if (ship().Legendary.has(Officer(bit)))
            screen_.print(layout::officer(line++), langTranslate(name), style);
        bit <<= 1;
    }
    if (line == 0) screen_.print(layout::officer(0), stringsText(noOfficersText), style);
}

void MedicalStation::drawShip() {
    screen_.print(layout::classHeading, langTranslate("Starship Class:"), {stationFont14, 5});
    screen_.print(layout::className, ship().className, {stationFont10, 6});
    if (ship().radar) screen_.drawShaded(ship().radar->base, layout::shipPicture);
}

void MedicalStation::drawComplements() {
    const auto draw = [&](const layout::Complement& place, int count, const char* label) {
        screen_.print(place.number, std::to_string(count), number);
        screen_.print(place.label, langTranslate(label), {stationFont12, 7});
    };
    screen_.print(layout::recommendedHeading, langTranslate("Recommended Crew Complement:"),
                  heading);
    draw(layout::recommendedCrew, ship().crewComplement, "Starship Personnel");
    draw(layout::recommendedMarines, ship().marineComplement, "Marines");
    screen_.print(layout::maximumHeading, langTranslate("Maximum Crew Complement:"), heading);
    draw(layout::maximumCrew, ship().peopleCapacity, "Crewmen");
}

// Engineering, orders and scripts change it too.
void MedicalStation::showSickBay() {
    power_.update();
    const MedicalLevel level = medicalPowerLevel(ship().medical);
    if (std::exchange(level_, level) == level) return;
    screen_.setLabel(layout::alert.name, layout::alert, medicalLevelText(level), stationFont12);
}

void MedicalStation::drawBar(Box box, int count, int total, Color color) {
    screen_.clear(box);
    if (count < 1) return;
    const int length = std::min(box.width, int(float(count) * float(box.width) / float(total)));
    const auto [red, green, blue] = color;
    if (length > 0) nwinFillRect(box.x, box.y, length, box.height, red / 2, green / 2, blue / 2);
    for (int x = 0; x < length; x += 2)
        nwinFillRect(box.x + x, box.y, 1, box.height, red, green, blue);
}

void MedicalStation::drawColumn(const layout::Column& column, const PeopleGroup* group,
                                const PeopleGroup* converted) {
    const auto countOf = [&](PeopleKind kind) {
        return PeopleGetQuantity(group, kind) + PeopleGetQuantity(converted, kind);
    };
    const int total = countOf(PeopleKind::all);
    for (int kind = 0; const Color color : barColors) {
        const int count = countOf(PeopleKind(kind));
        screen_.printField(column.count(kind), std::to_string(count), number);
        drawBar(column.bar(kind++), count, total, color);
    }
    screen_.printField(column.rank, medicalRankText(PeopleGetRate(group, PeopleRate::experience)),
                       reading);
    const int64_t active = countOf(PeopleKind::healthy);
    screen_.printField(column.staffing,
                       total > 0 ? textFormat("%d%%", int(active * 100 / total)) : "---", reading);
}

void MedicalStation::update() {
    showSickBay();
    if (!redraw_.isDue()) return;
    stationDrawOutputPercent(screen_, layout::output, ship().medical);
    drawColumn(layout::crew, ship().crew.get(), ship().militia.get());
    if (screen_.race() != 'c') drawColumn(layout::marines, shipGetMarines(&ship()), nullptr);
    screen_.refresh(layout::counts);
}

void MedicalStation::run() {
    drawOfficers();
    drawShip();
    drawComplements();
    for (int row = 0; const char* label : rowLabels)
        screen_.print(layout::rowLabel(row++), langTranslate(label),
                      {stationFont12, 5, justifyCenter});
    screen_.print(layout::sickBayHeading, langTranslate("SICK BAY"), heading);
    screen_.addButton(layout::alert, [this](bool down) {
        if (down) medicalStepAlert(ship().medical);
    });
    if (screen_.race() == 'v') screen_.addAnimation("meda.flc", layout::monitor);
    update();
    screen_.show();
    while (screen_.poll()) update();
}

}  // namespace

const char* medicalLevelText(MedicalLevel level) {
    constexpr const char* texts[] = {"OFFLINE", "STANDBY", "MEDICAL ALERT", "EMERGENCY"};
    return langTranslate(texts[size_t(level)]);
}

const char* medicalRankText(float experience) {
    constexpr std::pair<float, const char*> ranks[] = {{1.4f, "Elite"},
                                                       {1.3f, "Veteran"},
                                                       {1.2f, "Hardened"},
                                                       {1.1f, "Experienced"},
                                                       {1.0f, "Green"}};
    for (const auto& [least, name] : ranks)
        if (experience >= least) return langTranslate(name);
    return langTranslate("Trainee");
}

void medicalStepAlert(Resource* sickBay) {
    if (!sickBay || !resourceHasActiveChild(sickBay)) return;
    const int level = int(medicalPowerLevel(sickBay));
    medicalSetPowerLevel(sickBay, MedicalLevel(level % int(MedicalLevel::emergency) + 1));
}

void stationMedical(Ship* ship) { MedicalStation(ship).run(); }
