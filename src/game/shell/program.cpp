// Varkesh Dromery: the program.
#include "game/shell/gamemain.h"
#include "Wbx/entry.h"

#include <string>

int main(int argc, char** argv) {
    std::string commandLine;
    for (int i = 1; i < argc; ++i) commandLine += (i > 1 ? " " : "") + std::string(argv[i]);
    constexpr int ran = 1;
    return WinMain(commandLine, gameMain) == ran ? 0 : 1;
}
