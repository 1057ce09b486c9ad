// The machine under the game, held by a test: its files, clock, window, keyboard, mouse and
// process.
#pragma once

#include "platform/fakes.h"
#include "tests/support/datafolder.h"

struct FakeMachine {
    DataFolder folder;
    FakeClock clock;
    FakeWindow window;
    FakeInput input;
    FakeProcess process;

private:
    Installed<Clock> installedClock_{clock};
    Installed<Window> installedWindow_{window};
    Installed<DirectInput> installedInput_{input};
    Installed<Process> installedProcess_{process};
};
