// Sprites: animated pictures in the 3D world that always face the camera.
//
// A template owns its frames; instances share the pictures and animate on their own. A drawn
// sprite is queued and appears with the translucent polygons, in the order of depth. What was
// drawn last can be asked for right after it.
#pragma once

#include "base/ref.h"
#include "engine3d/library.h"
#include "math/vector.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

struct SpriteInstance;

enum SpriteFlag : int {
    spriteLoop = 1,
    spriteTinted = 4,          // in the tint colour, over everything
    spriteCallback = 0x80,     // a frame step calls the callback instead
    spritePixelSize = 0x2000,  // as large on the screen as the picture, at any distance
    spriteStepWhenDrawn = 0x4000,
    spriteSolid = 0x8000,  // the picture is the coverage, 0..15, of one colour
};

struct SpriteFrame {
    std::shared_ptr<const ObjectImage> image;
    int width = 0, height = 0;
    float pixelSize = 0;  // of one pixel, in world units
    int key = 0;          // in the renderer's texture cache
    int formatIndex = 0;
};

// One picture about to be drawn.
struct SpriteDrawRecord {
    const SpriteInstance* sprite = nullptr;
    const ObjectImage* image = nullptr;
    int intensity = 0;
    int frameWidth = 0, frameHeight = 0;
    int32_t sourceX = 0, sourceY = 0;  // frame pixels x 65536
    int32_t stepX = 0, stepY = 0;      // frame pixels x 65536 for one screen pixel
    int x = 0, y = 0, width = 0, height = 0;
    int fullX = 0, fullY = 0, fullWidth = 0, fullHeight = 0;  // before it was cut
    int32_t depth = 0;                                        // depth value x 65536
    const uint8_t* shadeTable = nullptr;
    int colour = 0;
    int key = 0;
    int formatIndex = 0;
};

using SpriteDrawRoutine = std::function<void(const SpriteDrawRecord&, uint8_t* buffer, int pitch)>;
using SpriteStepCallback = std::function<void(SpriteInstance&, intptr_t argument)>;

struct SpriteInstance : Referable {
    std::vector<SpriteFrame> frames;
    int intensity = 255;  // 0..255
    int rate = 15;        // frames per second
    int32_t lastStep = -1;
    int current = 0;
    SpriteStepCallback callback;
    intptr_t callbackArgument = 0;
    SpriteDrawRoutine draw;
    int flags = 0;
    Vector position;
    const uint8_t* shadeTable = nullptr;  // counted by the colour tables
    int colour = 0;

    SpriteInstance() = default;
    SpriteInstance(const SpriteInstance&) = delete;
    SpriteInstance& operator=(const SpriteInstance&) = delete;
    ~SpriteInstance();
};
using SpriteTemplate = SpriteInstance;

std::unique_ptr<SpriteInstance> spriteCreate(int flags, SpriteStepCallback, intptr_t argument,
                                             const Vector& position, int frameCapacity);
void spriteAddFrame(SpriteInstance&, ObjectImage, float pixelSize);
std::unique_ptr<SpriteInstance> spriteCreateInstance(const SpriteTemplate&, const Vector& position);
void spriteFreeTemplate(std::unique_ptr<SpriteTemplate>&);
void spriteFreeInstance(std::unique_ptr<SpriteInstance>&);

// True once an animation without end has run past its last frame, or when the callback ran.
bool spriteAnimate(SpriteInstance&);
// True when it is on the screen. The offset brings it nearer, in depth values.
bool spriteDraw(SpriteInstance&, float depthOffset);
bool spriteDrawScaled(SpriteInstance&, float depthOffset, float scale);

void spriteSetPosition(SpriteInstance&, const Vector&);
void spriteSetRate(SpriteInstance&, int framesPerSecond);
void spriteSetFrame(SpriteInstance&, int index);
void spriteSetIntensity(SpriteInstance&, int intensity);
void spriteSetPalette(SpriteInstance&, int colour);  // the palette colour of its shades
void spriteSetPerspective(SpriteInstance&, bool on);
void spriteSetDrawRoutine(SpriteInstance&, SpriteDrawRoutine);
void spriteSetTintColour(int red, int green, int blue);
void spriteSetDither(bool on);

const ObjectImage* spriteGetFramePixels(const SpriteInstance&);
int spriteGetFrameWidth(const SpriteInstance&);  // -1 without frames
int spriteGetFrameHeight(const SpriteInstance&);
int spriteGetFrameCount(const SpriteInstance&);

// --- What was drawn last --------------------------------------------------------------------

const SpriteDrawRecord& spriteGetLastDrawRecord();
void spriteGetLastScreenRect(int& x1, int& y1, int& x2, int& y2);  // inclusive
void spriteGetLastScreenCentre(int& x, int& y);
int32_t spriteGetLastDepth();
void spriteGetLastViewPosition(Vector& out);

// The deferred pass draws at once what others only queue.
void spriteSetDirect();
void spriteSetQueued();
void spriteDrawImage(const SpriteDrawRecord&, uint8_t* buffer, int pitch);
void spriteDrawSolid(const SpriteDrawRecord&, uint8_t* buffer, int pitch);

int spriteModuleCheck();
void spriteModuleShutdown();
