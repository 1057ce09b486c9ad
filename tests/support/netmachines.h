// Several machines of a network game in one process, each with a session of its own and the least
// that a lobby has to do.
//
//     NetMachines net;
//     auto& host = net.host();
//     auto& ann = net.join("Ann");
//     net.startGame();
//     ann.run([] { netSendToAllPlayers(packet); });
//     net.settle();  // now it is in host.heard
#pragma once

#include "game/core/gamestate.h"
#include "game/zrnet/link/announce.h"
#include "game/zrnet/link/joining.h"
#include "game/zrnet/link/links.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/netgame.h"
#include "game/zrnet/wiring.h"
#include "platform/fakes.h"
#include "platform/fakesockets.h"

#include <algorithm>
#include <list>
#include <optional>

class NetMachine : public SessionListener {
public:
    // The real game hears everything in its own way, and needs a stage.
    NetMachine(FakeSockets& sockets, uint32_t address, bool realGame = false)
        : ip(address), isRealGame(realGame), sockets_(sockets) {
        session.above = realGame ? &netGameListener() : this;
        session.Start();
        run([] { (void)(SetupPorts() && netStartListening()); });
    }

    // The code runs on this machine.
    template <class Code>
    std::invoke_result_t<Code> run(Code code) {
        const Turn turn(*this);
        return code();
    }
    void frame() {
        if (stalled || !session.started()) return;
        run([this] {
            sockets_.pump();
            if (isRealGame) {
                if (netPhase() == NetPhase::playing && !netGameActive()) netStartGame();
                return netTick();
            }
            netSessionTick();
            netTrimSendLog();
            netAnnounceTick();
            netCheckLinkDeadlines();
        });
    }
    void kill() { session.Stop(); }
    int slot() const { return state.ownSlot; }

    struct Heard {
        int slot;
        NetMessage code;
        bool operator==(const Heard&) const = default;
    };

    const uint32_t ip;
    const bool isRealGame;
    NetSession session;
    NetState state;
    bool stalled = false;
    std::vector<Heard> heard;       // without what fills the lobby's slots
    std::vector<std::string> told;  // events, in words
    std::vector<std::string> notices;
    std::optional<JoinAnswer> answer;
    uint32_t timeAtStart = 0;
    std::function<void(int slot, Packet&)> onMessage;

private:
    struct Turn {
        explicit Turn(NetMachine& machine) : on(machine), previous(&netSession()) {
            netSessionInstall(&on.session);
            swap();
        }
        ~Turn() {
            swap();
            netSessionInstall(previous);
        }
        void swap() {
            std::swap(netState(), on.state);
            std::swap(on.sockets_.interfaces[0], ip);
        }
        NetMachine& on;
        NetSession* previous;
        uint32_t ip = on.ip;
    };

    void tell(std::string_view what, int number) {
        told.push_back(std::string(what) + " " + std::to_string(number));
    }
    static void publish(int slot) { netSendToAuthorized(slotRecordPacket(slot, playerSlot(slot))); }

    void gameAnnounced(std::string_view name, const SockAddress& address, bool hasPassword,
                       bool open) override {
        notices.push_back(std::string(name) + " at " + address.Format() +
                          (hasPassword ? ", password" : "") + (open ? ", open" : ""));
    }
    JoinResult joinAnswered(const JoinAnswer& given) override {
        answer = given;
        if (!given.accepted()) return given.passwordOk ? JoinResult::refused : JoinResult::tryAgain;
        netSetNetworkState(NetPhase::lobby);
        return JoinResult::joined;
    }
    bool inGameLobby() override { return netPhase() != NetPhase::none && !netGameActive(); }
    void connectionFailed(std::string_view reason) override { told.emplace_back(reason); }
    void hostLeftLobby() override { told.emplace_back("the host has left"); }
    void playerJoined(PacketSockStream& stream, std::string_view name,
                      const SockAddress& address) override {
        PlayerSlot& record = playerSlot(stream.slot) = {};
        record.playerName = name;
        record.type = SlotType::human;
        record.team = stream.slot % 2;
        record.locked = !netGameActive();  // as all have when a game starts
        record.address = address;
        publish(stream.slot);
        for (int i = 0; i < slotCount; ++i) netSendOn(stream, slotRecordPacket(i, playerSlot(i)));
    }
    void playerLeft(int slot) override {
        tell("left", slot);
        playerSlot(slot).type = SlotType::open;
        publish(slot);
    }
    void linkingFailed(std::string_view text) override { told.emplace_back(text); }
    void gameBegins() override {
        timeAtStart = netGetTime();
        netSetGameInProgress(true);
        if (netIsHost()) netSetGameOpen(true);
    }
    void playerJoinedLate(int slot) override {
        tell("late", slot);
        netSendToSlot(slot, Packet(NetMessage::shipName));
    }
    void linkLost(int slot, int other) override { tell("lost " + std::to_string(slot), other); }
    void playerRerouted(int slot) override { tell("rerouted", slot); }
    void notice(std::string_view line) override { notices.emplace_back(line); }
    void message(int slot, Packet& packet) override {
        if (packet.GetCode() == NetMessage::slotRecord) {
            if (const int about = packet.ReadShort(); slotIsValid(about))
                slotRecordRead(playerSlot(about), packet);
        } else if (packet.GetCode() == NetMessage::playerSettings) {
            playerSlot(slot).locked = packet.ReadBool();
            publish(slot);
        } else {
            heard.push_back({slot, packet.GetCode()});
            if (onMessage) onMessage(slot, packet);
        }
    }

