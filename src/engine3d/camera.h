// A view into the 3D world: its eye, its projection and its rectangle on the screen.
//
// A camera is attached to an Object3D, whose place and orientation are the eye's. Exactly one
// camera, or none, is current, and all drawing goes through it. Rectangles, tiles and the 8-bit
// buffer are measured on a screen of 640 x 480; within a 3D frame the picture has the real
// resolution, and the fields ending in "Scaled" apply.
//
// Without a current camera every operation here does nothing and gives 0 or null.
#pragma once

#include "base/ref.h"
#include "engine3d/rleimage.h"
#include "math/vector.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

struct Object3D;

// Copies a rectangle of the view to the screen: argument, x0, y0, x1, y1.
using CameraPresent = std::function<int(int, int, int, int, int)>;

// Where a camera draws: on the 640 x 480 screen, and into the 8-bit buffer of a window.
struct CameraView {
    uint8_t* buffer = nullptr;  // of the view's first pixel; the window keeps it
    int x = 0, y = 0, width = 0, height = 0;
    int pitch = 0;  // bytes from row to row
    CameraPresent present = {};
};

struct Camera {
    Camera() = default;
    Camera(const Camera&) = delete;
    Camera& operator=(const Camera&) = delete;
    ~Camera();

    Ref<Object3D> object;

    // The projection: screen x = x / z * scale + half the width.
    int halfWidthScaled = 0, halfHeightScaled = 0;
    int halfWidth = 0, halfHeight = 0;
    float aspect = 1;
    float scaleXScaled = 0, scaleYScaled = 0;
    float scaleX = 0, scaleY = 0;
    float fov = 0;  // radians, across the longer side
    float tanHalfX = 0, tanHalfY = 0;
    float tanWideX = 0, tanWideY = 0;
    float leftEdgeZ = 0, leftEdgeX = 0;
    float topEdgeZ = 0, topEdgeY = 0;
    float nearDist = 0, farDist = 4096.0f;
    float hazeStart = 1.0f;  // as a part of the way from near to far; 1: no haze
    float pointHaze = 0;
    Vector sidePlaneX, sidePlaneY;

    int presentArg = 0;
    int screenX = 0, screenY = 0;
    int screenXScaled = 0, screenYScaled = 0;
    int width = 0, height = 0, pitch = 0;
    uint8_t* buffer = nullptr;
    std::vector<uint8_t*> rows;

    uint8_t background = 0;
    uint8_t fogColour = 0;  // 0: no fog
    float fogStart = 0, fogEnd = 0;
    float fogMin = 0, fogMax = 0, fogRange = 0;

    std::vector<uint32_t> depth;
    std::vector<uint32_t*> depthRows;
    RleImage overlay;

    // One state for each tile of 16 x 16 pixels: 0 clean, 1 touched last frame, 2 dirty.
    std::vector<uint8_t> clearMap, copyMap;
    int tilesX = 0, tilesY = 0;
    int wholeViewCount = 0;
    CameraPresent present;
};

// --- Set-up -------------------------------------------------------------------------------------

std::unique_ptr<Camera> cameraCreate(const CameraView&, float fov, float aspect, float nearDist,
                                     float farDist, float hazeStart, float pointHaze);
std::unique_ptr<Camera> cameraAlloc();
void cameraFree(std::unique_ptr<Camera>&);
void cameraSetView(Camera&, const CameraView&);
void cameraAllocDepthBuffer(Camera&, int width, int height);
void cameraFreeDepthBuffer(Camera&);
void cameraFreeBuffers(Camera&);

void cameraSetFov(Camera*, float fov);
void cameraSetClipPlanes(Camera*, float nearDist, float farDist);
void cameraSetHaze(Camera*, float hazeStart, float pointHaze);
void cameraAttach(Camera*, Object3D*);
void cameraDetach(Camera*);
Object3D* cameraGetObject(const Camera*);

void cameraSetCurrent(Camera*);
Camera* cameraGetCurrent();
int cameraDefaultPresent(int, int, int, int, int);  // does nothing

// The display's size; cameras take it at their next cameraSetFov or cameraSetCurrent.
struct ScreenResolution {
    int width = 640, height = 480;

    // Places on the screen of 640 x 480, in pixels of this one.
    int scaledX(int x) const { return x * width / 640; }
    int scaledY(int y) const { return y * height / 480; }
};
void cameraSetResolution(int width, int height);
ScreenResolution cameraGetResolution();

void cameraLibStartup();
void cameraLibShutdown();

// --- The current camera -------------------------------------------------------------------------

uint8_t* cameraGetBuffer();
uint8_t* const* cameraGetRowTable();
uint8_t* cameraGetRow(int row);
int cameraGetWidth();
int cameraGetViewWidth();
int cameraGetHeight();
int cameraGetViewHeight();
int cameraGetPitch();
int cameraGetScreenX();
int cameraGetScreenY();
uint32_t* cameraGetDepthRow(int row);
uint32_t* const* cameraGetDepthRows();

void cameraSetBackground(int paletteIndex);
void cameraInvalidate();            // everything is cleared and copied
void cameraRefreshDirtyTiles();     // everything is copied
void cameraMarkTile(int x, int y);  // the tile under a view pixel is cleared
void cameraInvalidateRect(int x0, int y0, int x1, int y1);
void cameraTouchRect(int x0, int y0, int x1, int y1);  // copied, not cleared
void cameraClear();
void cameraPresent();

// --- Fog and haze -------------------------------------------------------------------------------

// start and end are parts of the way from near to far; colour 0 switches the fog off.
void cameraSetFog(Camera*, int colour, float start, float end, float unused, float density);
float cameraFogAmount(float viewDepth);
void cameraUpdateFogTable(float viewDepth);
void cameraBuildFogTable(float amount);
const uint8_t* cameraGetFogTable();  // 256 palette indexes
float cameraHazeAmount(const Vector& viewPoint);

// --- The picture over the view ------------------------------------------------------------------

void cameraSetOverlay(Camera*, const uint8_t* pixels, int width, int height);  // null: none
void cameraSetOverlayImage(Camera*, RleImage);
void cameraDrawOverlay();
void cameraDrawOverlayNow();
void cameraMaskOverlay();  // black where the overlay will be
void cameraMaskOverlayPixels();

// Cuts a rectangle to 0..boundX, 0..boundY. True when it touched or passed the bounds.
bool rectClipToBounds(int& x, int& y, int& width, int& height, int boundX, int boundY);
