#include "game/hud/verbal/medical.h"

#include "game/hud/verbal/report.h"
#include "game/resource/crew.h"
#include "game/ship/ship.h"
#include "game/ship/systems/power.h"
#include "game/station/sickbay.h"
#include "game/text/langstring.h"

namespace {

VerbalClip verbalSetSickBayLevel(Ship& ship, int number) {
    if (!ship.medical) return {};
    const auto level = static_cast<MedicalLevel>(number);
    if (level != MedicalLevel::offline) shipSetPriorityResource(&ship, ship.medical);
    medicalSetPowerLevel(ship.medical, level);
    constexpr VerbalClip answers[] = {"vmed00", "vmed01", "vmed02", "vmed03"};
    return answers[number];
}

VerbalMenu verbalBuildSickBayMenu(Ship& ship) {
    return choices({"Off", "Standby", "Medical Alert", "Medical Emergency"},
                   ship.medical ? static_cast<int>(medicalPowerLevel(ship.medical)) : -1,
                   verbalSetSickBayLevel);
}

void reportHealth(VerbalReport& report, const char* title,
                  std::initializer_list<const PeopleGroup*> groups) {
    const auto count = [groups](PeopleKind kind) {
        int sum = 0;
        for (const PeopleGroup* const group : groups) sum += PeopleGetQuantity(group, kind);
        return sum;
    };
    constexpr std::pair<const char*, PeopleKind> rows[] = {{"  Active", PeopleKind::healthy},
                                                           {"  Wounded", PeopleKind::wounded},
                                                           {"  Critical", PeopleKind::critical}};
    report.gap();
    report.line(langTranslate(title));
    const int total = count(PeopleKind::all);
    for (const auto& [label, kind] : rows)
        total > 0 ? report.share(langTranslate(label), count(kind), total)
                  : report.line(langTranslate(label), langTranslate("N/A"));
}

VerbalClip verbalCasualtyReport(Ship& ship) {
    constexpr const char* levels[] = {"Offline", "Standby", "Medical Alert", "Emergency"};
    VerbalReport report("Medical Report");
    report.line(langTranslate("Medical"),
                langTranslate(levels[static_cast<int>(medicalPowerLevel(ship.medical))]));
    reportHealth(report, "Crew", {ship.crew.get(), ship.militia.get()});
    reportHealth(report, "Marines", {shipGetMarines(&ship)});
    return "vmed04";
}

}  // namespace

VerbalMenu verbalBuildMedicalMenu(Ship& ship) {
    return {submenu("Prep Sick Bay", verbalBuildSickBayMenu)
                .when(verbalIsUsable(ship.medical))
                .orTell("We have no sick bay."),
            order("Casualty Report", verbalCasualtyReport)};
}
