#include "math/diagnostics.h"

#include "base/text.h"
#include "platform/files.h"

#include <cfenv>
#include <cstdarg>

int AppendPrintf(const char* fileName, const char* format, ...) {
    const auto file = Files::get().openLog(fileName, true);
    if (!file) return 0;
    va_list arguments;
    va_start(arguments, format);
    const std::string text = textFormatList(format, arguments);
    va_end(arguments);
    const size_t written = file->write(text.data(), text.size());
    return file->close() ? static_cast<int>(written) : 0;
}

int mathErrorHook() {
    std::feclearexcept(FE_ALL_EXCEPT);
    return 0;
}
