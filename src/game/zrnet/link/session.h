// This machine's part in a network game of up to twelve players. The host has slot 0.
//
// The session owns the sockets, and sorts its streams into groups by their roles. Its modules:
// announce (games on the local network), joining (handshake, kick, bye), links (between clients),
// netclock, sending, and dispatch (what arrives). All of them work on netSession(). The own slot
// and whether a game is in progress lie in core/netstate.h, where the simulation reads them.
#pragma once

#include "game/core/netstate.h"
#include "game/core/version.h"
#include "game/zrnet/link/listener.h"
#include "game/zrnet/link/netclock.h"
#include "game/zrnet/lobby/slotrecord.h"

#include <bitset>
#include <deque>
#include <map>
#include <optional>

constexpr int hostSlot = 0;
constexpr uint16_t netDatagramPort = 6002, netStreamPort = 6003;
constexpr std::string_view netVersion = gameVersion;  // has to match exactly
constexpr size_t netLongestPlayerName = 11, netLongestGameName = 24;

enum class NetPhase { none, lobby, linking, linked, playing };

enum class LinkStatus : uint8_t { unreported, linked, failed };
struct LinkEntry {
    bool connected = false;                      // on a client: the link that it opened stands
    std::array<LinkStatus, slotCount> status{};  // on the host: what this player has reported
};

struct NetLinks {
    std::map<int, LinkEntry> table;  // the other clients, by slot
    std::array<std::optional<uint32_t>, slotCount> deadlines;
    std::bitset<slotCount> awaited;  // on the host: who has yet to say that he is ready
    std::bitset<slotCount> left;     // who has said goodbye to the game
    // Pairs of clients, the lower slot first, whose link broke in the game. The host finds another
    // way for them at that time.
    std::map<std::pair<int, int>, uint32_t> broken;
    bool readyAfterSync = false;  // once the clock is set: tell the host,
    bool enterAfterSync = false;  // or enter the running game
};

struct SendLog {
    struct Entry {
        uint32_t time;
        size_t bytes;
    };
    std::deque<Entry> entries;
    size_t sum = 0;
};

// Game messages that came before the mission's world.
struct EarlyPackets {
    struct Entry {
        int slot;
        Packet packet;
    };
    std::deque<Entry> entries;
    size_t bytes = 0;
};

struct NetSession : SockManager {
    Ref<PacketSockDGRAM> datagramSocket;
    Ref<PacketSockListenStream> listener;
    Ref<PacketSockStream> hostConnection;
    PacketSockGroupStream IncomingSocketGroup;         // all that the listener has accepted
    PacketSockGroupStream AuthSocketGroup;             // on the host: those that have joined
    PacketSockGroupStream PendingXConnectSocketGroup;  // links to other clients, being opened
    PacketSockGroupStream XConnectedSocketGroup;       // and open, until the game takes them
    PacketSockGroupStream PlayerSocketGroup;           // what game messages travel on

    NetProtocol protocol = NetProtocol::ip;
    NetPhase phase = NetPhase::none;
    bool isHost = false;
    bool joinPending = false;
    bool lateJoiner = false;  // this machine came into a running game

    std::string gameName, password;  // the lobby sets them; a client learns the name when it joins
    std::array<PlayerSlot, slotCount> slots;

    bool announcing = false, gameOpen = false;
    uint32_t lastAnnouncement = 0;
    uint32_t bandwidthBudget = 2000;  // bytes a second

    NetLinks links;
    NetClock clock;
    SendLog sendLog;
    EarlyPackets earlyPackets;
    SessionListener* above = nullptr;  // not owned
};

NetSession& netSession();
// Another session in place of the program's, so that one process can play several machines. Not
// owned; null: the program's again.
void netSessionInstall(NetSession* session);
SessionListener& netAbove();

inline PlayerSlot& playerSlot(int slot) { return netSession().slots.at(static_cast<size_t>(slot)); }
// He has said goodbye, so his connection isn't lost. The slot has to be valid.
inline bool netHasLeft(int slot) { return netSession().links.left.test(static_cast<size_t>(slot)); }

inline bool netIsStarted() { return netSession().started(); }
inline bool netIsHost() { return netSession().isHost; }
void netSetHost(bool host);
inline NetPhase netPhase() { return netSession().phase; }
inline void netSetNetworkState(NetPhase phase) { netSession().phase = phase; }

// Opens the datagram socket anew; the listener and the connection to a host are closed.
[[nodiscard]] bool SetupPorts();
[[nodiscard]] bool netSetProtocol(NetProtocol protocol);  // after a failure there is none
inline NetProtocol netGetProtocol() { return netSession().protocol; }
[[nodiscard]] bool netStartListening();  // every player listens; a client can do without

void netSessionTick();
void netSetGameInProgress(bool inProgress);  // false closes all connections
void netLeaveSession();                      // closes all connections, and nobody here is told
