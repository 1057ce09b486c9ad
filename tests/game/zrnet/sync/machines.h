// Two machines of a network game in one world of the real game.
//
// Each has its own ships. Only those of the machine whose turn it is carry their ids, so the
// other's are out of every message's reach. What one sends waits until the test hands it over:
//
//     Ship* ship = make("vcru");   // on the host, slot 0
//     handOver();                  // now it is the turn of slot 1
//     EXPECT_TRUE(copyOf(ship));
#pragma once

#include "engine3d/object.h"
#include "game/core/events.h"
#include "game/core/frametime.h"
#include "game/ship/flight/update.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/zrnet/link/dispatch.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/sync/sync.h"
#include "game/zrnet/sync/wire.h"
#include "platform/clock.h"
#include "tools/stage/stage.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

class TwoMachines : public testing::Test {
protected:
    struct Sent {
        int to;
        Packet packet;
    };

    virtual void play() = 0;

    void run() {
        Stage stage(
            Stage::Source{"include \"shared/home.script\"\nopenSpace()\n"
                          "board(place(\"Nolvari Cruiser\", \"Onlooker\", 0, 0, 90000, 0))\n"
                          "while 1 { wait 1000 }\n",
                          "limit 900\n"});
        bool played = false;
        stage.at(0.5, [&] {
            netSession().isHost = netState().gameActive = true;  // both have the host's clock
            peersInstall(&netPeers());
            netDivertMessages([this](int to, const Packet& packet) {
                mail.push_back({to, packet});
            });
            play();
            played = true;
            netState() = {};
            stage.endAt(0);
        });
        EXPECT_EQ(stage.run().failure, "");
        EXPECT_TRUE(played);
    }

    static Ship* make(const char* file, const Vector& at = {}) {
        Ship* const ship = loadShipSystems(file, false, at.x, at.y, at.z);
        shipIntroduce(ship);
        return ship;
    }

    void changeTurn() {
        std::map<Ship*, int> resting;
        for (Ship& ship : ships())
            if (ship.netId != 0) resting[&ship] = std::exchange(ship.netId, 0);
        for (const auto& [ship, id] : std::exchange(resting_, resting)) ship->netId = id;
        std::swap(netSession().slots, restingSlots_);
        netState().ownSlot = 1 - netState().ownSlot;
    }

    // Returns the codes that have arrived.
    std::vector<NetMessage> handOver() {
        changeTurn();
        std::vector<NetMessage> codes;
        for (Sent& sent : std::exchange(mail, {})) {
            EXPECT_THAT(sent.to, testing::AnyOf(Outgoing::everybody, netGetOwnSlot()));
            codes.push_back(sent.packet.GetCode());
            receive(sent.packet);
        }
        return codes;
    }

    // On the way that it takes in a game: what the session doesn't let through fails here.
    static void receive(Packet packet) {
        struct : SessionListener {
            void message(int, Packet& arrived) override {
                handled = netDispatchSyncMessage(arrived);
            }
            bool handled = false;
        } world;
        SessionListener* const game = std::exchange(netSession().above, &world);
        netReceiveFromPeer(1 - netGetOwnSlot(), packet);
        netSession().above = game;
        EXPECT_TRUE(world.handled) << "message " << static_cast<int>(packet.GetCode());
    }

    // On the machine whose turn it is, of a ship of the other.
    Ship* copyOf(Ship* ship) { return shipFindById(resting_.at(ship)); }

    // For the ships of the machine whose turn it is.
    static void frame(int ms = 25) {
        Clock::get().sleepMicroseconds(ms * 1000);
        mainBeginFrame();
        for (Ship& ship : ships())
            if (ship.netId != 0) updateShip(&ship);
        mainEndFrame();
    }

    // Both fly and talk. Afterwards it is the same machine's turn.
    void fly(
        double seconds, const std::function<void()>& eachFrame = [] {}) {
        for (long frames = std::lround(seconds * 20); frames > 0; --frames) {
            Clock::get().sleepMicroseconds(50'000);
            mainBeginFrame();
            for (int machine = 0; machine < 2; ++machine) {
                for (Ship& ship : ships())
                    if (ship.netId != 0) updateShip(&ship);
                netPeriodicStatusStep();
                handOver();
            }
            mainEndFrame();
            eachFrame();
        }
    }

    // The payload of the last message of that code, in hexadecimal.
    std::string bytesSent(NetMessage code) const {
        std::string text;
        for (const Sent& sent : mail) {
            if (sent.packet.GetCode() != code) continue;
            text.clear();
            for (const uint8_t byte : sent.packet.GetFrame().subspan(Packet::headerSize))
                text += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
        }
        return text;
    }

    static std::string hex(std::string spaced) { return std::erase(spaced, ' '), spaced; }

    // A cruiser on each machine, and its copy on the other. It is the host's turn then.
    void meet(const char* hostsClass = "vcru", const char* guestsClass = "ncru") {
        hosts = make(hostsClass);
        handOver();
        hostsCopy = copyOf(hosts);
        guests = make(guestsClass, {0, 0, 2500});
        handOver();
        guestsCopy = copyOf(guests);
    }

    void meetAsFoes() {
        meet();
        guests->team = guestsCopy->team = hosts->team + 1;
    }

    void clearAway() {
        resting_.clear();
        for (Ship& ship : ships())
            if (&ship != shipGetPlayer() && &ship != shipGetCameraShip() && ship.name != "Onlooker")
                shipDelete(&ship);
        mail.clear();
    }

    std::vector<Sent> mail;
    Ship *hosts = nullptr, *hostsCopy = nullptr, *guests = nullptr, *guestsCopy = nullptr;

private:
    std::map<Ship*, int> resting_;
    std::array<PlayerSlot, slotCount> restingSlots_;
};

// A test whose body runs inside the game.
#define MACHINES_TEST(Suite, Name)           \
    struct Suite##_##Name : TwoMachines {    \
        void play() override;                \
    };                                       \
    TEST_F(Suite##_##Name, Holds) { run(); } \
    void Suite##_##Name::play()
