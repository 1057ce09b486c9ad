// Plays an RLV movie: keeps its time, streams its sound, and hands each finished frame to its
// client.
//
// The sound leads: a frame waits for it, though for one period at most. A frame that comes late is
// decoded but not shown.
#pragma once

#include "game/frontend/movie/records.h"
#include "platform/directsound.h"

#include <deque>

struct RlvClient {
    RlvRead read;
    std::function<void(const RlvPicture& picture, int x, int y)> showFrame;
    std::function<void(std::span<const uint8_t> triplets, int first)> setPalette;
    int screenWidth = 640, screenHeight = 480;
    bool narrowed = false;  // only three quarters of the width count
    bool sound = true;
    int attenuation = 0;
};

class RlvPlayer {
public:
    // A place below 0 centres the picture. 0 when it can be stepped.
    [[nodiscard]] RlvResult PrepMovie(RlvClient client, int x, int y, int audioTrack);
    bool frameIsDue() const;
    // Up to the next frame, for which it sleeps unless that is due. Any other result ends the
    // movie.
    [[nodiscard]] RlvResult StepMovie();
    void rlvStop();

    void rlvSetVolume(int attenuation);
    void rlvSetSoundOff();
    int framesShown() const { return shown_; }  // with the dropped ones
    int framesDropped() const { return dropped_; }
    const RlvPicture& picture() const { return picture_; }

private:
    RlvResult follow(const RlvRecord& record);
    void startTimer(const RlvRecord& record);
    RlvResult setUpSound(const RlvRecord& record);
    RlvResult writeSound(const RlvRecord& record);
    void synchronise();
    void followSound(bool farBehind);
    uint64_t soundPlayed();
    int shownWidth() const;
    bool fitsScreen() const;
    void show(const RlvRecord& record);

    RlvClient client_;
    RlvReader reader_;
    RlvPicture picture_;
    bool prepared_ = false, dropNext_ = false;
    int x_ = 0, y_ = 0, trackMask_ = 1;
    int shown_ = 0, dropped_ = 0;
    int64_t period_ = 0, due_ = 0;  // microseconds; without a period there is no timer

    std::unique_ptr<SoundVoice> voice_;
    bool compressed_ = false;
    uint64_t written_ = 0, played_ = 0;  // bytes since the sound was set up
    std::deque<uint64_t> marks_;         // where the sound of each coming frame begins
};
