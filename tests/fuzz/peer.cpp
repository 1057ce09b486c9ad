// A hostile peer against the real game, as its host and as a client of his: every code, on every
// kind of stream, in every state, and each of the three players has a ship.
#include "base/log.h"
#include "game/script/interpret.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/life/states.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/zrnet/lobby/lobby.h"
#include "game/zrnet/sync/wire.h"
#include "platform/files.h"
#include "tests/fuzz/ingame.h"
#include "tests/support/hostilepeer.h"
#include "tests/support/shipmessages.h"

#include <filesystem>
#include <map>

namespace {

namespace fs = std::filesystem;
using State = HostilePeer::State;
using Role = HostilePeer::Role;

// The handlers that a mission has, and answers to the calls.
constexpr const char* world = R"(
    include "shared/home.script"
    critical proc heard(id, from, sent, due, text) { if id == 1 { netCallback(from, 2, 0, text) } }
    critical proc joined(slot) { netCallback(slot, 1, 0, getSlotPlayerName(slot)) }
    critical proc lost(a, b) { if b > 0 { removePlayerFromSlot(b) } }
    critical proc switched(a, b, c, d) { postChatMessage("" + getShipFromNetId(d)) }
    critical proc taken(a, b) { postChatMessage("" + getShipFromNetId(b)) }
    openSpace()
    board(place("Nolvari Cruiser", "Onlooker", 0, 0, 90000, 0))
    latejoinhandler(joined)
    shipdisconnecthandler(lost)
    setSwitchShipHandler(switched)
    setTakeOverShiphandler(taken)
    while 1 {
        setNetCallbackHandler(1, heard)
        setNetCallbackHandler(2, heard)
        wait 1
    }
)";

Ship* onlooker = nullptr;
std::array<Ref<Ship>, 3> players;  // the game's own, the other one's, and Bob's
fs::path userFolder;

// Ships take long to load, and so does the player's change to another one. So those that have come
// through an input stay for the next.
bool isFit(const Ship* ship) {
    return ship && shipIsInPlay(ship) && !ship->flags.has(ShipState::exploding) &&
           !ship->flags2.has(ShipState2::hulk) && ship->hull && ship->hull->efficiency > 0.5f;
}

// Each player has a ship, and there is no other.
void makeShips(int ownSlot) {
    if (!isFit(players[0].get())) shipSetPlayerNoNet(nullptr, onlooker);
    for (Ship& ship : ships())
        if (&ship != onlooker && &ship != shipGetCameraShip() &&
            !(std::ranges::count(players, &ship) && isFit(&ship)))
            shipDelete(&ship);
    constexpr const char* classes[] = {"vcru", "ncru", "dcru"};
    const int slots[] = {ownSlot, 1 - ownSlot, 2};
    for (size_t i = 0; i < players.size(); ++i) {
        const float z = 2500 * static_cast<float>(i);
        if (players[i])
            shipPlaceAt(players[i].get(), 0, 0, z);
        else
            players[i] = loadShipSystems(classes[i], false, 0, 0, z);
        shipSetId(players[i].get(), slots[i] << 24 | 1);
    }
    if (shipGetPlayer() != players[0].get()) shipSetPlayerNoNet(nullptr, players[0].get());
}

uint8_t headOf(State state, bool gameIsHosts) {
    return static_cast<uint8_t>(static_cast<int>(state) + (gameIsHosts ? 8 : 0));
}
static_assert(static_cast<int>(State::count) == 8);

void add(std::vector<uint8_t>& bytes, Role role, const Packet& packet) {
    const auto payload = packet.GetFrame().subspan(Packet::headerSize);
    const auto length = static_cast<uint8_t>(std::min<size_t>(payload.size(), 254));
    bytes.insert(bytes.end(),
                 {static_cast<uint8_t>(role), static_cast<uint8_t>(packet.GetCode()), length});
    bytes.insert(bytes.end(), payload.begin(), payload.begin() + length);
}

// What Bob would tell of his ship and the game's, once together and once each.
void seedMessages(int argc, char** argv, bool gameIsHosts) {
    makeShips(gameIsHosts ? 0 : 1);
    const NetState before = std::exchange(netState(), {.gameActive = true, .ownSlot = 2});
    const Role role = gameIsHosts ? Role::client : Role::linkedClient;
    std::vector<uint8_t> all{headOf(State::playing, gameIsHosts)};
    int number = 0;
    netDivertMessages([&](int, const Packet& packet) {
        add(all, role, packet);
        std::vector<uint8_t> one{all[0]};
        add(one, role, packet);
        fuzzSeed(argc, argv, (gameIsHosts ? "to-host-" : "to-client-") + std::to_string(number++),
                 one);
    });
    sendEveryShipMessage(players[2].get(), players[0].get());
    netDivertMessages({});
    netState() = before;
    for (const State state : {State::playing, State::loading, State::routed, State::lateJoin}) {
        all[0] = headOf(state, gameIsHosts);
        fuzzSeed(argc, argv, "ships-" + std::to_string(all[0]), all);
    }
}

void seedStates(int argc, char** argv) {
    for (uint8_t head = 0; head < 16; ++head)
        for (uint8_t role = 0; role < static_cast<int>(Role::count); ++role) {
            std::vector<uint8_t> bytes{head};
            // A slot and a nested chat line, which is also a fair start for most other messages.
            for (uint8_t code = 72; code > 7; --code)
                bytes.insert(bytes.end(), {role, code, 10, 0, 2, 0, 0, 0, 4, 0, 0, 0, 13});
            fuzzSeed(argc, argv, "peer-" + std::to_string(head * 10 + role), bytes);
        }
}

std::map<fs::path, fs::file_time_type> filesOfUser() {
    std::map<fs::path, fs::file_time_type> files;
    for (const auto& entry : fs::recursive_directory_iterator(userFolder.parent_path()))
        files[entry.path()] = entry.last_write_time();
    return files;
}

// The one that the main script would run next.
bool startScriptIsOurs() {
    const std::string name = lobbyGetCurrent();
    if (name.empty()) return true;
    const std::string path = Files::get().find(interpretMapPath(name)).real();
    return path.empty() || path.starts_with(Files::get().dataFolder()) ||
           path.starts_with(userFolder.string());
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    logSetSink([](std::string_view) {});
    return fuzzInGame(*argc, *argv, {world, "limit 1e12"}, [=](const Stage& stage) {
        onlooker = shipGetPlayer();
        shipSetInvulnerableFlag(onlooker, true);
        userFolder = stage.userFolder();
        seedStates(*argc, *argv);
        for (const bool gameIsHosts : {false, true}) seedMessages(*argc, *argv, gameIsHosts);
    });
}

// One byte for the state and for who the game is, then what HostilePeer plays.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const bool gameIsHosts = data[0] & 8;
    makeShips(gameIsHosts ? 0 : 1);
    const auto before = filesOfUser();
    HostilePeer(static_cast<State>(data[0] & 7), gameIsHosts).play({data + 1, size - 1});
    if (inputQuitRequested()) fuzzFinding("the game ends");
    if (filesOfUser() != before) fuzzFinding("a file was touched");
    if (!startScriptIsOurs()) fuzzFinding("a script from outside would start");
    return 0;
}
