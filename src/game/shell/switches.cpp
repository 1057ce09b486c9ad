#include "game/shell/switches.h"

#include "base/text.h"
#include "game/core/debug.h"
#include "game/zrnet/netgame.h"

#include <cstdio>

namespace {

constexpr size_t longestDebugFile = 12;

void printUsage(std::string_view program) {
    program.remove_prefix(program.rfind('\\') + 1);
    std::printf("Usage: %.*s [-{switch}]\n", static_cast<int>(program.size()), program.data());
    std::printf("Valid switches:\n");
    std::printf("-h       This screen\n");
    std::printf("-s       turn off sound\n");
    std::printf("-d{f,m,w,-} spew debugging to a file, mono screen, window, or nowhere\n");
    std::printf("-w{0 - 9}   spew debug output for weapons module.  0-9 controls options\n");
}

uint32_t categoryOf(std::string_view name) {
    constexpr std::string_view names[] = {"code", "art", "script", "design"};
    if (textEqualNoCase(name, "all")) return UINT32_MAX;
    for (size_t i = 0; i < std::size(names); ++i)
        if (textEqualNoCase(name, names[i])) return 1u << i;
    return 0;
}

void readDebugTarget(Switches& switches, std::string_view value) {
    switch (value.empty() ? '\0' : value[0]) {
        case 'm':
        case '+':
            switches.debugTarget = DebugTarget::monoScreen;
            break;
        case 'w':
            switches.debugTarget = DebugTarget::window;
            break;
        case 'd':
            switches.debugTarget = DebugTarget::debugger;
            break;
        case '-':
            switches.debugTarget = DebugTarget::none;
            break;
        case 'f':
            switches.debugTarget = DebugTarget::file;
            if (value.size() > 1) switches.debugFile = value.substr(1, longestDebugFile);
            break;
        default:
            break;
    }
}

}  // namespace

Switches switchesRead(int argc, const char* const* argv) {
    Switches switches;
    const std::string_view program = argc > 0 ? argv[0] : "";
    const auto stop = [&](Switches::Outcome outcome) {
        printUsage(program);
        switches.outcome = outcome;
        return switches;
    };

    for (int i = 1; i < argc && argv[i][0] == '-'; ++i) {
        const std::string_view argument = argv[i];
        const std::string_view value = argument.substr(argument.size() < 2 ? 1 : 2);
        const char letter = argument.size() < 2 ? '\0' : argument[1];
        switch (letter) {
            case '3':
                switches.software3DSound = true;
                debugPrint("Using software 3D sound\n");
                break;
            case '?':
            case 'h':
                return stop(Switches::Outcome::showedHelp);
            case 'D':
                switches.debugCategories |= categoryOf(value);
                break;
            case 'E':
                break;
            case 'F':
                switches.secondLog = true;
                break;
            case 'c':
            case 'n':
                if (i + 1 == argc) return stop(Switches::Outcome::incomplete);
                ++i;
                letter == 'c' ? netCmdLineConnect(argv[i]) : netCmdLineName(argv[i]);
                break;
            case 'd':
                readDebugTarget(switches, value);
                break;
            case 's':
                if (value.starts_with('e')) netCmdLineServe();
                break;
            case 't':
                switches.textureProfile = false;
                break;
            default:
                return stop(Switches::Outcome::unknown);
        }
    }
    return switches;
}
