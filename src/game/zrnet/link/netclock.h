// The network's time, in milliseconds: the same on all machines of a game.
//
// It is the host's own clock. A client asks for it every 20 seconds and believes the answers with
// the shortest round trips. It jumps to the first one, slides to later ones over 100 seconds, and
// never runs backwards. Before the first answer it reads 0.
#pragma once

#include <cstdint>

class NetClock {
public:
    bool synced() const { return synced_; }
    uint32_t time() const { return networkTime_; }

    bool readyToSend() const { return !requestOutstanding_ && nextRequestIn_ <= 0; }
    void requestSent(uint32_t now);
    void onAnswer(uint32_t hostTime, uint32_t now);
    void update(uint32_t now);  // every tick, once it is synced

private:
    bool synced_ = false, requestOutstanding_ = false;
    uint32_t requestSentAt_ = 0;
    int64_t nextRequestIn_ = 0;
    uint32_t roundTripBound_ = 1'000'000'000;
    uint32_t baseOffset_ = 0, currentOffset_ = 0;  // from the own clock; sums wrap like the clocks
    int32_t slideDelta_ = 0;
    uint32_t slideStart_ = 0;
    uint32_t networkTime_ = 0;
};

uint32_t netGetTime();
void netSendTimeSyncRequest();  // when one is due
