// A network in memory: everything sent has arrived at once, in order, and events come with the next
// pump. Faults come when a test asks for them.
//
// One process can be a host and its clients: the first of `interfaces` tells which machine is
// calling. A socket belongs to the machine that opened it, and a pump serves that machine only.
#pragma once

#include "platform/sockettable.h"

#include <cstdint>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

struct FakeSocket : SelectedSocket {
    struct Datagram {
        std::vector<uint8_t> bytes;
        NetAddress from;
    };

    SocketKind kind{};
    NetAddress address;
    bool listening = false, broadcast = false, cut = false;
    bool connecting = false, connectFailed = false, stuck = false;
    bool peerClosed = false;  // it sends no more
    SocketHandle peer = noSocket;
    std::deque<uint8_t> stream;
    std::deque<Datagram> datagrams;
    std::deque<SocketHandle> waiting;  // connections to accept
};

class FakeSockets : public SocketTable<FakeSocket> {
public:
    // The line of a stream is dead from now on: nothing arrives, and nobody is told.
    void cut(SocketHandle socket);

    size_t capacity = 65536;  // bytes on their way before a stream would block
    bool loseDatagrams = false;
    bool refuseConnects = false;
    std::set<std::pair<uint32_t, uint32_t>> refused;     // connects from one machine to another
    std::set<std::pair<uint32_t, uint32_t>> unanswered;  // those that never end
    std::map<std::string, uint32_t, std::less<>> hosts;
    std::vector<uint32_t> interfaces{0xC0A80001};

    SocketHandle open(SocketFamily family, SocketKind kind) override;
    void close(SocketHandle socket) override;
    bool bind(SocketHandle socket, uint16_t port) override;
    bool listen(SocketHandle socket, int backlog) override;
    SocketHandle accept(SocketHandle socket, NetAddress& peer) override;
    ConnectState connect(SocketHandle socket, const NetAddress& to, bool wait) override;
    bool shutdown(SocketHandle socket, SocketDirection direction) override;
    int send(SocketHandle socket, std::span<const uint8_t> bytes) override;
    int receive(SocketHandle socket, std::span<uint8_t> bytes) override;
    int sendTo(SocketHandle socket, std::span<const uint8_t> bytes, const NetAddress& to) override;
    int receiveFrom(SocketHandle socket, std::span<uint8_t> bytes, NetAddress& from) override;
    void setBroadcast(SocketHandle socket, bool on) override;
    void setNoDelay(SocketHandle, bool) override {}
    void pump() override;
    std::optional<uint32_t> findHost(std::string_view name) override;
    std::vector<uint32_t> localAddresses() override { return interfaces; }

private:
    uint16_t lastPort_ = 40000;
};
