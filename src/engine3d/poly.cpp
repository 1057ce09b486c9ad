#include "engine3d/poly.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/camera.h"
#include "engine3d/deferred.h"
#include "engine3d/library.h"
#include "engine3d/light.h"
#include "engine3d/object.h"
#include "engine3d/polyrender.h"
#include "engine3d/prepared.h"
#include "engine3d/targetpass.h"
#include "engine3d/texture.h"
#include "engine3d/viewspace.h"
#include "engine3d/viewstate.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <limits>
#include <vector>

namespace {

constexpr auto drawnFromBehind = Flags<PolygonFlag>::fromWord(0x28);  // polygons with two sides
constexpr float farthestDepth = 32767.0f;
constexpr float infinity = std::numeric_limits<float>::infinity();

struct LastDrawn {
    float minX = infinity, minY = infinity, maxX = -infinity, maxY = -infinity;  // pixels
    float minDepth = farthestDepth;
    Vector viewPosition;

    void count(float x, float y, float depth) {
        minX = std::min(minX, x);
        maxX = std::max(maxX, x);
        minY = std::min(minY, y);
        maxY = std::max(maxY, y);
        minDepth = std::min(minDepth, depth);
    }
};

// A point of the object being drawn, as the view sees it. Polygons share it, so that their common
// edges meet without a gap.
struct ViewPoint {
    Vector view;
    float screenX, screenY, depth;
    uint32_t clipCode;
};

struct Pipeline {
    bool drawing = true;
    LastDrawn last;
    Ref<Object3D> current;
    std::vector<ViewPoint> points;
    std::vector<ViewPoint> dilated;  // the corners of one polygon, moved for this frame
    std::vector<const ViewPoint*> corners;
    PreparedPolygon polygon;
    std::vector<PolyVertex> cut;
    DecorRandom random;
};
ProgramState<Pipeline> pipeline;

// What holds for one call of polyDrawObject.
struct Draw {
    const Camera& camera;
    const FrameView& view;
    ViewPixels pixels;
    uint32_t flags;
    float brightness = 255;
    float luminosity = 0;
    float lightScale = 1;
    float textureTime = 0;
    Vector cullingEye = {};
    std::span<const float> mipDistances = {};  // of the whole; empty: each part has its own

    bool has(PolyDraw flag) const { return (flags & flag) != 0; }
};

// Where the children of a node stand.
struct Frame {
    Matrix rotation;
    Vector offset;
    Vector pivot;
    Vector eye;
};

// The arrays of an object, by vertex slot unless said otherwise. Null for one that it lacks.
struct Geometry {
    explicit Geometry(const Object3D& object)
        : points(object.points.data()),
          pointIndexes(object.vertexPoints.data()),
          normals(object.vertexNormals.data()),
          texCoords(object.texCoords.data()) {
        const auto slots = static_cast<size_t>(object.vertexSlotCount());
        if (object.vertexColours.size() >= slots) colours = object.vertexColours.data();
        if (object.vertexFlags.size() >= slots) shades = object.vertexFlags.data();
        if (object.pointWeights.size() >= static_cast<size_t>(object.points.size()))
            weights = object.pointWeights.data();
    }

