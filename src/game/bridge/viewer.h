// The object viewer: a copy of one ship's model in a rectangle of a station or a dialog.
//
// The model turns by itself or with the mouse. A click selects the highlight set under the pointer,
// and the camera flies to it when the set has a scene. There is one viewer at a time:
//
//     viewerSetActive(true), viewerCreate, viewerDraw once a frame, viewerClose
#pragma once

#include "game/bridge/highlightset.h"
#include "game/names.h"
#include "Wbx/rects.h"

enum class ViewerState {
    starting = 0,
    flyingIn = 1,
    flyingOut = 2,
    idle = 3,
    swinging = 4,  // to where the flight begins
    leaving = 5,   // for a drag, or because the selection was dropped
    dragging = 6,
    selected = 7,
    marking = 8,
    pausing = 9,
};

struct ViewerCallbacks {
    // A set's palette color. Without this they all have the highlight color.
    std::function<int(const HighlightSet&, bool isCurrent)> color = {};
    std::function<void(Light*)> light = {};  // after each drawing
    std::function<void()> preDraw = {};
};

// In the current named window. A highlight color other than 0 is given to the whole model. Returns
// the renderer's dirty-rectangle mode.
int viewerCreate(const Ship* ship, HighlightSets sets, const Rect& area, int highlight,
                 ViewerCallbacks callbacks = {});
void viewerSetupScene(const Ship* ship, HighlightSets sets);  // another model in the same view
void viewerSetupFromObjects(const Ship* ship, HighlightSets sets);
void viewerClose(HighlightSets sets = {});
void viewerFreeModels();  // when the ships go
inline void viewerNoop(Ship*) {}

// The pick is the index of the set that was clicked, or -1. The caller keeps it from frame to frame
// and may set it too; the viewer clears it when it has acted on it.
ViewerState viewerDraw(HighlightSets sets, int& pick);
ViewerState viewerDraw();  // without sets

// While it is active the viewer owns the screen's 3D frames; otherwise it shows no model.
int viewerSetActive(bool on);
bool viewerIsActive();
void viewerCutHole();  // again, after the window was painted over

// The flag word and the PolygonKind of the next model's polygons. -1 and -1 keep the model's own.
void viewerSetPolygonColours(int flags, int kind);
void viewerResetPolygonColours();  // wires
void viewerSetMouseEnabled(bool on);
void viewerSetOwnLighting(bool on);  // off: the scene's lights shine on the model too
// Called after each frame of a model. Without one, it draws the frame.
void viewerSetDrawCallback(std::function<void()> postDraw);

struct ViewerRotation {
    int x = 0, y = 0;  // as if the mouse dragged so many pixels a frame
    friend bool operator==(const ViewerRotation&, const ViewerRotation&) = default;
};
void viewerSetRotation(int x, int y);
ViewerRotation viewerGetRotation();

void viewerAimCamera(const Object3D* from, const Object3D* to);  // shows "to" as "from" sees it
// A positive fraction is nearer. The camera stays between half a radius and four radii.
void viewerZoomBy(float fraction);
void viewerZoomFromDefault(float fraction);

const Object3D* viewerGetModel();
const Object3D* viewerGetEye();
const HighlightSet* viewerGetCurrentSet();
