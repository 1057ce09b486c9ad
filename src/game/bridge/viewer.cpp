#include "game/bridge/viewer.h"

#include "base/state.h"
#include "engine3d/deferred.h"
#include "engine3d/light.h"
#include "engine3d/objecthit.h"
#include "engine3d/poly.h"
#include "engine3d/polyrender.h"
#include "engine3d/renderer.h"
#include "engine3d/scene.h"
#include "engine3d/viewspace.h"
#include "engine3d/withoutfog.h"
#include "game/bridge/windowview.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/frontend/screenblit.h"
#include "game/screen/namedwindows.h"
#include "game/ship/record.h"
#include "math/rotation.h"
#include "Wbx/color.h"
#include "Wbx/mouse.h"

#include <numbers>

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr Lens lens{.fov = pi / 2, .nearDistance = 1, .farDistance = 5000, .hazeStart = 0.5f};
constexpr float usualRadii = 1.75f, nearestRadii = 0.5f, farthestRadii = 4;
constexpr float lightIntensity = 0.75f;
constexpr float swingStep = pi / 30;
constexpr int usualFlags = 144, usualKind = kindWireframe, keepOwn = -1;
constexpr int recolorMs = 3000, sampleMs = 50;
constexpr int holeIndex = 1;  // the color through which the 3D picture shows

struct Swing {
    Vector start, across;  // unit vectors: the eye moves from the first toward the second
    float angle = 0, progress = 0, distanceStep = 0;
    int stepsLeft = 0;
    Matrix goal;
};

struct Mouse {
    bool armed = false, held = false, dragging = false;
    ViewPixel last;
    ViewerRotation sample;
    int sampleTime = 0;
};

struct Viewer {
    WindowView view;
    ObjectTree model, ownEye;
    Ref<Object3D> flyingEye;  // of the scene that was started last
    Light* light = nullptr;
    float distance = 0, ambient = 0;
    ViewerRotation rotation;
    bool active = false, mouseEnabled = true, ownLighting = true;
    int polygonFlags = 0, polygonKind = 0, highlight = 0;
    ViewerCallbacks callbacks;
    std::function<void()> postDraw;

    ViewerState state = ViewerState::idle;
    Ref<HighlightSet> current;
    Ref<HighlightSet> sceneOwner;  // outlasts the selection, for the flight back
    int recolorTime = 0;
    Mouse mouse;
    Swing swing;

    ~Viewer() {
        if (light) light->freeCallback = {};
    }
};
ProgramState<Viewer> viewer;

Object3D* eye() { return viewer->flyingEye ? viewer->flyingEye.get() : viewer->ownEye.get(); }
Scene* currentScene() { return viewer->sceneOwner ? viewer->sceneOwner->scene : nullptr; }
bool hasFlight(const HighlightSet& set) { return set.scene && !set.scene->objects.empty(); }

HighlightSet* setAt(HighlightSets sets, int index) {
    return index >= 0 && index < std::ssize(sets) ? sets[static_cast<size_t>(index)] : nullptr;
}

// --- Colors -------------------------------------------------------------------------------------

void viewerColourPolygons(Object3D* tree) {
    // Markers and polygons without an area must stay unseen whatever the new flags say.
    constexpr Flags<PolygonFlag> unseen{PolygonFlag::excluded, PolygonFlag::noNormal};
    const auto flags = Flags<PolygonFlag>::fromWord(static_cast<uint32_t>(viewer->polygonFlags));
    const bool keeps = viewer->polygonFlags == keepOwn && viewer->polygonKind == keepOwn;
    for (; tree; tree = tree->nextSibling) {
        for (Polygon& polygon : tree->polygons) {
            if (viewer->highlight) polygon.colour = static_cast<uint8_t>(viewer->highlight);
            if (keeps) continue;
            polygon.flags = flags | (polygon.flags & unseen);
            polygon.kind = static_cast<PolygonKind>(
                std::clamp<int>(viewer->polygonKind, kindPoints, kindTranslucent));
        }
        viewerColourPolygons(tree->firstChild);
    }
}

void paint(const HighlightSet* set, bool isCurrent) {
    const auto& color = viewer->callbacks.color;
    if (set) highlightPaint(*set, color ? color(*set, isCurrent) : viewer->highlight);
}

