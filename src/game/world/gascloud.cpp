#include "game/world/gascloud.h"

#include "base/state.h"
#include "engine3d/executelist.h"
#include "engine3d/objecthit.h"
#include "engine3d/poly.h"
#include "engine3d/polyrender.h"
#include "engine3d/renderer.h"
#include "engine3d/sprite.h"
#include "engine3d/viewspace.h"
#include "game/ship/show/starfield.h"
#include "game/world/atmosphere.h"
#include "game/world/galaxy/locations.h"
#include "game/world/polygoncolor.h"
#include "game/world/puffs.h"

#include <algorithm>
#include <optional>

namespace {

constexpr double thickestAt = 0.75;  // of the radius
constexpr double densestFog = 0.95;

struct GasCloud {
    std::string model;
    Vector position;
    double radius = 0;
    Matrix orientation;
    Location location;
};

struct Clouds {
    std::vector<GasCloud> all;         // oldest first
    std::optional<Location> selected;  // also when the cloud there couldn't be loaded
    ObjectTree model;
    PolygonColor color;
    double fog = 0;    // at the camera, 0 to 1
    int pointFog = 0;  // at the object being drawn, 0 to 255
};
ProgramState<Clouds> clouds;

Vector eyePosition() {
    Vector eye;
    polyGetViewPosition(eye);
    return eye;
}

// 1 where the shell is thickest, 0 on both its faces, and negative outside it.
double shellDensity(const Vector& point) {
    const Object3D& model = *clouds->model;
    const Vector offset = point - model.position;
    if (vectorDot(offset, model.orientation.column(2)) < 0 || model.radius <= 0) return -1;
    const double outerSq = double(model.radius) * model.radius;
    const double middleSq = thickestAt * thickestAt * outerSq;
    const double across = (vectorLengthSquared(offset) - middleSq) / (outerSq - middleSq);
    return 1 - across * across;
}

// The fog has the color that the dome has straight outward from the camera.
void takeColorFromDome(const Vector& eye) {
    Object3D* hit = nullptr;
    int polygon = -1;
    const Vector outward = vectorNormalized(eye - clouds->model->position);
    if (objectRayHit(eye, outward, clouds->model.get(), polygon, hit, 3) >= rayMissed) return;
    const PolygonColor color = clouds->color = polygonColor(hit->polygons[polygon]);
    d3d_SetFogColour(color.red, color.green, color.blue);
}

void drawCloud(const Vector& eye) {
    clouds->fog = std::clamp(4 * shellDensity(eye), 0.0, densestFog);
    takeColorFromDome(eye);
    d3d_ZWriteDisable();
    polySaveMipControls();
    polyDrawObject(clouds->model.get(), 0);
    polyRestoreMipControls();
    d3d_ZWriteEnable();
}

double visibilityAt(double distance) {
    const double near = distance >= 2000 ? 0 : 1 - distance * 0.0005;
    const double bulge = distance <= 500 ? distance / 500 : 1 - (distance - 500) / 1500;
    return std::clamp(near + 0.25 * bulge, 0.0, 1.0);
}

}  // namespace

void gasCloudCreate(std::string_view model, const Vector& position, double radius,
                    const Matrix& orientation, const Location& location) {
    clouds->all.push_back(
        {std::string(model), position, radius, orientation, locationMasked(location)});
}

void gasCloudsFreeAll() {
    atmosphereFreeObject();
    clouds->all.clear();
}

void puffsDraw() {
    if (clouds->selected) {  // otherwise the fog is that of a body's gas
        if (spaceIsCurrentLocation(*clouds->selected)) return;
        atmosphereFreeObject();
    }
    const auto cloud = std::find_if(clouds->all.rbegin(), clouds->all.rend(), [](const auto& one) {
        return spaceIsCurrentLocation(one.location);
    });
    if (cloud == clouds->all.rend()) return;
    clouds->selected = cloud->location;
    puffsInit();
    const Vector& at = cloud->position;
    clouds->model.reset(objectLoad(cloud->model, at.x, at.y, at.z));
    Object3D* const model = clouds->model.get();
    if (!model) return;
    const auto scale = static_cast<float>(cloud->radius);
    objectScale(model, scale, scale, scale);
    objectComputeBounds(model);
    model->orientation = cloud->orientation;
}

Object3D* atmosphereGetObject() { return clouds->model.get(); }

void atmosphereFreeObject() {
    clouds->model.reset();
    clouds->selected.reset();
    clouds->fog = 0;
}

double atmosphereDepthAtCamera() {
    return clouds->model ? std::sqrt(0.125) * clouds->model->radius : 0;
}

bool cameraInAtmosphere() { return clouds->model && shellDensity(eyePosition()) >= 0; }

void atmosphereDraw() {
    const Vector eye = eyePosition();
    clouds->fog = 0;
    if (clouds->model) drawCloud(eye);
    if (clouds->fog != 0) {
        const Vector tint = clouds->color.unit();
        effectBuildFadeTable(tint.x, tint.y, tint.z, static_cast<float>(clouds->fog));
        spriteSetTintColour(clouds->color.red, clouds->color.green, clouds->color.blue);
        return;
    }
    clouds->fog = atmosphereFogValue(eye, true) / 255.0;
    if (clouds->fog != 0) return;
    effectBuildFadeTable(1, 1, 1, 0);
    spriteSetTintColour(255, 255, 255);
}

bool atmosphereIsFoggy() { return clouds->fog > 0; }

void atmosphereFogAt(const Vector& point) {
    const bool inCloud = clouds->fog > 0 && cameraInAtmosphere();
    int fog = 0;
    if (inCloud)
        fog = static_cast<int>((1 - visibilityAt(vectorDistance(point, eyePosition()))) *
                               clouds->fog * 255.9);
    if (fog == 0) fog = atmosphereFogValue(point, false);
    // 0 means the camera's own fog, which would hide the nearest things most.
    clouds->pointFog = inCloud ? std::max(fog, 1) : fog;
}

int atmosphereGetFogAlpha() {
    return 255 - (clouds->pointFog != 0 ? clouds->pointFog : static_cast<int>(clouds->fog * 255));
}
