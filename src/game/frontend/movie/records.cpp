#include "game/frontend/movie/records.h"

#include "base/reader.h"

#include <algorithm>

namespace {

constexpr size_t chunkHeaderSize = 4;
constexpr int mostBlocksAcross = 256;  // more than any screen that movies are shown on

template <class Pixel>
RlvBuffers<Pixel> makeBuffers(int width, int height) {
    const std::vector<Pixel> black(static_cast<size_t>(width * height));
    return {width, height, black, black};
}

void setEntry(std::array<uint8_t, 768>& palette, int index, std::array<int, 3> color) {
    if (index >= 256) return;
    for (size_t part = 0; part < 3; ++part)
        palette[static_cast<size_t>(index) * 3 + part] = static_cast<uint8_t>(color[part] & 63);
}

void readRamps(std::array<uint8_t, 768>& palette, ByteReader& data) {
    const auto level = [](int step, int steps) { return steps > 1 ? step * 63 / (steps - 1) : 0; };
    for (const bool red : {true, false}) {
        const int first = data.u8(), rows = data.u8(), columns = data.u8();
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column)
                setEntry(palette, first + row * columns + column,
                         {red ? level(row, rows) : 0, red ? 0 : level(row, rows),
                          level(column, columns) * 5 / 8});
    }
}

}  // namespace

const char* rlvErrorText(int code) {
    constexpr const char* texts[] = {
        "Movie aborted with special code",
        "Movie aborted",
        "Movie completed normally",
        "Movie completed normally",
        "File I/O error or Unable to allocate I/O buffers",
        "Unable to create timer",
        "Unable to allocate sound buffers",
        "Unable to allocate video buffers",
        "Insufficient screen resolution for movie",
        "Unable to setup graphics mode used by movie",
        "Invalid movie file",
        "Incorrect screen color mode",
        "StepMovie() without PrepMovie()",
        "Unable to initialize DirectDraw",
        "DirectDraw Surface Lost",
        "Unknown movie error code",
    };
    return texts[2 - std::clamp(code, -13, 2)];
}

// --- Records ------------------------------------------------------------------------------------

RlvRead rlvReadFrom(RlvBytes bytes) {
    return [bytes](std::span<uint8_t> destination) mutable {
        const size_t count = std::min(destination.size(), bytes.size());
        std::copy_n(bytes.begin(), count, destination.begin());
        bytes = bytes.subspan(count);
        return count;
    };
}

RlvResult RlvReader::open(RlvRead read) {
    constexpr std::string_view signature("Quenmarch RLV File\x1A", 20);
    read_ = std::move(read);
    std::array<uint8_t, 30> start;
    if (read_(start) != start.size()) return rlvInvalid;
    ByteReader header(start);
    if (header.text(signature.size()) != signature || header.u16le() != 26 ||
        header.u16le() != 0x0100 || header.u16le() != 0x1133)
        return rlvInvalid;
    nextLength_ = header.u16le();
    return readChunk();
}

// With the header of the one after it, which the last chunk may lack.
RlvResult RlvReader::readChunk() {
    if (nextLength_ == -1) return rlvReadFailed;
    const auto length = static_cast<size_t>(nextLength_);
    chunk_.resize(length + chunkHeaderSize);
    const size_t count = read_(chunk_);
    nextLength_ = count == chunk_.size() ? chunk_[length] | chunk_[length + 1] << 8 : -1;
    chunk_.resize(count < length ? 0 : length);
    position_ = 0;
    return count < length ? rlvReadFailed : rlvFrameShown;
}

RlvResult RlvReader::next(RlvRecord& record) {
    ByteReader reader(RlvBytes(chunk_).subspan(position_));
    const size_t length = reader.u16le();
    record.opcode = static_cast<RlvOpcode>(reader.u8());
    record.version = reader.u8();
    record.data = reader.bytes(length);
    if (reader.failed()) return rlvInvalid;
    if (record.opcode == RlvOpcode::end) return rlvEnd;
    position_ += reader.position();
    if (record.opcode != RlvOpcode::endOfChunk) return rlvFrameShown;
    record.data = {};
    return readChunk();
}

