#include "engine3d/sprite.h"

#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/camera.h"
#include "engine3d/deferred.h"
#include "engine3d/executelist.h"
#include "engine3d/object.h"
#include "engine3d/texturecache.h"
#include "engine3d/viewstate.h"
#include "Wbx/color.h"
#include "Wbx/video.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <utility>

namespace {

constexpr int firstFrameKey = 0x40000000;
constexpr int keysPerFrame = 256;  // one for each palette colour
constexpr int one = 65536;
constexpr int mostCoverage = 15;

struct Sprites {
    int nextFrameKey = firstFrameKey;
    uint32_t tint = 0xFFFFFF;
    bool dither = true;
    bool direct = false;
    SpriteDrawRecord last;
    int centreX = 0, centreY = 0;
    int x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    Vector viewPosition;
};
ProgramState<Sprites> sprites;

const SpriteFrame* currentFrame(const SpriteInstance& sprite) {
    if (sprite.frames.empty()) return nullptr;
    // An animation that has ended stays at its last picture for as long as it is drawn.
    const int last = static_cast<int>(sprite.frames.size()) - 1;
    return &sprite.frames[static_cast<size_t>(std::clamp(sprite.current, 0, last))];
}

constexpr int indexedFormat = 1;   // a single bit of alpha
constexpr int coverageFormat = 4;  // four bits of alpha

// A palette colour as a texture pixel; alpha is 0 to 255.
uint16_t texelOf(int index, int alpha, const PixelFormat& format) {
    int red, green, blue;
    d3d_UnpackColour(screenColor16[static_cast<size_t>(index & 0xFF)], screenFormat, red, green,
                     blue);
    return static_cast<uint16_t>(red * format.redMax / 255 << format.redShift |
                                 green * format.greenMax / 255 << format.greenShift |
                                 blue * format.blueMax / 255 << format.blueShift |
                                 alpha * format.alphaMax / 255 << format.alphaShift);
}

// Pixels of the palette as texels that the device takes: colours, of which index 0 is transparent,
// or how much a solid sprite covers in its one colour.
std::vector<uint16_t> texelsOf(const SpriteDrawRecord& r, int formatIndex) {
    const PixelFormat format = d3d_GetPixelFormat(formatIndex);
    std::vector<uint16_t> texels;
    texels.reserve(r.image->pixels.size());
    for (const int pixel : r.image->pixels) {
        if (formatIndex == coverageFormat)
            texels.push_back(
                texelOf(r.colour, std::min(pixel, mostCoverage) * 255 / mostCoverage, format));
        else
            texels.push_back(pixel ? texelOf(pixel, 255, format) : uint16_t{0});
    }
    return texels;
}

bool spriteAdvanceFrame(SpriteInstance& sprite) {
    const int32_t now = objectGetTicks();
    const auto count = static_cast<int>(sprite.frames.size());
    int64_t steps = 1;
    if (sprite.lastStep != -1) {
        // The clock is set back after a pause: time begins anew, the picture stays.
        if (now < sprite.lastStep) sprite.lastStep = now;
        steps = (int64_t{now} - sprite.lastStep) * sprite.rate / std::max(objectGetTickRate(), 1);
        if (steps <= 0) return false;
    }
    sprite.lastStep = now;
    if (sprite.flags & spriteCallback) {
        if (sprite.callback) sprite.callback(sprite, sprite.callbackArgument);
        // The callback may have painted the picture anew.
        for (const SpriteFrame& frame : sprite.frames) d3d_RemoveTexture(frame.key);
        return true;
    }
    if (sprite.flags & spriteLoop) {
        if (count) sprite.current = static_cast<int>((sprite.current + steps) % count);
        return false;
    }
    sprite.current = static_cast<int>(std::min<int64_t>(sprite.current + steps, count));
    return sprite.current >= count;
}

// A world point as the camera's object sees it.
Vector pointBefore(const Object3D& eye, Vector point) {
    if (eye.parent) point = pointBefore(*eye.parent, point);
    Vector seen;
    return matrixTransposeTransformVector(point - eye.position, eye.orientation, seen);
}

int toFixed(float value) { return static_cast<int>(std::clamp(value, 0.0f, 32767.99f) * one); }

// Cuts the rectangle to the view, and the source with it. False when nothing remains.
bool cutToView(SpriteDrawRecord& r, const ViewPixels& view) {
    if (!rectClipToBounds(r.x, r.y, r.width, r.height, view.width, view.height)) return true;
    r.sourceX = (r.x - r.fullX) * r.stepX;
    r.sourceY = (r.y - r.fullY) * r.stepY;
    return r.width > 0 && r.height > 0;
}

// --- Software drawing ---------------------------------------------------------------------------

// The 4 x 4 matrix that spreads rounding over neighbouring pixels, in sixteenths of one.
constexpr int jitterTable[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};

// The picture's palette index at a pixel, 0 where it is transparent.
int indexAt(const ObjectImage& image, size_t at) {
    if (at < image.pixels.size()) return image.pixels[at];
    if (at >= image.texels.size()) return 0;
    const uint16_t texel = image.texels[at];
    const PixelFormat format = d3d_GetPixelFormat(image.formatIndex);
    if (image.formatIndex && !(texel >> format.alphaShift & format.alphaMax)) return 0;
    int red, green, blue;
    d3d_UnpackColour(texel, image.formatIndex, red, green, blue);
    return colorRgb15ToIndex(red >> 3 << 10 | green >> 3 << 5 | blue >> 3);
}

int coverageAt(const ObjectImage& image, size_t at) {
    if (at < image.pixels.size()) return std::min<int>(image.pixels[at], mostCoverage);
    if (at >= image.texels.size()) return 0;
    const PixelFormat format = d3d_GetPixelFormat(image.formatIndex);
    const int alpha = image.texels[at] >> format.alphaShift & format.alphaMax;
    return format.alphaMax ? alpha * mostCoverage / format.alphaMax : mostCoverage;
}

// Calls plot(x, y, position in the picture) for every pixel of the sprite's rectangle.
template <class Plot>
void forEachSample(const SpriteDrawRecord& r, bool jitter, Plot plot) {
    constexpr int mostJitter = 15 * one / 16;
    const int stepX = jitter ? (r.frameWidth * one - mostJitter) / r.fullWidth : r.stepX;
    const int stepY = jitter ? (r.frameHeight * one - mostJitter) / r.fullHeight : r.stepY;
    const int startX = jitter ? (r.x - r.fullX) * stepX : r.sourceX;
    const int startY = jitter ? (r.y - r.fullY) * stepY : r.sourceY;
    for (int row = 0; row < r.height; ++row) {
        for (int column = 0; column < r.width; ++column) {
            const int moved = jitter ? jitterTable[row & 3][column & 3] * one / 16 : 0;
            const int x = std::min((startX + column * stepX + moved) >> 16, r.frameWidth - 1);
            const int y = std::min((startY + row * stepY + moved) >> 16, r.frameHeight - 1);
            plot(r.x + column, r.y + row, static_cast<size_t>(y * r.frameWidth + x));
        }
    }
}

// What the camera's fog makes of a palette colour at the sprite's distance.
class FogTable {
public:
    FogTable() {
        const Camera* camera = cameraGetCurrent();
        if (!camera || !camera->fogColour) return;
        cameraUpdateFogTable(sprites->viewPosition.z);
        table_ = cameraGetFogTable();
    }
    uint8_t operator()(int index) const {
        return table_ ? table_[index] : static_cast<uint8_t>(index);
    }

private:
    const uint8_t* table_ = nullptr;
};

// Calls colour(pixel, position) where the picture isn't transparent and nothing is nearer.
template <class Opaque, class Colour>
void drawInto8(const SpriteDrawRecord& r, uint8_t* buffer, int pitch, bool jitter, Opaque opaque,
               Colour colour) {
    uint32_t* const* depthRows = cameraGetDepthRows();
    const auto depth = static_cast<uint32_t>(r.depth);
    forEachSample(r, jitter, [&](int x, int y, size_t at) {
        if (!opaque(at)) return;
        if (depthRows) {
            if (depth >= depthRows[y][x]) return;
            depthRows[y][x] = depth;
        }
        uint8_t& pixel = buffer[static_cast<ptrdiff_t>(pitch) * y + x];
        pixel = colour(pixel, at);
    });
}

template <class Opaque, class Colour>
void drawInto16(const SpriteDrawRecord& r, bool jitter, Opaque opaque, Colour colour) {
    const Camera* camera = cameraGetCurrent();
    const BufferAccess screen(lockColourAndDepth, lockColour);
    if (!screen || !camera) return;
    const ViewPixels view(*camera);
    forEachSample(r, jitter, [&](int x, int y, size_t at) {
        x += view.left;
        y += view.top;
        if (!opaque(at) || !screen.contains(x, y) || !screen.depthTest(x, y, r.depth >> 15)) return;
        uint16_t& pixel = screen.row(y)[x];
        pixel = colour(pixel, at);
    });
}

void spriteDrawImage16(const SpriteDrawRecord& r) {
    const FogTable fog;
    drawInto16(
        r, sprites->dither, [&](size_t at) { return indexAt(*r.image, at) != 0; },
        [&](uint16_t, size_t at) { return screenColor16[fog(indexAt(*r.image, at))]; });
}

void spriteDrawSolid16(const SpriteDrawRecord& r) {
    const FogTable fog;
    int red, green, blue;
    d3d_UnpackColour(screenColor16[fog(r.colour & 0xFF)], screenFormat, red, green, blue);
    const auto mix = [&](int coverage, int pixelRed, int pixelGreen, int pixelBlue) {
        const auto channel = [coverage](int own, int there) {
            // Up to 7 the colour covers what is there, from 8 on it turns white.
            const int value = coverage < 8 ? (own * coverage + there * (8 - coverage)) / 8
                                           : own + (255 - own) * (coverage - 8) / 7;
            return static_cast<float>(value) / 255;
        };
        return d3d_MakeColour(channel(red, pixelRed), channel(green, pixelGreen),
                              channel(blue, pixelBlue));
    };
    drawInto16(
        r, false, [&](size_t at) { return coverageAt(*r.image, at) != 0; },
        [&](uint16_t pixel, size_t at) {
            int pixelRed, pixelGreen, pixelBlue;
            d3d_UnpackColour(pixel, screenFormat, pixelRed, pixelGreen, pixelBlue);
            return mix(coverageAt(*r.image, at), pixelRed, pixelGreen, pixelBlue);
        });
}

// --- Drawing by the device ----------------------------------------------------------------------

void drawQuad(const SpriteDrawRecord& r, uint32_t colour, int key) {
    const Camera* camera = cameraGetCurrent();
    if (!camera) return;
    const ViewPixels view(*camera);
    const float left = static_cast<float>(view.left + r.x);
    const float top = static_cast<float>(view.top + r.y);
    const auto texture = [](int source, int64_t step, int size, int frame) {
        return static_cast<float>(source + step * size) / static_cast<float>(frame * one);
    };
    const float u0 = texture(r.sourceX, 0, 0, r.frameWidth);
    const float u1 = texture(r.sourceX, r.stepX, r.width, r.frameWidth);
    const float v0 = texture(r.sourceY, 0, 0, r.frameHeight);
    const float v1 = texture(r.sourceY, r.stepY, r.height, r.frameHeight);
    const float sz = static_cast<float>(r.depth) / 2147450880.0f;
    const float right = left + static_cast<float>(r.width);
    const float bottom = top + static_cast<float>(r.height);
    const auto corner = [&](float x, float y, float u, float v) {
        return D3DTLVERTEX{x, y, sz, 1 - sz, colour, 0xFF000000u, u, v};
    };
    const std::array vertices = {corner(left, top, u0, v0), corner(right, top, u1, v0),
                                 corner(right, bottom, u1, v1), corner(left, bottom, u0, v1)};
    TextureSource source;
    source.key = key;
    source.width = source.stride = r.frameWidth;
    source.height = r.frameHeight;
    source.formatIndex = r.formatIndex;
    source.texels = r.image->texels.data();
    std::vector<uint16_t> made;
    if (r.image->texels.empty()) {
        source.formatIndex = r.sprite->flags & spriteSolid ? coverageFormat : indexedFormat;
        if (!d3d_HasTexture(key)) made = texelsOf(r, source.formatIndex);
        source.texels = made.data();
    }

    const bool overAll = (r.sprite->flags & spriteTinted) != 0;
    if (overAll) {
        d3d_ZFuncAlways();
        d3d_ZWriteDisable();
    }
    d3d_DrawTriangles(vertices, source);
    if (overAll) {
        d3d_ZFuncLessEqual();
        d3d_ZWriteEnable();
    }
}

}  // namespace

