#include "tools/stage/liveplayer.h"

#include "base/text.h"
#include "game/frontend/menu.h"
#include "game/script/calls.h"
#include "game/script/interpret.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/findgame.h"
#include "game/zrnet/lobby/lobby.h"
#include "game/zrnet/lobby/screens/layout.h"
#include "platform/fakes.h"
#include "platform/sockets.h"
#include "platform/window.h"
#include "tools/formats/png.h"
#include "tools/script/assembler.h"

#include <algorithm>
#include <cstdlib>
#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int framesASecond = 30;
constexpr int answerMs = 120'000;  // a frame may load a world
constexpr ScreenArea multiplayerButton{460, 190, 120, 16}, quitButton{460, 248, 120, 16};

Stage* ownStage = nullptr;  // in a player's process

void sendText(int line, std::string_view text) {
    const std::string message = "." + std::string(text);  // an empty one would read as the end
    send(line, message.data(), message.size(), MSG_NOSIGNAL);
}

std::optional<std::string> receiveText(int line, int milliseconds) {
    pollfd waiting{line, POLLIN, 0};
    if (poll(&waiting, 1, milliseconds) <= 0) return {};
    std::string message(65536, '\0');
    const ssize_t size = recv(line, message.data(), message.size(), 0);
    if (size <= 0) return {};
    return message.substr(1, static_cast<size_t>(size - 1));
}

// A cue's line: its first or its second act.
std::string actOut(const char* line) {
    readCues(line + 1).cues.at(static_cast<size_t>(line[0] - '0')).act(ownStage->input());
    return {};
}

std::string runStatements(const char* statements) {
    make::AssembledScript script = make::assembleScript(
        textFormat("proc body {\n%s\n}\nproc asked { return \"\" + body() }", statements),
        "asked.script");
    if (!script.error.empty()) return script.error;
    ScriptProgram* const program = interpretMakeProgram("asked.int", std::move(script.code));
    const OutsideScripts outside;
    ScriptArg result;
    interpretCallProcedureResult(program, interpretFindProcedure(program, "asked"), &result, {});
    interpretFreeProgram(program);
    return result.text;
}

class WalledSockets final : public Sockets {
    SocketHandle open(SocketFamily family, SocketKind kind) override {
        return real().open(family, kind);
    }
    void close(SocketHandle socket) override { real().close(socket); }
    bool bind(SocketHandle socket, uint16_t port) override { return real().bind(socket, port); }
    bool listen(SocketHandle, int) override { return false; }
    SocketHandle accept(SocketHandle, NetAddress&) override { return noSocket; }
    ConnectState connect(SocketHandle socket, const NetAddress& to, bool wait) override {
        constexpr uint16_t closedPort = 9;
        if (host_ == 0) host_ = to.ip;
        return real().connect(socket, {to.ip, to.ip == host_ ? to.port : closedPort}, wait);
    }
    bool shutdown(SocketHandle socket, SocketDirection way) override {
        return real().shutdown(socket, way);
    }
    int send(SocketHandle socket, std::span<const uint8_t> bytes) override {
        return real().send(socket, bytes);
    }
    int receive(SocketHandle socket, std::span<uint8_t> bytes) override {
        return real().receive(socket, bytes);
    }
    int sendTo(SocketHandle socket, std::span<const uint8_t> bytes, const NetAddress& to) override {
        return real().sendTo(socket, bytes, to);
    }
    int receiveFrom(SocketHandle socket, std::span<uint8_t> bytes, NetAddress& from) override {
        return real().receiveFrom(socket, bytes, from);
    }
    void setBroadcast(SocketHandle socket, bool on) override { real().setBroadcast(socket, on); }
    void setNoDelay(SocketHandle socket, bool on) override { real().setNoDelay(socket, on); }
    void select(SocketHandle socket, SocketListener& listener, SocketEvents events) override {
        real().select(socket, listener, events);
    }
    void forget(SocketListener& listener) override { real().forget(listener); }
    void pump() override { real().pump(); }
    std::optional<uint32_t> findHost(std::string_view) override { return {}; }
    std::vector<uint32_t> localAddresses() override { return {}; }

