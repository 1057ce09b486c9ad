#include "tools/stage/testpilot.h"

#include "base/log.h"
#include "base/text.h"
#include "game/bridge/fullscreen.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu.h"
#include "game/hud/letterbox.h"
#include "game/hud/multidisplay.h"
#include "game/hud/spoken.h"
#include "game/hud/verbal/engine.h"
#include "game/screen/dialog/conversation.h"
#include "game/script/exports.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/station/station.h"

#include <algorithm>
#include <cctype>
#include <cmath>

namespace {

constexpr int hintLine = 2, enemyTeam = 14, thiefTeam = 13;
constexpr float glance = 0.1f;  // seconds from one look to the next, while he flies
constexpr int patience = 5;     // with a hint that has to vanish once he has done what it says

std::string hold(const char* key) { return textFormat("0 key %s %g\n", key, double{glance}); }

int exported(const char* name) { return static_cast<int>(exportLookupVariable(name).number); }

// The digits of an order that a spoken line names, as in "More power: 4 2 4."
std::string orderIn(std::string_view line) {
    std::string digits;
    for (const std::string_view word : textSplit(line, ' ')) {
        const bool isDigit =
            !word.empty() && std::isdigit(static_cast<unsigned char>(word[0])) &&
            (word.size() == 1 || std::ispunct(static_cast<unsigned char>(word[1])));
        if (isDigit) digits += (digits.empty() ? "" : " ") + std::string(1, word[0]);
    }
    return digits;
}

struct StationHint {
    std::string_view what;
    Station station;
};
constexpr StationHint stationHints[] = {
    {"Weapons station", Station::weapons},
    {"Engineering", Station::engineering},
    {"Library", Station::library},
};

bool isFoe(const Ship* ship) {
    return shipIsValid(ship) && (ship->team == enemyTeam || ship->team == thiefTeam);
}

}  // namespace

std::string TestPilot::look() {
    ++looks_;
    if (feMainMenuActive()) return inMenu();
    if (dialogIsRunning()) return "1 click 450 310\n2 move 0 0\n";  // the first answer
    if (stationIsActive()) return atStation();
    if (!mainIsMissionLoaded() || hudMessagesActive() || !shipIsValid(shipGetPlayer())) return {};
    // A scene's own cues may be in the middle of an order.
    if (std::exchange(hasTyped_, false) && verbalMenuIsOpen())
        logScriptError(verbalBreadcrumb() + "is a menu and no order");
    if (const std::string order = hearOrder(); !order.empty()) return type(order);
    const auto [what, keys] = hudReadTimedTexts(hintLine);
    return what.empty() ? fight() : followHint(what, keys);
}

std::string TestPilot::type(std::string_view keys, double pause) {
    hasTyped_ = true;
    std::string cues;
    double second = 0;
    for (const std::string_view key : textSplit(keys, ' ')) {
        cues += textFormat("%g key %s\n", second, std::string(key).c_str());
        second += 0.25;
    }
    return cues + textFormat("%g move 0 0\n", second + pause);
}

std::string TestPilot::hearOrder() {
    const std::vector<std::string> said = hudListVoiceQueue();
    const bool isNew = said.size() != std::exchange(linesHeard_, said.size());
    return isNew && !said.empty() ? orderIn(said.back()) : "";
}

std::string TestPilot::atStation() {
    const auto hint = std::ranges::find(stationHints, lastHint_, &StationHint::what);
    if (hint != std::end(stationHints) && hint->station != stationGetCurrent())
        logScriptError("\"" + lastHint_ + "\" leads to another station");
    return "1 key Esc\n2 move 0 0\n";
}

