#include "engine3d/camera.h"

#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/object.h"
#include "engine3d/renderer.h"
#include "engine3d/rleruns.h"
#include "Wbx/color.h"
#include "Wbx/video.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

namespace {

constexpr int tileSize = 16;
constexpr uint8_t tileDirty = 2;
constexpr uint32_t clearedDepth = 0x7FFFFFFF;
constexpr float defaultFarDist = 4096.0f;

struct Cameras {
    Camera* current = nullptr;
    ScreenResolution resolution;
    std::array<uint8_t, 256> fogTable{};

    Cameras() { std::iota(fogTable.begin(), fogTable.end(), uint8_t{0}); }
};
ProgramState<Cameras> cameras;

// Tiles under a rectangle of view pixels, both ends included.
struct TileRange {
    int x0, y0, x1, y1;
};
TileRange tilesUnder(const Camera& camera, int x0, int y0, int x1, int y1) {
    return {std::max(x0, 0) / tileSize, std::max(y0, 0) / tileSize,
            std::min(x1 / tileSize, camera.tilesX - 1), std::min(y1 / tileSize, camera.tilesY - 1)};
}

template <class Use>
void forEachTile(const Camera& camera, const TileRange& range, Use use) {
    for (int y = range.y0; y <= range.y1; ++y)
        for (int x = range.x0; x <= range.x1; ++x) use(static_cast<size_t>(y * camera.tilesX + x));
}

// Calls use(first pixel, end pixel) for each run of tiles of a row that `in` accepts.
template <class In, class Use>
void forEachTileRun(const Camera& camera, In in, Use use) {
    for (int x = 0; x < camera.tilesX;) {
        int end = x;
        while (end < camera.tilesX && in(end)) ++end;
        if (end > x) use(x * tileSize, std::min(end * tileSize, camera.width));
        x = end + 1;
    }
}

void clearTiles(Camera& camera, std::vector<uint8_t>& map, bool depthToo) {
    for (int row = 0; row < camera.tilesY; ++row) {
        uint8_t* tiles = &map[static_cast<size_t>(row * camera.tilesX)];
        const int top = row * tileSize, bottom = std::min(top + tileSize, camera.height);
        forEachTileRun(
            camera, [tiles](int x) { return tiles[x] >= tileDirty; },
            [&](int left, int right) {
                for (int y = top; y < bottom; ++y) {
                    const auto i = static_cast<size_t>(y);
                    std::fill(camera.rows[i] + left, camera.rows[i] + right, camera.background);
                    if (depthToo && i < camera.depthRows.size())
                        std::fill(camera.depthRows[i] + left, camera.depthRows[i] + right,
                                  clearedDepth);
                }
            });
        for (int x = 0; x < camera.tilesX; ++x)
            if (tiles[x]) --tiles[x];
    }
}

}  // namespace

Camera::~Camera() {
    if (cameras->current == this) cameras->current = nullptr;
}

// --- Set-up -------------------------------------------------------------------------------------

std::unique_ptr<Camera> cameraAlloc() {
    auto camera = std::make_unique<Camera>();
    camera->farDist = defaultFarDist;
    camera->background = colorRgb15ToIndex(0);
    return camera;
}

std::unique_ptr<Camera> cameraCreate(const CameraView& view, float fov, float aspect,
                                     float nearDist, float farDist, float hazeStart,
                                     float pointHaze) {
    auto camera = cameraAlloc();
    cameraSetView(*camera, view);
    cameraAllocDepthBuffer(*camera, view.width, view.height);
    cameraSetClipPlanes(camera.get(), nearDist, farDist);
    cameraSetHaze(camera.get(), hazeStart, pointHaze);
    camera->aspect = aspect;
    cameraSetFov(camera.get(), fov);
    return camera;
}

void cameraFree(std::unique_ptr<Camera>& camera) { camera.reset(); }

void cameraSetView(Camera& camera, const CameraView& view) {
    camera.present = view.present ? view.present : cameraDefaultPresent;
    camera.screenX = view.x;
    camera.screenY = view.y;
    camera.width = view.width;
    camera.height = view.height;
    camera.pitch = view.pitch;
    camera.buffer = view.buffer;
    camera.tilesX = (view.width + tileSize - 1) / tileSize;
    camera.tilesY = (view.height + tileSize - 1) / tileSize;
    camera.wholeViewCount = 0;
    cameraFreeBuffers(camera);
    if (!view.buffer) return;
    for (int y = 0; y < view.height; ++y) {
        uint8_t* row = view.buffer + static_cast<ptrdiff_t>(view.pitch) * y;
        std::fill_n(row, view.width, colorRgb15ToIndex(0));
        camera.rows.push_back(row);
    }
    const auto tiles = static_cast<size_t>(camera.tilesX * camera.tilesY);
    camera.clearMap.assign(tiles, tileDirty);
    camera.copyMap.assign(tiles, 0);
}

