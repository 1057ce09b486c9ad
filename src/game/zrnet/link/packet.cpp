#include "game/zrnet/link/packet.h"

#include <algorithm>
#include <bit>
#include <cstring>

static_assert(std::endian::native == std::endian::little, "floats travel as they lie in memory");

Packet::Packet(NetMessage code) : frame_{0, 0, 0, static_cast<uint8_t>(code)} {}

Packet Packet::LoadFrame(std::span<const uint8_t> frame) {
    Packet packet(static_cast<NetMessage>(frame[3]));
    packet.append(frame.subspan(headerSize));
    return packet;
}

size_t Packet::FrameSize(std::span<const uint8_t> header) {
    return static_cast<size_t>(header[0] << 8 | header[1]) + headerSize;
}

// --- Writing

Packet& Packet::append(std::span<const uint8_t> field) {
    if (GetPayloadLength() + field.size() > longestPayload) {
        lostField_ = true;
        return *this;
    }
    frame_.insert(frame_.end(), field.begin(), field.end());
    frame_[0] = static_cast<uint8_t>(GetPayloadLength() >> 8);
    frame_[1] = static_cast<uint8_t>(GetPayloadLength());
    return *this;
}

Packet& Packet::writeBig(uint64_t value, size_t size) {
    auto bytes = std::bit_cast<std::array<uint8_t, 8>>(value);
    std::ranges::reverse(bytes);
    return append(std::span(bytes).last(size));
}

Packet& Packet::WriteInt64(uint64_t value) { return writeBig(value >> 32, 4).writeBig(value, 4); }

Packet& Packet::WriteFloat(float value) {
    return append(std::bit_cast<std::array<uint8_t, 4>>(value));
}

Packet& Packet::WriteDouble(double value) {
    return append(std::bit_cast<std::array<uint8_t, 8>>(value));
}

Packet& Packet::WriteString(std::string_view text) {
    if (text.size() > longestString) {
        lostField_ = true;
        return *this;
    }
    std::vector<uint8_t> field(text.size() + 2);
    field[0] = static_cast<uint8_t>(text.size());
    std::ranges::copy(text, field.begin() + 1);
    return append(field);
}

Packet& Packet::WritePacket(const Packet& inner) {
    if (inner.lostField_ || GetPayloadLength() + 4 + inner.frame_.size() > longestPayload) {
        lostField_ = true;
        return *this;
    }
    return writeBig(inner.frame_.size(), 4).append(inner.frame_);
}

Packet& Packet::WriteAddress(const SockAddress& address) {
    WriteByte(static_cast<int>(address.type))
        .WriteInt(address.ipAddress)
        .WriteShort(address.ipPort);
    return append(address.ipxNetwork).append(address.ipxNode).WriteShort(address.ipxSocket);
}

// --- Reading

void Packet::Rewind() {
    cursor_ = headerSize;
    readFailed_ = false;
}

std::span<const uint8_t> Packet::take(size_t size) {
    if (size > Remaining()) {
        readFailed_ = true;
        return {};
    }
    cursor_ += size;
    return GetFrame().subspan(cursor_ - size, size);
}

uint32_t Packet::readBig(size_t size) {
    uint32_t value = 0;
    for (const uint8_t byte : take(size)) value = value << 8 | byte;
    return value;
}

template <class Plain>
Plain Packet::readPlain() {
    Plain value{};
    if (const auto bytes = take(sizeof value); !bytes.empty())
        std::memcpy(&value, bytes.data(), sizeof value);
    return value;
}

uint64_t Packet::ReadInt64() {
    const uint64_t high = readBig(4);
    return high << 32 | readBig(4);
}

float Packet::ReadFloat() { return readPlain<float>(); }
double Packet::ReadDouble() { return readPlain<double>(); }

std::string Packet::ReadString() {
    const size_t size = Remaining() == 0 ? 2 : frame_[cursor_] + 2u;
    if (size > Remaining() || frame_[cursor_ + size - 1] != 0) {
        readFailed_ = true;
        return {};
    }
    const auto text = take(size).subspan(1);
    return {text.begin(), std::ranges::find(text, 0)};
}

Packet Packet::ReadPacket() {
    const size_t start = cursor_;
    const size_t size = readBig(4);
    if (size >= headerSize && size <= Remaining()) return LoadFrame(take(size));
    cursor_ = start;
    readFailed_ = true;
    return Packet();
}

SockAddress Packet::ReadAddress() {
    SockAddress address;
    address.type = static_cast<NetProtocol>(ReadByte());
    address.ipAddress = readBig(4);
    address.ipPort = static_cast<uint16_t>(readBig(2));
    address.ipxNetwork = readPlain<std::array<uint8_t, 4>>();
    address.ipxNode = readPlain<std::array<uint8_t, 6>>();
    address.ipxSocket = static_cast<uint16_t>(readBig(2));
    return address;
}