void spriteDrawImage(const SpriteDrawRecord& r, uint8_t* buffer, int pitch) {
    if (!d3d_IsActive()) {
        const FogTable fog;
        drawInto8(
            r, buffer, pitch, sprites->dither,
            [&](size_t at) { return indexAt(*r.image, at) != 0; },
            [&](uint8_t, size_t at) { return fog(indexAt(*r.image, at)); });
    } else if (d3d_InScene()) {
        if (d3d_TransparencyModeAtLeast(transparencyTest))
            drawQuad(r, 0xFFFFFFFFu, r.key);
        else
            spriteDrawImage16(r);
    }
}

void spriteDrawSolid(const SpriteDrawRecord& r, uint8_t* buffer, int pitch) {
    const bool blends = d3d_TransparencyModeAtLeast(transparencyBlend) != 0;
    if (!d3d_IsActive()) {
        if (!r.shadeTable) return;
        const FogTable fog;
        drawInto8(
            r, buffer, pitch, false, [&](size_t at) { return coverageAt(*r.image, at) != 0; },
            [&](uint8_t pixel, size_t at) {
                return fog(r.shadeTable[coverageAt(*r.image, at) * 256 + pixel]);
            });
    } else if (!d3d_InScene()) {
        if (!blends) spriteDrawSolid16(r);
    } else if (blends) {
        const uint32_t colour = r.sprite->flags & spriteTinted ? sprites->tint : 0xFFFFFF;
        drawQuad(r, static_cast<uint32_t>(r.intensity & 0xFF) << 24 | colour, r.key | r.colour);
    }
}

