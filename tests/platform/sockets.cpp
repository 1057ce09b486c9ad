#include "base/reader.h"
#include "platform/clock.h"
#include "platform/fakesockets.h"

#include <cstdlib>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <unistd.h>

namespace {

using testing::ElementsAre;

struct Heard : SocketListener {
    void socketEvent(SocketHandle socket, SocketEvent event, bool failed) override {
        events.push_back({socket, event, failed});
        if (action) action(socket, event);
    }
    struct Event {
        SocketHandle socket;
        SocketEvent event;
        bool failed;
        bool operator==(const Event&) const = default;
    };
    std::vector<Event> events;
    std::function<void(SocketHandle, SocketEvent)> action;
};

// The system's sockets and the ones for tests keep the same rules.
class SocketsTest : public testing::TestWithParam<bool> {
protected:
    SocketsTest() {
        setenv("VARKESH_ADDRESS", "127.0.0.7", 1);
        if (GetParam()) fake.emplace(memory);
    }
    ~SocketsTest() override {
        for (const SocketHandle socket : opened) Sockets::get().close(socket);
    }
    SocketHandle open(SocketKind kind) {
        opened.push_back(Sockets::get().open(SocketFamily::ip, kind));
        return opened.back();
    }
    bool waitFor(const std::function<bool()>& ready) {
        for (int i = 0; i < 500 && !ready(); ++i) {
            Sockets::get().pump();
            sleepMilliseconds(1);
        }
        return ready();
    }
    // A listening socket on a port that is free.
    SocketHandle host() {
        const SocketHandle socket = open(SocketKind::stream);
        for (port = 26003; port < 26100 && !Sockets::get().bind(socket, port); ++port) continue;
        EXPECT_TRUE(Sockets::get().listen(socket, 8));
        return socket;
    }
    std::string receive(SocketHandle socket) {
        uint8_t buffer[100];
        const int count = Sockets::get().receive(socket, buffer);
        return count < 0 ? std::to_string(count) : std::string(buffer, buffer + count);
    }

