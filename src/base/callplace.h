// Where a function is called from, for diagnostics: void schedule(CallPlace = CallPlace::here());
//
// std::source_location does the same, but not for clang 14.
#pragma once

struct CallPlace {
    const char* file;
    int line;

    static constexpr CallPlace here(const char* file = __builtin_FILE(),
                                    int line = __builtin_LINE()) {
        return {file, line};
    }
};
