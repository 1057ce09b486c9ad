// Twelve players fight for five minutes at the highest bandwidth, once on sockets that delay by
// 100 ms with jitter. Nobody is dropped, each stays within the bandwidth on average, and 95 in 100
// sampled places of a copy lie within one hull length of its owner's ship.
//
// Each player is a process with the whole game, on real sockets with a loopback address of its own.
// Their clocks go in step, frame by frame, so the figures don't depend on this machine's speed. An
// argument gives other seconds.
#include "base/text.h"
#include "bench/limits.h"
#include "engine3d/object.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/order/combatorders.h"
#include "game/core/teams.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/zrnet/link/joining.h"
#include "game/zrnet/link/links.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/sync/sync.h"
#include "platform/clock.h"
#include "platform/sockets.h"
#include "tools/stage/stage.h"

#include <csignal>
#include <numbers>
#include <pthread.h>
#include <random>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr uint32_t bandwidth = 20480, hostIp = 0x7F004D01;
constexpr int frameRate = 30;
constexpr double listenAt = 0.5, joinAt = 1, patience = 60;  // seconds, the last until the fight
constexpr const char* cruisers[] = {"vcru", "acru", "ncru", "dcru", "ccru", "mcru"};

// What the processes know of each other apart from the network.
struct Table {
    struct Player {
        NetPhase phase = NetPhase::none;
        int shipId = 0, copies = 0;  // copies of the others' ships
        Vector position;
        bool attacks = false;
        int lostLinks = 0, samples = 0, nearSamples = 0, frames = 0, hitsHeard = 0;
        double rateSum = 0;
    };
    pthread_barrier_t frame;
    std::array<Player, slotCount> players;
};

// The machine's own, but what a stream sends waits for so long, give or take a third.
class SlowSockets final : public Sockets {
public:
    SlowSockets(uint32_t delayMs, uint32_t seed) : delayMs_(delayMs), random_(seed) {}

    int send(SocketHandle socket, std::span<const uint8_t> bytes) override {
        const auto wait =
            static_cast<uint32_t>(delayMs_ * 2 / 3 + random_() % (delayMs_ * 2 / 3 + 1));
        waiting_[socket].push_back({tickCount() + wait, {bytes.begin(), bytes.end()}});
        flush();
        return static_cast<int>(bytes.size());
    }
    void pump() override {
        flush();
        real().pump();
    }

    SocketHandle open(SocketFamily family, SocketKind kind) override {
        return real().open(family, kind);
    }
    void close(SocketHandle s) override { real().close(s); }
    bool bind(SocketHandle s, uint16_t port) override { return real().bind(s, port); }
    bool listen(SocketHandle s, int backlog) override { return real().listen(s, backlog); }
    SocketHandle accept(SocketHandle s, NetAddress& peer) override {
        return real().accept(s, peer);
    }
    ConnectState connect(SocketHandle s, const NetAddress& to, bool wait) override {
        return real().connect(s, to, wait);
    }
    bool shutdown(SocketHandle s, SocketDirection way) override { return real().shutdown(s, way); }
    int receive(SocketHandle s, std::span<uint8_t> to) override { return real().receive(s, to); }
    int sendTo(SocketHandle, std::span<const uint8_t>, const NetAddress&) override {
        return socketError;
    }
    int receiveFrom(SocketHandle s, std::span<uint8_t> to, NetAddress& from) override {
        return real().receiveFrom(s, to, from);
    }
    void setBroadcast(SocketHandle, bool) override {}
    void setNoDelay(SocketHandle s, bool on) override { real().setNoDelay(s, on); }
    void select(SocketHandle s, SocketListener& listener, SocketEvents events) override {
        real().select(s, listener, events);
    }
    void forget(SocketListener& listener) override { real().forget(listener); }
    std::optional<uint32_t> findHost(std::string_view) override { return {}; }
    std::vector<uint32_t> localAddresses() override { return real().localAddresses(); }

private:
    struct Chunk {
        uint32_t due;
        std::vector<uint8_t> bytes;
    };

    void flush() {
        for (auto& [socket, chunks] : waiting_) {
            while (!chunks.empty() && chunks.front().due <= tickCount()) {
                std::vector<uint8_t>& bytes = chunks.front().bytes;
                const int sent = real().send(socket, bytes);
                if (sent <= 0) break;
                bytes.erase(bytes.begin(), bytes.begin() + sent);
                if (bytes.empty()) chunks.pop_front();
            }
        }
    }

