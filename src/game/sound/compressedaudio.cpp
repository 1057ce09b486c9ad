#include "game/sound/compressedaudio.h"

#include "base/reader.h"

#include <algorithm>
#include <array>
#include <limits>

void CompressedAudio::restart() {
    constexpr size_t headSize = 8;
    decoder_ = {};
    leadIn_.clear();
    leadInPosition_ = 0;
    position_ = 0;
    emptyReads_ = 0;

    source_.seek(0);
    std::array<uint8_t, headSize> head{};
    const size_t count = source_.read(head.data(), head.size());
    ByteReader reader({head.data(), count});
    if (reader.text(4) == "QELD") {
        const size_t length = reader.u32be();
        leadIn_.resize(std::min(length, source_.length - count));
        leadIn_.resize(source_.read(leadIn_.data(), leadIn_.size()));
    } else {
        source_.seek(0);
    }
    AudioStreamHeader header;
    decoder_ = audioStreamOpen(
        [this](void* to, size_t wanted) {
            const size_t read = source_.read(to, wanted);
            if (read == 0) ++emptyReads_;
            return read;
        },
        header);
    const uint64_t bytes = uint64_t{header.sampleCount} * 2;
    length_ = static_cast<int>(std::min<uint64_t>(bytes, std::numeric_limits<int>::max()));
}

size_t CompressedAudio::read(std::span<uint8_t> destination) {
    // The decoder looks a few bits beyond the last byte, and makes silence of what is missing. A
    // file that is shorter than it says must not be silent for hours.
    if (!decoder_ || emptyReads_ > 1) return 0;
    const size_t count = audioStreamRead(decoder_, destination.data(), destination.size());
    const size_t lead = std::min(leadIn_.size() - leadInPosition_, count);
    std::copy_n(leadIn_.begin() + static_cast<std::ptrdiff_t>(leadInPosition_), lead,
                destination.begin());
    leadInPosition_ += lead;
    position_ += static_cast<int>(count);
    return count;
}

void CompressedAudio::skip(int bytes) {
    std::array<uint8_t, 4096> scrap;
    while (bytes > 0) {
        const size_t wanted = std::min(scrap.size(), static_cast<size_t>(bytes));
        const size_t count = read(std::span(scrap).first(wanted));
        if (count == 0) return;
        bytes -= static_cast<int>(count);
    }
}

int CompressedAudio::seek(int offset, int origin) {
    const int64_t base = origin == 1 ? position_ : origin == 2 ? length_ : 0;
    const auto target = static_cast<int>(std::clamp<int64_t>(base + offset, 0, length_));
    if (target <= position_) restart();
    skip(target - position_);
    return position_;
}