void cameraAllocDepthBuffer(Camera& camera, int width, int height) {
    cameraFreeDepthBuffer(camera);
    if (width <= 0 || height <= 0) return;
    camera.depth.assign(static_cast<size_t>(width) * static_cast<size_t>(height), 0xFFFFFFFFu);
    for (int y = 0; y < height; ++y)
        camera.depthRows.push_back(camera.depth.data() + static_cast<ptrdiff_t>(width) * y);
}

void cameraFreeDepthBuffer(Camera& camera) {
    camera.depth.clear();
    camera.depthRows.clear();
}

void cameraFreeBuffers(Camera& camera) {
    camera.rows.clear();
    camera.clearMap.clear();
    camera.copyMap.clear();
}

void cameraSetFov(Camera* camera, float fov) {
    if (!camera) return;
    Camera& c = *camera;
    const ScreenResolution& screen = cameras->resolution;
    const int width = screen.scaledX(c.width), height = screen.scaledY(c.height);
    const auto w = static_cast<float>(width), h = static_cast<float>(height);
    c.fov = fov;
    c.halfWidthScaled = width / 2;
    c.halfHeightScaled = height / 2;
    c.halfWidth = c.width / 2;
    c.halfHeight = c.height / 2;
    const float half = std::tan(fov / 2), wide = std::tan(fov / 2 + fov / 2.5f);
    if (width > height) {
        const float across = h / c.aspect / w;
        c.tanHalfX = half;
        c.tanHalfY = half * across;
        c.tanWideX = wide;
        c.tanWideY = wide * across;
    } else {
        const float across = w * c.aspect / h;
        c.tanHalfY = half;
        c.tanHalfX = half * across;
        c.tanWideY = wide;
        c.tanWideX = wide * across;
    }
    c.scaleXScaled = w / (2 * c.tanHalfX);
    c.scaleYScaled = h / (2 * c.tanHalfY);
    c.scaleX = static_cast<float>(c.width) / (2 * c.tanHalfX);
    c.scaleY = static_cast<float>(c.height) / (2 * c.tanHalfY);
    c.sidePlaneX = vectorNormalized({1, 0, c.tanWideX});
    c.sidePlaneY = vectorNormalized({0, 1, c.tanWideY});
    // The view rays through the middle of the left and of the top edge.
    const Vector left =
        vectorNormalized({-static_cast<float>(c.halfWidthScaled) / c.scaleXScaled, 0, 1});
    const Vector top =
        vectorNormalized({0, static_cast<float>(c.halfHeightScaled) / c.scaleYScaled, 1});
    c.leftEdgeZ = left.z;
    c.leftEdgeX = -left.x;
    c.topEdgeZ = top.z;
    c.topEdgeY = top.y;
}

void cameraSetClipPlanes(Camera* camera, float nearDist, float farDist) {
    if (!camera) return;
    camera->nearDist = nearDist;
    camera->farDist = farDist;
}

void cameraSetHaze(Camera* camera, float hazeStart, float pointHaze) {
    if (!camera) return;
    camera->hazeStart = hazeStart;
    camera->pointHaze = pointHaze;
}

void cameraAttach(Camera* camera, Object3D* object) {
    if (camera) camera->object = object;
}
void cameraDetach(Camera* camera) { cameraAttach(camera, nullptr); }
Object3D* cameraGetObject(const Camera* camera) { return camera ? camera->object.get() : nullptr; }

void cameraSetCurrent(Camera* camera) {
    cameras->current = camera;
    if (camera) cameraSetFov(camera, camera->fov);
}
Camera* cameraGetCurrent() { return cameras->current; }

int cameraDefaultPresent(int, int, int, int, int) { return 0; }

void cameraSetResolution(int width, int height) {
    if (width > 0 && height > 0) cameras->resolution = {width, height};
}
ScreenResolution cameraGetResolution() { return cameras->resolution; }

void cameraLibStartup() {}
void cameraLibShutdown() {}

// --- The current camera -------------------------------------------------------------------------

namespace {
int fieldOf(int Camera::*field) { return cameras->current ? cameras->current->*field : 0; }

template <class Row>
Row* rowOf(const std::vector<Row*>& rows, int row) {
    return row >= 0 && static_cast<size_t>(row) < rows.size() ? rows[static_cast<size_t>(row)]
                                                              : nullptr;
}
}  // namespace

