#include "game/frontend/movie/player.h"

#include "base/reader.h"
#include "game/frontend/movie/sounddifference.h"
#include "platform/clock.h"

#include <algorithm>

namespace {

constexpr size_t mostMarks = 59;
// A damaged file must not stop the game or fill its memory.
constexpr int64_t longestPeriod = 1'000'000;
constexpr uint64_t largestSoundBuffer = 1 << 24;

int64_t now() { return static_cast<int64_t>(Clock::get().microseconds()); }

void sleepUntil(int64_t time) {
    if (const int64_t rest = time - now(); rest > 0)
        Clock::get().sleepMicroseconds(static_cast<uint64_t>(rest));
}

Bytes expandSound(ByteReader& data, size_t length, size_t channels) {
    ByteWriter sound;
    std::array<uint16_t, 2> last{};
    for (size_t sample = 0; sample < length / 2; ++sample) {
        uint16_t& value = last[sample % channels];
        value = sample < channels ? data.u16le()
                                  : static_cast<uint16_t>(value + rlvSoundDifference(data.u8()));
        sound.u16le(value);
    }
    return sound.data;
}

}  // namespace

RlvResult RlvPlayer::PrepMovie(RlvClient client, int x, int y, int audioTrack) {
    *this = {};
    client_ = std::move(client);
    x_ = x;
    y_ = y;
    trackMask_ = 1 << audioTrack;
    const RlvResult result = reader_.open(client_.read);
    prepared_ = result == 0;
    return result;
}

bool RlvPlayer::frameIsDue() const { return period_ == 0 || now() >= due_ - period_ / 4; }

RlvResult RlvPlayer::StepMovie() {
    if (!prepared_) return rlvNotPrepared;
    for (RlvRecord record;;) {
        RlvResult result = reader_.next(record);
        if (result == 0) result = picture_.take(record);
        if (result == 0) result = follow(record);
        if (result != 0) rlvStop();
        if (result != 0 || record.opcode == RlvOpcode::showFrame) return result;
    }
}

void RlvPlayer::rlvStop() {
    rlvSetSoundOff();
    period_ = 0;
    prepared_ = false;
}

void RlvPlayer::rlvSetVolume(int attenuation) {
    client_.attenuation = attenuation;
    if (voice_) voice_->setVolume(attenuation);
}

void RlvPlayer::rlvSetSoundOff() {
    client_.sound = false;
    voice_.reset();
}

RlvResult RlvPlayer::follow(const RlvRecord& record) {
    using enum RlvOpcode;
    switch (record.opcode) {
        case timer:
            startTimer(record);
            break;
        case setUpAudio:
            return setUpSound(record);
        case synchronise:
            RlvPlayer::synchronise();
            break;
        case setUpVideo:
            return fitsScreen() ? rlvFrameShown : rlvTooLarge;
        case showFrame:
            show(record);
            break;
        case audio:
        case silence:
            return writeSound(record);
        default:
            break;
    }
    return rlvFrameShown;
}

// --- Time ---------------------------------------------------------------------------------------

void RlvPlayer::startTimer(const RlvRecord& record) {
    ByteReader data(record.data);
    const int64_t rate = data.u32le(), subdivision = data.u16le();
    const int64_t period = std::min(rate * subdivision + subdivision / 2, longestPeriod);
    if (period == period_) return;
    // What remains of the running period is added, and not slept through.
    due_ = std::clamp(period_ != 0 ? due_ : 0, now(), now() + period_) + period;
    period_ = period;
}

void RlvPlayer::synchronise() {
    if (period_ == 0) return;
    sleepUntil(std::min(due_ - period_ / 4, now() + period_));
    const int64_t late = now() - due_;
    due_ += period_;
    dropNext_ = late > period_ / 4 && !dropNext_;
    if (voice_ && !marks_.empty()) followSound(late > 2 * period_);
}

