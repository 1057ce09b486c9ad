// A peer that sends whatever it likes, on every kind of stream and in every state of a game.
#pragma once

#include "tests/support/netmachines.h"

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
        count
    };

    explicit HostilePeer(State state) {
        if (state == State::routed) net.separate(ann, bob);
        if (state == State::linking) net.sockets.unanswered.insert({ann.ip, bob.ip});
        if (state == State::asking) {
            host.session.password = "secret";
            ann.run([this] {
                if (netConnectToHost(net.addressOf(host))) netSendJoinRequest("Ann", "");
            });
            net.settle();
            ann.session.joinPending = true;
        }
        if (state < State::linking) return;
        host.run(netSendStartLinking);
        while (state == State::linked && host.session.phase != NetPhase::linked) net.frame();
        if (state != State::linked) net.settle();
        if (state == State::loading) mainShared().missionLoaded = false;
        if (state != State::lateJoin) return;
        NetMachine& late = net.join("Cy");
        net.sockets.unanswered.insert({late.ip, bob.ip});
        net.lock(late);
        net.settle();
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
            default:
                return bob.session.datagramSocket->SendBroadcast(netDatagramPort, packet);
        }
    }

    // One byte for the state. Then for each message the role, the code, a length and the payload.
    static void play(std::span<const uint8_t> bytes) {
        if (bytes.empty()) return;
        HostilePeer peer(static_cast<State>(bytes[0] % static_cast<int>(State::count)));
        for (bytes = bytes.subspan(1); bytes.size() >= 3;) {
            const size_t length = std::min<size_t>(bytes[2], bytes.size() - 3);
            Packet packet(static_cast<NetMessage>(bytes[1] % 80));
            for (const uint8_t byte : bytes.subspan(3, length)) packet.WriteByte(byte);
            peer.send(static_cast<Role>(bytes[0] % static_cast<int>(Role::count)), packet);
            if (bytes[0] < 128) peer.net.frame();
            bytes = bytes.subspan(3 + length);
        }
        peer.net.settle();
        peer.net.wait(31'000);
    }

    NetMachines net;
    NetMachine &host = net.host(), &ann = net.join("Ann"), &bob = net.join("Bob");

private:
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

    Ref<PacketSockStream> toHost_, toClient_;
};