std::string TestPilot::inMenu() {
    constexpr int won = 1;
    constexpr const char* goOn = "1 click 520 227\n2.5 click 520 227\n3 move 0 0\n";
    constexpr const char* replay = "1 click 520 285\n2 move 0 0\n";
    if (mainIsMissionLoaded()) return "0.5 key Esc\n1 move 0 0\n";  // he never means to pause
    if (feShownScreen() == FeScreen::title) {
        constexpr const char* visits[] = {
            "1.5 click 520 111\n2 move 0 0\n",                                  // NEW GAME
            "1.5 click 520 140\n2 click 150 146\n2.5 key Enter\n3 move 0 0\n",  // LOAD
            "1.5 click 520 314\n2 key C\n3 move 0 0\n",                         // QUIT
        };
        return visits[std::min(titleVisits_++, 2)];
    }
    if (feShownScreen() != FeScreen::debrief) return {};
    if (exported("outcome") != won) return losses_++ % 2 ? replay : goOn;  // both fly it again
    if (exported("missionsWon") != 1) return goOn;
    // SAVE into the second slot, and EXIT
    return "1 click 520 198\n1.4 click 150 129\n1.7 click 120 380\n2.2 key Enter\n"
           "3 click 520 256\n3.4 key C\n4 move 0 0\n";
}

std::string TestPilot::followHint(const std::string& what, const std::string& keys) {
    tries_ = std::exchange(lastHint_, what) == what ? tries_ + 1 : 1;
    if (keys.empty()) return {};  // there is nothing to do but to wait
    const Ship* const ship = shipGetPlayer();
    if (what == "Faster") return hold("W");
    const bool isListOfKeys = hudReadTimedTexts(hintLine + 1).first == "Roll";
    if (what == "Steer") return isListOfKeys ? fight() : hold("Right");
    if (what == "Close in") return approach(4000);
    if (what == "Beams" || what == "Torpedo") return approach(5000) + hold(keys.c_str());
    // He looks at a station once, and does by orders what it is for.
    if (keys.starts_with("9 ") && visited_.insert(what).second) return type(keys);
    if (what == "Weapons station") return type("7 4 3 1 2");
    if (what == "Engineering") return type("1 3 1");
    if (what == "Library" || what == "Damage control") return fight();
    if (what == "Escorts: attack") return looks_ % 50 == 0 ? type(keys, 0) : fight();
    if (what == "Gunnery chair") return type("G 2 6 2");
    if (what == "Away from the sun") {
        for (const Ship& sun : ships())
            if (sun.name == "Drum")
                return steer(-shipGetRelativePosition(ship, &sun)) +
                       (ship->velocity.z < ship->MaxVelocity / 2 ? hold("W") : "");
    }
    if (what == "Half his hull will do" || what == "Drive them off" || what == "Wear him down")
        return fight();
    if (tries_ == patience) logScriptError("\"" + what + "\" stays, whoever presses " + keys);
    return (ship->velocity.z > 0 ? "0 key X\n" : "") +
           type(keys, what.starts_with("Launch") ? 8 : 3);
}

// Toward a point in the ship's own frame. He lets go of a key before the nose is there.
std::string TestPilot::steer(const Vector& toward) {
    const auto [x, y, z] = toward;
    constexpr float foresight = 4, closeEnough = 0.03f;
    const float yaw = std::atan2(x, z), pitch = std::atan2(y, std::hypot(x, z));
    const auto press = [](float now, float& last, const char* more, const char* less) {
        const float soon = now + foresight * std::clamp(now - std::exchange(last, now), -.1f, .1f);
        return std::abs(soon) < closeEnough ? "" : hold(soon > 0 ? more : less);
    };
    return press(yaw, lastYaw_, "Right", "Left") + press(pitch, lastPitch_, "Down", "Up");
}

std::string TestPilot::approach(float distance) {
    const Ship* const ship = shipGetPlayer();
    const Ship* const target = shipTargetShip(ship);
    if (!target) return {};
    const Vector way = shipGetRelativePosition(ship, target);
    const bool isFar = vectorLength(way) > distance + 2 * ship->speed;
    return steer(way) + (isFar ? hold("W") : ship->velocity.z > 200 ? hold("S") : "");
}

std::string TestPilot::fight() {
    const Ship* const ship = shipGetPlayer();
    if (ship->flags.hasAny(shipWarpStates) || ship->flags2.has(ShipState2::gunnery)) return {};
    const Ship* const target = shipTargetShip(ship);
    if (!isFoe(target)) return looks_ % 20 == 0 ? "0 key T\n" : "";
    const Vector way = shipGetRelativePosition(ship, target);
    const bool isAhead = way.z > 0.97 * vectorLength(way) && way.z < 9000;
    return approach(5000) + (isAhead ? hold("Space") + hold("F") : "");
}