// --- Creation -----------------------------------------------------------------------------------

SpriteInstance::~SpriteInstance() {
    if (sprites->last.sprite == this) sprites->last = {};
    if (shadeTable) colorShadeTableRelease(static_cast<uint8_t>(colour));
}

std::unique_ptr<SpriteInstance> spriteCreate(int flags, SpriteStepCallback callback,
                                             intptr_t argument, const Vector& position,
                                             int frameCapacity) {
    auto sprite = std::make_unique<SpriteInstance>();
    sprite->flags = flags;
    sprite->callback = std::move(callback);
    sprite->callbackArgument = argument;
    sprite->position = position;
    sprite->draw = flags & spriteSolid ? spriteDrawSolid : spriteDrawImage;
    sprite->frames.reserve(static_cast<size_t>(std::max(frameCapacity, 0)));
    return sprite;
}

void spriteAddFrame(SpriteInstance& sprite, ObjectImage image, float pixelSize) {
    const auto pixels = static_cast<size_t>(std::max(image.width, 0)) *
                        static_cast<size_t>(std::max(image.height, 0));
    if (pixels == 0 || std::max(image.pixels.size(), image.texels.size()) < pixels) return;
    SpriteFrame frame;
    frame.width = image.width;
    frame.height = image.height;
    frame.pixelSize = pixelSize;
    frame.formatIndex = image.formatIndex;
    frame.key = std::exchange(sprites->nextFrameKey, sprites->nextFrameKey + keysPerFrame);
    frame.image = std::make_shared<const ObjectImage>(std::move(image));
    sprite.frames.push_back(std::move(frame));
}

