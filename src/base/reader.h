// Bounded reading and writing of binary data, and of text by lines.
//
// A reader never leaves its data: what lies behind the end reads as 0 and sets failed(), so a
// format's reader checks once, after a record. Names tell the byte order: u32be is big-endian.
#pragma once

#include <bit>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

using Bytes = std::vector<uint8_t>;

class ByteReader {
public:
    explicit ByteReader(std::span<const uint8_t> data) : data_(data) {}

    uint8_t u8() { return static_cast<uint8_t>(number<1, false>()); }
    uint16_t u16be() { return static_cast<uint16_t>(number<2, true>()); }
    uint32_t u32be() { return number<4, true>(); }
    uint16_t u16le() { return static_cast<uint16_t>(number<2, false>()); }
    uint32_t u32le() { return number<4, false>(); }
    int16_t i16be() { return static_cast<int16_t>(u16be()); }
    int32_t i32be() { return static_cast<int32_t>(u32be()); }
    int16_t i16le() { return static_cast<int16_t>(u16le()); }
    int32_t i32le() { return static_cast<int32_t>(u32le()); }
    float f32be() { return std::bit_cast<float>(u32be()); }

    // The next bytes; an empty span, and failed(), when there are fewer.
    std::span<const uint8_t> bytes(size_t count);
    std::string text(size_t count);  // so many characters, zeros included
    std::string zeroText();          // up to a zero byte, which is skipped; without one, failed()

    void skip(size_t count) { bytes(count); }
    void seek(size_t position);
    size_t position() const { return position_; }
    size_t size() const { return data_.size(); }
    size_t remaining() const { return data_.size() - position_; }
    bool atEnd() const { return remaining() == 0; }
    bool failed() const { return failed_; }

private:
    template <size_t size, bool big>
    uint32_t number() {
        const auto raw = bytes(size);
        uint32_t value = 0;
        if (raw.empty()) return value;
        for (size_t i = 0; i < size; ++i) value = value << 8 | raw[big ? i : size - 1 - i];
        return value;
    }

    std::span<const uint8_t> data_;
    size_t position_ = 0;
    bool failed_ = false;
};

class ByteWriter {
public:
    void u8(uint8_t value) { data.push_back(value); }
    void u16be(uint16_t value) { number(value, 2, true); }
    void u32be(uint32_t value) { number(value, 4, true); }
    void u16le(uint16_t value) { number(value, 2, false); }
    void u32le(uint32_t value) { number(value, 4, false); }
    void f32be(float value) { u32be(std::bit_cast<uint32_t>(value)); }
    void bytes(std::span<const uint8_t> more);
    void text(std::string_view more);
    void zeros(size_t count) { data.insert(data.end(), count, 0); }

    // Overwrites a number that was not known before, such as a length.
    void setU32be(size_t position, uint32_t value);
    void setU32le(size_t position, uint32_t value);

    Bytes data;

private:
    void number(uint32_t value, size_t size, bool big);
    void setNumber(size_t position, uint32_t value, size_t size, bool big);
};

// The lines of a text, without their ends (LF or CR LF). A last line needs no end.
class LineReader {
public:
    explicit LineReader(std::string_view text) : rest_(text) {}
    std::optional<std::string_view> next();

private:
    std::string_view rest_;
};

inline std::span<const uint8_t> bytesOf(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline std::string_view textOf(std::span<const uint8_t> data) {
    return {reinterpret_cast<const char*>(data.data()), data.size()};
}
