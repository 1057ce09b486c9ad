// 3D objects: whatever the game shows in space is an Object3D, a node in a tree of them.
//
// An object has geometry, read from a LightWave object file, and a place: a point p of its own
// frame lies at orientation (p - pivot) + position in its parent's frame. Clones share the geometry
// and have a place, lights and destroyed parts of their own, so that one loaded model serves
// hundreds of ships. Motion is in objectplace.h, normals and bounds are in objectgeometry.h,
// drawing in poly.h, hits in objecthit.h, lights in objectlights.h.
//
// objectCreate, objectLoad and the copies hand over an object that the caller frees; whoever
// remembers one that belongs to somebody else keeps a Ref<Object3D>.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "engine3d/objectgeometry.h"
#include "engine3d/objectplace.h"
#include "engine3d/sharedarray.h"
#include "engine3d/textureref.h"
#include "math/vector.h"

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct AttachedLight;
struct Light;

// --- Records -----------------------------------------------------------------------------------

enum class ObjectFlag : uint32_t {
    hidden = 0x1,         // objectHide, objectShow
    ripple = 0x2,         // file name ends in _X_Y: levelX and levelY are valid
    flash = 0x4,          // lit up for flashDuration, see flashTime
    smallTextured = 0x8,  // textured, with at most 10 points
    dynamic = 0x10,       // a surface name contains "DYNAMIC"
    allHidden = 0x20,     // its destroyed parts hide every polygon
};

enum class PolygonFlag : uint32_t {
    textured = 0x3,  // both bits
    luminous = 0x4,
    doubleSided = 0x20,
    excluded = 0x40,  // a marker or without a normal: not drawn, not lit, not hit unless asked for
    smooth = 0x80,
    transparent = 0x100,
    alphaTexture = 0x2000,
    camera = 0x4000,
    dilating = 0x8000,
    empty = 0x10000,
    steady = 0x20000,    // "###" in the surface name: no flicker of its light
    hasValue = 0x40000,  // an area or a damage value was set
    axisX = 0x80000,     // projection of the texture
    axisY = 0x100000,
    axisZ = 0x200000,
    overlay = 0x400000,     // when translucent, drawn after all others and without fog
    fullDetail = 0x800000,  // distance doesn't choose smaller copies of its texture
    noNormal = 0x1000000,
};

enum PolygonKind : int {
    kindPoints = 0,
    kindWireframe = 1,
    kindFlat = 2,
    kindSmooth = 3,
    kindTextured = 4,
    kindTranslucent = 5,
};

struct TexCoord {
    float u = 0, v = 0;  // in texels
};

constexpr int maxPolygonVertices = 32;

// A polygon's vertices are slots in the arrays of its object: slot firstSlot + k belongs to its
// vertex k. See Object3D::vertexPoints and the arrays after it.
struct Polygon {
    int firstSlot = 0;
    uint16_t vertexCount = 0;  // 0 to maxPolygonVertices
    bool hasVertexNormals = false;
    Vector centre;  // mean of the vertices
    Vector normal;
    float planeD = 0;  // normal p + planeD = 0 on the plane
    Flags<PolygonFlag> flags;
    PolygonKind kind = kindPoints;
    TextureRef textureId;
    float texVelocityU = 0, texVelocityV = 0;
    uint8_t texWidthMinus1 = 0, texHeightMinus1 = 0;
    int random = 0;                                   // the same for all polygons of a surface
    uint32_t colour = 0x80000000u;                    // 0x80RRGGBB
    float diffuse = 0, specular = 0, luminosity = 0;  // 0 to 1
    float weight = 1;                                 // opacity

    uint32_t fixedParts = 0;         // hidden as soon as one of these parts is destroyed
    int brokenPart = 0;              // part index + 1: shown only after that part is destroyed,
    float appearAfter = 0;           // from so many seconds later
    float disappearAfter = 1.0e37f;  // to so many
    uint32_t paintParts = 0;         // for the paint and damage tools

    bool has(PolygonFlag flag) const { return flags.has(flag); }
    void set(PolygonFlag flag, bool on = true) { flags.set(flag, on); }
};

