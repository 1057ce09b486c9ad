#include "Wbx/entry.h"

#include "base/state.h"
#include "platform/process.h"
#include "Wbx/debug.h"
#include "Wbx/input.h"
#include "Wbx/keyboard.h"
#include "Wbx/video.h"
#include "Wbx/windows.h"

#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <utility>

namespace {

struct Entry {
    std::unique_ptr<NamedLock> instance;
    bool active = true;
};
ProgramState<Entry> entry;

constexpr Library libraries[] = {Library::draw, Library::input, Library::sound};

// The last one first.
void freeLibraries(size_t loaded = std::size(libraries)) {
    while (loaded > 0) Process::get().freeLibrary(libraries[--loaded]);
}

// All of them, or none. Returns the one that is missing.
std::optional<Library> loadLibraries() {
    for (size_t i = 0; i < std::size(libraries); ++i) {
        if (Process::get().loadLibrary(libraries[i])) continue;
        freeLibraries(i);
        return libraries[i];
    }
    return {};
}

int refuse(const char* reason) {
    if (reason) std::fprintf(stderr, "%s\n", reason);
    entry->instance.reset();
    return 0;
}

}  // namespace

int WinMain(std::string_view commandLine, GameMain gameMain) {
    entry->instance = Process::get().lockName("WBX95MUTEX");
    if (!entry->instance) return refuse("The game is already running.");
    Window::get().setProcedure(winsysWindowProc);
    if (!winsysCheckWindowsVersion()) return refuse(nullptr);
    if (const auto missing = loadLibraries()) {
        if (missing == Library::draw) return refuse("There is no display.");
        Process::get().errorBox(
            "This program requires Windows 95 with DirectX 3.0a or later or Windows NT version 4.0 "
            "with Service Pack 3 or greater.",
            "Could not load DirectX");
        return refuse(nullptr);
    }
    ArgVector arguments;
    argvInit(arguments);
    if (!argvBuild(arguments, commandLine)) {
        freeLibraries();
        return refuse("The program's file can't be found.");
    }
    Process::get().onCrash(winsysSignalHandler);
    entry->active = true;
    gameMain(arguments.argc, arguments.argv.data());
    argvFree(arguments);
    Window::get().close();
    freeLibraries();
    return 1;
}

void winsysWindowProc(const WindowEvent& event) {
    switch (event.message) {
        case WindowMessage::destroy:
            inputRequestQuit();
            break;
        case WindowMessage::activateApp:
            entry->active = event.active;
            inputSetKeyboardHook(event.active);
            if (event.active) winsysRefreshScreenRect(ScreenRect);
            break;
    }
}

int winsysCheckWindowsVersion() {
    const SystemVersion version = Process::get().systemVersion();
    if (version.platform != 0 && (version.platform != 2 || version.major >= 4)) return 1;
    Process::get().errorBox(
        "This program requires Windows 95 or Windows NT version 4.0 or greater.",
        "Wrong Windows Version");
    return 0;
}

// The window system's memory may be what is damaged, so nothing of it is touched.
void winsysSignalHandler(int signal) { Process::get().lastWords(signal); }

void winsysAddExitHook() {
    static const bool registered = std::atexit(debugCloseLog) == 0;
    (void)registered;
}

bool winsysIsActive() { return entry->active; }

void argvInit(ArgVector& arguments) { arguments = {}; }

int argvBuild(ArgVector& arguments, std::string_view commandLine) {
    argvFree(arguments);
    std::string program = Process::get().programPath();
    if (program.empty()) return 0;
    arguments.strings.push_back(std::move(program));
    bool inWord = false;
    for (const char c : commandLine) {
        const bool isBlank = std::isspace(static_cast<unsigned char>(c));
        if (!isBlank && !inWord) arguments.strings.emplace_back();
        if (!isBlank) arguments.strings.back() += c;
        inWord = !isBlank;
    }
    for (const std::string& argument : arguments.strings)
        arguments.argv.push_back(argument.c_str());
    arguments.argc = static_cast<int>(arguments.argv.size());
    return 1;
}

void argvFree(ArgVector& arguments) { arguments = {}; }