    uint32_t host_ = 0;
};

bool reaches(LivePlayer& player, LobbyScreen screen) {
    return player.waitFor([screen] { return lobbyScreen() == screen; });
}

// Other games on this machine may be in the list too, so a game is named after its host's address.
std::string gameNameAt(std::string_view address) { return "Game " + std::string(address); }

}  // namespace

std::string LivePlayer::nextAddress() {
    static int made = 0;
    const int process = getpid();
    return textFormat("127.%d.%d.%d", 1 + process / 256 % 250, process % 256, 1 + made++ % 250);
}

Stage::Source LivePlayer::wholeGame(std::string_view playerName, std::string switches) {
    return {"include \"../scripts/main.script\"",
            "limit 86400\noption defaultPlayerName = " + std::string(playerName),
            std::move(switches)};
}

LivePlayer::LivePlayer(std::string name, Reach reach, std::string switches)
    : name_(std::move(name)), stage_(wholeGame(name_, std::move(switches))) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends) != 0) std::abort();
    std::fflush(nullptr);
    process_ = fork();
    if (process_ < 0) std::abort();
    if (process_ == 0) play(ends[1], reach);
    close(ends[1]);
    line_ = ends[0];
}

void LivePlayer::play(int line, Reach reach) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    setenv("VARKESH_ADDRESS", address_.c_str(), 1);
    ownStage = &stage_;
    WalledSockets walled;
    const Installed<Sockets> sockets(reach == Reach::walledIn ? walled : Sockets::real());
    lobbySetGameName(gameNameAt(address_));
    stage_.setFrameRate(framesASecond);
    stage_.everyFrame([this, line] { serve(line); });
    stage_.needsNoVerdict();
    const std::string failure = stage_.runLive().failure;
    if (failure.empty()) _exit(0);
    std::fprintf(stderr, "The game of %s has ended: %s\n", name_.c_str(), failure.c_str());
    _exit(1);
}

void LivePlayer::serve(int line) {
    const std::optional<std::string> request = receiveText(line, 0);
    if (!request) return;
    Function function;
    std::memcpy(&function, request->data(), sizeof function);
    sendText(line, function(request->c_str() + sizeof function));
}

std::string LivePlayer::call(Function function, std::string_view argument) {
    if (!alive()) return {};
    sendText(line_, std::string(reinterpret_cast<const char*>(&function), sizeof function) +
                        std::string(argument));
    const std::optional<std::string> answer = receiveText(line_, answerMs);
    if (answer) return *answer;
    died_ = true;
    kill();
    return {};
}

void LivePlayer::kill() {
    if (!alive()) return;
    ::kill(process_, SIGKILL);
    waitpid(std::exchange(process_, 0), nullptr, 0);
    close(line_);
}

void LivePlayer::freeze() {
    if (alive()) ::kill(process_, SIGSTOP);
}

bool LivePlayer::quits() {
    int status = -1;
    if (!alive() || !eventually([&] { return waitpid(process_, &status, WNOHANG) != 0; }))
        return false;
    process_ = 0;
    close(line_);
    return status == 0;
}

void LivePlayer::looksAway(bool away) {
    ask([away] {
        ownStage->input().focus = !away;
        static_cast<FakeWindow&>(Window::get()).activate(!away);
    });
}

void LivePlayer::closesWindow() {
    ask([] { static_cast<FakeWindow&>(Window::get()).requestClose(); });
}

std::string LivePlayer::fault() {
    const std::string failure = ask([] { return ownStage->verdictSoFar().failure; });
    return died_ ? "the process has died or hangs" : failure;
}

bool LivePlayer::eventually(const std::function<bool()>& holds, int seconds) {
    const uint64_t end = tickCount64() + static_cast<uint64_t>(seconds) * 1000;
    while (!holds()) {
        if (tickCount64() > end) return false;
        sleepMilliseconds(20);
    }
    return true;
}

std::string LivePlayer::run(std::string_view statements) { return call(runStatements, statements); }

