#include "game/zrnet/chat.h"

#include "base/notyet.h"

bool chatIsPrintable(int code) {
    constexpr std::string_view marks = " _()-.,!?;:\"'";
    if (code <= 0 || code > 127) return false;
    return (code >= 'a' && code <= 'z') || (code >= 'A' && code <= 'Z') ||
           (code >= '0' && code <= '9') || marks.find(char(code)) != marks.npos;
}

bool chatIsEntryMode() {
    NOT_YET();
    return false;
}

void chatSetEntryMode(int) { NOT_YET(); }

int chatHandleKey(int) {
    NOT_YET();
    return -1;
}

void chatSetMacro(int, std::string_view) { NOT_YET(); }

void chatDrawEntry() { NOT_YET(); }

bool netOverlayShown() {
    NOT_YET();
    return false;
}

void netSetOverlayShown(int) { NOT_YET(); }

int netPlayerListKey(int) {
    NOT_YET();
    return -1;
}

void netDrawOverlay() { NOT_YET(); }

void netDrawPing() { NOT_YET(); }

void netStubA() {}

void netStubB() {}

void chatSendMacro(int) { NOT_YET(); }
void chatProgramMacro(int) { NOT_YET(); }
void chatCycleMode() { NOT_YET(); }
void netTogglePingDisplay() { NOT_YET(); }
void chatOnMessage(int, Packet&) { NOT_YET(); }
void chatLogNotice(std::string_view) { NOT_YET(); }
void chatLogFree() { NOT_YET(); }

int chatSendAll(std::string_view) {
    NOT_YET();
    return {};
}
