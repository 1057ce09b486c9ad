// Decodes the game's compressed sounds, music and voices (".acm") into 16-bit samples.
//
// A stream is a grid of coefficients per block, each band coded in its own way, and a filter
// that turns them into samples. It is read in pieces of any size from whatever the caller's
// read function delivers; what is missing at the end reads as zero bits.
#pragma once

#include "Wbx/handle.h"

#include <cstddef>
#include <cstdint>
#include <functional>

struct AudioStream;

using AudioStreamRead = std::function<size_t(void* buffer, size_t count)>;  // 0 at the end

struct AudioStreamHeader {
    uint32_t sampleCount = 0;
    uint16_t first = 0, second = 0;  // for the caller: the decoder does not use them
};

void audioStreamClose(AudioStream*);
using AudioStreamPtr = Handle<AudioStream, audioStreamClose>;

[[nodiscard]] AudioStreamPtr audioStreamOpen(AudioStreamRead read, AudioStreamHeader& header);
// Returns the bytes written, two for each sample: less than asked for at the end, or where the
// stream can't be decoded any further.
size_t audioStreamRead(AudioStream*, void* samples, size_t byteCount);
