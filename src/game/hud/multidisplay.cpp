#include "game/hud/multidisplay.h"

#include "base/state.h"
#include "base/text.h"
#include "game/ai/combat/evaluation.h"
#include "game/core/clock.h"
#include "game/core/deadline.h"
#include "game/hud/anchor.h"
#include "game/hud/images.h"
#include "game/hud/sensing.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/life/objectives.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/lookup.h"
#include "game/station/awayteams.h"
#include "game/text/langstring.h"
#include "Wbx/font.h"

#include <algorithm>

namespace {

constexpr int lineCount = 13, panelWidth = 164, panelTop = 164, countdownFont = 107;

enum class DisplayPage {
    objectives,
    script,
    report,
    securityAlert,
    transporting,
    awayTeam,
    retrieving
};

struct Slot {
    std::string text;
    int row = 0;
    HudAlign align{};
    double until = 0;  // real time
};
using Slots = std::array<Slot, lineCount>;

struct Texts {
    Slots labels, values;

    void moveTimes(double seconds) {
        for (Slots* const slots : {&labels, &values})
            for (Slot& slot : *slots) slot.until += seconds;
    }
};

struct Display {
    Texts texts;
    DisplayPage page = DisplayPage::objectives;
};
MissionState<Display> display;
// A script's, while a report is shown. Their times count from its end.
MissionState<Texts> waiting;

bool setSlot(Slots& slots, int line, std::string_view text, int row, HudAlign align, double until) {
    if (line < 0 || line >= lineCount) return false;
    slots[static_cast<size_t>(line)] = {std::string(text.substr(0, 63)), row, align, until};
    return true;
}

bool anyTextRuns() {
    const auto runs = [now = clockGetRealTime()](const Slot& slot) { return slot.until > now; };
    const Texts& texts = display->texts;
    return std::ranges::any_of(texts.labels, runs) || std::ranges::any_of(texts.values, runs);
}

bool reportIsShown() { return display->page == DisplayPage::report; }

// Once its time is over.
void resumeAfterReport() {
    if (!reportIsShown() || anyTextRuns()) return;
    display->page = DisplayPage::script;
    display->texts = std::exchange(*waiting, {});
    display->texts.moveTimes(clockGetRealTime());
}

Texts& scriptTexts() {
    resumeAfterReport();
    return reportIsShown() ? *waiting : display->texts;
}

bool setScriptText(Slots Texts::*column, int line, std::string_view text, int row, HudAlign align,
                   double seconds) {
    Texts& texts = scriptTexts();
    const bool waits = reportIsShown();
    if (!waits) display->page = DisplayPage::script;
    return setSlot(texts.*column, line, text, row, align,
                   waits ? seconds : clockGetRealTime() + seconds);
}

// --- The pages that write themselves ------------------------------------------------------------

class Page {
public:
    explicit Page(const char* title, double seconds = 0) : seconds_(seconds) {
        display->texts = {};
        hudSetTimedTextA(0, langTranslate(title), hudPlain, HudAlign::centre, seconds_);
    }
    void text(std::string_view words, int row) {
        hudSetTimedTextA(++line_, words, row, HudAlign::left, seconds_);
    }
    void fact(const char* label, std::string_view value) {
        text(langTranslate(label), hudMenuCurrent);
        hudSetTimedTextB(line_, value, hudMenuCurrent, HudAlign::right, seconds_);
    }
    void fact(const char* label, int count) { fact(label, std::to_string(count)); }
    void share(const char* label, float part) { fact(label, hudPercentText(part) + '%'); }
    void gap() { ++line_; }

private:
    double seconds_;
    int line_ = 0;
};

int healthy(const PeopleGroup* people) {
    return people ? PeopleGetQuantity(people, PeopleKind::healthy) : 0;
}

float chargeShare(const Resource* system) {
    return system && system->maxCharge > 0
               ? std::clamp(system->charge / system->maxCharge, 0.f, 1.f)
               : 0;
}

const BoardingParty* intruders(const Ship& ship) {
    for (const auto& party : ship.boardingParties)
        if (party->home != &ship) return party.get();
    return nullptr;
}

void writeObjectives(const Ship& player, double seconds = 0) {
    Page page("Mission Objectives", seconds);
    bool any = false;
    if (player.objectives)
        for (const Objective& objective : player.objectives->items) {
            if (!objective.visible) continue;
            const int state = objective.state;
            page.text(objective.displayText, state < 1 || state > 6 ? hudPlain
                                             : state <= 3           ? hudReady
                                                                    : hudWarning);
            any = true;
        }
    if (!any) page.text(langTranslate("None"), hudPlain);
}

void writeAlert(const Ship& player) {
    Page page("Security Alert");
    page.fact("Marines", healthy(shipGetMarines(&player)));
    const int level = player.security ? resourceOutputPercent(player.security) : 0;
    page.fact("Security", level ? std::to_string(level) + '%' : langTranslate("Offline"));
    page.gap();
    const BoardingParty* const party = intruders(player);
    if (!party) return;
    page.fact("Enemies", shipGetPeople(&player, ShipPeople::boarders, PeopleKind::healthy));
    const std::string place = party->targets.empty() ? "---" : party->targets.front();
    const Resource* const system = shipFindResource(&player, place);
    const bool onBridge = textEqualNoCase(place, "bridge");
    page.fact("Location", onBridge ? langTranslate("Bridge") : place);
    const float left = !system ? 1 : onBridge ? chargeShare(system) : resourceGetEfficiency(system);
    page.share("Damage", 1 - left);
}

// Begins the page of an away team, and returns that team while the other ship is there.
std::optional<SecurityTeam> introduce(Page& page, Ship& player, TeamState state) {
    const auto team = securityFindTeam(&player, state);
    if (!team || !team->ship) return {};
    const float quality = shipDetectionLevel(&player, team->ship.get(), false);
    page.fact("Enemy Ship", hudScanNameByQuality(team->ship.get(), quality));
    page.fact("Range", hudDistanceText(hudSurfaceDistance(&player, team->ship.get(), quality)));
    return team;
}

void writeTransport(Ship& player) {
    Page page("Transporting Marines");
    const auto team = introduce(page, player, TeamState::beamingOver);
    if (!team) return;
    const BoardingParty* const marines = shipGetMarinesParty(&player);
    page.fact("Marines", marines ? MarinesGetTransitCount(marines) : 0);
    page.fact("Objective", securityGetLabel(team->objective));
}

void writeAwayTeam(Ship& player) {
    Page page("Away Team Status");
    const auto team = introduce(page, player, TeamState::aboard);
    if (!team) return;
    const Ship* const enemy = team->ship.get();
    page.gap();
    if (const BoardingParty* const party = FindBoardingParty(&player, enemy)) {
        page.fact("Marines", healthy(&party->people));
        page.fact("Objective", securityGetLabel(team->objective));
        const bool captures = team->objective == -1;
        const Resource* const system =
            shipFindResource(enemy, captures ? "bridge" : securitySystemName(team->objective));
        if (system && captures) page.share("Defenses", chargeShare(system));
        if (system && !captures) page.share("Damage", 1 - resourceGetEfficiency(system));
        page.gap();
    }
    page.fact("Defenders", securityCountDefenders(enemy));
    page.fact("Security", securityPowerText(enemy));
}

void writeRetrieval(Ship& player) {
    Page page("Retrieving Marines");
    const auto team = introduce(page, player, TeamState::beamingBack);
    if (!team) return;
    const BoardingParty* const party = FindBoardingParty(&player, team->ship.get());
    page.fact("Marines", party ? healthy(&party->people) : 0);
}

DisplayPage mostUrgentPage(const Ship& player) {
    if (intruders(player)) return DisplayPage::securityAlert;
    if (securityFindTeam(&player, TeamState::beamingOver)) return DisplayPage::transporting;
    if (securityFindTeam(&player, TeamState::beamingBack)) return DisplayPage::retrieving;
    if (securityFindTeam(&player, TeamState::aboard)) return DisplayPage::awayTeam;
    return DisplayPage::objectives;
}

void updatePage(Ship& player) {
    const SteadyNoise steady;
    securityUpdateTeams(&player);
    if (!anyTextRuns()) display->page = mostUrgentPage(player);
    if (display->page == DisplayPage::objectives) writeObjectives(player);
    if (display->page == DisplayPage::securityAlert) writeAlert(player);
    if (display->page == DisplayPage::transporting) writeTransport(player);
    if (display->page == DisplayPage::awayTeam) writeAwayTeam(player);
    if (display->page == DisplayPage::retrieving) writeRetrieval(player);
}

// --- Drawing ------------------------------------------------------------------------------------

void drawClock(int x, int y) {
    const SplitClock clock =
        damageSplitClock(std::abs(clockGetMissionTime() - clockGetMissionDeadline()));
    int left = x + 36;
    for (const int number : {clock.weeks, clock.days, clock.hours, clock.minutes, clock.seconds}) {
        if (left > x + 36) hudPrintColored(":", left - 5, y, hudPlain);
        hudDrawTextInBox(std::to_string(number), left, y, 14, hudPlain, HudAlign::centre);
        left += 20;
    }
}

void hudDrawMultiDisplay(int top) {
    const bool expires =
        display->page == DisplayPage::script || display->page == DisplayPage::report;
    const double cutOff = expires ? clockGetRealTime() : 0;
    for (const Slots* const slots : {&display->texts.labels, &display->texts.values})
        for (int line = 0; const Slot& slot : *slots) {
            if (slot.until > cutOff)
                hudDrawTextInBox(slot.text, line == 0 ? 0 : 6,
                                 top + (line == 0 ? 6 : 8 + 10 * line), panelWidth, slot.row,
                                 slot.align);
            ++line;
        }
}

void hudDrawSelfDestruct(int top, double secondsLeft) {
    hudDrawTextInBox(langTranslate("SELF DESTRUCT"), 0, top + 20, panelWidth, hudTorpedoRange,
                     HudAlign::centre);
    const SelectedFont font(countdownFont);
    const int whole = static_cast<int>(std::clamp(secondsLeft, 0.0, 1e9));
    const int row =
        whole == 0 ? hudTorpedoRange : hudCharging + int(7 * std::fmod(secondsLeft, 1.0));
    hudDrawTextInBox(std::to_string(whole), 0, top + 50, panelWidth, row, HudAlign::centre);
}

void gather(const ResourceList& systems, std::vector<const Resource*>& all) {
    for (const auto& system : systems) {
        all.push_back(system.get());
        gather(system->children, all);
    }
}

}  // namespace

