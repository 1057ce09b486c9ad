#include "Wbx/debug.h"

#include "base/state.h"
#include "base/text.h"
#include "platform/files.h"
#include "Wbx/dialogs.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <memory>

namespace {

struct MonoScreen {
    std::array<std::array<char, monoColumns>, monoRows> rows;
    int column = 0, row = 0;

    MonoScreen() { clear(); }
    void clear() {
        for (auto& line : rows) line.fill(' ');
        column = row = 0;
    }
    char& cell() { return rows[static_cast<size_t>(row)][static_cast<size_t>(column)]; }
    void newLine() {
        column = 0;
        if (++row < monoRows) return;
        row = monoRows - 1;
        std::rotate(rows.begin(), rows.begin() + 1, rows.end());
        rows.back().fill(' ');
    }
    void put(char character) {
        cell() = character;
        if (++column == monoColumns) newLine();
    }
};

struct Debug {
    DebugSink sink = nullptr;
    std::unique_ptr<FileStream> log;
    MonoScreen mono;
};
ProgramState<Debug> debug;

void useLog(std::string_view name, bool append) {
    debugCloseLog();
    debug->log = Files::get().openLog(name, append);
    debug->sink = debugLogWrite;
}

}  // namespace

void debugSetOutput(DebugSink sink) {
    if (sink == debug->sink) return;
    debugCloseLog();
    debug->sink = sink;
}
DebugSink debugGetOutput() { return debug->sink; }

int debugPrintf(const char* format, ...) {
    if (!debug->sink) return -1;
    va_list arguments;
    va_start(arguments, format);
    const std::string text = textFormatList(format, arguments);
    va_end(arguments);
    return debug->sink(text);
}

int debugPrintString(std::string_view text) { return debug->sink ? debug->sink(text) : -1; }

void debugInitFromEnv() {
    const char* value = std::getenv("DEBUGACTIVE");
    if (!value) return;
    const std::string wanted = textLower(std::string_view(value));
    if (wanted == "mono") debugUseMono();
    if (wanted == "log") useLog("debug.log", false);
    if (wanted == "screen") debugUseConsole();
    if (wanted == "wbx") debugSetOutput(winsysDebugWindowPrint);
}

void debugUseMono() {
    if (debug->sink == debugMonoWrite) return;
    debugSetOutput(debugMonoWrite);
    debug->mono.clear();
}

void debugOpenLogFile(std::string_view name, std::string_view mode) {
    if (mode.size() < 2 || (mode[0] != 'w' && mode[0] != 'a') || mode[1] != 't') return;
    useLog(name, mode[0] == 'a');
}

void debugUseConsole() { debugSetOutput(debugConsoleWrite); }

void debugCloseLog() {
    if (debug->log && !debug->log->close()) std::fputs("The debug log is incomplete.\n", stderr);
    debug->log.reset();
}

int debugMonoWrite(std::string_view text) {
    if (debug->sink != debugMonoWrite) return 0;
    for (const char character : text) debugMonoPutChar(static_cast<unsigned char>(character));
    std::fwrite(text.data(), 1, text.size(), stderr);
    return 0;
}

int debugLogWrite(std::string_view text) {
    if (debug->sink != debugLogWrite) return 0;
    if (!debug->log || debug->log->write(text.data(), text.size()) != text.size()) return -1;
    return debug->log->flush() ? 0 : -1;
}

int debugConsoleWrite(std::string_view text) {
    if (debug->sink != debugConsoleWrite) return 0;
    std::fwrite(text.data(), 1, text.size(), stdout);
    return 0;
}

void debugMonoPutChar(int character) {
    MonoScreen& mono = debug->mono;
    switch (character) {
        case '\a':
            std::fputc('\a', stdout);
            break;
        case '\b':
            if (mono.column < 1) break;
            --mono.column;
            mono.cell() = ' ';
            break;
        case '\t': {
            int last;
            do {
                last = mono.column;
                mono.put(' ');
            } while (last % 4 != 0);
            break;
        }
        case '\n':
            mono.newLine();
            break;
        case '\r':
            mono.column = 0;
            break;
        default:
            mono.put(static_cast<char>(character));
    }
}

char debugMonoCharAt(int column, int row) {
    return debug->mono.rows.at(static_cast<size_t>(row)).at(static_cast<size_t>(column));
}

int debugClearScreen() {
    if (debug->sink != debugMonoWrite && debug->sink != debugConsoleWrite)
        return debug->sink != nullptr;
    debug->mono.clear();
    return 0;
}