    FakeSockets memory;
    std::optional<Installed<Sockets>> fake;
    std::vector<SocketHandle> opened;
    uint16_t port = 0;
    Heard heard;
};

TEST_P(SocketsTest, AStreamConnectsCarriesBytesAndCloses) {
    Sockets& net = Sockets::get();
    const SocketHandle listening = host(), client = open(SocketKind::stream);
    net.select(listening, heard, SocketEvent::accept);
    EXPECT_EQ(net.connect(client, {0x7F000007, port}, false), ConnectState::pending);
    net.select(client, heard, {SocketEvent::connect, SocketEvent::close});
    ASSERT_TRUE(waitFor([&] { return heard.events.size() >= 2; }));
    EXPECT_THAT(heard.events, testing::Contains(Heard::Event{client, SocketEvent::connect, false}));

    NetAddress peer;
    const SocketHandle accepted = net.accept(listening, peer);
    ASSERT_NE(accepted, noSocket);
    opened.push_back(accepted);
    EXPECT_EQ(net.accept(listening, peer), noSocket);
    EXPECT_EQ(receive(accepted), std::to_string(socketWouldBlock));

    heard.events.clear();
    net.select(accepted, heard, {SocketEvent::read, SocketEvent::close});
    EXPECT_EQ(net.send(client, bytesOf("hello")), 5);
    EXPECT_TRUE(net.shutdown(client, SocketDirection::send));
    ASSERT_TRUE(waitFor([&] { return !heard.events.empty(); }));
    EXPECT_EQ(heard.events[0], (Heard::Event{accepted, SocketEvent::read, false}));
    EXPECT_EQ(receive(accepted), "hello");
    heard.events.clear();
    ASSERT_TRUE(waitFor([&] { return !heard.events.empty(); }));
    for (int i = 0; i < 3; ++i) net.pump();
    EXPECT_THAT(heard.events, ElementsAre(Heard::Event{accepted, SocketEvent::close, false}));
    EXPECT_EQ(receive(accepted), "");
}

TEST_P(SocketsTest, AStreamThatIsClosedWithUnreadBytesEndsInOrder) {
    Sockets& net = Sockets::get();
    const SocketHandle listening = host(), client = open(SocketKind::stream);
    ASSERT_EQ(net.connect(client, {0x7F000007, port}, true), ConnectState::connected);
    NetAddress peer;
    SocketHandle accepted = noSocket;
    ASSERT_TRUE(waitFor([&] {
        if (accepted == noSocket) accepted = net.accept(listening, peer);
        return accepted != noSocket;
    }));
    net.send(client, bytesOf("unread"));
    net.send(accepted, bytesOf("bye"));
    net.close(accepted);
    net.select(client, heard, {SocketEvent::read, SocketEvent::close});
    ASSERT_TRUE(waitFor([&] { return !heard.events.empty(); }));
    EXPECT_EQ(receive(client), "bye");
    heard.events.clear();
    ASSERT_TRUE(waitFor([&] { return !heard.events.empty(); }));
    EXPECT_EQ(heard.events[0], (Heard::Event{client, SocketEvent::close, false}));
}

TEST_P(SocketsTest, ARefusedConnectIsTold) {
    const SocketHandle listening = host();
    Sockets::get().close(listening);
    const SocketHandle client = open(SocketKind::stream);
    EXPECT_EQ(Sockets::get().connect(client, {0x7F000007, port}, true), ConnectState::failed);
    const SocketHandle second = open(SocketKind::stream);
    // The system may know it at once.
    if (Sockets::get().connect(second, {0x7F000007, port}, false) == ConnectState::pending) {
        Sockets::get().select(second, heard, SocketEvent::connect);
        ASSERT_TRUE(waitFor([&] { return !heard.events.empty(); }));
        EXPECT_TRUE(heard.events[0].failed);
    }
    EXPECT_EQ(Sockets::get().open(SocketFamily::ipx, SocketKind::stream), noSocket);
}

TEST_P(SocketsTest, ABroadcastReachesTheOtherGamesOnThisMachine) {
    Sockets& net = Sockets::get();
    const SocketHandle first = open(SocketKind::datagram), second = open(SocketKind::datagram);
    ASSERT_TRUE(net.bind(first, 26002));
    setenv("VARKESH_ADDRESS", "127.0.0.8", 1);
    ASSERT_TRUE(net.bind(second, 26002));
    net.setBroadcast(first, true);
    net.select(second, heard, SocketEvent::read);
    EXPECT_EQ(net.sendTo(first, bytesOf("game"), {broadcastIp, 26002}), 4);
    ASSERT_TRUE(waitFor([&] { return !heard.events.empty(); }));
    uint8_t buffer[10];
    NetAddress from;
    EXPECT_EQ(net.receiveFrom(second, buffer, from), 4);
    EXPECT_EQ(from.port, 26002);
}

TEST_P(SocketsTest, AListenerMayCloseWhatIsStillToCome) {
    Sockets& net = Sockets::get();
    const SocketHandle sockets[] = {open(SocketKind::datagram), open(SocketKind::datagram)};
    for (const SocketHandle socket : sockets) {
        ASSERT_TRUE(net.bind(socket, static_cast<uint16_t>(26010 + socket)));
        net.select(socket, heard, SocketEvent::read);
        net.sendTo(socket, bytesOf("x"), {0x7F000007, static_cast<uint16_t>(26010 + socket)});
    }
    heard.action = [&](SocketHandle, SocketEvent) {
        for (const SocketHandle socket : sockets) net.close(socket);
    };
    ASSERT_TRUE(waitFor([&] { return !heard.events.empty(); }));
    net.pump();
    EXPECT_EQ(heard.events.size(), 1u);
}

INSTANTIATE_TEST_SUITE_P(, SocketsTest, testing::Values(false, true),
                         [](const auto& kind) { return kind.param ? "InMemory" : "OfTheSystem"; });

// By itself the system would try again only after twelve more seconds.
TEST(SystemSockets, ALineThatWasDeadIsNoticedSoonWhenItIsGoodAgain) {
    const int listening = socket(AF_INET, SOCK_STREAM, 0);
    int longestWait = 5000;
    if (setsockopt(listening, IPPROTO_TCP, 44, &longestWait, sizeof longestWait) != 0)
        GTEST_SKIP() << "Linux can't limit its wait before 6.15";
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(0x7F000007);
    socklen_t size = sizeof address;
    auto* const plain = reinterpret_cast<sockaddr*>(&address);
    ASSERT_EQ(bind(listening, plain, size) + listen(listening, 1), 0);
    ASSERT_EQ(getsockname(listening, plain, &size), 0);

    setenv("VARKESH_ADDRESS", "127.0.0.7", 1);
    Sockets& net = Sockets::real();
    Heard heard;
    const SocketHandle client = net.open(SocketFamily::ip, SocketKind::stream);
    ASSERT_EQ(net.connect(client, {0x7F000007, ntohs(address.sin_port)}, true),
              ConnectState::connected);
    net.select(client, heard, {SocketEvent::read, SocketEvent::close});
    const int peer = accept(listening, nullptr, nullptr);

    sock_filter nothing = BPF_STMT(BPF_RET | BPF_K, 0);
    const sock_fprog filter{1, &nothing};
    ASSERT_EQ(setsockopt(peer, SOL_SOCKET, SO_ATTACH_FILTER, &filter, sizeof filter), 0);
    net.send(client, bytesOf("hello"));
    char buffer[10];
    const auto arrivesWithin = [&](uint32_t milliseconds) {
        const auto end = tickCount64() + milliseconds;
        while (tickCount64() < end) {
            net.pump();
            if (recv(peer, buffer, sizeof buffer, MSG_DONTWAIT) == 5) return true;
            sleepMilliseconds(10);
        }
        return false;
    };
    EXPECT_FALSE(arrivesWithin(13500));
    setsockopt(peer, SOL_SOCKET, SO_DETACH_FILTER, &filter, sizeof filter);
    EXPECT_TRUE(arrivesWithin(9000));
    net.close(client);
    close(peer);
    close(listening);
}

TEST(FakeSockets, ADeadLineTellsNobody) {
    FakeSockets net;
    const Installed<Sockets> installed(net);
    Heard heard;
    const SocketHandle host = net.open(SocketFamily::ip, SocketKind::stream);
    net.bind(host, 6003);
    net.listen(host, 8);
    const SocketHandle client = net.open(SocketFamily::ip, SocketKind::stream);
    EXPECT_EQ(net.connect(client, {net.interfaces[0], 6003}, true), ConnectState::connected);
    NetAddress peer;
    const SocketHandle accepted = net.accept(host, peer);
    net.capacity = 3;
    EXPECT_EQ(net.send(client, bytesOf("abcde")), 3);
    EXPECT_EQ(net.send(client, bytesOf("de")), socketWouldBlock);
    net.cut(client);
    net.select(accepted, heard, SocketEvent::close);
    net.close(client);
    net.pump();
    EXPECT_TRUE(heard.events.empty());
}

}  // namespace
