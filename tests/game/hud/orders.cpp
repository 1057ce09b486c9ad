// What each order does: a table of all that the digit menus offer.
//
// One battle is fought, on a whole ship and on a hurt one. There a copy of the running game gives
// the orders of a line, and a little later it must hold, with no vital system in the dark for it.
// An order that changes something and has no line fails the test.
#include "game/ai/agent/shipai.h"
#include "game/core/clock.h"
#include "game/hud/hudoptions.h"
#include "game/hud/verbal/engine.h"
#include "game/hud/verbal/weapons.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/screen/screeninput.h"
#include "game/script/exports.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/probes.h"
#include "game/ship/flight/target.h"
#include "game/ship/handles.h"
#include "game/ship/life/commlist.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/generators.h"
#include "game/ship/systems/lookup.h"
#include "game/station/awayteams.h"
#include "game/station/sickbay.h"
#include "game/weapon/effects/tractor.h"
#include "platform/window.h"
#include "tests/support/named.h"
#include "tools/stage/stage.h"

#include <algorithm>
#include <cstdio>
#include <gtest/gtest.h>
#include <map>
#include <span>
#include <sys/wait.h>
#include <unistd.h>

namespace {

using Digits = std::string_view;

constexpr const char* battle = R"(
    include "shared/command.script"
    export var heardOf = 0
    critical proc hear(other, stage) {
        heardOf = other
        return 1
    }
    takeCommand()
    setusehandler(player, "Comm", hear)
    setusehandler(player, "Scanners", hear)
    turnon(player, "Transporter")
    moveToOffset(prize, player, 2500, 0, 3000)          // nobody is in the player's way
    place("Crysand Freighter", "Straggler", 1, 0, 0, -250000)
    var enemy = place("Dask Cruiser", "Grudge", 2, -5000, 1000, 9000)
    op_AICommandWith2Arg("attack", enemy, player)
    wait 60000)";

Ship& own() { return *shipGetPlayer(); }
Ship& prize() { return *named("Prism"); }
Ship& escort() { return *named("Long Patience"); }

void play(double seconds) {
    for (const double end = clockGetGameTime() + seconds; clockGetGameTime() < end;) {
        nwinPollInput();
        frameWait();
    }
}

// --- What must be so ----------------------------------------------------------------------------

int place(Digits digits) { return digits.back() - '1'; }  // from 0, of its line in the menu

bool isOff(const Resource* system) {
    return !resourceIsOnline(system) && !system->has(ResourceFlag::switchedOn);
}

// On a hurt ship with what is left once the others have what they need to work at all.
bool isFed(const Resource* system, double power, int sharers = 1) {
    constexpr double needed = 60;
    const double most = std::min<double>(resourceGetPowerHigh(system),
                                         (shipTotalPowerOutput(&own()) - needed) / sharers);
    return resourceIsOnline(system) && resourceGetReceivedPower(system) > std::min(power, most) - 1;
}

auto isOff(const char* name) {
    return [name](Digits) { return isOff(shipFindResource(&own(), name)); };
}

auto isFed(const char* name) {
    return [name](Digits digits) {
        constexpr double shares[] = {0, 0, 0.05, 0.1, 0.2, 0.3, 0.4, 0.5};
        const Resource* const system = shipFindResource(&own(), name);
        return place(digits) == 0
                   ? isOff(system)
                   : isFed(system, shares[place(digits)] * shipTotalMaxPower(&own()));
    };
}

bool shieldsAreUp(Digits) { return resourceHasOnlineChild(own().shields); }
bool shieldsAreDown(Digits) { return !resourceHasActiveChild(own().shields); }
bool onlyPeaceLowersShields(Digits digits) {
    return digits == "138" ? shieldsAreDown(digits) : shieldsAreUp(digits);
}

