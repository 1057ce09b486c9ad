#include "engine3d/objectlights.h"

#include "base/log.h"
#include "base/text.h"
#include "engine3d/object.h"
#include "engine3d/objectsurfaces.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t maxModelLights = 32;

// The pieces of a text between separators; a missing one is empty.
class Pieces {
public:
    Pieces(std::string_view text, char separator) : pieces_(textSplit(text, separator)) {}
    std::string_view operator[](size_t i) const {
        return i < pieces_.size() ? pieces_[i] : std::string_view();
    }
    float number(size_t i) const {
        return std::clamp(static_cast<float>(textLeadingDouble((*this)[i])), -1e9f, 1e9f);
    }

private:
    std::vector<std::string_view> pieces_;
};

template <class AnyLight>
void setColour(AnyLight& light, std::string_view text) {
    const Pieces levels(text, ',');
    light.red = levels.number(0) / 255;
    light.green = levels.number(1) / 255;
    light.blue = levels.number(2) / 255;
}

int spotClassOf(float degrees) {
    if (degrees == 0)
        logLine("Warning:  cone angle of 0 specified.  Defaulting to minimum cone angle.");
    return degrees >= 90 ? 0 : degrees >= 45 ? 1 : degrees >= 22.5f ? 2 : 3;
}

// One- and two-point polygons mark a place on the model.
bool isMarker(const Object3D* object, const Surface& surface) {
    return !surface.polygonList.empty() && object->polygons[surface.polygonList[0]].vertexCount < 3;
}

Light* buildGlobalLight(std::string_view name) {
    const Pieces pieces(name, ':');
    auto* light = new Light;
    setColour(*light, pieces[1]);
    lightSetRange(light, pieces.number(2));
    light->baseIntensity = light->intensity = pieces.number(3);
    light->flickerAmplitude = pieces.number(4);
    light->flickerFrequency = pieces.number(5);
    light->flags = {LightFlag::on, LightFlag::positional, LightFlag::locationBound};
    if (light->flickerAmplitude > 0 && light->flickerFrequency > 0)
        light->flags.set(LightFlag::flickers);
    if (!pieces[6].empty()) light->spotClass = spotClassOf(pieces.number(6));
    lightInsert(light);
    return light;
}

const Vector* markerPoint(const Object3D* object, const Surface& surface) {
    if (!isMarker(object, surface)) return nullptr;
    const Polygon& polygon = object->polygons[surface.polygonList[0]];
    return polygon.vertexCount ? &object->point(polygon, 0) : nullptr;
}

// A light whose name ends in "-d" shines toward the marker whose name has "-D" instead.
bool findSpotDirection(const Object3D* object, const Surface& surface, std::string_view lightName,
                       Vector& direction) {
    std::string second(lightName);
    second.back() = 'D';
    const Vector* from = markerPoint(object, surface);
    for (const Surface& other : object->surfaces) {
        if (other.name.find(second) == std::string::npos) continue;
        const Vector* to = markerPoint(object, other);
        if (!from || !to) continue;
        direction = vectorNormalized(*to - *from);
        return true;
    }
    logLine("*** ERROR *** Second directional light point not found for %s.", surface.name.c_str());
    return false;
}

// False when the light's second point is missing.
bool buildAttachedLights(const Object3D* object, const Surface& surface,
                         std::vector<AttachedLight>& out) {
    std::string_view name = surface.name;
    if (const size_t mark = name.find('!'); mark != std::string_view::npos)
        name.remove_prefix(mark + 1);
    const Pieces pieces(name, ':');

    AttachedLight light;
    light.flags = {LightFlag::on, LightFlag::positional};
    if (pieces[0].ends_with("-d")) {
        if (!findSpotDirection(object, surface, pieces[0], light.spotDirection)) return false;
        light.flags.set(LightFlag::spot);
    }
    setColour(light, pieces[1]);
    light.range = pieces.number(2);
    light.rangeSquared = light.range * light.range;
    int association = 0;
    objectParseResourceAssociation(association, pieces[0]);
    const int group = pieces[3].find(',') == std::string_view::npos ? textLeadingInt(pieces[3]) : 0;
    light.group = static_cast<uint8_t>(group + 16 * association);
    light.baseIntensity = pieces[4].empty() ? 100 : pieces.number(4);
    if (!pieces[5].empty()) light.spotClass = spotClassOf(pieces.number(5));

    for (int index : surface.polygonList) {
        Polygon& polygon = object->polygons[index];
        polygon.set(PolygonFlag::excluded);
        if (!polygon.vertexCount) continue;
        light.pointIndex = object->pointIndex(polygon, 0);
        light.markerPolygon = index;
        out.push_back(light);
    }
    return true;
}