enum class SurfaceFlag : uint32_t {
    alphaTexture = 0x1,
    colourTexture = 0x2,
    described = 0x4,  // the file has a description, not only a name
    luminous = 0x8,
    doubleSided = 0x10,
    transparent = 0x20,
};

enum SurfaceMap : int {  // how an image lies on the surface
    mapAxisX = 0x1,
    mapAxisY = 0x2,
    mapAxisZ = 0x4,
    mapPlanar = 0x10,
    mapCylindrical = 0x20,
    mapSpherical = 0x40,
};

struct Surface {
    std::string name;
    std::vector<int> polygonList;  // indices
    uint8_t paletteIndex = 0;      // nearest to the colour
    uint8_t red = 255, green = 255, blue = 255;
    float specular = 0, diffuse = 0, luminosity = 0;  // 0 to 1
    float smoothAngle = 1.5707964f;  // polygons that meet at less are smoothed together
    Flags<SurfaceFlag> flags;
    int mapFlags = 0;  // SurfaceMap
    std::string colourImage, alphaImage;
    Vector texCentre, texSize, texVelocity;
    float wrapU = 1, wrapV = 1;
    TextureRef textureId;
    int association = 0;  // resource code 0 to 10, see objectParseResourceAssociation
};

// What the game hangs on a polygon, with the function that frees it.
struct PolygonValue {
    intptr_t value = 0;
    void (*release)(intptr_t) = nullptr;
};

constexpr int objectMaxParts = 32;  // that can be destroyed; further ones stay whole

// What a clone takes over from its source.
struct ObjectRecord {
    int64_t createStamp = 0;

    // Geometry, shared with clones.
    SharedArray<Surface> surfaces;
    SharedArray<Polygon> polygons;
    SharedArray<Vector> points;
    SharedArray<uint16_t> vertexPoints;  // by vertex slot: index of the point
    SharedArray<TexCoord> texCoords;     // by vertex slot; empty when nothing is textured
    SharedArray<Vector> vertexNormals;   // by vertex slot; see Polygon::hasVertexNormals

    // Of this object alone.
    std::vector<Vector> vertexColours;  // by vertex slot: light of the attached lights, r, g, b
    std::vector<uint8_t> vertexFlags;   // by vertex slot: association << 4 | light group
    std::vector<float> pointWeights;    // opacity of the points
    std::vector<std::vector<float>> pointChannels;  // further numbers for each point

    float visibility = 1;  // lower while its owner cloaks
    float lightScale = 1;  // strength of the light on it
    int renderValue = 0;
    int flashTime = -1, flashDuration = 0;  // ms
    int levelX = 0, levelY = 0;             // of the ripple
    // View depths at which a texture gives way to its next smaller copy; empty: the general rule.
    std::vector<float> mipDistances;
    Flags<ObjectFlag> flags;
    intptr_t userData = 0;  // the game's: what this object belongs to
    int loadedPolygonCount = 0;

    Vector pivot;
    Matrix orientation;
    Vector position;
    Matrix spinMatrix;        // the turn of the last update
    Vector spin, spinChange;  // angles about x, y, z at each update
    Vector velocity;          // in the parent's frame, units a second
    Vector localVelocity;     // in its own
    Vector localAcceleration;
    int updateCount = 101;
    std::function<void(Object3D*, const Vector& displacement)> moveCallback;

    float radius = 0, radiusSquared = 0;  // around its origin, with all that hangs on it
    float originRadius = 0;               // without
    Vector centroid, boxMin, boxMax;

    std::shared_ptr<std::vector<AttachedLight>> attachedLights;  // shared with clones

    std::vector<std::string> partNames;
    std::array<double, objectMaxParts> partTimes{};  // game time of their destruction, seconds
    uint32_t destroyedParts = 0;

    int vertexSlotCount() const { return vertexPoints.size(); }
    // Point index, point and normal of a polygon's vertex.
    int pointIndex(const Polygon& polygon, int vertex) const {
        return vertexPoints[polygon.firstSlot + vertex];
    }
    const Vector& point(const Polygon& polygon, int vertex) const {
        return points[pointIndex(polygon, vertex)];
    }
};