// --- The picture --------------------------------------------------------------------------------

RlvResult RlvPicture::take(const RlvRecord& record) {
    using enum RlvOpcode;
    bool valid = true;
    switch (record.opcode) {
        case endOfChunk:
            flagMap_ = blockMap_ = {};
            break;
        case flagMap:
            flagMap_ = record.data;
            break;
        case blockMap:
            blockMap_ = record.data;
            break;
        case setUpVideo:
            return setUp(record);
        case showFrame:
            valid = width() > 0;
            break;
        case videoWords:
        case videoFlagged:
        case videoBlocks:
            valid = width() > 0 && (trueColor_ ? decode(wide_, record) : decode(narrow_, record));
            break;
        case paletteRamps:
        case paletteEntries:
        case packedPalette:
            valid = readPalette(record);
            break;
        default:
            break;
    }
    return valid ? rlvFrameShown : rlvInvalid;
}

RlvResult RlvPicture::setUp(const RlvRecord& record) {
    ByteReader data(record.data);
    const int across = data.u16le(), down = data.u16le();
    bufferCount_ = record.version >= 1 ? data.u16le() : 1;
    const bool trueColor = record.version >= 2 && data.u16le() != 0;
    if (data.failed()) return rlvInvalid;
    if (across == 0 || down == 0) return rlvNoVideoBuffers;
    if (across > mostBlocksAcross || down > mostBlocksAcross) return rlvTooLarge;
    trueColor_ = trueColor;
    narrow_ = trueColor ? RlvBuffers<uint8_t>{} : makeBuffers<uint8_t>(across * 8, down * 8);
    wide_ = trueColor ? makeBuffers<uint16_t>(across * 8, down * 8) : RlvBuffers<uint16_t>{};
    return rlvFrameShown;
}

template <class Pixel>
bool RlvPicture::decode(RlvBuffers<Pixel>& buffers, const RlvRecord& record) {
    ByteReader header(record.data);
    header.skip(4);
    const RlvArea area{header.u16le(), header.u16le(), header.u16le(), header.u16le()};
    const bool swap = header.u16le() & 1;
    if (header.failed()) return false;
    if (swap) buffers.current.swap(buffers.previous);
    const RlvBytes data = record.data.subspan(header.position());
    if (record.opcode == RlvOpcode::videoWords) return rlvDecodeWords(buffers, area, data);
    if (record.opcode == RlvOpcode::videoFlagged)
        return rlvDecodeFlagged(buffers, area, flagMap_, blockMap_, data);
    return record.version >= 3 && rlvDecodeBlocks(buffers, area, blockMap_, data);
}

bool RlvPicture::readPalette(const RlvRecord& record) {
    ByteReader data(record.data);
    const auto readEntry = [&](int index) {
        setEntry(palette, index, {data.u8(), data.u8(), data.u8()});
    };
    if (record.opcode == RlvOpcode::paletteRamps) {
        readRamps(palette, data);
    } else if (record.opcode == RlvOpcode::paletteEntries) {
        const int first = data.u16le(), count = data.u16le();
        for (int index = first; index < std::min(first + count, 256); ++index) readEntry(index);
    } else {
        for (int group = 0; group < 32; ++group)
            for (int bit = 0, mask = data.u8(); bit < 8; ++bit)
                if (mask >> bit & 1) readEntry(8 * group + bit);
    }
    paletteChanged = true;
    return !data.failed();
}

// --- Streams ------------------------------------------------------------------------------------

RlvResult RlvStream::rlvStreamStep() {
    using enum RlvOpcode;
    for (RlvRecord record;;) {
        if (const RlvResult result = reader_.next(record)) return result;
        if (record.opcode == videoWords || record.opcode == videoFlagged) continue;
        if (const RlvResult result = picture_.take(record)) return result;
        if (record.opcode == setUpVideo && (picture_.trueColor() || picture_.bufferCount() != 1))
            return rlvNoVideoBuffers;
        if (record.opcode != showFrame) continue;
        ByteReader data(record.data);
        data.skip(2);
        return data.u16le() == 0 ? rlvFrameShown : rlvInvalid;
    }
}