    uint32_t delayMs_;
    std::minstd_rand random_;
    std::map<SocketHandle, std::deque<Chunk>> waiting_;
};

// One process: the least that a lobby has to do, and a cruiser that its captain flies.
class Player final : public SessionListener {
public:
    Player(Table& table, int number, uint32_t delayMs)
        : table_(table),
          own_(table.players[size_t(number)]),
          number_(number),
          sockets_(delayMs, uint32_t(number) + 1) {}

    // Returns only when its game has failed.
    void play(double seconds) {
        setenv("VARKESH_ADDRESS", textFormat("127.0.77.%d", number_ + 1).c_str(), 1);
        Stage stage(
            Stage::Source{"include \"shared/home.script\"\nopenSpace()\n"
                          "board(place(\"Nolvari Cruiser\", \"Onlooker\", 0, 0, 90000, 0))\n"
                          "while 1 { wait 1000 }\n",
                          "limit 9000\n"});
        stage.setFrameRate(frameRate);
        stage.at(listenAt, [this] { openPorts(); });
        stage.at(joinAt + 0.1 * number_, [this] { join(); });
        stage.everyFrame([&] {
            takePart();
            // Without leave-taking: the others would count that as a loss.
            if (own_.frames >= seconds * frameRate ||
                (own_.frames == 0 && stage.seconds() > patience))
                finish(stage);
        });
        std::printf("%s\n", stage.run().failure.c_str());
    }

private:
    // Everybody sees the same table between the two barriers, and so takes each step, up to the
    // last, in the same frame as the others.
    void takePart() {
        own_.phase = netPhase();
        own_.copies = countCopies();
        if (ship_) own_.position = ship_->object->position;
        pthread_barrier_wait(&table_.frame);
        const auto all = [this](auto property, auto value) {
            return std::ranges::count(table_.players, value, property) == slotCount;
        };
        if (own_.frames > 0 || all(&Table::Player::copies, slotCount - 1))
            fight();
        else if (all(&Table::Player::phase, NetPhase::playing))
            launch();
        else if (number_ == 0 && all(&Table::Player::phase, NetPhase::lobby))
            netSendStartLinking();
        pthread_barrier_wait(&table_.frame);
    }

    int countCopies() const {
        return int(std::ranges::count_if(table_.players, [this](const Table::Player& other) {
            return &other != &own_ && shipFindById(other.shipId);
        }));
    }

    void openPorts() {
        netSession().Stop();
        installed_.emplace(sockets_);
        netSession().above = this;
        netSession().Start();
        if (!SetupPorts() || !netStartListening()) std::puts("the ports can't be opened");
    }

    void join() {
        if (number_ > 0) {
            if (netConnectToHost(
                    {.type = NetProtocol::ip, .ipAddress = hostIp, .ipPort = netStreamPort}))
                netSendJoinRequest(textFormat("Player %d", number_), "");
            return;
        }
        netSetHost(true);
        netSetNetworkState(NetPhase::lobby);
        for (PlayerSlot& slot : netSession().slots) slot.type = SlotType::open;
        playerSlot(hostSlot).type = SlotType::human;
    }

    void launch() {
        constexpr float ring = 12000;
        if (ship_) return;
        const float angle = 2 * std::numbers::pi_v<float> * float(number_) / slotCount;
        ship_ = loadShipSystems(cruisers[size_t(number_) % std::size(cruisers)], false,
                                ring * std::cos(angle), 30000, ring * std::sin(angle));
        teamSetRelationship(1, 2, teamEnemy);
        teamSetRelationship(2, 1, teamEnemy);
        ship_->team = 1 + number_ % 2;
        ship_->flags.set(ShipState::invulnerable);  // so that all fight to the end
        ship_->location = shipGetPlayer()->location;
        shipSetId(ship_.get(), own_.shipId = shipNewId());
        peers().netResetMotionSync(ship_.get());
        netInitChildShips(ship_.get());
        netSendShipState(ship_.get());
    }