bool facingIsFed(Digits digits) {
    const auto& facings = own().shields->children;
    const auto holds = [&](const auto& facing) {
        const double least = resourceGetPowerLow(facing.get());
        const double overload = resourceGetPowerHigh(facing.get()) - least;
        return place(digits) == 0 ? isOff(facing.get())
                                  : isFed(facing.get(), least + overload * (place(digits) - 1) / 4,
                                          int(facings.size()));
    };
    const int facing = place(digits.substr(0, 3));
    return facing == 0 ? std::ranges::all_of(facings, holds) : holds(facings[size_t(facing - 1)]);
}

std::vector<const Resource*> banksOf(Digits digits) {
    constexpr Digits groups[] = {"0124", "0", "1", "2", "4"};
    constexpr Digits arcs[] = {"0123", "0", "1", "2", "3", "23"};
    std::vector<const Resource*> banks;
    for (const char group : groups[place(digits.substr(0, 3))])
        for (const char arc : arcs[place(digits.substr(0, 4))])
            banks.push_back(own().weaponGroups[size_t(group - '0')].arcSystems[size_t(arc - '0')]);
    std::erase(banks, nullptr);
    return banks;
}
bool banksAreOff(Digits digits) { return std::ranges::none_of(banksOf(digits), resourceIsOnline); }
bool aBankCharges(Digits digits) { return std::ranges::any_of(banksOf(digits), resourceIsOnline); }
bool gunsAreOff(Digits) { return banksAreOff("7411"); }
bool aGunCharges(Digits) { return aBankCharges("7411"); }
bool hasBoreSight(Digits digits) { return shipHasBoreSight(own()) == (digits == "782"); }
bool sitsAtTheGuns(Digits) { return own().flags2.has(ShipState2::gunnery); }
bool isCloaking(Digits) { return own().flags.hasAny(shipCloakStates); }
bool holdsPrize(Digits) { return shipGetTractorTarget(&own()) == &prize(); }

bool repairsServe(Digits digits) {
    const float guns = resourceGetForeChild(own().weaponSystems[0])->repairPriority;
    const float drive = own().warp->repairPriority, hull = own().hull->repairPriority;
    const bool serve[] = {guns == drive, guns > drive, drive > guns, hull > drive};
    return serve[place(digits)];
}

bool isWarping(Digits) { return own().flags.hasAny(shipWarpStates); }
bool turnsHard(Digits) { return own().emergencyTurnTime > 0; }
bool liesStill(Digits) { return own().speed < 1; }
bool fliesBackward(Digits) { return own().velocity.z < 0; }

bool hasSpeed(Digits digits) {
    constexpr float shares[] = {1, 0.75f, 0.5f, 0.25f, 0, -0.25f, 0};
    const float wanted = std::abs(shares[place(digits)] * own().MaxVelocity);
    return isFed(own().impulse, shipImpulsePowerForSpeed(&own(), wanted)) &&
           std::abs(own().speed - std::min(wanted, resourceGetOutput(own().impulse))) < 30 &&
           fliesBackward(digits) == (shares[place(digits)] < 0);
}

bool follows(const Ship& ship, Digits plansBegin) {
    return GetShipCurrentPlanName(&ship).starts_with(plansBegin);
}
bool helmFollows(Digits digits) {
    constexpr Digits plans[] = {"HelmsmanEvasive", "HelmsmanFollow", "AIGunner", "HelmsmanOrbit"};
    return follows(own(), plans[place(digits)]);
}
bool escortFollows(Digits digits) {
    constexpr Digits plans[] = {"FightPlan", "FightPlan",    "CaptureShip",
                                "FollowAs",  "DefendTarget", "CeasefireWingman"};
    return follows(escort(), plans[place(digits)]);
}
bool fightersAreOut(Digits) { return !own().fighters[0]->flags.has(ShipState::hidden); }
bool fightersReturn(Digits) { return follows(*own().fighters[0], "FighterRetrieval"); }

auto missionHearsOf(const char* name) {
    return [name](Digits) {
        return exportLookupVariable("heardOf").number == interpretGetShipHandle(named(name));
    };
}