std::unique_ptr<SpriteInstance> spriteCreateInstance(const SpriteTemplate& from,
                                                     const Vector& position) {
    auto sprite = spriteCreate(from.flags, from.callback, from.callbackArgument, position,
                               static_cast<int>(from.frames.size()));
    sprite->draw = from.draw;
    if ((from.flags & spriteCallback) || from.frames.empty()) return sprite;
    if (from.shadeTable) spriteSetPalette(*sprite, from.colour);
    sprite->intensity = from.intensity;
    sprite->rate = from.rate;
    sprite->frames = from.frames;
    return sprite;
}

void spriteFreeTemplate(std::unique_ptr<SpriteTemplate>& sprite) { sprite.reset(); }
void spriteFreeInstance(std::unique_ptr<SpriteInstance>& sprite) { sprite.reset(); }

bool spriteAnimate(SpriteInstance& sprite) {
    return !(sprite.flags & spriteStepWhenDrawn) && spriteAdvanceFrame(sprite);
}

// --- Drawing ------------------------------------------------------------------------------------

bool spriteDraw(SpriteInstance& sprite, float depthOffset) {
    return spriteDrawScaled(sprite, depthOffset, 1);
}

namespace {

// Fills in where the picture lies on the screen, of this size in world units. False when nothing
// of it shows.
bool placeOnScreen(SpriteDrawRecord& r, const Vector& viewPoint, float ex, float ey,
                   const ViewPixels& view) {
    const bool pixelSize = (r.sprite->flags & spritePixelSize) != 0;
    // A sprite at the eye covers the screen many times over; more than that makes no difference.
    constexpr float largest = 16000;
    const auto size = [&](int pixels, float extent, float scale) {
        return pixelSize ? pixels
                         : static_cast<int>(std::min(extent / viewPoint.z * scale, largest));
    };
    r.fullWidth = size(r.frameWidth, ex, view.scaleX);
    r.fullHeight = size(r.frameHeight, ey, view.scaleY);
    if (r.fullWidth <= 0 || r.fullHeight <= 0) return false;
    const Vector centre = view.project(viewPoint);
    sprites->centreX = static_cast<int>(centre.x);
    sprites->centreY = static_cast<int>(centre.y);
    r.fullX = sprites->centreX - r.fullWidth / 2;
    r.fullY = sprites->centreY - r.fullHeight / 2;
    if (r.fullX + r.fullWidth < 0 || r.fullY + r.fullHeight < 0 || r.fullX >= view.width ||
        r.fullY >= view.height)
        return false;
    r.stepX = static_cast<int>(int64_t{r.frameWidth} * one / r.fullWidth);
    r.stepY = static_cast<int>(int64_t{r.frameHeight} * one / r.fullHeight);
    r.x = r.fullX;
    r.y = r.fullY;
    r.width = r.fullWidth;
    r.height = r.fullHeight;
    return cutToView(r, view);
}

}  // namespace

