#include "game/zrnet/ping.h"

#include "base/state.h"
#include "base/text.h"
#include "game/picture/aaf.h"
#include "game/text/langstring.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"
#include "platform/clock.h"

namespace {

constexpr uint32_t restMs = 5001;  // from an answer to the next request
constexpr int tableFont = 110;
constexpr uint32_t textColor = 0x001F1F, waitingColor = 0x041D09;

struct Ping {
    bool pending = false, answered = false;
    uint32_t sentTime = 0, answerTime = 0;
    std::optional<int> roundTrip;
};

struct Pings {
    bool shown = false;
    std::array<Ping, slotCount> of;
};
ProgramState<Pings> pings;

Ping& pingOf(int slot) { return pings->of[static_cast<size_t>(slot)]; }
uint32_t now() { return tickCount(); }

bool isPingable(int slot) {
    const PlayerSlot& record = playerSlot(slot);
    return record.human() && slot != netGetOwnSlot() && netIsSlotReachable(slot) &&
           (slot == hostSlot || record.locked);
}

void pingSend(int slot) {
    Ping& ping = pingOf(slot);
    ping = {.pending = true, .sentTime = now(), .roundTrip = ping.roundTrip};
    netSendToSlot(slot, Packet(NetMessage::pingRequest).WriteInt(ping.sentTime));
}

void print(std::string_view text, int x, int y, uint32_t color = textColor) {
    aafPrintToSurface(text, x, y, color, 1.0);
}

std::string timeText(std::optional<int> milliseconds) {
    return milliseconds ? textFormat(langTranslate("%d ms"), *milliseconds) : langTranslate("-");
}

void drawRow(int slot, int y) {
    const PlayerSlot& record = playerSlot(slot);
    const Ping& ping = pingOf(slot);
    const char* name =
        record.playerName.empty() ? langTranslate("none") : record.playerName.c_str();
    std::optional<int> running;
    if (ping.pending)
        running = static_cast<int>((ping.answered ? ping.answerTime : now()) - ping.sentTime);
    const PacketSockStream* const stream = netFindSocketForSlot(slot);
    const auto queued = static_cast<unsigned>(stream ? stream->QueuedBytes() : 0);

    print(textFormat(langTranslate("[%d]"), slot), 200, y);
    print(textFormat(langTranslate("'%s'"), name), 230, y);
    print(timeText(ping.roundTrip), 360, y);
    print(timeText(running), 400, y, ping.answered ? textColor : waitingColor);
    print(langTranslate(record.hostRouted() ? "Routed" : "Connected"), 440, y);
    print(textFormat(langTranslate("%u bytes"), queued), 505, y);
}

}  // namespace

bool netTogglePingDisplay() { return pings->shown = !pings->shown; }

void netDrawPing() {
    if (!pings->shown) return;
    const SelectedFont font(tableFont);
    int y = 180;
    print(langTranslate("Response times:"), 200, y);
    for (int slot = 0; slot < slotCount; ++slot)
        if (isPingable(slot)) drawRow(slot, y += aafGetLineHeight());
}

void pingService() {
    if (!pings->shown) return;
    for (int slot = 0; slot < slotCount; ++slot) {
        const Ping& ping = pingOf(slot);
        const bool due = !ping.pending || (ping.answered && now() - ping.answerTime >= restMs);
        if (due && isPingable(slot)) pingSend(slot);
    }
}

void pingOnRequest(int fromSlot, Packet& packet) {
    netSendToSlot(fromSlot, Packet(NetMessage::pingReply).WriteInt(packet.ReadInt()));
}

void pingOnReply(int fromSlot, Packet& packet) {
    if (!slotIsValid(fromSlot)) return;
    Ping& ping = pingOf(fromSlot);
    ping.sentTime = static_cast<uint32_t>(packet.ReadInt());
    ping.answered = true;
    ping.answerTime = now();
    ping.roundTrip = static_cast<int>(ping.answerTime - ping.sentTime);
}

std::optional<int> pingRoundTrip(int slot) { return pingOf(slot).roundTrip; }

void pingReset(int slot) {
    if (slotIsValid(slot)) pingOf(slot) = {};
}

void pingResetAll() { *pings = {}; }
