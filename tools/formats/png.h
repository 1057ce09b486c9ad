// Pictures for people to look at, as PNG files.
#pragma once

#include "base/reader.h"

#include <array>
#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

// Pixels are 0xRRGGBB, the top row first. False when the file can't be written.
inline bool savePng(const std::string& name, int width, int height,
                    const std::vector<uint32_t>& pixels) {
    const auto crc = [](const Bytes& bytes, size_t from) {
        uint32_t sum = ~0u;
        for (size_t i = from; i < bytes.size(); ++i) {
            sum ^= bytes[i];
            for (int bit = 0; bit < 8; ++bit) sum = sum >> 1 ^ (sum & 1 ? 0xEDB88320u : 0);
        }
        return ~sum;
    };
    ByteWriter file;
    const auto chunk = [&](std::string_view kind, const Bytes& content) {
        file.u32be(static_cast<uint32_t>(content.size()));
        const size_t start = file.data.size();
        file.text(kind);
        file.bytes(content);
        file.u32be(crc(file.data, start));
    };
    file.bytes(std::array<uint8_t, 8>{0x89, 'P', 'N', 'G', 13, 10, 26, 10});
    ByteWriter header;
    header.u32be(static_cast<uint32_t>(width));
    header.u32be(static_cast<uint32_t>(height));
    header.bytes(std::array<uint8_t, 5>{8, 2, 0, 0, 0});
    chunk("IHDR", header.data);

    // Each row is a block that is stored as it is.
    ByteWriter packed;
    packed.u16be(0x7801);
    uint32_t a = 1, b = 0;
    for (int y = 0; y < height; ++y) {
        const auto size = static_cast<uint16_t>(1 + 3 * width);
        packed.u8(y + 1 == height);
        packed.u16le(size);
        packed.u16le(static_cast<uint16_t>(~size));
        const auto put = [&](uint32_t byte) {
            packed.u8(static_cast<uint8_t>(byte));
            a = (a + (byte & 0xFF)) % 65521;
            b = (b + a) % 65521;
        };
        put(0);
        for (int x = 0; x < width; ++x) {
            const uint32_t pixel = pixels[static_cast<size_t>(y * width + x)];
            for (const int shift : {16, 8, 0}) put(pixel >> shift);
        }
    }
    packed.u32be(b << 16 | a);
    chunk("IDAT", packed.data);
    chunk("IEND", {});

    std::FILE* out = std::fopen(name.c_str(), "wb");
    if (!out) return false;
    const bool written = std::fwrite(file.data.data(), file.data.size(), 1, out) == 1;
    return std::fclose(out) == 0 && written;
}
