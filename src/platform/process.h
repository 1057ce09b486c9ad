// The running program as the system sees it: where it lies, whether another copy runs, messages
// to the player, diagnostics, and how it ends.
#pragma once

#include "platform/device.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

// A name that only one running program with the same user's folder can hold. It is free again
// when the lock is destroyed or the process ends, however it ends.
class NamedLock {
public:
    virtual ~NamedLock() = default;
};

// The parts of the machine without which the game can't start.
enum class Library { draw, input, sound };

struct SystemVersion {
    int platform = 2;  // 0: an add-on without devices of its own, 2: a system of its own
    int major = 4;
};

// The program's file on this machine; empty when the system doesn't tell.
std::string programFile();

class Process : public MachineDevice<Process> {
public:
    static Process& real();
    virtual ~Process() = default;

    // The program file, named as the game writes paths: in the program folder, with backslashes.
    virtual std::string programPath() = 0;
    virtual SystemVersion systemVersion() = 0;

    // Null when another one holds the name.
    virtual std::unique_ptr<NamedLock> lockName(std::string_view name) = 0;

    // Makes a part of the machine ready; false, with a reason on stderr, when there is none.
    [[nodiscard]] virtual bool loadLibrary(Library library) = 0;
    virtual void freeLibrary(Library library) = 0;

    // An error that the player has to see: a box over everything, and a line on stderr. Without a
    // display, or with VARKESH_NO_BOXES set, only the line. False when the system has no box, as on
    // a desktop without its old fonts.
    virtual bool errorBox(std::string_view text, std::string_view caption) = 0;
    // A line for whoever watches the program at work.
    virtual void debuggerOutput(std::string_view text) = 0;

    // Ends the process in order: exit hooks run and the screen is given back.
    [[noreturn]] virtual void exit(int code) = 0;

    // Called once with the signal's number when the program has crashed (abort, illegal
    // instruction, bad memory access) and before the signal ends it. The function may only take
    // steps that are safe in a broken program.
    virtual void onCrash(void (*function)(int signal)) = 0;
    // Tells on stderr why the program ends, without any of its memory. The screen needs no help:
    // its mode is never changed, and the system takes window, mouse and keyboard back by itself.
    virtual void lastWords(int signal) = 0;
};