bool hudSetTimedTextA(int line, std::string_view label, int row, HudAlign align, double seconds) {
    return setSlot(display->texts.labels, line, label, row, align, clockGetRealTime() + seconds);
}
bool hudSetTimedTextB(int line, std::string_view value, int row, HudAlign align, double seconds) {
    return setSlot(display->texts.values, line, value, row, align, clockGetRealTime() + seconds);
}

void hudBeginReport() {
    resumeAfterReport();
    if (display->page == DisplayPage::script) {
        *waiting = std::move(display->texts);
        waiting->moveTimes(-clockGetRealTime());
    }
    display->texts = {};
    display->page = DisplayPage::report;
}
void hudEndReport() {
    if (reportIsShown()) display->texts = {};
}
void hudReportObjectives(const Ship& player) {
    hudBeginReport();
    writeObjectives(player, hudReportSeconds);
}

bool hudSetScriptTextA(int line, std::string_view label, int row, HudAlign align, double seconds) {
    return setScriptText(&Texts::labels, line, label, row, align, seconds);
}
bool hudSetScriptTextB(int line, std::string_view value, int row, HudAlign align, double seconds) {
    return setScriptText(&Texts::values, line, value, row, align, seconds);
}
void hudClearScriptTexts() { scriptTexts() = {}; }

std::pair<std::string, std::string> hudReadTimedTexts(int line) {
    const auto read = [line](const Slots& slots) {
        const Slot& slot = slots.at(static_cast<size_t>(line));
        return slot.until > clockGetRealTime() ? slot.text : "";
    };
    return {read(display->texts.labels), read(display->texts.values)};
}

void hudDrawClockAndDisplay(Ship* player, int x, int y) {
    const SelectedFont font(hudFont);
    hudDrawPicture(hudDisplayFrame, x, y);
    drawClock(x, y - 10);
    resumeAfterReport();
    if (player) updatePage(*player);
    if (player && player->coreBreachTime != 0)
        hudDrawSelfDestruct(hudMiddle(panelTop), player->coreBreachTime - clockGetGameTime());
    else
        hudDrawMultiDisplay(hudMiddle(panelTop));
}

std::vector<const Resource*> hudRankPowerUsers(const Ship* ship) {
    std::vector<const Resource*> all;
    gather(ship->resources, all);
    std::ranges::stable_sort(all, std::greater{}, resourceGetReceivedPower);
    all.resize(std::min<size_t>(all.size(), 5));
    return all;
}