int marinesAboard() {
    const BoardingParty* const party = FindBoardingParty(&own(), &prize());
    return party ? PeopleGetQuantity(&party->people, PeopleKind::healthy) : 0;
}
bool nobodyIsAboard(Digits) { return marinesAboard() == 0; }
bool nobodyIsSent(Digits) { return MarinesGetTransitCount(shipGetMarinesParty(&own())) == 0; }
auto marinesSeek(const char* system) {
    return [system](Digits) {
        const SecurityTeam& team = securityTeams(&own())[0];
        return team.ship.get() == &prize() && team.objective == securitySystemIndex(system);
    };
}
bool marinesTakeBridge(Digits digits) {
    return marinesSeek("Bridge")(digits) && marinesAboard() > 0;
}

bool sickBayIsReady(Digits digits) {
    return int(medicalPowerLevel(own().medical)) == place(digits) &&
           resourceIsOnline(own().medical) == (place(digits) > 0);
}

bool hasEcm(Digits) { return resourceIsOnline(own().ecm); }
bool hasRange(Digits digits) { return own().scanMode == place(digits); }
bool hasRadarMode(Digits digits) { return own().radarMode == place(digits); }
bool isMagnified(Digits digits) { return hudGetMagnify() - 1 == place(digits); }
bool probeFlies(Digits) { return shipGetNextProbe(&own(), nullptr) != nullptr; }

bool prizeIsTarget(Digits) { return shipTargetShip(&own()) == &prize(); }
bool enemyIsTarget(Digits) { return shipTargetShip(&own()) && shipTargetShip(&own())->team == 2; }
bool friendIsTarget(Digits) { return shipTargetShip(&own()) && shipTargetShip(&own())->team == 1; }
bool noTarget(Digits) { return !own().target; }
bool isLocked(Digits) { return own().target->locked; }
bool isUnlocked(Digits) { return !own().target->locked; }
bool aimsAtSystem(Digits digits) {
    const Resource* const systems[] = {nullptr, prize().warp, prize().impulse, prize().sensors};
    return shipGetSubtargetResource(&own()) == systems[place(digits)];
}
bool listIsShown(Digits digits) {
    using enum TargetingMode;
    constexpr TargetingMode lists[] = {enemies, friends, neutrals, celestial, all};
    return own().targetingMode == lists[place(digits)];
}
bool gunnerKnows(Digits digits) { return int(own().gunnerMode) == place(digits); }
bool gunnerHits(Digits) { return prize().hull->efficiency < 1; }

// --- What else an order needs --------------------------------------------------------------------

void targetFarShip() { shipSetTargetObject(&own(), named("Straggler")); }
void takeCloakedShip() { shipStorePlayer(loadShipSystems("mcru", false, 0, 3000, 0)); }
void showPrizeAhead() {
    shipPlaceAt(&prize(), {0, 0, 3000});
    play(0.2);
}

// --- The table ----------------------------------------------------------------------------------

struct Line {
    // The last order is what it is about. A question mark there stands for each digit that the menu
    // offers, a star for the last of them.
    const char* orders;
    std::function<bool(Digits)> holds;
    double seconds = 0.2;  // after each order. Quick lines of one officer follow one another
    void (*prepare)() = [] {};
};

