#include "Wbx/lzss.h"

#include "platform/files.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

constexpr int ringSize = 4096;
constexpr int ringStart = 4078;  // where the first byte goes
constexpr int minMatch = 3, maxMatch = 18;
constexpr ptrdiff_t maxGroupInput = 16, maxGroupOutput = 8 * maxMatch;

// Positions count from the start of a ring, but the decoded bytes themselves are the ring's
// history. Only what lies before the first byte is not among them: blanks, and behind those the
// last 18 places, which hold zeros.
uint8_t beforeStart(ptrdiff_t offset) { return offset >= -ringStart ? ' ' : 0; }

void copyMatch(const uint8_t* start, uint8_t* out, int position, int length, bool roomToSpare) {
    const ptrdiff_t written = out - start;
    ptrdiff_t distance = (ringStart + written - position) & (ringSize - 1);
    if (distance == 0) distance = ringSize;

    if (distance <= written) {
        const uint8_t* from = out - distance;
        if (roomToSpare && distance >= 16) {
            std::memcpy(out, from, 16);
            std::memcpy(out + 16, from + 16, maxMatch - 16);
        } else if (distance == 1) {
            std::memset(out, *from, size_t(length));
        } else {
            for (int i = 0; i < length; ++i) out[i] = from[i];
        }
        return;
    }
    for (int i = 0; i < length; ++i) {
        const ptrdiff_t from = written - distance + i;
        out[i] = from < 0 ? beforeStart(from) : start[from];
    }
}

}  // namespace

std::optional<size_t> lzssDecode(std::span<const uint8_t> stored, std::span<uint8_t> decoded) {
    const uint8_t* in = stored.data();
    const uint8_t* const inEnd = in + stored.size();
    uint8_t* const start = decoded.data();
    uint8_t* const outEnd = start + decoded.size();
    uint8_t* out = start;

    while (in < inEnd) {
        unsigned flags = *in++;
        if (inEnd - in >= maxGroupInput && outEnd - out >= maxGroupOutput) {
            for (int item = 0; item < 8; ++item, flags >>= 1) {
                if (flags & 1) {
                    *out++ = *in++;
                } else {
                    const int length = (in[1] & 0x0F) + minMatch;
                    copyMatch(start, out, in[0] | (in[1] & 0xF0) << 4, length, true);
                    in += 2;
                    out += length;
                }
            }
            continue;
        }
        for (int item = 0; item < 8 && in < inEnd; ++item, flags >>= 1) {
            if (flags & 1) {
                if (out == outEnd) return {};
                *out++ = *in++;
                continue;
            }
            if (inEnd - in < 2) return size_t(out - start);  // the stream ends inside a match
            const int length = (in[1] & 0x0F) + minMatch;
            if (outEnd - out < length) return {};
            copyMatch(start, out, in[0] | (in[1] & 0xF0) << 4, length, false);
            in += 2;
            out += length;
        }
    }
    return size_t(out - start);
}

std::optional<size_t> lzssDecodeToFile(std::span<const uint8_t> stored, FileStream& output) {
    // Two stored bytes give 18 at most.
    std::vector<uint8_t> decoded(stored.size() / 2 * maxMatch + 1);
    const auto size = lzssDecode(stored, decoded);
    if (!size || output.write(decoded.data(), *size) != *size) return {};
    return size;
}
