// first-start: gives a new player a display of 1024 x 768, if the desktop has room. ./play runs it.
#include "platform/desktop.h"
#include "platform/files.h"
#include "platform/settings.h"

#include <filesystem>

int main() {
    std::error_code unknown;
    if (std::filesystem::exists(Files::get().userRoot() + "/settings.txt", unknown)) return 0;
    if (!desktopHasRoom(1024, 768)) return 0;
    return settingsWrite("xRes", "1024") && settingsWrite("yRes", "768") ? 0 : 1;
}
