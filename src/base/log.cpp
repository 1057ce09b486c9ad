#include "base/log.h"

#include <cstdio>

#include "base/text.h"

namespace {
LogSink logSink = nullptr;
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