void RlvPlayer::followSound(bool farBehind) {
    const uint64_t mark = marks_.front();
    marks_.pop_front();
    const auto restartTimer = [this] { due_ = now() + period_ + period_ / 4; };
    if (!voice_->isPlaying()) {
        if (mark >= written_ || written_ - mark > voice_->size()) return;
        played_ = mark;
        voice_->setPlayPosition(mark % voice_->size());
        voice_->play(true);
        return restartTimer();
    }
    if (!farBehind && soundPlayed() < mark) {
        for (const int64_t end = now() + period_; soundPlayed() < mark && now() < end;)
            sleepMilliseconds(1);
        restartTimer();
    }
    if (farBehind || soundPlayed() + voice_->size() / 2 > written_) voice_->stop();
}

uint64_t RlvPlayer::soundPlayed() {
    const size_t size = voice_->size();
    return played_ += (voice_->playPosition() + size - played_ % size) % size;
}

// --- Sound --------------------------------------------------------------------------------------

RlvResult RlvPlayer::setUpSound(const RlvRecord& record) {
    ByteReader data(record.data);
    data.skip(2);
    const int flags = data.u16le();
    const VoiceFormat format{flags & 1 ? 2 : 1, flags & 2 ? 16 : 8, data.u16le()};
    const uint64_t least = record.version >= 1 ? data.u32le() : data.u16le();
    if (data.failed()) return rlvInvalid;
    if (!client_.sound) return rlvFrameShown;
    compressed_ = record.version >= 1 && (flags & 4) && format.bits == 16;
    written_ = played_ = 0;
    marks_.clear();
    const uint64_t size = (least + least / 2) & ~uint64_t{3};
    voice_ = size <= largestSoundBuffer ? DirectSound::get().createVoice(format, size) : nullptr;
    if (!voice_) return rlvNoSoundBuffer;
    voice_->setVolume(client_.attenuation);
    return rlvFrameShown;
}

RlvResult RlvPlayer::writeSound(const RlvRecord& record) {
    ByteReader data(record.data);
    data.skip(2);
    const bool ours = data.u16le() & trackMask_;
    const size_t length = data.u16le();
    if (data.failed()) return rlvInvalid;
    if (!ours || !voice_ || marks_.size() >= mostMarks) return rlvFrameShown;

    const VoiceFormat format = voice_->format();
    Bytes sound;
    if (record.opcode == RlvOpcode::silence) {
        sound.assign(length, format.bits == 8 ? 0x80 : 0);
    } else if (compressed_) {
        sound = expandSound(data, length, static_cast<size_t>(format.channels));
    } else {
        const RlvBytes samples = data.bytes(length);
        sound.assign(samples.begin(), samples.end());
    }
    if (data.failed()) return rlvInvalid;
    voice_->write(written_ % voice_->size(), sound);
    marks_.push_back(written_);
    written_ += sound.size();
    return rlvFrameShown;
}

// --- Picture ------------------------------------------------------------------------------------

int RlvPlayer::shownWidth() const {
    const int width = client_.narrowed ? picture_.width() * 3 / 4 : picture_.width();
    return width & (picture_.trueColor() ? ~7 : ~15);
}

bool RlvPlayer::fitsScreen() const {
    return shownWidth() + std::max(x_, 0) <= client_.screenWidth &&
           picture_.height() + std::max(y_, 0) <= client_.screenHeight;
}

void RlvPlayer::show(const RlvRecord& record) {
    ++shown_;
    ByteReader data(record.data);
    size_t first = std::min<size_t>(data.u16le(), 256);
    size_t count = std::min<size_t>(data.u16le(), 256 - first);
    if (count == 0 && picture_.paletteChanged) first = 0, count = 256;
    picture_.paletteChanged = false;
    if (count > 0)
        client_.setPalette(RlvBytes(picture_.palette).subspan(first * 3, count * 3),
                           static_cast<int>(first));
    if (dropNext_)
        ++dropped_;
    else
        client_.showFrame(picture_, x_ < 0 ? (client_.screenWidth - shownWidth()) / 2 : x_,
                          y_ < 0 ? (client_.screenHeight - picture_.height()) / 2 : y_);
}
