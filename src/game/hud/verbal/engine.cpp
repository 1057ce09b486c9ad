#include "game/hud/verbal/engine.h"

#include "base/state.h"
#include "game/ai/motion/emergency.h"
#include "game/bridge/interfacestack.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/hud/hudoptions.h"
#include "game/hud/verbal/comm.h"
#include "game/hud/verbal/engineering.h"
#include "game/hud/verbal/helm.h"
#include "game/hud/verbal/medical.h"
#include "game/hud/verbal/science.h"
#include "game/hud/verbal/security.h"
#include "game/hud/verbal/stations.h"
#include "game/hud/verbal/targets.h"
#include "game/hud/verbal/weapons.h"
#include "game/script/calls.h"
#include "game/script/scripthandlers.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/ship.h"
#include "game/sound/voices.h"
#include "game/text/langstring.h"

namespace {

constexpr int rootKey = 10;
constexpr size_t longestCode = 9;
constexpr double flashSeconds = 2, noticeSeconds = 5, idleSeconds = 16;
constexpr double longestWait = 0.5;  // of a spoken reason, for whoever speaks
constexpr double typingSeconds = 1;  // between two digits that belong together

struct Department {
    const char* name;
    VerbalMenu (*build)(Ship&);
    int speaker;  // 0: whoever was addressed last, unless he has answered
};
constexpr Department departments[] = {
    {"Engineer", verbalBuildEngineeringMenu, crewEngineer},
    {"Helm", verbalBuildHelmMenu, crewHelm},
    {"Comm", verbalBuildCommMenu, crewComm},
    {"Security", verbalBuildSecurityMenu, crewSecurity},
    {"Medical", verbalBuildMedicalMenu, crewMedical},
    {"Science", verbalBuildScienceMenu, crewScience},
    {"Weapons", verbalBuildWeaponsMenu, crewWeapons},
    {"Target", verbalBuildTargetMenu, 0},
    {"Station", verbalBuildStationMenu, crewCaptain},
};

struct Path {
    std::optional<VerbalMenu> open = {};  // none at the top, and after an order
    VerbalBuilder builder = {};           // of the open one
    std::string breadcrumb;
    int code = 0;
    bool orderGiven = false;
    bool isNotice = false;
    VerbalBuilder greyed = {};  // the menu that the digits would lead to
};

struct Verbals {
    Path path;
    int speaker = 0;
    double lastInput = 0;  // real time; 0 leads back to the top
};
MissionState<Verbals> verbals;

// A copy, since an order may run a station or a script, and anything may change meanwhile.
std::optional<VerbalMenuItem> choose(const VerbalMenu& menu, int digit) {
    if (digit < 1 || digit > std::ssize(menu)) return {};
    const VerbalMenuItem& item = menu[static_cast<size_t>(digit - 1)];
    return item.available && (item.order || item.builder) ? std::optional(item) : std::nullopt;
}

bool scriptAllows(int code) {
    const ProcRef handler = scriptHandlers().verbalOrder;
    if (!handler) return true;
    const ScriptArg digits[] = {std::string_view(std::to_string(code))};
    ScriptArg answer;
    interpretCallProcedureResult(handler.program(), handler.procedure(), &answer, digits);
    return answer.argType == ScriptArg::integer && answer.number != 0;
}

// Beyond the end of a list of names, such as that of star systems, it is where its lines lead too.
VerbalBuilder builderOf(const VerbalMenu& menu, int digit) {
    if (digit <= std::ssize(menu)) return menu[static_cast<size_t>(digit - 1)].builder;
    return !menu.empty() && menu.back().isNamed ? menu.back().builder : VerbalBuilder();
}

// The reason takes the menu's place, and is what an order by its key shows too.
void tellWhyNot(const VerbalMenu& menu, int digit, Ship& player) {
    const bool isListed = digit <= std::ssize(menu);
    if (digit < 1 || (!isListed && !builderOf(menu, digit))) return;  // a slip: the menu stays
    const VerbalMenuItem item = isListed ? menu[static_cast<size_t>(digit - 1)]
                                         : VerbalMenuItem{.text = std::to_string(digit)};
    if (item.whyNot)
        item.whyNot(player);
    else
        verbalShowNotice(item.text + ": " + langTranslate("not possible now"));
}

// Follows a digit that gives no order to where it leads.
void passOver(const VerbalMenu& menu, int digit) {
    Path& path = verbals->path;
    path.greyed = builderOf(menu, digit);
    if (path.greyed) return;
    path.open.reset();
    if (!path.orderGiven) path.breadcrumb.clear();  // or it would flash as if one had been given
    path.orderGiven = true;
}

// Who knows an order by heart types on behind a greyed line. Taken for themselves, these digits
// would give another order, so they are followed to where his own ends.
bool belongsToGreyed(int digit, Ship& player) {
    const VerbalBuilder builder = std::exchange(verbals->path.greyed, {});
    if (!builder || clockGetRealTime() - verbals->lastInput > typingSeconds) return false;
    verbals->lastInput = clockGetRealTime();
    passOver(builder(player), digit);
    return true;
}

// The lines of an open menu stay where the player has read them, but what each does may change: an
// order about the second place of a list is about the first once that has left it.
void refreshLines(VerbalMenu& shown, VerbalMenu now) {
    for (VerbalMenuItem& item : shown) {
        const auto same = std::ranges::find(now, item.text, &VerbalMenuItem::text);
        if (same == now.end()) {
            item.available = item.current = false;
            item.whyNot = {};  // "We have no shields." was for another state of this line
            continue;
        }
        item = std::move(*same);
        now.erase(same);  // the next line with this text is another one
    }
}

void address(int rootDigit) {
    if (const int speaker = departments[rootDigit - 1].speaker) verbals->speaker = speaker;
}

}  // namespace