    const Vector* points;  // by point
    const uint16_t* pointIndexes;
    const Vector* normals;
    const TexCoord* texCoords;
    const Vector* colours = nullptr;
    const uint8_t* shades = nullptr;
    const float* weights = nullptr;  // by point
};

// One node of the tree.
struct Node {
    const Object3D& object;
    Geometry geometry;
    Matrix toView;
    Vector origin;  // of the object's frame, as the view sees it
    Vector eye;     // in the object's frame
    float flicker;
};

// --- Points -------------------------------------------------------------------------------------

uint32_t clipCodeOf(const Vector& v, const Camera& camera, const FrameView& view) {
    const float x = view.ninetyDegrees ? v.z : v.z * camera.tanHalfX;
    const float y = view.ninetyDegrees ? v.z : v.z * camera.tanHalfY;
    uint32_t code = 0;
    if (v.z < camera.nearDist) code |= clipNear;
    if (v.z > view.farLimit) code |= clipFar;
    if (v.x > x) code |= clipRight;
    if (v.x < -x) code |= clipLeft;
    if (v.y > y) code |= clipTop;
    if (v.y < -y) code |= clipBottom;
    return code;
}

template <class Point>
void project(Point& point, const ViewPixels& pixels, float depthBias) {
    if (point.view.z <= 0) {
        point.depth = 0;
        return;
    }
    const float inverse = 1 / point.view.z;
    point.screenX = point.view.x * inverse * pixels.scaleX + pixels.centreX;
    point.screenY = pixels.centreY - point.view.y * inverse * pixels.scaleY;
    point.depth = depthValue(point.view.z) - depthBias;
}

ViewPoint polyTransformVertex(const Vector& point, const Node& node, const Draw& draw) {
    ViewPoint result{};
    const Vector local = point - node.object.pivot;
    for (int axis = 0; axis < 3; ++axis) {
        const float* row = node.toView[axis];
        result.view[axis] =
            row[0] * local.x + row[1] * local.y + row[2] * local.z + node.origin[axis];
    }
    project(result, draw.pixels, polyTargetPass().depthBias);
    if (!draw.has(polyDrawInsideView))
        result.clipCode = clipCodeOf(result.view, draw.camera, draw.view);
    return result;
}

// --- Clipping -----------------------------------------------------------------------------------

PolyVertex between(const PolyVertex& a, const PolyVertex& b, float t) {
    const auto mix = [t](float from, float to) { return from + t * (to - from); };
    PolyVertex v;
    for (int axis = 0; axis < 3; ++axis) {
        v.view[axis] = mix(a.view[axis], b.view[axis]);
        v.colour[axis] = mix(a.colour[axis], b.colour[axis]);
    }
    v.u = mix(a.u, b.u);
    v.v = mix(a.v, b.v);
    v.alpha = mix(a.alpha, b.alpha);
    return v;
}

// Keeps what lies at a distance of 0 and more from a plane.
template <class Distance>
void polyClipAgainstPlane(std::vector<PolyVertex>& vertices, Distance distance, const Draw& draw) {
    if (vertices.empty()) return;
    std::vector<PolyVertex>& result = pipeline->cut;
    result.clear();
    const PolyVertex* previous = &vertices.back();
    float previousDistance = distance(previous->view);
    for (const PolyVertex& vertex : vertices) {
        const float d = distance(vertex.view);
        if ((previousDistance < 0) != (d < 0) && d != 0 && previousDistance != 0) {
            // Always from the inner end: the neighbour, which runs along the edge the other way,
            // gets the very same point.
            const bool leaves = d < 0;
            const PolyVertex& inner = leaves ? *previous : vertex;
            const PolyVertex& outer = leaves ? vertex : *previous;
            const float in = leaves ? previousDistance : d, out = leaves ? d : previousDistance;
            result.push_back(between(inner, outer, in / (in - out)));
            project(result.back(), draw.pixels, polyTargetPass().depthBias);
        }
        if (d >= 0) result.push_back(vertex);
        previous = &vertex;
        previousDistance = d;
    }
    std::swap(vertices, result);
}

void countVertices(const std::vector<PolyVertex>& vertices) {
    for (const PolyVertex& v : vertices)
        if (v.view.z > 0) pipeline->last.count(v.screenX, v.screenY, farthestDepth);
}

void clipPolygon(std::vector<PolyVertex>& vertices, uint32_t codes, const Draw& draw) {
    const Camera& camera = draw.camera;
    const float x = draw.view.ninetyDegrees ? 1 : camera.tanHalfX;
    const float y = draw.view.ninetyDegrees ? 1 : camera.tanHalfY;
    const auto cut = [&](uint32_t code, auto distance) {
        if (codes & code) polyClipAgainstPlane(vertices, distance, draw);
    };
    cut(clipFar, [&](const Vector& v) { return draw.view.farLimit - v.z; });
    cut(clipNear, [&](const Vector& v) { return v.z - camera.nearDist; });
    if (draw.has(polyDrawCountAll)) countVertices(vertices);
    cut(clipLeft, [x](const Vector& v) { return v.z * x + v.x; });
    cut(clipRight, [x](const Vector& v) { return v.z * x - v.x; });
    cut(clipTop, [y](const Vector& v) { return v.z * y - v.y; });
    cut(clipBottom, [y](const Vector& v) { return v.z * y + v.y; });
}

// --- Polygons -----------------------------------------------------------------------------------

// Lit, textured vertices in drawing order.
void makeVertices(const Node& node, const Polygon& polygon, bool fromBehind, bool textured,
                  const Draw& draw) {
    const Geometry& geometry = node.geometry;
    float luminosity = draw.luminosity + polygon.luminosity;
    if (polygon.brokenPart && !polygon.has(PolygonFlag::steady)) luminosity *= node.flicker;
    const float strength = draw.lightScale * polygon.diffuse;
    const float alpha = polygon.weight * node.object.visibility;
    const float brightness = draw.brightness / 255;

    PreparedPolygon& out = pipeline->polygon;
    int shade = geometry.shades ? geometry.shades[polygon.firstSlot] : 0;
    lightSelectShade(shade);
    const auto level = static_cast<uint32_t>(
        std::clamp(lightCurrentShade() * draw.brightness, 0.0f, 255.0f) + 0.5f);
    out.lightColour = level << 16 | level << 8 | level;

    const int count = polygon.vertexCount;
    out.vertices.resize(static_cast<size_t>(count));
    for (int k = 0; k < count; ++k) {
        const int corner = fromBehind ? count - 1 - k : k;
        const int slot = polygon.firstSlot + corner;
        const int pointIndex = geometry.pointIndexes[slot];
        const ViewPoint& point = *pipeline->corners[static_cast<size_t>(corner)];
        PolyVertex& v = out.vertices[static_cast<size_t>(k)];
        v.view = point.view;
        v.screenX = point.screenX;
        v.screenY = point.screenY;
        v.depth = point.depth;
        v.alpha = alpha;
        if (geometry.weights) v.alpha *= geometry.weights[pointIndex];

        Vector base{luminosity, luminosity, luminosity};
        if (geometry.colours) base += geometry.colours[slot] * brightness;
        if (draw.has(polyDrawFullBright)) {
            v.colour = base;
        } else {
            if (geometry.shades && geometry.shades[slot] != shade) {
                shade = geometry.shades[slot];
                lightSelectShade(shade);
            }
            Vector normal = polygon.hasVertexNormals ? geometry.normals[slot] : polygon.normal;
            if (fromBehind) normal = -normal;
            lightComputeVertexColour(geometry.points[pointIndex], normal, strength, base, v.colour);
        }
        if (textured) {
            const TexCoord& at = geometry.texCoords[slot];
            v.u = draw.textureTime * polygon.texVelocityU + at.u;
            v.v = draw.textureTime * polygon.texVelocityV + at.v;
        }
    }
}

// Everything that the renderers want to know, cut to the view.
void polyPreparePolygon(const Node& node, const Polygon& polygon, bool fromBehind, uint32_t codes,
                        const Draw& draw) {
    PreparedPolygon& out = pipeline->polygon;
    const bool textured = polygon.textureId != 0 && node.geometry.texCoords;
    makeVertices(node, polygon, fromBehind, textured, draw);
    out.textureId = textured ? int{polygon.textureId} : 0;
    if (textured) {
        out.textureWidth = polygon.texWidthMinus1 + 1;
        out.textureHeight = polygon.texHeightMinus1 + 1;
        out.framePhase = polygon.random;
        out.randomFrames = polygon.has(PolygonFlag::dilating);
        polyApplyRipple(out);
    }
    if (codes) clipPolygon(out.vertices, codes, draw);

    LastDrawn last = pipeline->last;
    out.nearest = farthestDepth;
    for (PolyVertex& v : out.vertices) {
        if (draw.has(polyDrawBehindAll)) v.depth = farthestDepth;
        out.nearest = std::min(out.nearest, v.depth);
        last.count(v.screenX, v.screenY, v.depth);
    }
    pipeline->last = last;
    out.colour = polygon.colour;
    out.overlay = polygon.has(PolygonFlag::overlay);
    out.mipByDistance = polyMipControls().byDistance && !polygon.has(PolygonFlag::fullDetail);
    out.kind = draw.has(polyDrawTranslucent) ? kindTranslucent : polygon.kind;
    if (out.kind == kindTranslucent && polygon.has(PolygonFlag::empty)) out.kind = kindTextured;
}

// The corners of a polygon that grows and shrinks about its centre. The points themselves are
// shared and stay as they are.
void dilate(const Node& node, const Polygon& polygon, const Draw& draw) {
    const float scale = pipeline->random.below(0.875f) + 0.125f;
    pipeline->dilated.clear();
    for (int k = 0; k < polygon.vertexCount; ++k) {
        const Vector fromCentre = node.object.point(polygon, k) - polygon.centre;
        pipeline->dilated.push_back(
            polyTransformVertex(polygon.centre + fromCentre * scale, node, draw));
    }
    for (size_t k = 0; k < pipeline->dilated.size(); ++k)
        pipeline->corners[k] = &pipeline->dilated[k];
}

void polyDrawPolygon(const Node& node, const Polygon& polygon, bool fromBehind, const Draw& draw) {
    const Object3D& object = node.object;
    const auto count = static_cast<size_t>(polygon.vertexCount);
    pipeline->corners.resize(count);
    for (size_t k = 0; k < count; ++k) {
        const size_t slot = static_cast<size_t>(polygon.firstSlot) + k;
        pipeline->corners[k] = &pipeline->points[node.geometry.pointIndexes[slot]];
    }
    if (polygon.has(PolygonFlag::dilating)) dilate(node, polygon, draw);

    uint32_t anyOutside = 0;
    if (!draw.has(polyDrawInsideView)) {
        uint32_t allOutside = clipAll;
        for (const ViewPoint* corner : pipeline->corners) {
            anyOutside |= corner->clipCode;
            allOutside &= corner->clipCode;
        }
        if (allOutside) return;
    }
    polyPreparePolygon(node, polygon, fromBehind, anyOutside, draw);
    if (object.flags.hasAny({ObjectFlag::hidden, ObjectFlag::allHidden})) return;
    if (pipeline->polygon.vertices.size() < 3) return;
    if (!pipeline->drawing) {
        polyForgetLastDrawn();
        return;
    }
    polyRender(pipeline->polygon);
}

bool isSeenFromBehind(const Node& node, const Polygon& polygon) {
    const Geometry& geometry = node.geometry;
    const Vector toEye = node.eye - geometry.points[geometry.pointIndexes[polygon.firstSlot]];
    const Vector& n = polygon.normal;
    return toEye.x * n.x + toEye.y * n.y + toEye.z * n.z < 0;
}

void drawPolygons(const Node& node, const Draw& draw) {
    const Object3D& object = node.object;
    pipeline->points.clear();
    for (const Vector& point : object.points)
        pipeline->points.push_back(polyTransformVertex(point, node, draw));

    pipeline->polygon.fogAlpha =
        draw.has(polyDrawNoFog) ? 255
                                : std::clamp(objectLibServices().atmosphereGetFogAlpha(), 0, 255);
    pipeline->polygon.offset = polyGetTargetViewOffsets();
    pipeline->polygon.mipDistances =
        draw.mipDistances.empty() ? object.mipDistances : draw.mipDistances;

    int i = -1;
    for (const Polygon& polygon : object.polygons) {
        ++i;
        if (polygon.has(PolygonFlag::excluded) || polygon.vertexCount < 3) continue;
        if ((polygon.fixedParts || polygon.brokenPart) && objectIsPolygonHidden(&object, i))
            continue;
        const bool fromBehind = isSeenFromBehind(node, polygon);
        if (fromBehind && !polygon.flags.hasAny(drawnFromBehind)) continue;
        polyDrawPolygon(node, polygon, fromBehind, draw);
    }
}

// --- Objects ------------------------------------------------------------------------------------

Matrix product(const Matrix& a, const Matrix& b) {
    Matrix result;
    return matrixMultiply(b, a, result);
}

void polyDrawObjectTree(Object3D* first, const Frame& frame, Draw& draw) {
    const float lightScale = draw.lightScale;
    for (Object3D* object = first; object; object = object->nextSibling) {
        if (object->flags.has(ObjectFlag::ripple))
            polySetRipple(object->levelX, object->levelY);
        else
            polyClearRipple();
        const Matrix rotation = product(frame.rotation, object->orientation);
        const Vector place = frame.rotation * (object->position - frame.pivot) + frame.offset;
        Vector eye;
        matrixTransposeTransformVector(frame.eye - object->position, object->orientation, eye);
        eye += object->pivot;

        const bool isBehind = !draw.has(polyDrawNoCulling) &&
                              vectorDot(place - draw.cullingEye, draw.view.rotation.row(2)) <= 0;
        if (object != draw.camera.object.get() && !isBehind && !object->polygons.empty()) {
            if (!draw.has(polyDrawFullBright)) lightsToObjectFrame(object);
            drawPolygons({*object, Geometry(*object), product(draw.view.rotation, rotation),
                          draw.view.rotation * (place - draw.view.position), eye,
                          pipeline->random.below(1.0f)},
                         draw);
        }
        polyClearRipple();

        // Its children and the siblings after it take over a light scale of the object's own.
        if (object->lightScale != 1) draw.lightScale = object->lightScale;
        if (object->firstChild)
            polyDrawObjectTree(object->firstChild, {rotation, place, object->pivot, eye}, draw);
    }
    draw.lightScale = lightScale;
}

// The brightness of an object that was lit up and fades.
float flashBrightness(Object3D& object) {
    if (!object.flags.has(ObjectFlag::flash) || object.flashDuration == 0) return 255;
    constexpr float darkest = 0.666667f;  // the last third of the time it stays dark
    const float remaining =
        static_cast<float>(object.flashTime) / static_cast<float>(object.flashDuration);
    const float level = std::max(0.0f, (darkest - (1 - remaining)) / darkest);
    if (!polyTargetPass().active) object.flashTime -= objectLibServices().frameTimeMs();
    return level * lightShadeFunction(1) * 255;
}

// Whether the sphere lies beyond the edges of the view, or wholly within them.
struct SphereInView {
    bool outside, inside;