    void fight() {
        if (own_.frames == 0)
            own_.attacks = orderAttack(GetOrMakeShipAI(ship_.get()),
                                       shipFindById(table_.players[size_t(number_ ^ 1)].shipId));
        ++own_.frames;
        own_.rateSum += netSendRate();
        for (const Table::Player& other : table_.players) {
            if (&other == &own_) continue;
            const Ship* const copy = shipFindById(other.shipId);
            ++own_.samples;
            own_.nearSamples +=
                copy && vectorDistance(copy->object->position, other.position) <= 2 * copy->radius;
        }
    }

    JoinResult joinAnswered(const JoinAnswer& answer) override {
        if (!answer.accepted()) return JoinResult::refused;
        netSetNetworkState(NetPhase::lobby);
        return JoinResult::joined;
    }
    void playerJoined(PacketSockStream& stream, std::string_view,
                      const SockAddress& address) override {
        playerSlot(stream.slot).type = SlotType::human;
        playerSlot(stream.slot).locked = true;
        playerSlot(stream.slot).address = address;
        for (int slot = 0; slot < slotCount; ++slot)
            netSendToAuthorized(slotRecordPacket(slot, playerSlot(slot)));
    }
    void gameBegins() override {
        netSetGameInProgress(true);
        netSession().bandwidthBudget = bandwidth;
    }
    void linkLost(int, int) override { ++own_.lostLinks; }
    void message(int, Packet& packet) override {
        if (packet.GetCode() == NetMessage::slotRecord)
            return slotRecordRead(playerSlot(packet.ReadShort()), packet);
        own_.hitsHeard += packet.GetCode() == NetMessage::shieldDamage;
        netDispatchSyncMessage(packet);
    }

    [[noreturn]] static void finish(const Stage& stage) {
        std::filesystem::remove_all(stage.userFolder().parent_path());
        std::fflush(stdout);
        _exit(0);
    }

    Table& table_;
    Table::Player& own_;
    int number_;
    SlowSockets sockets_;
    std::optional<Installed<Sockets>> installed_;
    Ref<Ship> ship_;
};

// False when one of them has failed. The others would wait for it for ever, and are ended.
bool playAll(Table& table, uint32_t delayMs, double seconds) {
    std::vector<pid_t> running;
    std::fflush(stdout);
    for (int number = 0; number < slotCount; ++number) {
        if (running.emplace_back(fork()) != 0) continue;
        Player(table, number, delayMs).play(seconds);
        std::fflush(stdout);
        _exit(1);
    }
    bool allPlayed = std::erase(running, -1) == 0;
    while (!running.empty()) {
        if (!allPlayed)
            for (const pid_t process : running) kill(process, SIGKILL);
        int status = 0;
        std::erase(running, wait(&status));
        allPlayed = allPlayed && status == 0;
    }
    return allPlayed;
}

void measure(bench::Limits& limits, uint32_t delayMs, double seconds) {
    Table& table = *new (mmap(nullptr, sizeof(Table), PROT_READ | PROT_WRITE,
                              MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Table{};
    pthread_barrierattr_t shared;
    pthread_barrierattr_init(&shared);
    pthread_barrierattr_setpshared(&shared, PTHREAD_PROCESS_SHARED);
    pthread_barrier_init(&table.frame, &shared, slotCount);

    const std::string when = textFormat("delay %u ms: ", delayMs);
    limits.require(when + "all games run", playAll(table, delayMs, seconds));
    double lost = 0, hits = 0, samples = 0, near = 0, highestRate = 0;
    for (const Table::Player& player : table.players) {
        limits.require(when + "every player fights", player.attacks);
        lost += player.lostLinks;
        hits += player.hitsHeard;
        samples += player.samples;
        near += player.nearSamples;
        highestRate = std::max(highestRate, player.rateSum / std::max(player.frames, 1));
    }
    limits.atLeast(when + "hits on other machines' ships", hits, 1);
    limits.atMost(when + "lost links", lost, 0);
    limits.atMost(when + "bytes a second of the busiest player", highestRate, bandwidth);
    limits.atLeast(when + "places within a hull length, in 100", 100 * near / samples, 95);
}

}  // namespace

int main(int argc, char** argv) {
    const double seconds = argc > 1 ? std::atof(argv[1]) : 300;
    bench::Limits limits;
    for (const uint32_t delayMs : {0u, 100u}) measure(limits, delayMs, seconds);
    return limits.exitCode();
}
