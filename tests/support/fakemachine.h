// The machine under the game, held by a test: its files, clock, window, keyboard, mouse, network
// and process.
#pragma once

#include "platform/fakes.h"
#include "platform/fakesockets.h"
#include "tests/support/datafolder.h"

struct FakeMachine {
    DataFolder folder;
    FakeClock clock;
    FakeWindow window;
    FakeInput input;
    FakeProcess process;
    FakeSockets sockets;

private:
    Installed<Clock> installedClock_{clock};
    Installed<Window> installedWindow_{window};
    Installed<DirectInput> installedInput_{input};
    Installed<Process> installedProcess_{process};
    Installed<Sockets> installedSockets_{sockets};
};
