#include "base/log.h"

#include "base/state.h"
#include "base/text.h"

#include <cstdio>
#include <set>

namespace {

LogSink logSink = nullptr;

struct Complaints {
    std::set<std::string> told;
    bool (*isOptional)(std::string_view) = nullptr;
    std::function<void(Complaint, std::string_view)> listener;
};
ProgramState<Complaints> complaints;

void tell(Complaint kind, const std::string& text) {
    if (complaints->listener) complaints->listener(kind, text);
    std::fprintf(stderr, "%s\n", text.c_str());
}

void tellOnce(Complaint kind, const std::string& text) {
    if (complaints->told.insert(text).second) tell(kind, text);
}

}  // namespace

void logDataFault(std::string_view file, int line, std::string_view key, std::string_view what) {
    std::string text(file);
    if (line > 0) text += textFormat(":%d", line);
    if (!key.empty()) text.append(": ").append(key);
    tellOnce(Complaint::dataFault, text.append(": ").append(what));
}

void logSetOptionalTest(bool (*isOptional)(std::string_view)) {
    complaints->isOptional = isOptional;
}

void logMissing(std::string_view kind, std::string_view name) {
    if (complaints->isOptional && complaints->isOptional(name)) return;
    tellOnce(Complaint::missing, std::string("Missing ").append(kind).append(": ").append(name));
}

void logScriptError(std::string_view message) {
    tell(Complaint::scriptError, std::string(message));
}

void logSetListener(std::function<void(Complaint, std::string_view)> listener) {
    complaints->listener = std::move(listener);
}

void logSetSink(LogSink sink) { logSink = sink; }

void logLine(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string line = textFormatList(format, arguments);
    va_end(arguments);
    if (logSink)
        logSink(line);
    else
        std::fprintf(stderr, "%s\n", line.c_str());
}
