// What is drawn after the opaque scene: translucent polygons and sprites from far to near, then
// the polygons of the head-up display.
//
// polyFinishFrame ends the 3D part of a frame. When it returns, everything is on its way to the
// device, so that points drawn afterwards lie over the scene.
#pragma once

#include <cstdint>
#include <span>

struct SpriteInstance;

void polyFinishFrame();
void polyFlushQueues();  // the same

void polyResetDeferredQueue();
void polyResetOverlayQueue();

void polyQueueSprite(SpriteInstance&, float depthOffset, float scale);

struct HudPoint {
    int x = 0, y = 0;    // screen pixels
    float u = 0, v = 0;  // texels
};

// Colours and alpha are 0..1. False when the frame already has 64 of them, or for 32 points and
// more.
bool polyDrawHudPolygon(std::span<const HudPoint>, float red, float green, float blue, float alpha);
bool polyDrawHudPolygonEx(std::span<const HudPoint>, float red, float green, float blue,
                          float alpha, int textureId);
void polySetHudDepth(int depth);
