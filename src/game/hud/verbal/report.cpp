#include "game/hud/verbal/report.h"

#include "base/text.h"
#include "game/hud/multidisplay.h"
#include "game/text/langstring.h"

VerbalReport::VerbalReport(const char* title) {
    hudBeginReport();
    hudSetTimedTextA(0, langTranslate(title), hudPlain, HudAlign::centre, hudReportSeconds);
}

void VerbalReport::line(std::string_view label, std::string_view value) {
    hudSetTimedTextA(++line_, label, hudMenuCurrent, HudAlign::left, hudReportSeconds);
    hudSetTimedTextB(line_, value, hudMenuCurrent, HudAlign::right, hudReportSeconds);
}

void VerbalReport::share(std::string_view label, double part, double whole) {
    line(label, textFormat("%d%%", whole > 0 ? static_cast<int>(part * 100 / whole) : 0));
}