const Line lines[] = {
    // Engineer
    {"11", isOff("DamageControl")},
    {"12?", isFed("DamageControl")},
    {"13?", onlyPeaceLowersShields, 0.5},
    {"14?", repairsServe},
    // Helm
    {"21**", isWarping, 4},
    {"221", isWarping, 4},
    {"23", isWarping, 4, targetFarShip},
    {"24?", hasSpeed, 5},
    {"251", turnsHard},
    {"241 252", liesStill, 4},
    {"241 253", fliesBackward, 2},
    {"79 26?", helmFollows, 1},
    // Comm
    {"31", missionHearsOf("Prism"), 0.5},
    {"34", missionHearsOf("Long Patience"), 0.5},
    {"321?", escortFollows},
    {"33?", escortFollows},
    {"329*", fightersAreOut, 5},
    {"3291 3297", fightersReturn, 5},
    // Security
    {"41", isOff("Security")},
    {"42?", isFed("Security")},
    {"43", isOff("Transporter")},
    {"44?", isFed("Transporter")},
    {"45*1", marinesTakeBridge, 7},
    {"45*2*", marinesSeek("Auxiliary"), 1},
    {"45**", marinesSeek("Shields"), 1},
    {"4511 45", nobodyIsSent, 1},
    {"4511 46", nobodyIsAboard, 7},
    // Medical
    {"51?", sickBayIsReady},
    // Science
    {"61", isOff("Scanners")},
    {"62?", isFed("Scanners")},
    {"63", hasEcm},
    {"64?", isFed("ECM")},
    {"65?", hasRange},
    {"66", missionHearsOf("Prism"), 0.5},
    {"67", probeFlies},
    {"68?", isMagnified},
    {"69?", hasRadarMode},
    // Weapons
    {"71", shieldsAreDown},
    {"71", shieldsAreUp},
    {"72??", facingIsFed},
    {"73", gunsAreOff},
    {"73", aGunCharges},
    {"74??1", banksAreOff},
    {"74??*", aBankCharges},
    {"77?", isFed("Tractor Beam")},
    {"78?", hasBoreSight},
    {"79", sitsAtTheGuns},
    {"75", isCloaking, 2, takeCloakedShip},
    {"772 76", holdsPrize, 4},
    // Target
    {"82?", aimsAtSystem},
    {"83", isUnlocked},
    {"83", isLocked},
    {"85?", gunnerKnows},
    {"86?", listIsShown},
    {"862 87", friendIsTarget},
    {"84", enemyIsTarget},
    {"862 88", friendIsTarget},
    {"89", noTarget},
    {"81", prizeIsTarget, 0.2, showPrizeAhead},
    {"74222 851", gunnerHits, 5},
    {"74222 852", gunnerHits, 5},
};
// These only show something.
constexpr const char* reports[] = {"15", "16", "35", "47", "52", "9?"};

Digits lastOrder(const Line& line) {
    return Digits(line.orders).substr(Digits(line.orders).rfind(' ') + 1);
}

bool fits(Digits digits, Digits pattern) {
    return std::ranges::equal(digits, pattern, [](char digit, char wanted) {
        return wanted == '?' || wanted == '*' || digit == wanted;
    });
}

// --- The menus ----------------------------------------------------------------------------------

void listOrders(const VerbalMenu& menu, const std::string& way, bool open,
                std::map<std::string, bool>& offered) {
    for (char digit = '1'; const VerbalMenuItem& item : menu) {
        const std::string digits = way + digit++;
        if (item.order)
            offered[digits] = open && item.available;
        else if (item.builder)
            listOrders(item.builder(own()), digits, open && item.available, offered);
    }
}

// The greyed ones too.
std::map<std::string, bool> allOrders() {
    std::map<std::string, bool> offered;
    listOrders(verbalRootMenu(), "", true, offered);
    return offered;
}

std::vector<std::string> ordersOf(Digits pattern) {
    std::map<std::string, std::string> last;  // by its digits without those of the stars
    for (const auto& [digits, offered] : allOrders()) {
        if (!offered || !fits(digits, pattern)) continue;
        std::string key = digits;
        for (size_t i = 0; i < key.size(); ++i)
            if (pattern[i] == '*') key[i] = '*';
        last[key] = digits;
    }
    std::vector<std::string> orders;
    for (const auto& [key, digits] : last) orders.push_back(digits);
    return orders;
}

void give(Digits digits, double seconds) {
    verbalMenuSelect(10);
    verbalMenuTimeout();
    for (const char digit : digits) verbalMenuSelect(digit - '0');
    play(seconds);
}

