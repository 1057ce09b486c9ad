#include "game/zrnet/link/packet.h"

#include "game/zrnet/link/netclock.h"
#include "game/zrnet/lobby/slotrecord.h"
#include "platform/fakesockets.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

std::vector<uint8_t> frameOf(const Packet& packet) {
    return {packet.GetFrame().begin(), packet.GetFrame().end()};
}
Packet payload(std::initializer_list<int> bytes) {
    Packet packet(NetMessage::chat);
    for (const int byte : bytes) packet.WriteByte(byte);
    return packet;
}

}  // namespace

TEST(Packet, FieldsHaveTheirBytes) {
    const SockAddress address{NetProtocol::ip, 0x0A000001,          6003,
                              {1, 2, 3, 4},    {5, 6, 7, 8, 9, 10}, 11};
    Packet packet(NetMessage::chat);
    packet.WriteInt(-2).WriteShort(0x102).WriteBool(true).WriteInt64(0x100000002).WriteFloat(1);
    packet.WriteDouble(1).WriteString("ab").WritePacket(Packet(NetMessage::clockRequest));
    packet.WriteAddress(address);
    EXPECT_EQ(frameOf(packet),
              (std::vector<uint8_t>{0, 58, 0, 13,   255,  255, 255, 254, 1,    2,    1,    0, 0,
                                    0, 1,  0, 0,    0,    2,   0,   0,   0x80, 0x3F, 0,    0, 0,
                                    0, 0,  0, 0xF0, 0x3F, 2,   'a', 'b', 0,    0,    0,    0, 4,
                                    0, 0,  0, 14,   1,    10,  0,   0,   1,    0x17, 0x73, 1, 2,
                                    3, 4,  5, 6,    7,    8,   9,   10,  0,    11}));

    Packet read = Packet::LoadFrame(packet.GetFrame());
    EXPECT_EQ(read.ReadInt(), -2);
    EXPECT_EQ(read.ReadShort(), 0x102);
    EXPECT_TRUE(read.ReadBool());
    EXPECT_EQ(read.ReadInt64(), 0x100000002u);
    EXPECT_EQ(read.ReadFloat(), 1);
    EXPECT_EQ(read.ReadDouble(), 1);
    EXPECT_EQ(read.ReadString(), "ab");
    EXPECT_EQ(read.ReadPacket().GetCode(), NetMessage::clockRequest);
    EXPECT_EQ(frameOf(Packet().WriteAddress(read.ReadAddress())),
              frameOf(Packet().WriteAddress(address)));
    EXPECT_FALSE(read.ReadFailed());
    EXPECT_EQ(read.Remaining(), 0u);
}

TEST(Packet, AFieldThatDoesNotFitIsLeftOutAndRemembered) {
    Packet texts;
    EXPECT_FALSE(texts.WriteString(std::string(255, 'a')).LostAField());
    EXPECT_TRUE(texts.WriteString(std::string(256, 'a')).LostAField());
    EXPECT_EQ(texts.GetPayloadLength(), 257u);
    EXPECT_TRUE(Packet().WritePacket(texts).LostAField());

    Packet full = Packet::LoadFrame(std::vector<uint8_t>(4 + 16378));
    EXPECT_EQ(full.WriteInt(1).WriteString("a").GetPayloadLength(), 16378u);
    EXPECT_EQ(full.WriteShort(1).GetPayloadLength(), 16380u);
}

TEST(Packet, AFieldThatIsNotThereReadsAsNothingAndDoesNotMove) {
    Packet cut = payload({7, 8, 9});
    EXPECT_EQ(cut.ReadInt(), 0);
    EXPECT_EQ(cut.ReadFloat(), 0);
    EXPECT_TRUE(cut.ReadFailed());
    EXPECT_EQ(cut.ReadByte(), 7);

    for (Packet text : {payload({}), payload({1, 'a', 'b'}), payload({2, 'a', 0})}) {
        EXPECT_EQ(text.ReadString(), "");
        EXPECT_EQ(text.Remaining(), text.GetPayloadLength());
    }
    EXPECT_EQ(payload({3, 'a', 0, 'b', 0}).ReadString(), "a");
    for (Packet outer : {payload({0, 0, 0, 3, 0, 0, 0}), payload({0, 0, 0, 5, 0, 0, 0, 9}),
                         payload({255, 255, 255, 255, 0, 0, 0, 9})}) {
        EXPECT_THAT(frameOf(outer.ReadPacket()), ElementsAre(0, 0, 0, 0));
        EXPECT_EQ(outer.Remaining(), outer.GetPayloadLength());
    }
}

