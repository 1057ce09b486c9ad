// One message in its frame: two bytes of payload length, a zero, the code, and the fields.
//
//     netSendToAllPlayers(Packet(NetMessage::alertLevel).WriteInt(id).WriteInt(level));
//
// Fields carry no tags, so the reader has to know their order. Whole numbers are big-endian, floats
// and doubles little-endian. The header is right after every write: there is nothing to finalize.
//
// A field that doesn't fit is left out, and such a packet is never sent. A read past the end gives
// zero and doesn't move. Read into variables first: a call's arguments are evaluated in any order.
#pragma once

#include "game/zrnet/link/address.h"
#include "game/zrnet/link/messages.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

class Packet {
public:
    static constexpr size_t headerSize = 4, longestPayload = 16380, longestString = 255;

    explicit Packet(NetMessage code = NetMessage::none);
    // From a header and at most longestPayload bytes behind it.
    static Packet LoadFrame(std::span<const uint8_t> frame);
    static size_t FrameSize(std::span<const uint8_t> header);  // as that header tells it

    NetMessage GetCode() const { return static_cast<NetMessage>(frame_[3]); }
    std::span<const uint8_t> GetFrame() const { return frame_; }
    size_t GetPayloadLength() const { return frame_.size() - headerSize; }

    Packet& WriteInt(int64_t value) { return writeBig(static_cast<uint64_t>(value), 4); }
    Packet& WriteShort(int value) { return writeBig(static_cast<uint64_t>(value), 2); }
    Packet& WriteByte(int value) { return writeBig(static_cast<uint64_t>(value), 1); }
    Packet& WriteBool(bool value) { return WriteByte(value); }
    Packet& WriteInt64(uint64_t value);
    Packet& WriteFloat(float value);
    Packet& WriteDouble(double value);
    Packet& WriteString(std::string_view text);
    Packet& WritePacket(const Packet& inner);
    Packet& WriteAddress(const SockAddress& address);
    bool LostAField() const { return lostField_; }

    int32_t ReadInt() { return static_cast<int32_t>(readBig(4)); }
    int16_t ReadShort() { return static_cast<int16_t>(readBig(2)); }
    uint8_t ReadByte() { return static_cast<uint8_t>(readBig(1)); }
    bool ReadBool() { return ReadByte() != 0; }
    uint64_t ReadInt64();
    float ReadFloat();
    double ReadDouble();
    std::string ReadString();
    Packet ReadPacket();
    SockAddress ReadAddress();

    size_t Remaining() const { return frame_.size() - cursor_; }
    bool ReadFailed() const { return readFailed_; }  // a read has found no such field
    void Rewind();

private:
    Packet& append(std::span<const uint8_t> field);
    Packet& writeBig(uint64_t value, size_t size);
    std::span<const uint8_t> take(size_t size);  // empty when there are fewer
    uint32_t readBig(size_t size);
    template <class Plain>
    Plain readPlain();

    std::vector<uint8_t> frame_;
    size_t cursor_ = headerSize;
    bool lostField_ = false, readFailed_ = false;
};
