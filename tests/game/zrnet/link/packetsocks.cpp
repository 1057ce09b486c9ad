#include "game/zrnet/link/packetsocks.h"

#include "platform/fakes.h"
#include "platform/fakesockets.h"

#include <algorithm>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Bytes = std::vector<uint8_t>;

// A stream, and its other end as a bare socket.
class StreamTest : public testing::Test {
public:
    StreamTest() {
        test = this;
        manager.Start();
        const SocketHandle door = sockets.open(SocketFamily::ip, SocketKind::stream);
        EXPECT_TRUE(sockets.bind(door, 7) && sockets.listen(door, 1));
        stream = &manager.Create<PacketSockStream>(NetProtocol::ip);
        stream->packetHandler = [](PacketSockStream&, Packet& packet) { test->hear(packet); };
        stream->deathHook = [this] { ++deaths; };
        EXPECT_EQ(stream->ConnectNonBlocking({NetProtocol::ip, 0x7F000001, 7}), SockResult::ok);
        NetAddress from;
        other = sockets.accept(door, from);
    }
    void hear(const Packet& packet) {
        codes.push_back(static_cast<int>(packet.GetCode()));
        if (inHandler) inHandler();
    }
    void frames(int count = 3, uint32_t each = 10) {
        for (int i = 0; i < count; ++i) {
            clock.advance(each);
            sockets.pump();
            manager.Tick();
        }
    }
    void arrive(const Bytes& bytes) {
        sockets.send(other, bytes);
        frames();
    }
    Bytes written() {
        Bytes bytes(100);
        bytes.resize(static_cast<size_t>(std::max(0, sockets.receive(other, bytes))));
        return bytes;
    }

    static inline StreamTest* test;
    FakeClock clock;
    FakeSockets sockets;
    Installed<Clock> installedClock{clock};
    Installed<Sockets> installedSockets{sockets};
    SockManager manager;
    Ref<PacketSockStream> stream;
    SocketHandle other;
    std::vector<int> codes;
    std::function<void()> inHandler;
    int deaths = 0;
};

}  // namespace

TEST_F(StreamTest, CutsFramesHoweverTheyArrive) {
    arrive({0, 0, 0, 5, 0, 0, 0, 1, 0, 1, 9, 6, 42, 0, 2});
    EXPECT_THAT(codes, ElementsAre(5, 6));
    arrive({0, 7, 1});
    arrive({2, 0x3F, 0xFC, 0, 8});
    arrive(Bytes(16380));
    EXPECT_THAT(codes, ElementsAre(5, 6, 7, 8));
    arrive({0x3F, 0xFD, 0, 9});
    EXPECT_FALSE(stream) << "a frame that is too long";
    EXPECT_EQ(deaths, 1);
}

TEST_F(StreamTest, AHandlerMayPollUntilItsOwnStreamIsGone) {
    inHandler = [this] { frames(); };
    frames();
    sockets.send(other, Bytes{0, 0, 0, 5, 0, 0, 0, 6, 0, 0, 0, 7});
    sockets.close(other);
    frames();
    EXPECT_THAT(codes, ElementsAre(5, 6, 7));
    EXPECT_FALSE(stream);
    EXPECT_EQ(deaths, 1);
}

TEST_F(StreamTest, OnlyQueuesWhileItConnects) {
    stream->connectHandler = [](PacketSockStream& self) {
        self.Send(Packet(NetMessage::linkHello));
    };
    stream->Send(Packet(NetMessage::joinRequest));
    clock.advance(6000);
    manager.Tick();
    EXPECT_EQ(stream->state(), SockState::connecting);
    EXPECT_THAT(written(), IsEmpty());
    frames(3, 300);
    EXPECT_THAT(written(), ElementsAre(0, 0, 0, 3, 0, 0, 0, 10));
}

TEST_F(StreamTest, ReadsAfterAStallAndSendsKeepalivesWhenIdle) {
    frames();
    sockets.send(other, Bytes{0, 0, 0, 5});
    for (const uint32_t gap : {250u, 251u}) {
        EXPECT_THAT(codes, IsEmpty());
        clock.advance(gap);
        manager.Tick();
    }
    EXPECT_THAT(codes, ElementsAre(5));
    frames(105, 100);
    EXPECT_THAT(written(), ElementsAre(0, 0, 0, 1, 0, 0, 0, 1));
    stream->Send(Packet(NetMessage::chat).WriteString(std::string(256, 'a')));
    EXPECT_THAT(written(), IsEmpty()) << "it has lost a field";
}

TEST_F(StreamTest, FinishesWhatIsQueuedBeforeItShutsAndDies) {
    sockets.capacity = 5;
    frames();
    stream->Send(Packet(NetMessage::kick).WriteInt(3));
    stream->Finish();
    EXPECT_EQ(stream->QueuedBytes(), 3u);
    arrive({0, 0, 0, 5});
    EXPECT_THAT(written(), ElementsAre(0, 4, 0, 68, 0));
    frames();
    EXPECT_THAT(written(), ElementsAre(0, 0, 3));
    EXPECT_EQ(stream->state(), SockState::shutDown);
    frames(51, 100);
    EXPECT_FALSE(stream);
    EXPECT_THAT(codes, IsEmpty());
    EXPECT_EQ(deaths, 0);
}

TEST_F(StreamTest, APeerThatDoesNotReadIsGivenUp) {
    frames();
    const Packet big = Packet::LoadFrame(Bytes(16384));
    for (int i = 0; i < 512; ++i) stream->Send(big);
    EXPECT_FALSE(stream->dead());
    for (int i = 0; i < 5; ++i) stream->Send(big);
    EXPECT_TRUE(stream->dead());
}

TEST_F(StreamTest, ADatagramIsExactlyOneFrameWithAPayload) {
    auto& socket = manager.Create<PacketSockDGRAM>(NetProtocol::ip);
    ASSERT_EQ(socket.BindDatagram(8), SockResult::ok);
    socket.datagramHandler = [](const SockAddress&, Packet& packet) { test->hear(packet); };
    const SocketHandle sender = sockets.open(SocketFamily::ip, SocketKind::datagram);
    for (const Bytes& bytes :
         {Bytes{0, 0, 0, 4}, {0, 2, 0, 5, 0}, {0, 1, 0, 6, 0, 0}, {0, 1, 0, 7, 0}})
        sockets.sendTo(sender, bytes, {0x7F000001, 8});
    frames(5);
    EXPECT_THAT(codes, ElementsAre(7));
}
