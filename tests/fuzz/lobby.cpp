// Hostile slots, settings and chat against the game room, and the prices that follow from them.
#include "base/state.h"
#include "game/zrnet/lobby/selection.h"
#include "game/zrnet/lobby/slots.h"
#include "game/zrnet/wiring.h"
#include "tests/fuzz/seeds.h"

#include <algorithm>

namespace {

constexpr NetMessage codes[] = {NetMessage::lobbyChat,      NetMessage::slotRecord,
                                NetMessage::playerSettings, NetMessage::gameSettings,
                                NetMessage::slotString,     NetMessage::unlockAll};

}  // namespace

// Whether this machine hosts, then messages: a byte for the code, one for the length, the payload.
extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    Packet settings;
    gameSettingsWrite({}, settings);
    const Packet seeds[] = {Packet().WriteString("Ann").WriteString("1,b:Hello"),
                            slotRecordPacket(1, {}), playerSettingsPacket({}), settings};
    for (uint8_t host = 0; host < 2; ++host) {
        std::vector<uint8_t> bytes{host};
        uint8_t code = 0;
        for (const Packet& packet : seeds) {
            const auto payload = packet.GetFrame().subspan(Packet::headerSize);
            bytes.insert(bytes.end(), {code++, static_cast<uint8_t>(payload.size())});
            bytes.insert(bytes.end(), payload.begin(), payload.end());
        }
        fuzzSeed(*argc, *argv, "lobby-" + std::to_string(host), bytes);
    }
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    stateReset(StateLife::program);
    netSetHost(data[0] & 1);
    playerSlot(1).type = SlotType::human;
    for (size_t at = 1; at + 2 <= size;) {
        Packet packet(codes[data[at] % std::size(codes)]);
        const size_t end = std::min(size, at + 2 + data[at + 1]);
        for (at += 2; at < end; ++at) packet.WriteByte(data[at]);
        netGameListener().message(1, packet);
    }
    gameSettings().shipLists.fill({{"Dear", INT32_MAX}});
    for (int slot = 0; slot < slotCount; ++slot) {
        slotRepairEscort(slot);
        selectionTeamCost(playerSlot(slot), slot);
        slotNextRace(slot);
    }
    return 0;
}
