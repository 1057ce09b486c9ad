#include "game/screen/history.h"

#include "base/state.h"
#include "game/core/events.h"
#include "game/screen/dialog/frames.h"

#include <algorithm>
#include <deque>

namespace {

constexpr int usualLineMs = 5000, lineFont = 100, lineWidth = 515;

struct History {
    std::deque<std::string> lines;
    std::deque<TimedEvent> shown;
    int linesShown = 3, linesKept = 100;
    int lineMs = usualLineMs, savedLineMs = usualLineMs;
};
ProgramState<History> history;

void historyLineExpired() {
    if (!history->shown.empty()) history->shown.pop_front();
}

}  // namespace

void historyInit(int linesShown, int linesKept, int seconds) {
    historyClear();
    history->linesShown = linesShown;
    history->linesKept = linesKept;
    history->lineMs = seconds >= 1 ? seconds * 1000 : history->savedLineMs;
}

void historyShutdown() { historyClear(); }

void historyClear() {
    for (const TimedEvent timer : history->shown) eventDelete(timer);
    history->shown.clear();
    history->lines.clear();
}

void historyAddLine(std::string_view line) {
    history->lines.emplace_back(line);
    if (std::ssize(history->lines) >= history->linesKept) history->lines.pop_front();
}

int historyShow(int lines) {
    for (int line = 0; line < lines; ++line) {
        history->shown.push_back(eventAdd(historyLineExpired, history->lineMs));
        if (historyLinesShown() <= history->linesShown) continue;
        eventDelete(history->shown.front());
        history->shown.pop_front();
    }
    return std::max(lines, 0);
}

int historyAddText(std::string_view text) {
    if (text.empty()) return 0;
    const DialogFont font(lineFont);
    const std::vector<std::string> lines = nwinWrapText(text, lineWidth);
    for (const std::string& line : lines) historyAddLine(line);
    return historyShow(static_cast<int>(lines.size()));
}

std::vector<std::string> historyGetLines() {
    return {history->lines.begin(), history->lines.end()};
}

int historyLinesShown() { return static_cast<int>(history->shown.size()); }
float historyGetInfoSpeed() { return static_cast<float>(history->lineMs) / 1000; }

void historySetLimits(int linesShown, int linesKept, float lineSeconds) {
    history->linesShown = std::max(history->linesShown, linesShown);
    history->linesKept = std::max(history->linesKept, linesKept);
    if (lineSeconds >= 0.5f && lineSeconds <= 10)
        history->lineMs = history->savedLineMs = static_cast<int>(lineSeconds * 1000);
    else
        history->lineMs = usualLineMs;
}