void viewerColourSets(HighlightSets sets) {
    viewer->recolorTime = clockGetGameTimeMs();
    for (const HighlightSet* const set : sets)
        if (viewer->current != set) paint(set, false);
    paint(viewer->current.get(), true);  // last, since sets may share polygons
}

void dropSelection(ViewerState next) {
    paint(std::exchange(viewer->current, {}).get(), false);
    viewer->state = next;
}

// --- The eye ------------------------------------------------------------------------------------

void turn(ViewerRotation by) {
    if (by == ViewerRotation{}) return;
    eyeOrbit(eye(), by.x, by.y, viewer->distance);
    objectPointAt(eye(), viewer->model.get(), 2, 1, 0, -1);
}

void zoomTo(float distance) {
    const float radius = viewer->model->radius, present = vectorLength(eye()->position);
    const bool tooFar = distance > present && distance > farthestRadii * radius;
    const bool tooNear = distance < present && distance < nearestRadii * radius;
    if (tooFar || tooNear || present == 0) return;
    objectSetPositionVector(eye(), eye()->position * (distance / present));
    viewer->distance = distance;
}

void rewind(Scene* scene) {
    if (!scene) return;
    sceneSetAnimation(scene, scene->currentAnimation, 1);
    sceneApplyFrame(scene);
}

// True once the flight has reached its end in that direction.
bool fly(int direction) {
    Scene* const scene = currentScene();
    if (!scene || sceneAdvance(scene, direction)) return true;
    sceneApplyFrame(scene);
    return false;
}

void prepareSwing(Scene* scene) {
    if (scene == currentScene()) {
        viewer->ownEye->position = eye()->position;
        viewer->ownEye->orientation = eye()->orientation;
        viewer->flyingEye.reset();
    }
    rewind(scene);
    const Object3D& goal = *scene->objects[0];
    const Vector toGoal = vectorNormalized(goal.position);

    Swing& swing = viewer->swing = {};
    swing.goal = goal.orientation;
    swing.start = vectorNormalized(eye()->position);
    const auto cosine = static_cast<float>(vectorDot(swing.start, toGoal));
    swing.across = toGoal - swing.start * cosine;
    // From the opposite side any way round is as short as another.
    if (vectorNormalize(swing.across) < 1e-4f) {
        const DVector any = vec3dAnyPerpendicular(DVector(swing.start));
        swing.across = vectorNormalized({float(any.x), float(any.y), float(any.z)});
    }
    swing.angle = static_cast<float>(SafeAcos(cosine));
    swing.stepsLeft = static_cast<int>(swing.angle / swingStep);
    viewer->distance = vectorLength(eye()->position);
    const bool there = swing.angle <= 1e-6f;
    if (!there)
        swing.distanceStep =
            (vectorLength(goal.position) - viewer->distance) / (swing.angle / swingStep);
    viewer->state = there ? ViewerState::starting : ViewerState::swinging;
}

void stepSwing() {
    Swing& swing = viewer->swing;
    if (swing.progress + swingStep > swing.angle) {
        viewer->state = ViewerState::starting;
        return;
    }
    viewer->distance += swing.distanceStep;
    const Vector direction =
        swing.start * std::cos(swing.progress) + swing.across * std::sin(swing.progress);
    objectSetPositionVector(eye(), direction * viewer->distance);
    swing.stepsLeft = std::max(swing.stepsLeft, 1);
    matrixLookAt(Matrix(eye()->orientation), eye()->position, viewer->model->position, swing.goal,
                 swing.stepsLeft--, eye()->orientation);
    swing.progress += swingStep;
}

// --- The selection ------------------------------------------------------------------------------

void takePick(HighlightSet* set, int& pick) {
    if (!set) return;
    if (hasFlight(*set)) return prepareSwing(set->scene);
    viewer->current = set;
    viewer->state = ViewerState::marking;
    pick = -1;
}

void startFlight(HighlightSet* set) {
    rewind(currentScene());
    viewer->rotation = {};
    if (!set) return;
    viewer->current = viewer->sceneOwner = set;
    if (!hasFlight(*set)) return;
    rewind(set->scene);
    viewer->flyingEye = set->scene->objects[0];
    viewer->distance = vectorLength(eye()->position);
    viewer->state = ViewerState::pausing;
}

