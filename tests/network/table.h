// What the tests of whole games share. Nothing here counts on how long anything takes.
#pragma once

#include "game/frontend/debrief.h"
#include "game/frontend/menu.h"
#include "game/resource/marines.h"
#include "game/screen/controls/container.h"
#include "game/ship/indexstring.h"
#include "game/ship/ship.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/lobby.h"
#include "game/zrnet/lobby/roomchat.h"
#include "game/zrnet/lobby/screens/layout.h"
#include "tools/stage/liveplayer.h"

#include <gmock/gmock.h>
#include <list>

inline std::string joined(const std::vector<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines) text += line + ' ';
    return text;
}

inline std::string shownDebriefing() {
    std::string text;
    if (feShownScreen() != FeScreen::debrief || netGameActive()) return text;
    for (const DebriefBlock& block : debrief().blocks) text += block.text + ' ';
    return text;
}

class Table : public testing::Test {
protected:
    using Result = testing::AssertionResult;

    LivePlayer& add(std::string name, LivePlayer::Reach reach = LivePlayer::Reach::anybody,
                    std::string switches = {}) {
        return players.emplace_back(std::move(name), reach, std::move(switches));
    }

    void TearDown() override {
        for (LivePlayer& player : players) EXPECT_EQ(player.fault(), "") << player.name();
    }

    // Until the answer holds the wanted text.
    static Result comesTo(LivePlayer& player, const std::function<std::string()>& ask,
                          std::string_view wanted) {
        std::string answer;
        const auto there = [&] { return (answer = ask()).find(wanted) != answer.npos; };
        const int patience = HasFailure() ? 3 : 60;
        if (LivePlayer::eventually([&] { return !player.alive() || there(); }, patience) &&
            player.alive())
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << player.name() << " has \"" << answer << '"';
    }

    // Until this expression of a script has that value.
    static Result sees(LivePlayer& player, const std::string& expression, std::string value = "1") {
        const auto ask = [&] { return '<' + player.run("return " + expression) + '>'; };
        return comesTo(player, ask, '<' + value + '>');
    }
    // On every machine that is in the game.
    Result allSee(const std::string& expression, std::string value = "1") {
        for (LivePlayer* player : playing)
            if (Result result = sees(*player, expression, value); !result) return result;
        return testing::AssertionSuccess();
    }

    static Result isTold(LivePlayer& player, std::string_view text) {
        const auto box = [] { return joined(screenContainer().MessageBoxLines()); };
        return comesTo(
            player, [&] { return player.ask(box); }, text);
    }
    static Result hears(LivePlayer& player, std::string_view line) {
        return comesTo(
            player, [&] { return player.ask([] { return joined(chatLogLines()); }); }, line);
    }
    static Result isAddressed(LivePlayer& player, std::string_view line) {  // in the game room
        return comesTo(
            player, [&] { return player.ask([] { return joined(lobbyChatLines()); }); }, line);
    }
    static Result isDebriefed(LivePlayer& player, std::string_view text) {
        return comesTo(
            player, [&] { return player.ask([] { return shownDebriefing(); }); }, text);
    }

    // The host has confirmed his settings. The others get the slots from 1 on.
    Result gather(LivePlayer& host, std::vector<LivePlayer*> guests) {
        playing = {&host};
        for (LivePlayer* guest : guests) {
            if (!guest->join(host))
                return testing::AssertionFailure() << guest->name() << " is not in";
            playing.push_back(guest);
        }
        return testing::AssertionSuccess();
    }
    void lockAll() {
        for (LivePlayer* guest : std::span(playing).subspan(1))
            guest->click(lobbyLayout::room::start);
    }
    Result start() {
        lockAll();
        if (!playing[0]->startWhenAllHaveLocked()) return testing::AssertionFailure() << "no locks";
        return allHaveShips();
    }
    Result joinLate(LivePlayer& player) {
        if (!player.join(*playing[0])) return testing::AssertionFailure() << "not let in";
        player.click(lobbyLayout::room::start);
        playing.push_back(&player);
        return sees(player, "isLateJoiner()");
    }
    Result allHaveShips() {
        for (LivePlayer* player : playing)
            if (Result result = allSee("validShipHandle(" + shipOf(*player) + ")"); !result)
                return result << " of the ship of " << player->name();
        return testing::AssertionSuccess();
    }
    void kill(LivePlayer& player) {
        EXPECT_EQ(player.fault(), "") << player.name();
        player.kill();
        std::erase(playing, &player);
    }

    // A stranger's, named "Prize", on the machine of that slot's ship.
    Result takesAShip(LivePlayer& player, int slot) {
        player.run(R"(var ship = loadshipat("Dask Cruiser", 60000, -10000, 0)
                      moveto(ship, "Orrowen", -1); shipname(ship, "Prize")
                      shipSetIndex(ship, "prize"); shipSetJamTeam(ship, 9))");
        if (Result result = allSee("validShipHandle(findobj(\"Prize\"))"); !result) return result;
        player.ask([slot] {
            Ship* const prize = shipFindIndexed("prize");
            Ship* const captor = shipFindById(playerSlot(slot).shipNetId);
            BoardingParty* const marines = AddBoardingParty(captor, prize);
            BoardingPartyCaptureShip(prize, marines);
            RemoveBoardingParty(prize, marines);
        });
        return testing::AssertionSuccess();
    }

    static std::string shipOf(LivePlayer& player) {
        return "getShipFromSlot(" + player.run("return getMySlot()") + ")";
    }
    static void order(LivePlayer& player, const std::string& word) {
        player.run("op_AICommandWith1Arg(\"" + word + "\", " + shipOf(player) + ")");
    }
    static void clickTimes(LivePlayer& player, const ScreenArea& area, int times) {
        for (int i = 0; i < times; ++i) player.click(area);
    }

    std::list<LivePlayer> players;
    std::vector<LivePlayer*> playing;
};
