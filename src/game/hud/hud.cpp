#include "game/hud/hud.h"

#include "base/notyet.h"

void hudLayoutLoad(std::string_view) { NOT_YET(); }

void hudLayoutClear() { NOT_YET(); }

bool hudElementVisible(int) {
    NOT_YET();
    return false;
}

int hudGetElementPolygonCount(int) {
    NOT_YET();
    return 0;
}

std::span<const HudPoint> hudGetPolygon(int, int) {
    NOT_YET();
    return {};
}

std::span<const HudPoint> hudGetPolygonVertex(int, int, int& textureId) {
    NOT_YET();

    textureId = 0;
    return {};
}

bool hudGetPolygonTexture(int, int) {
    NOT_YET();
    return false;
}

HudColor hudGetBkgColor() {
    NOT_YET();
    return {};
}

HudColor hudGetTextureSettings() {
    NOT_YET();
    return {};
}

bool hudMessagesActive() {
    NOT_YET();
    return false;
}

int hudRunTimedMessages() {
    NOT_YET();
    return 0;
}

std::span<const HudPoint> hudGetMessageBuffer(int) {
    NOT_YET();
    return {};
}

std::span<const HudPoint> hudGetMessageLayout(HudColor&) {
    NOT_YET();
    return {};
}

void hudLoadImages() { NOT_YET(); }

void hudFreeReticles() { NOT_YET(); }

void hudClearVoiceQueue(int, int) { NOT_YET(); }

void hudDrawJammingDots() { NOT_YET(); }

void hudMessagesAbort(int) { NOT_YET(); }

void hudSelectLayoutForShip(const Ship*) { NOT_YET(); }

bool hudSkipSpokenMessage(int) {
    NOT_YET();
    return false;
}