    FakeSockets& sockets_;
};

struct NetDevices {
    FakeClock clock;
    FakeSockets sockets;
    Installed<Clock> installedClock{clock};
    Installed<Sockets> installedSockets{sockets};
};

class NetMachines {
    std::optional<NetDevices> own_;
    const bool missionWasLoaded_ = std::exchange(mainShared().missionLoaded, true);
    const int realGame_ = noSlot;

public:
    static constexpr uint32_t firstIp = 0x0A000001;

    NetMachines() : own_(std::in_place), sockets(own_->sockets) {}
    // On a stage, whose game is the so-manieth of the machines.
    explicit NetMachines(int realGame)
        : realGame_(realGame), sockets(static_cast<FakeSockets&>(Sockets::get())) {}
    ~NetMachines() { mainShared().missionLoaded = missionWasLoaded_; }

    NetMachine& add() {
        const int number = static_cast<int>(machines.size());
        return machines.emplace_back(sockets, firstIp + static_cast<uint32_t>(number),
                                     number == realGame_);
    }
    NetMachine* realGame() {
        const auto found = std::ranges::find_if(machines, &NetMachine::isRealGame);
        return found == machines.end() ? nullptr : &*found;
    }
    NetMachine& host() {
        if (!machines.empty()) return machines.front();
        add().run([] {
            netSetHost(true);
            netSetNetworkState(NetPhase::lobby);
            netSession().gameName = "Duel";
            for (PlayerSlot& slot : netSession().slots) slot.type = SlotType::open;
            playerSlot(hostSlot).type = SlotType::human;
            playerSlot(hostSlot).playerName = "Host";
        });
        return machines.front();
    }
    static SockAddress addressOf(const NetMachine& machine) {
        return {.type = NetProtocol::ip, .ipAddress = machine.ip, .ipPort = netStreamPort};
    }
    NetMachine& join(std::string_view name, std::string_view password = "") {
        const SockAddress address = addressOf(host());
        NetMachine& client = add();
        client.run([&] {
            if (netConnectToHost(address)) netSendJoinRequest(name, password);
        });
        settle();
        return client;
    }
    void startGame() {
        host().run(netSendStartLinking);
        settle();
    }
    // As a latecomer does to enter the game.
    static void lock(NetMachine& client) {
        PlayerSlot settings;
        settings.locked = true;
        client.run([&] { netSendToHost(playerSettingsPacket(settings)); });
    }
    void separate(const NetMachine& a, const NetMachine& b) {
        sockets.refused.insert({{a.ip, b.ip}, {b.ip, a.ip}});
    }

    void frame() {
        Clock::get().sleepMicroseconds(10'000);
        for (NetMachine& machine : machines) machine.frame();
    }
    void settle() {
        for (int i = 0; i < 20; ++i) frame();
    }
    void wait(uint32_t milliseconds) {
        Clock::get().sleepMicroseconds(uint64_t{1000} * milliseconds);
        settle();
    }

    FakeSockets& sockets;
    std::list<NetMachine> machines;
};
