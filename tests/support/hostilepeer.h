// A peer that sends whatever it likes, on every kind of stream and in every state of a game.
#pragma once

#include "game/zrnet/link/dispatch.h"
#include "tests/support/netmachines.h"
#include "Wbx/input.h"

class HostilePeer {
public:
    enum class State { asking, lobby, linking, linked, playing, loading, routed, lateJoin, count };
    enum class Role {
        host,
        client,
        linkedClient,
        strangerToHost,
        strangerToClient,
        datagram,
        unframed,
        count
    };

    explicit HostilePeer(State state) : state_(state) { reach(); }
    // On a stage, whose game is the host's or Ann's.
    HostilePeer(State state, bool gameIsHosts) : net(gameIsHosts ? 0 : 1), state_(state) {
        reach();
    }
    ~HostilePeer() {
        for (const SocketHandle socket : unframed_) Sockets::get().close(socket);
        if (NetMachine* const game = net.realGame()) game->run(netEndGame);
    }

    void send(Role role, const Packet& packet) {
        switch (role) {
            case Role::host:
                return host.run([&] { netSendToIncoming(packet); });
            case Role::client:
                for (NetMachine& client : net.machines) client.run([&] { netSendToHost(packet); });
                return;
            case Role::linkedClient:
                return bob.run([&] {
                    netSendToGroup(netSession().PlayerSocketGroup, packet);
                    netSendToGroup(netSession().XConnectedSocketGroup, packet);
                    netSendToIncoming(packet);
                });
            case Role::strangerToHost:
                return call(toHost_, host, packet);
            case Role::strangerToClient:
                return call(toClient_, ann, packet);
            case Role::unframed:
                return bob.run([&] { sendBytes(packet.GetFrame().subspan(3)); });
            default:
                return bob.session.datagramSocket->SendBroadcast(netDatagramPort, packet);
        }
    }

    // For each message the role, the code, a length and the payload. The role's upper bits let a
    // frame pass or not, and the greatest length stands for a payload that fills the frame.
    void play(std::span<const uint8_t> bytes) {
        constexpr uint8_t noFrame = 0x80, wholeFrame = 0x40, oversized = 255;
        while (bytes.size() >= 3) {
            const size_t length = std::min<size_t>(bytes[2], bytes.size() - 3);
            Packet packet(static_cast<NetMessage>(bytes[1] % 80));
            do
                for (const uint8_t byte : bytes.subspan(3, length)) packet.WriteByte(byte);
            while (length == oversized &&
                   packet.GetPayloadLength() + length < Packet::longestPayload);
            send(static_cast<Role>(bytes[0] % 64 % static_cast<int>(Role::count)), packet);
            if (!(bytes[0] & noFrame)) net.frame();
            if (bytes[0] & wholeFrame) playGame();
            bytes = bytes.subspan(3 + length);
        }
        net.settle();
        if (state_ == State::loading) {
            mainShared().missionLoaded = true;
            for (NetMachine& machine : net.machines) machine.run(netProcessQueuedPackets);
        }
        playGame();
        net.wait(31'000);
        playGame();
    }

    NetMachines net;
    NetMachine &host = net.host(), &ann = net.join("Ann"), &bob = net.join("Bob");

private:
    void reach() {
        if (state_ == State::routed) net.separate(ann, bob);
        if (state_ == State::linking) net.sockets.unanswered.insert({ann.ip, bob.ip});
        if (state_ == State::asking) {
            host.session.password = "secret";
            ann.run([this] {
                if (netConnectToHost(net.addressOf(host))) netSendJoinRequest("Ann", "");
            });
            net.settle();
            ann.session.joinPending = true;
        }
        if (state_ < State::linking) return;
        host.run(netSendStartLinking);
        while (state_ == State::linked && host.session.phase != NetPhase::linked) net.frame();
        if (state_ != State::linked) net.settle();
        if (state_ == State::loading) mainShared().missionLoaded = false;
        if (state_ != State::lateJoin) return;
        NetMachine& late = net.join("Cy");
        net.sockets.unanswered.insert({late.ip, bob.ip});
        net.lock(late);
        net.settle();
    }

    // A whole frame of the game on the stage, with its simulation and its scripts.
    void playGame() {
        if (NetMachine* const game = net.realGame()) game->run(winsysPollInput);
    }

    // To everybody who listens, as a stranger who keeps to no frames.
    void sendBytes(std::span<const uint8_t> bytes) {
        for (const NetMachine& machine : net.machines) {
            Sockets& sockets = Sockets::get();
            const SocketHandle socket = sockets.open(SocketFamily::ip, SocketKind::stream);
            (void)sockets.connect(socket, {machine.ip, netStreamPort}, true);
            (void)sockets.send(socket, bytes);
            unframed_.push_back(socket);
        }
    }

    void call(Ref<PacketSockStream>& stream, const NetMachine& whom, const Packet& packet) {
        bob.run([&] {
            if (!stream) {
                stream = &bob.session.Create<PacketSockStream>(NetProtocol::ip);
                if (stream->ConnectNonBlocking(net.addressOf(whom)) != SockResult::ok)
                    stream->Fail();
            }
            stream->Send(packet);
        });
    }

    const State state_;
    Ref<PacketSockStream> toHost_, toClient_;
    std::vector<SocketHandle> unframed_;
};