    SphereInView(const Camera& c, const Vector& m, float radius) {
        const float left = m.x * c.leftEdgeZ + m.z * c.leftEdgeX;
        const float right = m.z * c.leftEdgeX - m.x * c.leftEdgeZ;
        const float bottom = m.y * c.topEdgeZ + m.z * c.topEdgeY;
        const float top = m.z * c.topEdgeY - m.y * c.topEdgeZ;
        const float nearest = std::min(std::min(left, right), std::min(bottom, top));
        outside = c.nearDist - radius > m.z || nearest < -radius;
        inside = c.nearDist <= m.z - radius && nearest >= radius;
    }
};

}  // namespace

void polyForgetLastDrawn() {
    const Vector viewPosition = pipeline->last.viewPosition;
    pipeline->last = {};
    pipeline->last.viewPosition = viewPosition;
}

void polyCountLastDrawn(float screenX, float screenY, float depth) {
    pipeline->last.count(screenX, screenY, depth);
}

void polyBeginView() {
    Camera* camera = cameraGetCurrent();
    if (!camera) return;
    FrameView& view = polyFrameView();
    view.position = {};
    view.rotation = {{{0, 0, 0}, {0, 0, 0}, {0, 0, 0}}};
    if (const Object3D* eye = camera->object.get()) {
        Matrix orientation = eye->orientation;
        view.position = eye->position;
        for (const Object3D* above = eye->parent; above; above = above->parent) {
            orientation = product(above->orientation, orientation);
            view.position = above->orientation * view.position + above->position;
        }
        matrixTranspose(orientation, view.rotation);
    }
    polyResetDeferredQueue();
    const ScreenResolution screen = cameraGetResolution();
    camera->screenXScaled = screen.scaledX(camera->screenX);
    camera->screenYScaled = screen.scaledY(camera->screenY);
}

