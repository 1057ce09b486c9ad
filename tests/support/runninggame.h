// The whole game in a test: from gameMain to its return, on machines that the test holds.
//
//     RunningGame game;
//     game.at(10, [] { mainRequestScreenshot(); });
//     game.run();
//
// The game's first script, and other files, can be put into game.folder before. Without a request
// to quit, the window is closed after a while.
#pragma once

#include "base/text.h"
#include "game/core/version.h"
#include "game/shell/gamemain.h"
#include "tests/support/windowsystem.h"
#include "tools/script/assembler.h"

#include <cstdlib>
#include <functional>
#include <string_view>
#include <vector>

class RunningGame : public FakeMachine {
public:
    RunningGame() {
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        folder.put("font0.fon", WindowSystem::font());
        folder.put("qel.cfg", textFormat("version = %s\n", gameVersion));
        folder.put("ships/bird/readme.txt", "the game needs a folder of ships");
        folder.put("objects/bird/readme.txt", "and one of objects");
        script("end");
    }
    ~RunningGame() {
        winsysExit();
        dbCloseAll();
    }

    void script(std::string_view source) {
        const auto assembled = make::assembleScript(source, "main.script");
        EXPECT_EQ(assembled.error, "");
        folder.put("scripts/main.int", assembled.code);
    }
    // At the so-manieth pass of the input poll.
    void at(int pass, std::function<void()> action) {
        ++actionsLeft_;
        window.atPump(pass, [this, action] {
            --actionsLeft_;
            action();
        });
    }

    void run(std::vector<const char*> switches = {}) {
        window.atPump(lastPass, [this] { window.requestClose(); });
        switches.insert(switches.begin(), "C:\\DROMERY\\dromery.exe");
        gameMain(static_cast<int>(switches.size()), switches.data());
        EXPECT_EQ(actionsLeft_, 0) << "actions of the test never ran";
    }
    // The exit code of a game that ends before its time.
    int refusal(std::vector<const char*> switches = {}) {
        try {
            run(std::move(switches));
        } catch (const ProcessExit& exit) {
            return exit.code;
        }
        return -1;
    }

    static constexpr int lastPass = 200;

private:
    int actionsLeft_ = 0;
};