uint8_t* cameraGetBuffer() { return cameras->current ? cameras->current->buffer : nullptr; }
uint8_t* const* cameraGetRowTable() {
    return cameras->current && !cameras->current->rows.empty() ? cameras->current->rows.data()
                                                               : nullptr;
}
uint8_t* cameraGetRow(int row) {
    return cameras->current ? rowOf(cameras->current->rows, row) : nullptr;
}
int cameraGetWidth() { return fieldOf(&Camera::width); }
int cameraGetViewWidth() { return fieldOf(&Camera::width); }
int cameraGetHeight() { return fieldOf(&Camera::height); }
int cameraGetViewHeight() { return fieldOf(&Camera::height); }
int cameraGetPitch() { return fieldOf(&Camera::pitch); }
int cameraGetScreenX() { return fieldOf(&Camera::screenX); }
int cameraGetScreenY() { return fieldOf(&Camera::screenY); }
uint32_t* cameraGetDepthRow(int row) {
    return cameras->current ? rowOf(cameras->current->depthRows, row) : nullptr;
}
uint32_t* const* cameraGetDepthRows() {
    return cameras->current && !cameras->current->depthRows.empty()
               ? cameras->current->depthRows.data()
               : nullptr;
}

void cameraSetBackground(int paletteIndex) {
    if (!cameras->current) return;
    cameras->current->background = static_cast<uint8_t>(paletteIndex);
    cameraInvalidate();
}

void cameraInvalidate() {
    Camera* camera = cameras->current;
    if (!camera) return;
    std::ranges::fill(camera->clearMap, tileDirty);
    camera->wholeViewCount = 2;
}

void cameraRefreshDirtyTiles() {
    Camera* camera = cameras->current;
    if (!camera) return;
    cameraTouchRect(0, 0, camera->width, camera->height);
    camera->wholeViewCount = 2;
}

void cameraMarkTile(int x, int y) {
    Camera* camera = cameras->current;
    if (!camera || camera->clearMap.empty()) return;
    const int tileX = std::clamp(x / tileSize, 0, camera->tilesX - 1);
    const int tileY = std::clamp(y / tileSize, 0, camera->tilesY - 1);
    const auto tile = static_cast<size_t>(tileY * camera->tilesX + tileX);
    camera->clearMap[tile] = tileDirty;
    camera->copyMap[tile] = 0;
}

void cameraInvalidateRect(int x0, int y0, int x1, int y1) {
    Camera* camera = cameras->current;
    if (!camera || camera->clearMap.empty()) return;
    forEachTile(*camera, tilesUnder(*camera, x0, y0, x1, y1),
                [camera](size_t tile) { camera->clearMap[tile] = tileDirty; });
}

void cameraTouchRect(int x0, int y0, int x1, int y1) {
    Camera* camera = cameras->current;
    if (!camera || camera->clearMap.empty()) return;
    forEachTile(*camera, tilesUnder(*camera, x0, y0, x1, y1), [camera](size_t tile) {
        if (camera->clearMap[tile] < tileDirty) camera->copyMap[tile] = tileDirty;
    });
}

void cameraClear() {
    Camera* camera = cameras->current;
    if (!camera) return;
    if (camera->wholeViewCount) --camera->wholeViewCount;
    if (d3d_IsActive()) {
        const ScreenResolution& screen = cameras->resolution;
        const D3DRECT area = {screen.scaledX(camera->screenX), screen.scaledY(camera->screenY),
                              screen.scaledX(camera->screenX + camera->width),
                              screen.scaledY(camera->screenY + camera->height)};
        d3d_ClearRect({&area, 1}, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER);
        return;
    }
    if (camera->clearMap.empty()) return;
    clearTiles(*camera, camera->copyMap, false);
    clearTiles(*camera, camera->clearMap, true);
}

void cameraPresent() {
    Camera* camera = cameras->current;
    if (!camera) return;
    const int x = camera->screenX, y = camera->screenY;
    if (camera->wholeViewCount) {
        camera->present(camera->presentArg, x, y, x + camera->width, y + camera->height);
        return;
    }
    if (camera->clearMap.empty()) return;
    for (int row = 0; row < camera->tilesY; ++row) {
        const auto first = static_cast<size_t>(row * camera->tilesX);
        const int top = row * tileSize;
        forEachTileRun(
            *camera,
            [&](int tile) {
                const size_t i = first + static_cast<size_t>(tile);
                return camera->clearMap[i] || camera->copyMap[i];
            },
            [&](int left, int right) {
                camera->present(camera->presentArg, x + left, y + top, x + right - 1,
                                y + std::min(top + tileSize, camera->height) - 1);
            });
    }
}

// --- Fog and haze -------------------------------------------------------------------------------

void cameraSetFog(Camera* camera, int colour, float start, float end, float, float density) {
    if (colour)
        d3d_SetFogParams(1, colour, start, end, 1.0f, 1.0f - density);
    else
        d3d_SetFogParams(0, 0, 0, 0, 0, 0);
    if (!camera) return;
    camera->fogColour = static_cast<uint8_t>(colour);
    camera->fogStart = start;
    camera->fogEnd = end;
    camera->fogMin = 0;
    camera->fogMax = density;
    camera->fogRange = density;
}