float polyDrawObject(Object3D* root, uint32_t flags) {
    const ObjectLibServices& game = objectLibServices();
    pipeline->last = {};
    pipeline->current = root;
    const Camera* camera = cameraGetCurrent();
    if (!root) return -1;
    if (!polyTargetPass().active) game.atmosphereFogAt(root->position);
    if (!camera || !camera->object || root->radius == 0 || root->parent) return -1;

    const float brightness = flashBrightness(*root);
    polyDrawTargetView(root, flags);
    pipeline->last = {};
    if (flags & polyDrawTargetOnly) return 0;

    for (Light* light : root->lights) lightSetPosition(light, root->position);

    FrameView& view = polyFrameView();
    const float radius = root->radius;
    const Vector centre = view.rotation * (root->position - view.position);
    pipeline->last.viewPosition = centre;
    view.farLimit = std::max(camera->scaleXScaled, camera->scaleYScaled) * radius;
    const SphereInView sphere(*camera, centre, radius);
    if (!(flags & polyDrawNoCulling)) {
        if (sphere.outside) return -1;
        if (centre.z > view.farLimit) {  // smaller than a pixel
            const Vector pixel = ViewPixels(*camera).project(centre);
            polyCountLastDrawn(pixel.x, pixel.y, pixel.z);
            return centre.z;
        }
    }
    // Only drawing into the 8-bit buffer goes through the fog's table.
    ViewPixels pixels(*camera);
    if (camera->fogColour && !pixels.onScreen) cameraUpdateFogTable(centre.z - radius);
    if (sphere.inside) flags |= polyDrawInsideView;

    Draw draw{*camera, view, pixels, flags};
    draw.brightness = brightness;
    draw.luminosity = static_cast<float>(root->renderValue);
    draw.lightScale = root->lightScale;
    draw.mipDistances = root->mipDistances;
    draw.textureTime = static_cast<float>(std::fmod(game.frameStartTime(), 256.0));
    draw.cullingEye = view.position - view.rotation.row(2) * radius;
    polyDrawObjectTree(root, {{}, {}, {}, view.position}, draw);
    return centre.z;
}

