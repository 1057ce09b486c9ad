// A compressed sound as a file of 16-bit samples: it is decoded as it is read.
//
// A file may begin with a lead-in, raw samples in place of the first ones of the stream. Going
// back decodes from the start again.
#pragma once

#include "Wbx/audiostream.h"

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

// Where the bytes come from.
struct AudioSource {
    std::function<size_t(void* to, size_t count)> read;
    std::function<void(size_t offset)> seek;
    size_t length = 0;
};

class CompressedAudio {
public:
    explicit CompressedAudio(AudioSource source) : source_(std::move(source)) { restart(); }
    CompressedAudio(const CompressedAudio&) = delete;
    CompressedAudio& operator=(const CompressedAudio&) = delete;

    bool isOpen() const { return static_cast<bool>(decoder_); }  // false: it is something else
    size_t read(std::span<uint8_t> destination);
    // Origin 0: from the start, 1: from here, 2: from the end. Gives the new position.
    int seek(int offset, int origin);
    int tell() const { return position_; }
    int length() const { return length_; }

private:
    void restart();
    void skip(int bytes);

    AudioSource source_;
    AudioStreamPtr decoder_;
    std::vector<uint8_t> leadIn_;
    size_t leadInPosition_ = 0;
    int position_ = 0, length_ = 0;
    int emptyReads_ = 0;  // of the source, since the start
};