// Calls the function with each vertex slot that attached lights reach, and its polygon.
template <class Function>
void forEachLitSlot(const Object3D* object, const Function& function) {
    for (const Polygon& polygon : object->polygons) {
        if (polygon.has(PolygonFlag::excluded)) continue;
        for (int k = 0; k < polygon.vertexCount; ++k) function(polygon, k);
    }
}

}  // namespace

void objectBuildLights(Object3D* object) {
    std::vector<Light*> global;
    std::vector<AttachedLight> attached;
    for (const Surface& surface : object->surfaces) {
        if (!isMarker(object, surface) || surface.name.find(':') == std::string::npos) continue;
        if (surface.name.find('$') != std::string::npos) {
            if (global.size() < maxModelLights) global.push_back(buildGlobalLight(surface.name));
        } else if (!buildAttachedLights(object, surface, attached)) {
            for (Light* light : global) lightFree(light);
            return;
        }
    }
    object->lights = std::move(global);
    if (attached.empty()) return;
    // The last one in the file lights first: where several reach a vertex, its group counts.
    std::reverse(attached.begin(), attached.end());
    object->attachedLights = std::make_shared<std::vector<AttachedLight>>(std::move(attached));
    objectPrelight(object);
}

void objectPrelight(Object3D* object) {
    if (!object->attachedLights || object->vertexNormals.empty()) return;
    objectPrepareVertexArrays(object);
    std::fill(object->vertexColours.begin(), object->vertexColours.end(), Vector());
    for (AttachedLight& light : *object->attachedLights) {
        light.contributions.assign(object->vertexColours.size(), {});
        forEachLitSlot(object, [&](const Polygon& polygon, int k) {
            const int slot = polygon.firstSlot + k;
            lightAttachedContribution(object, object->point(polygon, k),
                                      object->vertexNormals[slot], object->lightScale, light,
                                      light.contributions[static_cast<size_t>(slot)]);
        });
        if (!objectIsPolygonHidden(object, light.markerPolygon)) lightAddToVertices(light, object);
    }
}

void lightAddToVertices(const AttachedLight& light, Object3D* object) {
    const size_t slots = std::min(light.contributions.size(), object->vertexColours.size());
    for (size_t slot = 0; slot < slots; ++slot) {
        const Vector& contribution = light.contributions[slot];
        if (contribution == Vector()) continue;
        object->vertexColours[slot] += contribution;
        uint8_t& flags = object->vertexFlags[slot];
        flags = flags ? static_cast<uint8_t>((flags & 0xF0) | (light.group & 0x0F)) : light.group;
    }
}

float lightAttachedContribution(const Object3D* owner, const Vector& point, const Vector& normal,
                                float scale, const AttachedLight& light, Vector& out) {
    if (!light.flags.has(LightFlag::on)) return 0;
    const Vector toLight = owner->points[light.pointIndex] - point;
    const double facing = vectorDot(toLight, normal), squared = vectorLengthSquared(toLight);
    if (facing <= 0 || squared >= light.rangeSquared) return 0;

    double strength = light.baseIntensity;
    if (light.flags.has(LightFlag::spot)) {
        const double along = vectorDot(toLight, light.spotDirection);
        if (along >= 0) return 0;  // behind the lamp
        const double cone = along * along / squared;
        strength *= std::pow(cone, 1 << light.spotClass);
    }
    strength *= facing / squared * light.range * lightPerRange * scale;
    if (strength <= 0) return 0;
    const auto h = static_cast<float>(strength);
    out += Vector{light.red, light.green, light.blue} * h;
    return std::min(h, 1.0f);
}