VerbalMenu verbalRootMenu() {
    VerbalMenu menu;
    for (const Department& one : departments) menu.push_back(submenu(one.name, one.build));
    return menu;
}

void verbalMenuSelect(int digit) {
    if (digit == rootKey) return verbalMenuCloseSoon();
    Ship* const player = shipGetPlayer();
    if (!player || !shipFindInterfaceControl(player, ControlKind::verbalOrders)) return;
    Path& path = verbals->path;
    if (belongsToGreyed(digit, *player)) return;
    if (path.orderGiven) path = {};
    verbals->lastInput = clockGetRealTime();
    const VerbalMenu menu = path.open ? *path.open : verbalRootMenu();
    if (shipIsBrokenDown(player)) return passOver(menu, digit);  // nobody can carry it out
    const auto item = choose(menu, digit);
    if (!item) {
        tellWhyNot(menu, digit, *player);
        path.greyed = builderOf(menu, digit);
        return;
    }

    if (path.code == 0) address(digit);
    path.code = path.code * 10 + digit;
    path.breadcrumb += item->text;
    if (!item->order) {
        path.breadcrumb += " - ";
        path.builder = item->builder;
        path.open = path.builder(*player);
        return;
    }
    path.orderGiven = true;
    path.open.reset();
    path.greyed = item->builder;
    if (!scriptAllows(path.code)) return verbalMenuCloseSoon();
    Ship* const still = shipGetPlayer();
    const VerbalClip answer = still ? item->order(*still) : VerbalClip();
    if (!answer.empty()) verbalAcknowledge(answer, std::exchange(verbals->speaker, 0));
}

void verbalRunOrder(int code) {
    if (code <= 0 || !mainIsMissionLoaded()) return;
    debugPrint("Executing verbal order %d\n", code);
    verbalMenuCloseSoon();
    const std::string digits = std::to_string(code);
    VerbalMenu menu = verbalRootMenu();
    int walked = 0;
    for (const char letter : digits.substr(std::max(digits.size(), longestCode) - longestCode)) {
        const int digit = letter - '0';
        const auto item = choose(menu, digit);
        if (!shipGetPlayer()) return;
        if (!item) return tellWhyNot(menu, digit, *shipGetPlayer());
        if (walked == 0) address(digit);
        walked = walked * 10 + digit;
        if (!item->order) {
            menu = item->builder(*shipGetPlayer());
            continue;
        }
        if (!scriptAllows(walked) || !shipGetPlayer()) return;
        item->order(*shipGetPlayer());
        verbals->speaker = 0;
        return;
    }
}

void verbalShowNotice(std::string text) {
    verbals->path = {.breadcrumb = std::move(text), .orderGiven = true, .isNotice = true};
    verbals->lastInput = clockGetRealTime();
}

VerbalClip refuse(const char* reason, std::string_view report) {
    debugPrint("%s\n", reason);
    verbalShowNotice(langTranslate(reason));
    if (report.empty() || !crewVoiceAllowed()) return {};
    VoiceLine line;
    line.speakers = verbals->speaker;
    line.fileName = report;
    line.maxWait = longestWait;
    sfxQueueVoice(line);
    return {};
}

void verbalAcknowledge(VerbalClip clip, int speaker) {
    VoiceLine line;
    line.type = voiceAcknowledge;
    line.speakers = speaker;
    line.fileName = clip;
    line.maxWait = 0;
    line.priority = 0;
    debugPrint("Playing verbal order file %s\n", line.fileName.c_str());
    sfxQueueVoice(line);
}

void verbalMenuTimeout() {
    Path& path = verbals->path;
    const double limit = path.isNotice     ? noticeSeconds
                         : path.orderGiven ? flashSeconds
                                           : idleSeconds;
    if (verbals->lastInput == 0 || verbals->lastInput + limit < clockGetRealTime()) path = {};
    if (Ship* const player = shipGetPlayer(); player && path.open)
        refreshLines(*path.open, path.builder(*player));
}

bool verbalMenuIsOpen() { return verbals->path.open.has_value(); }
bool verbalMenuIsShown() { return verbalMenuIsOpen() && hudShows(ControlKind::verbalOrders); }
void verbalMenuCloseSoon() { verbals->lastInput = 0; }

const VerbalMenu& verbalOpenMenu() {
    static const VerbalMenu none;
    return verbals->path.open ? *verbals->path.open : none;
}
const std::string& verbalBreadcrumb() { return verbals->path.breadcrumb; }
bool verbalOrderGiven() { return verbals->path.orderGiven; }
bool verbalShowsNotice() { return verbals->path.isNotice; }
