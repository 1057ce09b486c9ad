#include "game/shell/mainview.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/camera.h"
#include "engine3d/deferred.h"
#include "engine3d/executelist.h"
#include "engine3d/light.h"
#include "engine3d/object.h"
#include "engine3d/poly.h"
#include "engine3d/polyrender.h"
#include "engine3d/renderer.h"
#include "game/bridge/blips.h"
#include "game/bridge/hudpass.h"
#include "game/bridge/sensorstatic.h"
#include "game/bridge/windowview.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/frontend/movie/sprites.h"
#include "game/hud/hudoptions.h"
#include "game/hud/keys/debugmenus.h"
#include "game/hud/keys/scriptmenu.h"
#include "game/hud/layout.h"
#include "game/hud/letterbox.h"
#include "game/hud/noise.h"
#include "game/screen/namedwindows.h"
#include "game/shell/design/animating.h"
#include "game/shell/design/designtools.h"
#include "game/shell/design/painttool.h"
#include "game/shell/framerate.h"
#include "game/shell/pause.h"
#include "game/shell/screenshots.h"
#include "game/shell/viewrect.h"
#include "game/ship/flight/shipupdate.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/show/effects.h"
#include "game/ship/show/starfield.h"
#include "game/sound/soundlib.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/plasma.h"
#include "game/weapon/effects/pointmgr.h"
#include "game/weapon/effects/shot.h"
#include "game/weapon/effects/warpflash.h"
#include "game/weapon/specialweapons.h"
#include "game/world/gascloud.h"
#include "game/world/objects.h"
#include "game/world/spaceview.h"
#include "game/world/viewcamera.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/ping.h"
#include "Wbx/mouse.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <memory>

namespace {

constexpr float fieldOfView = 0.8772f;
constexpr float nearDistance = 2, farDistance = 80000;
constexpr int fullLevel = 6;
constexpr int suppressedSensors = 16;  // the kind of static that a shield suppressor makes

// How strong the static is: it swells and fades.
struct StaticNoise {
    float level = 0, step = 0.0025f;

    float next(DecorRandom& random) {
        const float strength = random.below(0.15f) + level + 0.25f;
        level += step;
        if (level >= 0.25f) step = -0.005f, level = 0.25f;
        if (level <= 0) step = 0.005f, level = 0;
        return strength;
    }
};

struct MainView {
    Ref<Ship> ship;
    std::unique_ptr<Camera> camera;
    int window = -1;  // the named window's index
    std::string windowName;
    int x = 0, y = 0, width = 0, height = 0;
    DecorRandom random;
    StaticNoise noise, warpNoise;
    Light* mainLight = nullptr;  // no mission makes one
};
ProgramState<MainView> view;

// The view's place in the picture of its window; empty when the window is gone.
CameraView placeInWindow() {
    const NamedWindow* const window = nwinGetWindow(view->window);
    uint8_t* const buffer =
        window && window->live() ? winsysWindowGetBuffer(window->windowId) : nullptr;
    if (!buffer) return {};
    return {.buffer = buffer + view->y * window->width + view->x,
            .x = view->x,
            .y = view->y,
            .width = view->width,
            .height = view->height,
            .pitch = window->width,
            .present = nwinRefreshRectOf};
}

// A window that has been sized anew has another picture.
void followWindow() {
    const CameraView place = placeInWindow();
    if (!place.buffer)
        mainRemoveView();
    else if (place.buffer != view->camera->buffer || place.pitch != view->camera->pitch)
        cameraSetView(*view->camera, place);
}

Rect currentView() { return viewRectOf(cameraGetCurrent()); }

// A region's color may have changed while a station or no camera was current.
void applyBackdrop() {
    const int mode = spaceGetBackdropMode();
    if (view->camera && view->camera->background != mode) spaceSetBackdropMode(mode);
}

void beginView() {
    cameraSetCurrent(view->camera.get());
    applyBackdrop();
    cameraClear();
    cameraMaskOverlay();
    polyBeginView();
}

void drawScene() {
    movieSpritesDraw();
    atmosphereDraw();
    d3d_Flush();
    const int level = polyGetRenderLevel();
    polySetRenderLevel(fullLevel);
    systemUpdateFrame(shipGetPlayer());
    effectsDrawFrame();
    polySetRenderLevel(level);
    shipsDraw();
    beltCollideAll();
    beltDrawAll();
    atmosphereUpdate();
    objmgrDrawAll();
    effectsDraw();
    warpFlashDrawAll(0);
    specialWeaponsDraw();
    phaserDrawAll();
    shotDrawAll();
}

void drawSensorStatic(StaticNoise& noise) {
    Ship* const player = shipGetPlayer();
    const Camera* const camera = cameraGetCurrent();
    if (!shipsGetShieldSuppressor() || !player || !camera || !cameraIsAttachedTo(player->object))
        return;
    if (shipDrawSensorStatic(player, camera->buffer, camera->width, camera->height, camera->pitch,
                             suppressedSensors, noise.next(view->random), 0))
        cameraRefreshDirtyTiles();
}

void drawOverlays() {
    drawSensorStatic(view->noise);
    hudRunTimedMessages();
    keyDrawSubMenu();
    keyDrawScriptMenu();
    chatDrawEntry();
    netDrawPing();
    netDrawOverlay();
    cameraDrawOverlayNow();
    shipDrawHud();
    hudDrawScreenStatic();
    movieSpritesDrawClip(currentView());
}

// The picture is complete: it and what the windows drew go to the screen with the next flip.
void endFrame() {
    const Rect rect = currentView();
    if (rect.width() > 0) d3d_AddDirtyRect640({rect.x1, rect.y1, rect.x2, rect.y2});
    d3d_BlitDirtyRects();
    d3d_EndFrame();
}

void redrawWindowsAbove() {
    if (cameraGetCurrent() && mainHasView()) nwinRedrawAbove(view->window, currentView());
}

void drawPicture() {
    const ClipToView clip(view->width, view->height);
    mouseLiftCursor();
    d3d_BeginFrame(atmosphereIsFoggy() ? fogVertex : fogOff);
    beginView();
    const bool hasScene = !plasmaBlendTableMissing();
    if (hasScene) {
        drawScene();
        hudDrawPolygons();
        hudDrawLetterbox();
        polyFinishFrame();
        pointmgrDrawAll();
        beltDrawParticles();
        nebulaDrawAll();
        d3d_EndScene();
        warpFlashDrawAll(1);
        drawOverlays();
    } else {
        polyFinishFrame();
        d3d_EndScene();
    }
    debugDrawText();
    movieSpritesRefresh();
    endFrame();
    screenshotSaveIfAsked();
    // The table takes a moment, so the first picture comes before it, without a scene.
    if (!hasScene) plasmaInitBlendTable();
    redrawWindowsAbove();
    mainUpdateCursorMode();
    d3d_PresentDirtyRects();
}

}  // namespace