float cameraFogAmount(float viewDepth) {
    const Camera* camera = cameras->current;
    if (!camera) return 0;
    const float z = std::max(viewDepth, camera->nearDist);
    const float range = camera->farDist - camera->nearDist;
    const float start = range * camera->fogStart, end = range * camera->fogEnd;
    if (z < start) return camera->fogMin;
    if (z > end || end <= start) return camera->fogMax;
    return camera->fogMin + (z - start) * camera->fogRange / (end - start);
}

void cameraUpdateFogTable(float viewDepth) { cameraBuildFogTable(cameraFogAmount(viewDepth)); }

void cameraBuildFogTable(float amount) {
    if (!cameras->current) return;
    const int fog = colorIndexToRgb15(cameras->current->fogColour);
    const ColorTables& tables = colorTables();
    for (int i = 0; i < 256; ++i) {
        const auto index = static_cast<uint8_t>(i);
        cameras->fogTable[index] = index;
        if (!tables.used[index]) continue;
        const int own = colorIndexToRgb15(index);
        int blend = 0;
        for (const int shift : {10, 5, 0}) {
            const auto from = static_cast<float>(own >> shift & 31);
            const auto to = static_cast<float>(fog >> shift & 31);
            blend |= static_cast<int>((1 - amount) * from + amount * to) << shift;
        }
        cameras->fogTable[index] = colorRgb15ToIndex(blend);
    }
}

const uint8_t* cameraGetFogTable() { return cameras->fogTable.data(); }

float cameraHazeAmount(const Vector& viewPoint) {
    const Camera* camera = cameras->current;
    if (!camera || camera->hazeStart == 1.0f) return 0;
    const float near = camera->nearDist, far = camera->farDist;
    const float start = near + camera->hazeStart * (far - near);
    if (viewPoint.z < start || far <= start) return 0;
    return std::clamp((viewPoint.z - start) / (far - start), 0.0f, 1.0f);
}

// --- The picture over the view ------------------------------------------------------------------

void cameraSetOverlay(Camera* camera, const uint8_t* pixels, int width, int height) {
    cameraSetOverlayImage(camera, imageEncodeRle(pixels, width, height));
}

void cameraSetOverlayImage(Camera* camera, RleImage image) {
    if (camera) camera->overlay = std::move(image);
}

namespace {
// Onto the display, as large as the view is there.
void drawEnlarged(const Camera& camera, std::span<const uint16_t, 256> palette) {
    const BufferAccess target(lockColour);
    if (!target) return;
    const ScreenResolution& screen = cameras->resolution;
    const int x = camera.screenX, y = camera.screenY;
    std::vector<int> columns;  // of the picture, for each of the display's
    for (int column = 0; column < target.width(); ++column)
        columns.push_back(((column + 1) * 640 - 1) / screen.width - x);
    forEachRun(camera.overlay, [&](int left, int row, int count, const uint8_t* pixels) {
        const int from = screen.scaledX(x + left), to = screen.scaledX(x + left + count);
        for (int at = screen.scaledY(y + row); at < screen.scaledY(y + row + 1); ++at)
            target.span(from, at, to - from, [&](uint16_t& pixel, int i) {
                pixel = palette[pixels[columns[static_cast<size_t>(from + i)] - left]];
            });
    });
}
}  // namespace

void cameraDrawOverlay() {
    const Camera* camera = cameras->current;
    if (!camera || !camera->overlay) return;
    if (d3d_IsActive())
        drawEnlarged(*camera, screenColor16);
    else if (camera->buffer)
        imageRleDraw8(camera->overlay, camera->buffer, camera->pitch,
                      {camera->width, camera->height});
}
void cameraDrawOverlayNow() { cameraDrawOverlay(); }

void cameraMaskOverlayPixels() {
    const Camera* camera = cameras->current;
    if (!camera || !camera->overlay) return;
    static constexpr std::array<uint16_t, 256> black{};
    if (d3d_IsActive())
        drawEnlarged(*camera, black);
    else if (camera->buffer)
        imageRleFill8(camera->overlay, camera->buffer, camera->pitch,
                      {camera->width, camera->height});
}
void cameraMaskOverlay() { cameraMaskOverlayPixels(); }

bool rectClipToBounds(int& x, int& y, int& width, int& height, int boundX, int boundY) {
    const auto clip = [](int& start, int& length, int bound) {
        const bool before = start < 0;
        if (before) length += std::exchange(start, 0);
        const bool after = start + length >= bound;
        if (after) length = bound - start;
        return before || after;
    };
    const bool acrossX = clip(x, width, boundX), acrossY = clip(y, height, boundY);
    return acrossX || acrossY;
}