void finishLeaving() {
    const bool drags = viewer->mouse.dragging && viewer->view.contains(viewer->view.pointer());
    if (drags) viewer->rotation = {};
    viewer->state = drags ? ViewerState::dragging : ViewerState::idle;
}

void followDrag() {
    Mouse& mouse = viewer->mouse;
    if (!mouse.dragging) {
        viewer->rotation = std::exchange(mouse.sample, {});
        viewer->state = ViewerState::idle;
        return;
    }
    viewer->rotation = {};
    const ViewPixel pointer = viewer->view.pointer();
    const ViewerRotation moved{pointer.x - mouse.last.x, pointer.y - mouse.last.y};
    // A pause sets the clock back.
    if (const int now = clockGetGameTimeMs(); std::abs(now - mouse.sampleTime) > sampleMs) {
        mouse.sample = moved;
        mouse.sampleTime = now;
    }
    turn(moved);
    mouse.last = pointer;
}

void stepSelection(HighlightSets sets, int& pick) {
    using enum ViewerState;
    ViewerState& state = viewer->state;
    const bool picked = pick >= 0;
    switch (state) {
        case idle:
            return takePick(setAt(sets, pick), pick);
        case swinging:
            return stepSwing();
        case starting:
            if (picked) startFlight(setAt(sets, std::exchange(pick, -1)));
            return;
        case pausing:
            state = flyingIn;
            return;
        case flyingIn:
            if (picked) return dropSelection(flyingOut);
            if (fly(1)) state = marking;
            return;
        case marking:
            paint(viewer->current.get(), true);
            state = selected;
            return;
        case selected:
            if (picked) dropSelection(flyingOut);
            return;
        case flyingOut:
            if (fly(-1)) state = idle;
            return;
        case leaving:
            pick = -1;
            if (fly(-1)) finishLeaving();
            return;
        case dragging:
            return followDrag();
    }
}

// --- The mouse ----------------------------------------------------------------------------------

void beginView() {
    cameraAttach(viewer->view.camera(), eye());
    cameraSetCurrent(viewer->view.camera());
    polyBeginView();
}

void click(HighlightSets sets, ViewPixel pointer, int& pick) {
    constexpr int hitOptions = 3 | hitSkipExcluded;
    beginView();
    const ScreenResolution screen = cameraGetResolution();
    Vector ray;
    screenToViewRay(screen.scaledX(pointer.x) << 16, screen.scaledY(pointer.y) << 16, ray);
    int polygon = -1;
    Object3D* part = nullptr;
    const float distance = objectRayHit(eye()->position, vectorNormalized(ray), viewer->model.get(),
                                        polygon, part, hitOptions);
    if (distance > 0 && distance < rayMissed) {
        const auto found = std::ranges::find_if(sets, [&](const HighlightSet* set) {
            return set && viewer->current != set && highlightHolds(*set, part, polygon);
        });
        if (found != sets.end()) {
            pick = static_cast<int>(found - sets.begin());
            return;
        }
        debugPrint("No resource found for given poly\n");
    }
    dropSelection(ViewerState::leaving);
}

void readMouse(HighlightSets sets, int& pick) {
    Mouse& mouse = viewer->mouse;
    const int buttons = mouseGetButtons();
    const bool down = (buttons & (mouseLeftPress | mouseLeftHeld)) != 0;
    const ViewPixel pointer = viewer->view.pointer();
    const Rect& area = viewer->view.area();
    const bool touches = Rect{0, 0, area.width(), area.height()}.contains(pointer.x, pointer.y);

    if (buttons & mouseLeftPress) mouse.armed = true;
    if (mouse.armed && !mouse.dragging && !down) {
        mouse.armed = false;
        if (viewer->view.contains(pointer)) click(sets, pointer, pick);
    }
    if (down && !mouse.held) {
        mouse.held = true;
        mouse.dragging = false;
        mouse.last = pointer;
        if (touches) viewer->rotation = {};
    }
    if (mouse.held && !mouse.dragging && pointer != mouse.last) {
        mouse.armed = false;
        mouse.last = pointer;
        if (touches) {
            dropSelection(ViewerState::leaving);
            mouse.dragging = true;
            viewer->rotation = {};
        }
    }
    if (down) return;
    mouse.held = false;
    if (std::exchange(mouse.dragging, false)) mouse.armed = false;
}

// --- Drawing ------------------------------------------------------------------------------------