bool spriteDrawScaled(SpriteInstance& sprite, float depthOffset, float scale) {
    if (!sprites->direct) polyQueueSprite(sprite, depthOffset, scale);
    if (sprite.flags & spriteStepWhenDrawn) spriteAdvanceFrame(sprite);

    constexpr int nowhere = std::numeric_limits<int>::max();
    sprites->x1 = sprites->y1 = nowhere;
    sprites->x2 = sprites->y2 = nowhere;
    const Camera* camera = cameraGetCurrent();
    const SpriteFrame* frame = currentFrame(sprite);
    if (!camera || !camera->object || !camera->buffer || !frame) return false;

    const Vector v = sprites->viewPosition = pointBefore(*camera->object, sprite.position);
    if (!(v.z > 0)) return false;
    const float ex = static_cast<float>(frame->width) * frame->pixelSize * scale;
    const float ey = static_cast<float>(frame->height) * frame->pixelSize * scale;
    const bool seen = std::abs(v.x) - ex <= v.z * camera->tanHalfX &&
                      std::abs(v.y) - ey <= v.z * camera->tanHalfY;
    if (!seen) return false;

    SpriteDrawRecord r;
    r.sprite = &sprite;
    r.image = frame->image.get();
    r.frameWidth = frame->width;
    r.frameHeight = frame->height;
    if (!placeOnScreen(r, v, ex, ey, ViewPixels(*camera))) return false;
    r.depth = toFixed(depthValue(v.z) - depthOffset);
    r.shadeTable = sprite.shadeTable;
    r.intensity = sprite.intensity;
    r.colour = sprite.colour;
    r.key = frame->key;
    r.formatIndex = frame->formatIndex;
    sprites->x1 = r.x;
    sprites->y1 = r.y;
    sprites->x2 = r.x + r.width - 1;
    sprites->y2 = r.y + r.height - 1;
    sprites->last = r;
    if (sprites->direct && sprite.draw) sprite.draw(r, camera->buffer, camera->pitch);
    return true;
}

