#include "game/picture/bmp.h"

#include "base/reader.h"
#include "game/core/debug.h"
#include "game/core/files.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <string>

namespace {

constexpr uint16_t signature = 0x4D42;  // "BM"
constexpr uint32_t fileHeaderSize = 14, infoHeaderSize = 40;
constexpr uint32_t headerSize = fileHeaderSize + infoHeaderSize;

size_t paddedRow(size_t width) { return (width * 3 + 3) & ~size_t(3); }

// The distance of the rows in a file that has so many bytes for them, 0 when it has too few. Some
// programs fill rows up to four bytes, others don't.
size_t findRowSize(size_t width, size_t height, size_t available) {
    const size_t row = width * 3;
    if (available >= paddedRow(width) * (height - 1) + row) return paddedRow(width);
    return available >= row * height ? row : 0;
}

void reportPlace(int line = __builtin_LINE()) {
    debugPrint("(File %s, line %d)", "game\\Bmp", line);
}

struct Header {
    int width, height;
    uint32_t offset;  // of the rows
};

std::optional<Header> readHeader(DbFile* file, const char* name) {
    std::array<uint8_t, headerSize> headers;
    if (dbfRead(headers.data(), headerSize, 1, file) != 1) {
        debugPrint("Unable to read data from %s.", name);
        return {};
    }
    ByteReader fields(headers);
    if (fields.u16le() != signature) {
        debugPrint("Invalid BMP file format.");
        return {};
    }
    fields.skip(4 + 4);  // file size, reserved
    Header header{};
    header.offset = std::max(fields.u32le(), headerSize);
    if (fields.u32le() != infoHeaderSize) {
        debugPrint("Invalid information header in %s.\n", name);
        return {};
    }
    header.width = fields.i32le();
    header.height = fields.i32le();
    fields.skip(2);  // planes
    if (fields.u16le() != 24) {
        debugPrint("Error:  presently, only 24 bit bmp file support.\n");
        debugPrint("(Caused by %s.)\n", name);
        return {};
    }
    if (fields.u32le() != 0) {
        debugPrint("Error:  presently, only uncompressed bmp file support.\n");
        debugPrint("(Caused by %s.)\n", name);
        return {};
    }
    return header;
}

// Red, green and blue of each pixel; nothing when the file has too few rows.
std::vector<uint8_t> readRows(DbFile* file, const Header& header) {
    const int64_t length = dbfLength(file);
    if (header.width < 1 || header.height < 1 || header.offset >= length) return {};
    const auto width = size_t(header.width), height = size_t(header.height);
    const size_t rowSize = findRowSize(width, height, size_t(length - header.offset));
    if (rowSize == 0 || dbfSeek(file, header.offset, dbfFromStart) != 0) return {};

    std::vector<uint8_t> pixels(width * height * 3), row(rowSize);
    for (size_t y = height; y-- > 0;) {
        if (dbfRead(row.data(), 1, rowSize, file) < width * 3) return {};
        uint8_t* out = &pixels[y * width * 3];
        for (size_t x = 0; x < width * 3; x += 3) {
            out[x] = row[x + 2];
            out[x + 1] = row[x + 1];
            out[x + 2] = row[x];
        }
    }
    return pixels;
}

}  // namespace

RgbImage bmpRead(const GamePath& path) {
    const char* const name = path.c_str();
    const DbFilePtr file = fileOpen(path, "rb");
    if (!file) {
        debugPrint("Unable to open file %s.\n", name);
        reportPlace();
        return {};
    }
    const auto header = readHeader(file, name);
    if (!header) {
        reportPlace();
        return {};
    }
    RgbImage image{header->width, header->height, readRows(file, *header)};
    if (image) return image;
    debugPrint("Unable to read data from %s.", name);
    reportPlace();
    return {};
}

int bmpWrite(std::string_view name, int width, int height, int pitch, const void* pixels,
             BmpChannel red, BmpChannel green, BmpChannel blue) {
    if (width < 1 || height < 1 || !pixels) return 0;
    const std::string nameText(name);
    const size_t rowSize = paddedRow(size_t(width)), size = rowSize * size_t(height);

    ByteWriter bytes;
    bytes.u16le(signature);
    bytes.u32le(uint32_t(headerSize + size));
    bytes.u32le(0);
    bytes.u32le(headerSize);
    bytes.u32le(infoHeaderSize);
    bytes.u32le(uint32_t(width));
    bytes.u32le(uint32_t(height));
    bytes.u16le(1);
    bytes.u16le(24);
    bytes.u32le(0);
    bytes.u32le(uint32_t(size));
    bytes.zeros(16);

    const auto level = [](uint16_t pixel, const BmpChannel& channel) {
        return uint8_t((pixel >> channel.shift & channel.mask) * 255 / std::max(channel.mask, 1u));
    };
    for (int y = height; y-- > 0;) {
        const auto* row = static_cast<const uint8_t*>(pixels) + ptrdiff_t(y) * pitch;
        for (int x = 0; x < width; ++x) {
            uint16_t pixel;
            std::memcpy(&pixel, row + x * 2, sizeof pixel);
            for (const BmpChannel& channel : {blue, green, red}) bytes.u8(level(pixel, channel));
        }
        bytes.zeros(rowSize - size_t(width) * 3);
    }

    DbFilePtr file = fileOpen(name, "wb");
    if (!file) {
        debugPrint("Unable to open file %s.\n", nameText.c_str());
        reportPlace();
        return 0;
    }
    const bool written = dbfWrite(bytes.data.data(), bytes.data.size(), 1, file) == 1;
    if (dbfClose(file.release()) != 0 || !written) {
        debugPrint("Unable to write data to %s.", nameText.c_str());
        reportPlace();
        return 0;
    }
    return 1;
}