// --- What was drawn last ------------------------------------------------------------------------

void polyGetLastScreenRect(int& left, int& top, int& right, int& bottom) {
    constexpr int lowest = std::numeric_limits<int>::min();
    constexpr int highest = std::numeric_limits<int>::max();
    const LastDrawn& last = pipeline->last;
    if (last.minX > last.maxX) {
        left = top = highest - 1;
        right = bottom = lowest + 1;
        return;
    }
    // A corner right beside the eye lies beyond any screen.
    const auto pixel = [](float at) { return static_cast<int>(std::clamp(at, -1e6f, 1e6f)); };
    left = pixel(last.minX) - 1;
    top = pixel(last.minY) - 1;
    right = pixel(last.maxX) + 1;
    bottom = pixel(last.maxY) + 1;
}

void polyGetLastScreenRectClamped(int& left, int& top, int& right, int& bottom) {
    polyGetLastScreenRect(left, top, right, bottom);
    const Camera* camera = cameraGetCurrent();
    if (!camera) return;
    const ViewPixels view(*camera);
    left = std::clamp(left, 0, view.width - 1);
    right = std::clamp(right, 0, view.width - 1);
    top = std::clamp(top, 0, view.height - 1);
    bottom = std::clamp(bottom, 0, view.height - 1);
}