void mainRemoveView() {
    view->window = -1;
    view->windowName.clear();
    if (!view->camera) return;
    cameraSetCurrent(nullptr);
    cameraFree(view->camera);
    view->camera.reset();
}

void mainForgetViewWindow() {
    viewAttachCamera(view->camera.get(), nullptr);
    mainRemoveView();  // its picture was the window's
}

void mainSetViewWindow(int x, int y, int width, int height) {
    mainRemoveView();
    const NamedWindow* const window = nwinCurrentWindow();
    if (!shipGetPlayer() || !window) return;
    const int left = std::max(x, 0), top = std::max(y, 0);
    width = std::min(x + width, window->width) - left;
    height = std::min(y + height, window->height) - top;
    if (width <= 0 || height <= 0) return;

    view->window = nwinGetCurrent();
    view->windowName = window->name;
    view->x = left;
    view->y = top;
    view->width = width;
    view->height = height;
    const float aspect = 640.0f / static_cast<float>(nwinScreenWidth()) *
                         static_cast<float>(nwinScreenHeight()) / 480.0f;
    view->camera =
        cameraCreate(placeInWindow(), fieldOfView, aspect, nearDistance, farDistance, 0.5f, 0);
    hudResetMagnify();
    const ScreenResolution screen = cameraGetResolution();
    effectsSetViewport(screen.scaledX(left), screen.scaledY(top), screen.scaledX(width),
                       screen.scaledY(height));
}

bool mainHasView() { return view->window != -1; }
int mainViewWindow() { return view->window; }
const std::string& mainViewWindowName() { return view->windowName; }
Camera* mainViewCamera() { return view->camera.get(); }

bool mainIsMainViewUp() {
    if (mainShared().mainViewOverride) return true;
    const Ship* const player = shipGetPlayer();
    return player && !player->interfaceStack.empty() &&
           textEqualNoCase(player->interfaceStack.back().screen, "mainview");
}

Ship* mainGetViewShip() { return view->ship.get(); }
void mainSetViewShip(Ship* ship) { view->ship = ship; }
void mainViewShipDeleted(Ship* ship) {
    if (mainGetViewShip() == ship) mainSetViewShip(shipGetPlayer());
}

void mainDrawFrame() {
    followWindow();
    puffsDraw();
    if (polyDrawingEnabled() && view->camera) {
        drawPicture();
    } else {
        nebulaDrawAll();
        shipsDraw();
        beltCollideAll();
        beltDrawAll();
        shipDrawHud();
        movieSpritesDraw();
    }
    mainCountDrawnFrame();
    mainPaintMenu(mainShipEditIsOn() ? mainGetEditShip() : nullptr);
    animatingDrawFrame();
    if (soundAllPaused()) soundResumeAll();
}

void mainDrawWarpFrame() {
    if (!soundAllPaused()) soundPauseAll();
    puffsDraw();
    if (view->camera) followWindow();
    if (!polyDrawingEnabled()) {
        movieSpritesDraw();
    } else if (view->camera) {
        mouseLiftCursor();
        d3d_BeginFrame(fogOff);
        if (Object3D* const root = cameraGetRootObject()) {
            objectSetAngles(root, 0, 0, 0);
            objectSetPosition(root, 0, 0, 0);
        }
        movieSpritesDraw();
        beginView();
        polyFinishFrame();
        d3d_EndScene();
        drawSensorStatic(view->warpNoise);
        cameraDrawOverlayNow();
        shipDrawHud();
        movieSpritesDrawClip(currentView());
        movieSpritesRefresh();
        endFrame();
        redrawWindowsAbove();
        mainUpdateCursorMode();
        d3d_PresentDirtyRects();
    }
}

void mainLightForward(const Vector& position) {
    if (view->mainLight) lightSetPosition(view->mainLight, position);
}
