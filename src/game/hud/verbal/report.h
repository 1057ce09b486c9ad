// An officer's report: it takes over the multi-display for eight seconds, written line by line.
#pragma once

#include <string_view>

class VerbalReport {
public:
    explicit VerbalReport(const char* title);  // which is translated; other texts are not

    void line(std::string_view label, std::string_view value = {});
    void share(std::string_view label, double part, double whole = 1);  // in percent
    void gap() { ++line_; }

private:
    int line_ = 0;
};
