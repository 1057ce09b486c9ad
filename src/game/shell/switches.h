// The program's command line.
#pragma once

#include <cstdint>
#include <string>

enum class DebugTarget { none, monoScreen, window, file, debugger };

struct Switches {
    DebugTarget debugTarget = DebugTarget::none;
    std::string debugFile = "zrdbg.txt";
    uint32_t debugCategories = 0;  // code 1, art 2, script 4, design 8
    bool software3DSound = false;
    bool textureProfile = true;
    bool secondLog = false;  // "zrdbg2.txt"

    // Incomplete: a switch lacks its argument.
    enum class Outcome { run, showedHelp, unknown, incomplete } outcome = Outcome::run;
};

// Reads the arguments behind the program's name, up to the first that is no switch. What concerns
// the network is handed on at once.
Switches switchesRead(int argc, const char* const* argv);
