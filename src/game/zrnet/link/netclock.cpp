#include "game/zrnet/link/netclock.h"

#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"
#include "platform/clock.h"

#include <algorithm>

namespace {
constexpr int requestPeriodMs = 20'000;
constexpr int64_t slideMs = 100'000;
}  // namespace

void NetClock::requestSent(uint32_t now) {
    requestSentAt_ = now;
    nextRequestIn_ = requestPeriodMs;
    requestOutstanding_ = true;
}

void NetClock::onAnswer(uint32_t hostTime, uint32_t now) {
    if (!std::exchange(requestOutstanding_, false)) return;
    const uint32_t roundTrip = now - requestSentAt_;
    // The bound grows, so that a line that has become slower is believed in the end.
    roundTripBound_ += roundTripBound_ / 256 + 1;
    if (roundTrip > roundTripBound_) return;
    roundTripBound_ = roundTrip;

    const uint32_t offset = hostTime - (requestSentAt_ + roundTrip / 2);
    if (!std::exchange(synced_, true)) {
        currentOffset_ = offset;
        networkTime_ = now + offset;
    }
    slideStart_ = now;
    baseOffset_ = currentOffset_;
    slideDelta_ = static_cast<int32_t>(offset - currentOffset_);
}

void NetClock::update(uint32_t now) {
    const int64_t elapsed = std::min<int64_t>(now - slideStart_, slideMs);
    currentOffset_ = baseOffset_ + static_cast<uint32_t>(slideDelta_ * elapsed / slideMs);
    const auto advance = static_cast<int32_t>(currentOffset_ + now - networkTime_);
    if (advance < 1) return;
    networkTime_ = currentOffset_ + now;
    nextRequestIn_ -= advance;
}

uint32_t netGetTime() { return netIsHost() ? tickCount() : netSession().clock.time(); }

void netSendTimeSyncRequest() {
    NetSession& session = netSession();
    if (!session.hostConnection || !session.clock.readyToSend()) return;
    netSendToHost(Packet(NetMessage::clockRequest));
    session.clock.requestSent(tickCount());
}