void spriteSetPosition(SpriteInstance& sprite, const Vector& position) {
    sprite.position = position;
}
void spriteSetRate(SpriteInstance& sprite, int framesPerSecond) { sprite.rate = framesPerSecond; }
void spriteSetFrame(SpriteInstance& sprite, int index) { sprite.current = index; }
void spriteSetIntensity(SpriteInstance& sprite, int intensity) { sprite.intensity = intensity; }

void spriteSetPalette(SpriteInstance& sprite, int colour) {
    if (sprite.shadeTable) colorShadeTableRelease(static_cast<uint8_t>(sprite.colour));
    const ColorShadeTable* table = colorShadeTableGet(static_cast<uint8_t>(colour));
    sprite.shadeTable = table ? table->data() : nullptr;
    sprite.colour = colour & 0xFF;
}

void spriteSetPerspective(SpriteInstance& sprite, bool on) {
    if (on)
        sprite.flags &= ~spritePixelSize;
    else
        sprite.flags |= spritePixelSize;
}

void spriteSetDrawRoutine(SpriteInstance& sprite, SpriteDrawRoutine draw) {
    sprite.draw = std::move(draw);
}

void spriteSetTintColour(int red, int green, int blue) {
    const auto moved = [](int k) {
        return static_cast<uint32_t>((k < 129 ? k + 63 : k - 63) & 0xFF);
    };
    sprites->tint = moved(red) << 16 | moved(green) << 8 | moved(blue);
}

void spriteSetDither(bool on) { sprites->dither = on; }
void spriteSetDirect() { sprites->direct = true; }
void spriteSetQueued() { sprites->direct = false; }

const ObjectImage* spriteGetFramePixels(const SpriteInstance& sprite) {
    const SpriteFrame* frame = currentFrame(sprite);
    return frame ? frame->image.get() : nullptr;
}
int spriteGetFrameWidth(const SpriteInstance& sprite) {
    const SpriteFrame* frame = currentFrame(sprite);
    return frame ? frame->width : -1;
}
int spriteGetFrameHeight(const SpriteInstance& sprite) {
    const SpriteFrame* frame = currentFrame(sprite);
    return frame ? frame->height : -1;
}
int spriteGetFrameCount(const SpriteInstance& sprite) {
    return static_cast<int>(sprite.frames.size());
}

const SpriteDrawRecord& spriteGetLastDrawRecord() { return sprites->last; }
void spriteGetLastScreenRect(int& x1, int& y1, int& x2, int& y2) {
    x1 = sprites->x1;
    y1 = sprites->y1;
    x2 = sprites->x2;
    y2 = sprites->y2;
}
void spriteGetLastScreenCentre(int& x, int& y) {
    x = sprites->centreX;
    y = sprites->centreY;
}
int32_t spriteGetLastDepth() { return sprites->last.depth; }
void spriteGetLastViewPosition(Vector& out) { out = sprites->viewPosition; }

int spriteModuleCheck() { return 1; }
void spriteModuleShutdown() {}