// The pointer and other windows are laid over the 3D picture wherever the window has no hole.
void cutHole(bool open) { viewer->view.fill(open ? holeIndex : colorRgb15ToIndex(0)); }

void drawModel() {
    std::vector<Light*> lights;
    if (!viewer->ownLighting) lights.assign(lightActive().begin(), lightActive().end());
    if (Light* const light = viewer->light) {
        lightSetPosition(light, -vectorNormalized(eye()->position));
        lights.push_back(light);
    }
    lightPushActive(std::move(lights));
    if (const auto preDraw = viewer->callbacks.preDraw) preDraw();
    polySetOwnWireColours(true);
    polyDrawObject(viewer->model.get(), polyDrawNoFog);
    polyFinishFrame();
    polySetOwnWireColours(false);
    lightPopActive();
}

void presentFrame() {
    const Rect area = viewer->view.screenArea();
    d3d_EndScene();
    d3d_AddDirtyRect640({area.x1, area.y1, area.x2, area.y2});
    d3d_BlitDirtyRects();
    d3d_EndFrame();
    winsysRefreshAbove(viewer->view.windowId(), area);
    if (!mouseIsHidden()) mouseShowCursor();
    d3d_PresentDirtyRects();
}

void drawFrame() {
    const WithoutFog clearSight;
    const bool active = viewer->active;
    const float ambient = lightGetAmbient();
    if (active) d3d_BeginFrame(fogOff);
    beginView();
    cameraInvalidate();
    cameraClear();
    {
        const ClipToView clip(viewer->view.area().width(), viewer->view.area().height());
        drawModel();
    }
    active ? presentFrame() : cameraPresent();
    if (const auto postDraw = viewer->postDraw) postDraw();
    if (viewer->ownLighting) lightSetAmbient(ambient);
    if (const auto tell = viewer->callbacks.light; tell && viewer->light) tell(viewer->light);
}

void drawWithoutModel() {
    const auto draw = viewer->postDraw;
    if (!draw || !viewer->active || !viewer->view.camera()) return;
    const WithoutFog clearSight;
    d3d_BeginFrame(fogOff);
    draw();
    presentFrame();
}

bool isShowing() { return viewer->model && viewer->view.camera(); }

bool recolorIsDue() {
    using enum ViewerState;
    const ViewerState state = viewer->state;
    return (state == idle || state == dragging || state == selected) &&
           clockGetGameTimeMs() - viewer->recolorTime > recolorMs;
}

const Object3D* modelOf(const Ship* ship) {
    if (!ship) return nullptr;
    Scene* const nearest = ship->scenes.empty() ? nullptr : ship->scenes.front().scene;
    if (!nearest) return ship->object;
    sceneApplyFrame(nearest);  // it may not have been drawn yet
    return nearest->root;
}

void freeScene() {
    viewer->model.reset();
    viewer->ownEye.reset();
    viewer->flyingEye.reset();
    viewer->current = viewer->sceneOwner = nullptr;
    if (viewer->light) lightFree(viewer->light);
}

}  // namespace

int viewerCreate(const Ship* ship, HighlightSets sets, const Rect& area, int highlight,
                 ViewerCallbacks callbacks) {
    if (viewer->polygonFlags == 0 && viewer->polygonKind == 0) viewerResetPolygonColours();
    viewer->highlight = highlight;
    viewer->callbacks = std::move(callbacks);
    if (!viewer->view.camera()) viewer->view.open(area, lens);
    const Rect onScreen = viewer->view.screenArea();
    blitSetViewRect(onScreen.x1, onScreen.y1, onScreen.width(), onScreen.height());
    if (viewer->active) {
        cutHole(true);
        winsysWindowDrawRect(viewer->view.windowId(), viewer->view.area());
    }
    viewerSetupScene(ship, sets);
    return d3d_GetDirtyRectMode();
}

