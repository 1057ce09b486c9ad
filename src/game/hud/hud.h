// The head-up display as the main view draws it: its layout, images, messages and static.
#pragma once

#include "engine3d/deferred.h"

#include <span>
#include <string_view>
#include "game/names.h"

struct HudColor {
    float red = 0, green = 0, blue = 0, alpha = 0;
};

// --- The layout of the player's race: polygons behind 13 elements -------------------------------

constexpr int hudElementCount = 13;

void hudLayoutLoad(std::string_view fileName);
void hudSelectLayoutForShip(const Ship* ship);  // its race's
void hudLayoutClear();  // forgets the textures, which load again on first use
bool hudElementVisible(int element);
int hudGetElementPolygonCount(int element);
std::span<const HudPoint> hudGetPolygon(int element, int polygon);
std::span<const HudPoint> hudGetPolygonVertex(int element, int polygon, int& textureId);
bool hudGetPolygonTexture(int element, int polygon);  // loads it on first use
HudColor hudGetBkgColor();
HudColor hudGetTextureSettings();

// --- Scenes between two bars --------------------------------------------------------------------

bool hudMessagesActive();
void hudMessagesAbort(int value);
int hudRunTimedMessages();  // once a frame
enum HudBar { hudTopBar = 1, hudLowerBar = 2 };
std::span<const HudPoint> hudGetMessageBuffer(int bar);
std::span<const HudPoint> hudGetMessageLayout(HudColor& fade);

// --- The rest -----------------------------------------------------------------------------------

bool hudSkipSpokenMessage(int value);  // false when none is shown
void hudLoadImages();
void hudFreeReticles();
void hudClearVoiceQueue(int completed, int value);
void hudDrawJammingDots();
