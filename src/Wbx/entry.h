// The program's entry, and what the main window tells the game.
//
// WinMain lets only one copy run, makes sure of the machine, and hands its arguments to the game's
// main function. The window itself comes with the first video mode. Closing it asks the whole game
// to quit (inputRequestQuit); it does not end the program by itself.
#pragma once

#include "platform/window.h"

#include <string>
#include <string_view>
#include <vector>

using GameMain = void (*)(int argc, const char* const* argv);

// 1 when the game has run, 0 when it was refused; the reason is then on stderr.
int WinMain(std::string_view commandLine, GameMain gameMain);

void winsysWindowProc(const WindowEvent& event);
int winsysCheckWindowsVersion();
void winsysSignalHandler(int signal);
// Closes the debug log when the program ends.
void winsysAddExitHook();

// Whether the program has the focus. While it has not, the input poll waits.
bool winsysIsActive();

// The command line cut at blanks, after the program file's path. Quotation marks mean nothing.
struct ArgVector {
    int argc = 0;
    std::vector<std::string> strings;
    std::vector<const char*> argv;
};
void argvInit(ArgVector& arguments);
int argvBuild(ArgVector& arguments, std::string_view commandLine);
void argvFree(ArgVector& arguments);
