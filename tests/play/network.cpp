// A network game to join: an unseen host waits on this machine with two computer players, and
// starts "Open Accounts" as soon as you have locked your settings.
//
// Choose MULTIPLAYER and TCP/IP; his game appears in the list.
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/screens/layout.h"
#include "tools/stage/liveplayer.h"

#include <cstdio>
#include <unistd.h>

namespace {

using namespace lobbyLayout;

void host(pid_t guest) {
    LivePlayer host("Unseen");
    const auto goesOn = [&] { return host.alive() && getppid() == guest; };
    if (!host.createGame()) return;
    host.click({setup::bandwidth.x + setup::bandwidth.width - 4, setup::bandwidth.y, 2, 16});
    if (!host.confirmSettings()) return;
    for (const int slot : {2, 2, 3, 3}) host.click(room::inRow(room::type, slot));
    while (goesOn() && !host.ask([] { return playerSlot(1).locked; })) sleep(1);
    if (!goesOn() || !host.startWhenAllHaveLocked()) return;
    // The computer flies his ships too.
    while (goesOn()) {
        host.run(R"(var ship = getShipFromSlot(0)
                    if validShipHandle(ship) and getSlotString(0, 31) != "" + ship {
                        setSlotString(0, 31, "" + ship)
                        op_AICommandWith1Arg("WarpingNOTAllowed", ship)
                        op_AICommandWith2Arg("attack", ship, 0)
                    })");
        sleep(1);
    }
}

}  // namespace

int main() {
    const pid_t guest = getpid();
    if (fork() == 0) {
        host(guest);
        return 0;
    }
    setenv("VARKESH_ADDRESS", LivePlayer::nextAddress().c_str(), 1);
    Stage stage(LivePlayer::wholeGame("You"));
    const std::string failure = stage.play().failure;
    if (!failure.empty()) std::puts(failure.c_str());
    return failure.empty() ? 0 : 1;
}