// --- Mouse and keys. Each step takes a frame of the player's, however slow those are.

void LivePlayer::click(const ScreenArea& area) {
    call(actOut, textFormat("0 0 point %d %d", area.x + area.width / 2, area.y + area.height / 2));
    for (const char* step : {"0 0 left", "1 0 left"}) {
        ask([] {});
        call(actOut, step);
    }
    ask([] {});
    ask([] {});
}

void LivePlayer::hold(std::string_view key, bool down) {
    call(actOut, (down ? "0 0 key " : "1 0 key ") + std::string(key));
}

void LivePlayer::press(std::string_view key) {
    hold(key, true);
    hold(key, false);
}

void LivePlayer::type(std::string_view text) {
    for (const char& character : text)
        press(character == ' ' ? "Space" : std::string_view(&character, 1));
}

void LivePlayer::shoot(const std::string& pngFile) {
    static bool taken;
    call(
        [](const char* file) {
            taken = false;
            ownStage->shoot(
                ownStage->seconds() + 0.3, [name = std::string(file)](const Picture32& picture) {
                    taken = savePng(name, picture.width, picture.height, picture.pixels);
                });
            return std::string();
        },
        pngFile);
    (void)waitFor([] { return taken; });
}

// --- The lobby

bool LivePlayer::openGameList() {
    if (ask([] { return lobbyScreen() == LobbyScreen::gameList; })) return true;
    // The title's buttons unfold one by one.
    const bool opened = eventually([this] {
        if (ask([] { return lobbyScreen() == LobbyScreen::playerName; })) return true;
        if (ask([] { return feShownScreen() == FeScreen::title; })) click(multiplayerButton);
        return !alive();
    });
    if (opened) click(lobbyLayout::playerName::tcp);
    return opened && reaches(*this, LobbyScreen::gameList);
}

bool LivePlayer::createGame(std::string_view password) {
    if (!openGameList()) return false;
    click(lobbyLayout::gameList::create);
    if (!reaches(*this, LobbyScreen::newGame)) return false;
    if (!password.empty()) click(lobbyLayout::newGame::password);
    type(password);
    click(lobbyLayout::newGame::create);
    return reaches(*this, LobbyScreen::quickMatch);
}

bool LivePlayer::confirmSettings() {
    click(lobbyLayout::setup::ok);
    return reaches(*this, LobbyScreen::room);
}

bool LivePlayer::callHost(const LivePlayer& host) {
    if (!openGameList()) return false;
    click(lobbyLayout::gameList::byAddress);
    if (!reaches(*this, LobbyScreen::hostAddress)) return false;
    type(host.address());
    click(lobbyLayout::question::send);
    return true;
}

bool LivePlayer::pickGame(const LivePlayer& host) {
    const Function select = [](const char* name) {
        const auto found = std::ranges::find(gameListNames(), name);
        if (found == gameListNames().end()) return std::string();
        gameListSelect(static_cast<int>(found - gameListNames().begin()));
        return std::string("found");
    };
    if (!openGameList()) return false;
    if (!eventually([&] { return !call(select, gameNameAt(host.address())).empty(); }))
        return false;
    click(lobbyLayout::gameList::join);
    return true;
}

bool LivePlayer::join(const LivePlayer& host) {
    return callHost(host) && reaches(*this, LobbyScreen::room) &&
           waitFor([] { return playerSlot(netGetOwnSlot()).human(); });
}

bool LivePlayer::startWhenAllHaveLocked() {
    const bool locked = waitFor([] {
        const auto unready = [](const PlayerSlot& slot) { return slot.human() && !slot.locked; };
        return std::ranges::none_of(std::span(netSession().slots).subspan(1), unready);
    });
    if (locked) click(lobbyLayout::room::start);
    return locked;
}

void LivePlayer::leaveForGood() {
    click(quitButton);
    if (waitFor([] { return feShownScreen() == FeScreen::quit; })) press("C");  // confirms
}

bool LivePlayer::leaveDebriefing() {
    leaveForGood();
    return waitFor([] { return feShownScreen() == FeScreen::title; });
}