void viewerSetupScene(const Ship* ship, HighlightSets sets) {
    freeScene();
    viewer->mouseEnabled = viewer->ownLighting = true;
    viewer->ambient = lightGetAmbient();
    viewer->rotation = {};
    viewer->mouse = {};
    viewer->state = ViewerState::idle;
    const Object3D* const source = modelOf(ship);
    if (!source) return;

    // A clone would share its polygons, and so their colors, with every ship of the class.
    Object3D* const model = objectCopyTree(source);
    viewer->model.reset(model);
    model->orientation = {};
    model->position = {};
    viewerRemapSets(sets, source, model);
    viewerColourPolygons(model);
    viewerColourSets(sets);

    viewer->distance = usualRadii * model->radius;
    viewer->ownEye.reset(objectCreate());
    objectSetPosition(eye(), viewer->distance, 0, 0);
    objectSetAngles(eye(), 0, -pi / 2, 0);
    cameraAttach(viewer->view.camera(), eye());
    viewer->light = lightCreate(lightIntensity, -1, 0, 0);
    lightSetFreeCallback(viewer->light, [](Light*) { viewer->light = nullptr; });
}

void viewerSetupFromObjects(const Ship* ship, HighlightSets sets) {
    viewerRemapSets(sets, nullptr, nullptr);
    viewerSetupScene(ship, sets);
}

void viewerClose(HighlightSets sets) {
    viewerRemapSets(sets, nullptr, nullptr);
    if (viewer->ownLighting && viewer->model) lightSetAmbient(viewer->ambient);
    freeScene();
    viewer->callbacks = {};
    cutHole(false);
    viewer->view.close();
    cameraSetCurrent(nullptr);
    d3d_SetDirtyRectMode(0);
    viewer->active = false;
    blitSetViewRect(0, 0, 0, 0);
}

void viewerFreeModels() {
    if (viewer->model) viewerClose();
}

ViewerState viewerDraw(HighlightSets sets, int& pick) {
    if (!viewer->model) drawWithoutModel();
    if (!isShowing()) return viewer->state;
    turn(viewer->rotation);
    if (recolorIsDue()) viewerColourSets(sets);
    drawFrame();
    if (!isShowing()) return viewer->state;  // a callback has closed it
    if (viewer->mouseEnabled) readMouse(sets, pick);
    if (viewer->mouse.dragging) objectMove(eye());
    stepSelection(sets, pick);
    return viewer->state;
}

ViewerState viewerDraw() {
    int pick = -1;
    return viewerDraw({}, pick);
}

int viewerSetActive(bool on) {
    if (std::exchange(viewer->active, on) == on) return on;
    cutHole(on);
    if (on) {
        const D3DRECT whole{0, 0, d3d_ScreenWidth(), d3d_ScreenHeight()};
        d3d_ClearRect({&whole, 1}, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER);
    }
    d3d_SetDirtyRectMode(on);
    return on ? nwinRefresh() : 0;
}

bool viewerIsActive() { return viewer->active; }
void viewerCutHole() { cutHole(viewer->active); }

void viewerSetPolygonColours(int flags, int kind) {
    viewer->polygonFlags = flags;
    viewer->polygonKind = kind;
}
void viewerResetPolygonColours() { viewerSetPolygonColours(usualFlags, usualKind); }
void viewerSetMouseEnabled(bool on) { viewer->mouseEnabled = on; }
void viewerSetOwnLighting(bool on) { viewer->ownLighting = on; }
void viewerSetDrawCallback(std::function<void()> postDraw) {
    viewer->postDraw = std::move(postDraw);
}
void viewerSetRotation(int x, int y) { viewer->rotation = {x, y}; }
ViewerRotation viewerGetRotation() { return viewer->rotation; }

void viewerAimCamera(const Object3D* from, const Object3D* to) {
    if (!viewer->model) return;
    viewer->distance = usualRadii * viewer->model->radius;
    objectSetPosition(eye(), 0, 0, -viewer->distance);
    objectSetAngles(eye(), 0, 0, 0);
    Matrix sight = from->orientation;
    for (const int about : {1, 0})
        pointMatrix(sight, from->position, to->position, about, 2, sight);
    matrixMultiplyTransposed(to->orientation, sight, viewer->model->orientation);
}

void viewerZoomBy(float fraction) {
    if (viewer->model) zoomTo(vectorLength(eye()->position) * (1 - fraction));
}

void viewerZoomFromDefault(float fraction) {
    if (viewer->model) zoomTo(usualRadii * viewer->model->radius * (1 - fraction));
}

const Object3D* viewerGetModel() { return viewer->model.get(); }
const Object3D* viewerGetEye() { return eye(); }
const HighlightSet* viewerGetCurrentSet() { return viewer->current.get(); }