int polyGetLastMinDepth() {
    constexpr float lowest = -32768.0f;
    return static_cast<int>(std::max(pipeline->last.minDepth, lowest) * 65536);
}
void polyGetLastViewPosition(Vector& out) { out = pipeline->last.viewPosition; }
Object3D* polyGetCurrentObject() { return pipeline->current.get(); }

// --- Switches -----------------------------------------------------------------------------------

void polyEnableDrawing() { pipeline->drawing = true; }
void polyDisableDrawing() { pipeline->drawing = false; }
bool polyToggleDrawing() {
    pipeline->drawing = !pipeline->drawing;
    return !pipeline->drawing;
}
bool polyDrawingEnabled() { return pipeline->drawing; }

void polySetNinetyDegreeClip(bool on) { polyFrameView().ninetyDegrees = on; }
bool polyNinetyDegreeClip() { return polyFrameView().ninetyDegrees; }

void objectSetPolygonFlags(Polygon& polygon, uint32_t bits) {
    polygon.flags.set(Flags<PolygonFlag>::fromWord(bits));
}
void objectClearPolygonFlags(Polygon& polygon, uint32_t bits) {
    polygon.flags.clear(Flags<PolygonFlag>::fromWord(bits));
}
uint32_t objectTestPolygonFlags(const Polygon& polygon, uint32_t bits) {
    return polygon.flags.word() & bits;
}
bool objectTogglePolygonFlags(Polygon& polygon, uint32_t bits) {
    polygon.flags.toggle(Flags<PolygonFlag>::fromWord(bits));
    return objectTestPolygonFlags(polygon, bits) != 0;
}

uint32_t viewClipCode(const Vector& viewPoint) {
    const Camera* camera = cameraGetCurrent();
    return camera ? clipCodeOf(viewPoint, *camera, polyFrameView()) : 0;
}

void polyDumpPolygon(const Object3D& object, int polygon) {
    if (polygon < 0 || polygon >= object.polygons.size()) return;
    const Polygon& dumped = object.polygons[polygon];
    std::printf("Vertices:  %d\n{ ", int{dumped.vertexCount});
    for (int i = 0; i < dumped.vertexCount; ++i) vectorPrint(object.point(dumped, i));
    std::printf(" }\n<Remainder of function not yet implemented.>\n");
}

int polyInit() { return 1; }
void polyShutdown() {
    polyResetDeferredQueue();
    polyResetOverlayQueue();
}
std::string_view polyGetErrorText() { return "poly: No errors\n"; }