struct Object3D : Referable, ObjectRecord {
    Object3D();
    ~Object3D();
    Object3D(const Object3D&) = delete;
    Object3D& operator=(const Object3D&) = delete;

    Object3D* parent = nullptr;
    Object3D* firstChild = nullptr;
    Object3D* nextSibling = nullptr;
    Object3D* previousSibling = nullptr;

    std::vector<Light*> lights;  // from its surface names, in the scene's list
    std::vector<PolygonValue> polygonAreas, polygonDamage;
};

// --- Creation and end --------------------------------------------------------------------------

Object3D* objectCreate();
void objectReset(Object3D* object);  // as in a new one: angles, spin, light and visibility

// Null when the file is missing, damaged or no LightWave object.
[[nodiscard]] Object3D* objectLoad(std::string_view fileName, float x, float y, float z);
[[nodiscard]] Object3D* objectLoadWithName(std::string_view fileName, std::string_view folder,
                                           float x, float y, float z);

Object3D* objectClone(const Object3D* source);      // shares the geometry
Object3D* objectCloneTree(const Object3D* source);  // with descendants and following siblings
Object3D* objectCopy(const Object3D* source);       // with geometry of its own
Object3D* objectCopyTree(const Object3D* source);

// The children of a freed object stay, without a parent. Null is fine.
void objectFree(Object3D* object);
void objectFreeTree(Object3D* object);  // with descendants and following siblings
void objectReleaseSurfaces(Object3D* object);

struct ObjectTreeDeleter {
    void operator()(Object3D* object) const { objectFreeTree(object); }
};
using ObjectTree = std::unique_ptr<Object3D, ObjectTreeDeleter>;  // for those who own one

// Called with every object that is freed; at most 16 are taken, further ones give 0.
int objectAddLoadCallback(std::function<void(Object3D*)> callback);

// --- Tree --------------------------------------------------------------------------------------

Object3D* objectAttach(Object3D* parent, Object3D* child);  // returns the former first child
void objectDetach(Object3D* object);

// --- Settings and accessors --------------------------------------------------------------------

int objectGetLoadScale();  // divides every coordinate of an object or scene file
void objectSetLoadScale(int scale);
// Stands before the names of surface images; refused, with 0, when it is longer than 79 characters.
int objectSetTexturePath(std::string_view folder);
const std::string& objectGetTexturePath();

void objectSetRenderValue(Object3D* object, int value);
void objectSetUserData(Object3D* object, intptr_t value);
intptr_t objectGetUserData(const Object3D* object);
void objectHide(Object3D* object);
void objectShow(Object3D* object);
void objectSetVisibility(Object3D* object, float value);
void objectAddVisibility(Object3D* object, float delta, float minimum);
float objectGetVisibility(const Object3D* object);

// Values that the game hangs on polygons: 0 for a polygon that isn't there or has none.
intptr_t objectGetPolygonArea(const Object3D* object, int polygon);
intptr_t objectGetPolygonDamage(const Object3D* object, int polygon);
void objectSetPolygonArea(Object3D* object, int polygon, intptr_t value,
                          void (*release)(intptr_t) = nullptr);
void objectSetPolygonDamage(Object3D* object, int polygon, intptr_t value,
                            void (*release)(intptr_t) = nullptr);

void objectLibStartup();
int objectModuleInit();
void objectModuleShutdown();
std::string_view objectModuleErrorText();

// --- Destructible parts ------------------------------------------------------------------------

// The index of the part of this name, which is created when it is new.
int objectAddPart(Object3D* object, std::string_view name);
// Destroys the first part of this name that is still whole, in the object, its descendants and its
// following siblings, and puts out its lights.
void objectUpdateLights(Object3D* object, std::string_view partName);
bool objectIsPolygonHidden(const Object3D* object, int polygon);
bool objectIsPolygonHidden(const Object3D* object, const Polygon& polygon);

Object3D* objectFindById(Object3D* tree, int id);  // by its flashTime
