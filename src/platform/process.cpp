#include "platform/process.h"

#include "base/log.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/sdlinput.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <limits.h>
#include <pthread.h>
#include <SDL.h>
#include <signal.h>
#include <sys/prctl.h>
#include <unistd.h>

namespace {

// A byte of the lock file for each name. The system frees it when the file is closed, and two
// locks of one program shut each other out as those of two programs do.
class FileLock : public NamedLock {
public:
    explicit FileLock(int file) : file_(file) {}
    ~FileLock() override {
        if (file_ >= 0) ::close(file_);
    }
    bool take(std::string_view name) const {
        struct flock range {};
        range.l_type = F_WRLCK;
        range.l_whence = SEEK_SET;
        range.l_start = textHash(name);
        range.l_len = 1;
        return fcntl(file_, F_OFD_SETLK, &range) == 0 || (errno != EAGAIN && errno != EACCES);
    }

private:
    int file_;
};

constexpr int crashSignals[] = {SIGABRT, SIGILL, SIGSEGV, SIGBUS, SIGFPE};
void (*crashFunction)(int) = nullptr;
struct sigaction oldActions[std::size(crashSignals)];

void crashed(int signal) {
    // Whatever would have ended the program without us ends it now, a second crash here too.
    for (size_t i = 0; i < std::size(crashSignals); ++i)
        sigaction(crashSignals[i], &oldActions[i], nullptr);
    if (crashFunction) crashFunction(signal);
    raise(signal);
}

class SystemProcess : public Process {
public:
    std::string programPath() override {
        const std::string file = programFile();
        if (file.empty()) return {};
        return std::string(Files::programFolder()) + "\\" + file.substr(file.rfind('/') + 1);
    }

    SystemVersion systemVersion() override { return {}; }

    std::unique_ptr<NamedLock> lockName(std::string_view name) override {
        const std::string path = Files::get().userRoot() + "/lock";
        const int file = ::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
        if (file < 0)
            logLine("%s can't be made, so a second copy of the game is not noticed.", path.c_str());
        auto lock = std::make_unique<FileLock>(file);
        if (file >= 0 && !lock->take(name)) return nullptr;
        return lock;
    }

    bool loadLibrary(Library library) override {
        const Uint32 system = systemOf(library);
        if (system == 0) return true;  // the mixer finds its own device, and runs without one too
        // The library also turns a request of the system to end (SIGTERM, Ctrl+C) into the one that
        // closing the window makes.
        if (SDL_InitSubSystem(system) != 0) {
            std::fprintf(stderr, "%s\n", SDL_GetError());
            return library == Library::input;  // a machine without joysticks is no fault
        }
        std::signal(SIGHUP, [](int) { raise(SIGTERM); });  // its terminal was closed
        if (library != Library::draw || hasDisplay()) return true;
        SDL_QuitSubSystem(system);
        return false;
    }
    void freeLibrary(Library library) override {
        if (library == Library::input) sdlReleaseJoysticks();
        const Uint32 system = systemOf(library);
        if (system != 0 && SDL_WasInit(system) != 0) SDL_QuitSubSystem(system);
    }

    bool errorBox(std::string_view text, std::string_view caption) override {
        const std::string head = caption.empty() ? "" : std::string(caption) + ": ";
        std::fprintf(stderr, "%s%s\n", head.c_str(), std::string(text).c_str());
        // Scripts that test the game have nobody to press the button.
        if (std::getenv("VARKESH_NO_BOXES")) return true;
        if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) return true;
        // The box is a process of its own. Left alone it would hold this one's locks, and keep the
        // next game from starting.
        static const int endsWithUs =
            pthread_atfork(nullptr, nullptr, [] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
        (void)endsWithUs;
        // The window's way to end in order does not work while the box waits.
        const auto onTerm = signal(SIGTERM, SIG_DFL), onInterrupt = signal(SIGINT, SIG_DFL);
        const int error = SDL_ShowSimpleMessageBox(
            SDL_MESSAGEBOX_ERROR, std::string(caption).c_str(), std::string(text).c_str(), nullptr);
        signal(SIGTERM, onTerm);
        signal(SIGINT, onInterrupt);
        return error == 0;
    }

    void debuggerOutput(std::string_view text) override {
        std::fwrite(text.data(), 1, text.size(), stderr);
    }

    void exit(int code) override { std::exit(code); }

    void onCrash(void (*function)(int)) override {
        if (std::exchange(crashFunction, function)) return;
        struct sigaction action {};
        action.sa_handler = crashed;
        action.sa_flags = SA_ONSTACK;
        for (size_t i = 0; i < std::size(crashSignals); ++i)
            sigaction(crashSignals[i], &action, &oldActions[i]);
    }

    void lastWords(int signal) override {
        char text[] = "The game has crashed (signal 00).\n";
        char* digits = std::strchr(text, '0');
        digits[0] = static_cast<char>('0' + signal / 10 % 10);
        digits[1] = static_cast<char>('0' + signal % 10);
        if (write(STDERR_FILENO, text, sizeof text - 1) < 0) return;
    }

private:
    // Without a display SDL draws into memory, which has to be asked for by name.
    static bool hasDisplay() {
        const std::string_view driver = SDL_GetCurrentVideoDriver();
        return std::getenv("SDL_VIDEODRIVER") || (driver != "offscreen" && driver != "dummy");
    }

    static Uint32 systemOf(Library library) {
        if (library == Library::draw) return SDL_INIT_VIDEO;
        return library == Library::input ? SDL_INIT_JOYSTICK : 0;
    }
};

}  // namespace

std::string programFile() {
    char path[PATH_MAX];
    const ssize_t length = readlink("/proc/self/exe", path, sizeof path);
    return length > 0 ? std::string(path, static_cast<size_t>(length)) : std::string();
}

Process& Process::real() {
    static SystemProcess& process = *new SystemProcess;
    return process;
}
