#include "game/core/debug.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/handover.h"
#include "game/picture/aaf.h"
#include "platform/process.h"
#include "Wbx/dialogs.h"

#include <algorithm>
#include <cstdarg>
#include <cstdlib>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr int longestTypedLine = 47;

struct DebugText {
    std::string text;
    int x, y;
    uint32_t colour;
    float alpha;
};
struct Prompt {
    std::string text;
    int maxLength;
};
struct DebugServices {
    std::vector<DebugText> texts;
    std::optional<Prompt> prompt;
};
ProgramState<DebugServices> services;

const bool prints = std::getenv("VARKESH_DEBUG") != nullptr;

void logDebugText(const char* format, va_list arguments) {
    std::string text = textFormatList(format, arguments);
    while (text.ends_with('\n')) text.pop_back();  // each call is a line of its own
    if (!text.empty()) logLine("%s", text.c_str());
}

}  // namespace

int debugPrint(const char* format, ...) {
    if (!prints) return 1;
    va_list arguments;
    va_start(arguments, format);
    logDebugText(format, arguments);
    va_end(arguments);
    return 1;
}

int debugPrintLevel(int, const char* format, ...) {
    if (!prints) return 1;
    va_list arguments;
    va_start(arguments, format);
    logDebugText(format, arguments);
    va_end(arguments);
    return 1;
}

int debugOutputString(std::string_view text) {
    Process::get().debuggerOutput(text);
    return 0;
}

void debugTextAdd(int x, int y, uint32_t colour, float alpha, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    services->texts.push_back({textFormatList(format, arguments), x, y, colour, alpha});
    va_end(arguments);
}

void debugDrawText() {
    for (const DebugText& line : std::exchange(services->texts, {}))
        aafPrintToSurface(line.text, line.x, line.y, line.colour, line.alpha);
}

void debugSetTypedLine(std::string_view prompt, int maxLength) {
    services->prompt = Prompt{std::string(prompt), maxLength};
}

void debugFlushTypedLine() {
    // Taken before the dialog: the game goes on under it, and may ask for the next line.
    const std::optional<Prompt> prompt = std::exchange(services->prompt, {});
    if (!prompt) return;
    std::string line;
    const int length = std::clamp(prompt->maxLength, 0, longestTypedLine);
    if (winsysStringDialog(line, length, prompt->text, 0, 0) != -1) typedLineToScript(line);
}