TEST(SockAddress, IsReadFromNumbersOrAName) {
    FakeSockets sockets;
    const Installed<Sockets> installed(sockets);
    sockets.hosts = {{"256.1.1.1", 0x01010101}, {"hub", 0xC0A80102}};
    const std::pair<const char*, const char*> cases[] = {{"10.0.0.1", "10.0.0.1 port 6003"},
                                                         {"1.2.3.4.5", "2.3.4.5 port 6003"},
                                                         {"256.1.1.1", "1.1.1.1 port 6003"},
                                                         {"hub", "192.168.1.2 port 6003"},
                                                         {"", ""},
                                                         {"1.2.3", ""},
                                                         {"1.2..4", ""},
                                                         {"1.2.3.0004", ""},
                                                         {"1.2.3.4 ", ""}};
    for (const auto& [text, formatted] : cases) {
        SockAddress address{.ipPort = 6003};
        EXPECT_EQ(address.Parse(text) ? address.Format() : "", formatted) << text;
    }
    EXPECT_EQ(SockAddress().Format(), "No protocol");
}

TEST(SlotRecord, TravelsInItsOrderAndIsClampedOnArrival) {
    PlayerSlot sent;
    sent.playerName = "A";
    sent.locked = sent.routed = true;
    sent.type = static_cast<SlotType>(9);
    sent.race = 7, sent.shipIndex = -1, sent.team = 12, sent.escortOf = -5;
    sent.selection = {"B", {-1, 3}, {NAN, 2.0f}, {true}};
    sent.strings[31] = "C";
    Packet packet = slotRecordPacket(4, sent);
    std::vector<uint8_t> bytes{0, 0, 0, 6, 0, 4, 1, 'A', 0, 1, 0, 9};
    bytes.resize(bytes.size() + 19);
    bytes.insert(bytes.end(), {0, 7,    255,  255, 0, 12, 255, 251, 1,    1, 'B', 0, 255, 255, 0,
                               0, 0xC0, 0x7F, 0,   3, 0,  0,   0,   0x40, 1, 0,   0, 0,   0,   0});
    bytes.resize(bytes.size() + 62);
    bytes.insert(bytes.end(), {1, 'C', 0});
    bytes[1] = static_cast<uint8_t>(bytes.size() - 4);
    EXPECT_EQ(frameOf(packet), bytes);

    PlayerSlot got;
    packet.ReadShort();
    slotRecordRead(got, packet);
    EXPECT_TRUE(got.hostRouted());
    EXPECT_THAT((std::array{got.race, got.shipIndex, got.team, got.escortOf}),
                ElementsAre(6, 0, 11, -1));
    EXPECT_THAT(got.selection.counts, ElementsAre(0, 3));
    EXPECT_THAT(got.selection.experience, ElementsAre(1.0f, 1.5f));
    EXPECT_EQ(got.strings[31], "C");
}

TEST(NetClock, JumpsToTheFirstAnswerAndSlidesToBetterOnes) {
    // Also where either machine has been running for weeks.
    for (const uint32_t own : {0u, 0x7FFFFFF0u, 0xFFFFF000u})
        for (const uint32_t host : {0u, 0x90000000u}) {
            NetClock clock;
            const auto ask = [&](uint32_t at, uint32_t roundTrip, uint32_t offset) {
                clock.requestSent(own + at);
                clock.onAnswer(host + at + roundTrip / 2 + offset, own + at + roundTrip);
            };
            const auto offsetAt = [&](uint32_t at) {
                clock.update(own + at);
                return clock.time() - host - at;
            };
            clock.onAnswer(77, own);
            EXPECT_FALSE(clock.synced()) << "nobody has asked";
            ask(1000, 40, 4000);
            EXPECT_EQ(offsetAt(21'039), 4000u);
            EXPECT_FALSE(clock.readyToSend());
            EXPECT_EQ(offsetAt(21'040), 4000u);
            EXPECT_TRUE(clock.readyToSend());

            ask(30'000, 60, 9000);  // too slow, but the bound grows
            EXPECT_EQ(offsetAt(50'000), 4000u);
            ask(59'958, 42, 4100);
            EXPECT_EQ(offsetAt(110'000), 4050u);
            EXPECT_EQ(offsetAt(170'000), 4100u);

            ask(170'000, 10, static_cast<uint32_t>(-500'000));
            EXPECT_EQ(offsetAt(171'000), 3100u) << "it stands still";
        }
}
