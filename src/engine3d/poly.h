// Drawing objects: every visible polygon is turned, lit, cut and projected, and handed to the
// renderer that its kind and the render level choose.
//
// A frame of a view is polyBeginView, any number of polyDrawObject, and polyFinishFrame
// (engine3d/deferred.h). An object brings its whole tree. What was drawn last can be asked for
// right after it: its screen rectangle, its nearest depth and its place before the eye.
//
// A view depth z has the depth value 32767 - 4194176 / z: 0 at z = 128, toward 32767 far away.
#pragma once

#include "math/vector.h"

#include <cstdint>
#include <string_view>

struct Object3D;
struct Polygon;

enum PolyDraw : uint32_t {
    polyDrawFullBright = 0x01,
    polyDrawNoCulling = 0x02,
    polyDrawBehindAll = 0x04,
    polyDrawTranslucent = 0x08,
    polyDrawCountAll = 0x10,    // the screen rectangle takes in what the view's sides cut off
    polyDrawInsideView = 0x20,  // known to need no cutting
    polyDrawNoFog = 0x80,
    polyDrawTargetOnly = 0x100,  // only into the HUD's target view
};

void polyBeginView();

// The view depth of the object's centre; -1 when nothing was drawn. Only roots are drawn, their
// children come with them.
float polyDrawObject(Object3D* root, uint32_t flags);

// --- What was drawn last -------------------------------------------------------------------

void polyGetLastScreenRect(int& left, int& top, int& right, int& bottom);  // one pixel wider
void polyGetLastScreenRectClamped(int& left, int& top, int& right, int& bottom);
int polyGetLastMinDepth();  // depth value x 65536
void polyGetLastViewPosition(Vector& out);
Object3D* polyGetCurrentObject();

// --- Switches ---------------------------------------------------------------------------------

void polyEnableDrawing();
void polyDisableDrawing();
bool polyToggleDrawing();  // true when drawing is now off
bool polyDrawingEnabled();

// On: the view is cut as if it were 90 degrees wide. The opposite of the option "ClipFix".
void polySetNinetyDegreeClip(bool on);
bool polyNinetyDegreeClip();

// --- Polygons -----------------------------------------------------------------------------------

void objectSetPolygonFlags(Polygon&, uint32_t bits);
void objectClearPolygonFlags(Polygon&, uint32_t bits);
uint32_t objectTestPolygonFlags(const Polygon&, uint32_t bits);
bool objectTogglePolygonFlags(Polygon&, uint32_t bits);  // true when they are now set

enum ClipCode : uint32_t {
    clipFar = 0x2000000,
    clipNear = 0x4000000,
    clipBottom = 0x8000000,
    clipTop = 0x10000000,
    clipRight = 0x20000000,
    clipLeft = 0x40000000,
    clipSides = clipBottom | clipTop | clipRight | clipLeft,
    clipAll = clipFar | clipNear | clipSides,
};
uint32_t viewClipCode(const Vector& viewPoint);

void polyDumpPolygon(const Object3D&, int polygon);  // to standard output

int polyInit();
void polyShutdown();
std::string_view polyGetErrorText();
