// An RLV movie file as a row of records, and the picture that its video records build.
#pragma once

#include "game/frontend/movie/decoders.h"

#include <array>
#include <functional>

enum RlvResult : int {
    rlvFrameShown = 0,
    rlvEnd = -1,
    rlvReadFailed = -2,
    rlvNoSoundBuffer = -4,
    rlvNoVideoBuffers = -5,
    rlvTooLarge = -6,
    rlvInvalid = -8,
    rlvNotPrepared = -10,
};
const char* rlvErrorText(int code);

enum class RlvOpcode : uint8_t {
    end,
    endOfChunk,
    timer,
    setUpAudio,
    synchronise,
    setUpVideo,
    videoWords,
    showFrame,
    audio,
    silence,
    videoMode,
    paletteRamps,
    paletteEntries,
    packedPalette,
    flagMap,
    blockMap,
    videoFlagged,
    videoBlocks,
};

struct RlvRecord {
    RlvOpcode opcode = RlvOpcode::end;
    int version = 0;
    RlvBytes data;  // until the next chunk is read
};

using RlvRead = std::function<size_t(std::span<uint8_t> destination)>;  // returns how much it got
RlvRead rlvReadFrom(RlvBytes bytes);                                    // which stay the caller's

class RlvReader {
public:
    [[nodiscard]] RlvResult open(RlvRead read);  // the header and the first chunk; 0 when it did
    // 0 with a record, also with the one that ends a chunk; rlvEnd after the last.
    [[nodiscard]] RlvResult next(RlvRecord& record);

private:
    RlvResult readChunk();

    RlvRead read_;
    std::vector<uint8_t> chunk_;
    size_t position_ = 0;
    int nextLength_ = -1;  // -1: the file has ended
};

class RlvPicture {
public:
    // Follows a record about video or palette, and ignores the others; 0 when it could.
    [[nodiscard]] RlvResult take(const RlvRecord& record);

    int width() const { return trueColor_ ? wide_.width : narrow_.width; }
    int height() const { return trueColor_ ? wide_.height : narrow_.height; }
    bool trueColor() const { return trueColor_; }
    int bufferCount() const { return bufferCount_; }
    const std::vector<uint8_t>& indices() const { return narrow_.current; }
    const std::vector<uint16_t>& colors() const { return wide_.current; }  // of 15 bits

    std::array<uint8_t, 768> palette{};  // 0 to 63
    bool paletteChanged = false;

private:
    RlvResult setUp(const RlvRecord& record);
    template <class Pixel>
    bool decode(RlvBuffers<Pixel>& buffers, const RlvRecord& record);
    bool readPalette(const RlvRecord& record);

    RlvBuffers<uint8_t> narrow_;
    RlvBuffers<uint16_t> wide_;
    bool trueColor_ = false;
    int bufferCount_ = 0;
    RlvBytes flagMap_, blockMap_;
};

// A movie without timer and sound, which its owner steps: that of a sprite.
class RlvStream {
public:
    [[nodiscard]] bool rlvStreamOpen(RlvRead read) { return reader_.open(std::move(read)) == 0; }
    [[nodiscard]] RlvResult rlvStreamStep();
    const RlvPicture& picture() const { return picture_; }

private:
    RlvReader reader_;
    RlvPicture picture_;
};