// --- The test -----------------------------------------------------------------------------------

std::string darkSystems() {
    std::string names;
    for (const char* const name :
         {"Life Support", "Scanners", "DamageControl", "Medical", "Security"}) {
        const Resource* const system = shipFindResource(&own(), name);
        if (system && system->has(ResourceFlag::switchedOn) && !resourceIsOnline(system))
            names += std::string(" ") + name;
    }
    return names;
}

std::string faultsOf(const Line& line) {
    line.prepare();
    Digits orders = line.orders;
    for (size_t end; (end = orders.find(' ')) != orders.npos; orders.remove_prefix(end + 1))
        give(orders.substr(0, end), line.seconds);
    const std::vector<std::string> list = ordersOf(orders);
    std::string faults = list.empty() ? std::string(orders) + " is greyed\n" : "";
    for (const std::string& digits : list) {
        give(digits, line.seconds);
        if (!line.holds(digits)) faults += digits + " doesn't hold\n";
        if (const std::string dark = darkSystems(); !dark.empty())
            faults += digits + " leaves in the dark:" + dark + '\n';
    }
    return faults;
}

// What the job tells in a copy of the running game, which ends with it.
std::string inACopy(const std::function<std::string()>& job) {
    int ends[2];
    if (pipe(ends) != 0) return "there is no pipe";
    std::fflush(nullptr);
    const pid_t copy = fork();
    if (copy == 0) {
        const std::string told = job();
        _exit(write(ends[1], told.data(), told.size()) == std::ssize(told) ? 0 : 1);
    }
    close(ends[1]);
    std::string told;
    for (char letter; read(ends[0], &letter, 1) == 1;) told += letter;
    close(ends[0]);
    int status = 0;
    waitpid(copy, &status, 0);
    return status == 0 ? told : told + "the game has crashed";
}

void tryAll() {
    const auto isNext = [](const Line& a, const Line& b) {
        return a.seconds < 1 && b.seconds < 1 && a.orders[0] == b.orders[0];
    };
    for (std::span<const Line> rest(lines); !rest.empty();) {
        size_t count = 1;
        while (count < rest.size() && isNext(rest[count - 1], rest[count])) ++count;
        const auto together = rest.first(count);
        rest = rest.subspan(count);
        const std::string told = inACopy([&] {
            std::string faults;
            for (const Line& line : together) faults += faultsOf(line);
            return faults;
        });
        if (!told.empty()) ADD_FAILURE() << told;
    }
}

void expectLineForEach() {
    for (const auto& [digits, offered] : allOrders()) {
        const auto isMeant = [&](Digits pattern) { return fits(digits, pattern); };
        if (std::ranges::none_of(lines, isMeant, lastOrder) &&
            std::ranges::none_of(reports, isMeant))
            ADD_FAILURE() << digits << " needs a line in the table";
    }
}

void hurtShip() {
    for (const auto& [name, loss] :
         {std::pair{"Impulse", 0.7f}, {"Warp", 0.7f}, {"Auxiliary", 0.6f}, {"Shields", 0.2f}}) {
        Resource* const system = shipFindResource(&own(), name);
        resourceTakeDamage(system, loss / system->damageModifier);
    }
}

class Orders : public testing::TestWithParam<bool> {};

TEST_P(Orders, DoWhatTheySayAndLeaveTheOthersTheirPower) {
    Stage stage(Stage::Source{battle});
    stage.setFrameRate(10);
    if (GetParam()) stage.at(3, hurtShip);
    stage.at(10, [] {
        shipSetTargetObject(&own(), &prize());
        shipLockTarget(&own());
        expectLineForEach();
        tryAll();
    });
    stage.endAt(10.1);
    EXPECT_EQ(stage.run().failure, "");
}
INSTANTIATE_TEST_SUITE_P(OfAShip, Orders, testing::Bool(),
                         [](const auto& hurt) { return hurt.param ? "Hurt" : "Whole"; });

}  // namespace
