#include "engine3d/light.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/library.h"
#include "engine3d/objectplace.h"
#include "engine3d/renderer.h"
#include "Wbx/color.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr size_t maxActiveLights = 16;

// Twice around: a lamp that breathes between its own brightness and the double.
constexpr double flicker[8] = {1.0, 1.3827, 1.7071, 1.9234, 2.0, 1.9234, 1.7071, 1.3827};

struct Lights {
    Light* head = nullptr;
    int count = 0;
    std::vector<Light*> active, pushed;

    float ambient = 0;
    Vector ambientColour{1, 1, 1}, scaledAmbient;
    int ambientIndex = 0;

    int shade = 0;  // code of the current pattern
    float shadeLevel = 1;
    std::array<float, 16> levels;
    struct {
        int frame = -1;
        uint32_t seed = 0;
        float value = 0;
    } noise[3];
    int options = 0;
    std::function<bool(const Location&)> isCurrentLocation;

    Lights() {
        levels.fill(1);
        for (uint32_t i = 0; i < std::size(noise); ++i) noise[i].seed = i + 1;
    }
    ~Lights() {
        while (Light* light = head) {
            head = light->next;
            light->next = light->prev = nullptr;
            if (!light->flags.has(LightFlag::locationBound)) delete light;  // else its model does
        }
    }
};
ProgramState<Lights> lights;

double frameTime() { return objectLibServices().frameStartTime(); }

// The step of a pattern that repeats after a power of two.
int stepOf(double x, int steps) {
    const double within = std::fmod(x, steps);
    return std::isfinite(within) ? static_cast<int>(within) & (steps - 1) : 0;
}

Vector sourceOf(const Vector& rays) { return -vectorNormalized(rays); }

void setIntensity(Light* light, float value) {
    if (!(value >= -1 && value <= 1)) value = 1;
    light->baseIntensity = light->intensity = value;
    light->flags.set(LightFlag::on, value != 0);
}

void setAmbient(float intensity) {
    lights->ambient = intensity > 0 ? std::min(intensity, 1.0f) : 0;
    lights->scaledAmbient = lights->ambientColour * lights->ambient;
}

}  // namespace

// --- Scene lights ------------------------------------------------------------------------------

void lightInsert(Light* light) {
    light->prev = nullptr;
    light->next = lights->head;
    if (lights->head) lights->head->prev = light;
    lights->head = light;
    ++lights->count;
}

Light* lightCreate(float intensity, float x, float y, float z) {
    auto* light = new Light;
    light->position = {x, y, z};
    light->direction = sourceOf(light->position);
    light->baseIntensity = light->intensity = intensity > 0 ? std::min(intensity, 1.0f) : 0;
    light->flags = LightFlag::activate;
    lightInsert(light);
    return light;
}

Light* lightCopy(const Light* light) {
    auto* copy = new Light(*light);
    copy->flags.set({LightFlag::on, LightFlag::activate});
    copy->link = nullptr;
    copy->linkCount = 0;
    lightInsert(copy);
    return copy;
}

int lightFree(Light* light) {
    if (light->prev || light == lights->head) --lights->count;
    if (light->prev) light->prev->next = light->next;
    if (light->next) light->next->prev = light->prev;
    if (light == lights->head) lights->head = light->next;
    for (Light* other = lights->head; other; other = other->next) {
        if (other->link != light) continue;
        other->link = nullptr;
        other->linkCount = 0;
    }
    // A shot dies between the update of the active lights and the drawing.
    std::erase(lights->active, light);
    std::erase(lights->pushed, light);
    if (light->freeCallback) light->freeCallback(light);
    delete light;
    return lights->count;
}

Light* lightNext(const Light* light) { return light ? light->next : lights->head; }

Light* lightPrev(const Light* light) {
    if (light) return light->prev;
    Light* last = lights->head;
    while (last && last->next) last = last->next;
    return last;
}

int lightCount() { return lights->count; }

void lightSetPosition(Light* light, const Vector& point) {
    light->position = point;
    if (!light->flags.has(LightFlag::positional)) light->direction = sourceOf(point);
}
void lightSetPositionXYZ(Light* light, float x, float y, float z) {
    lightSetPosition(light, {x, y, z});
}
void lightSetPositionFrom(Light* light, const Vector& point) { light->position = point; }

void lightSetColour(Light* light, float red, float green, float blue) {
    light->red = red;
    light->green = green;
    light->blue = blue;
}
Vector lightGetColour(const Light* light) { return {light->red, light->green, light->blue}; }

void lightSetIntensity(Light* light, float value) { setIntensity(light, value); }
void lightAddIntensity(Light* light, float delta) {
    setIntensity(light, light->baseIntensity + delta);
}
float lightGetIntensity(const Light* light) { return light->intensity; }
void lightOn(Light* light) { light->flags.set(LightFlag::on); }
void lightOff(Light* light) { light->flags.clear(LightFlag::on); }

void lightSetPositional(Light* light) {
    light->flags.set(LightFlag::positional);
    lightSetRange(light, 256);
}
void lightSetRange(Light* light, float range) {
    light->range = range;
    light->rangeSquared = range * range;
}
void lightSetFreeCallback(Light* light, std::function<void(Light*)> callback) {
    light->freeCallback = std::move(callback);
}

void lightRotate(Light* light, float ax, float ay, float az) {
    for (Vector* v : {&light->position, &light->direction}) {
        vectorRotateX(*v, ax);
        vectorRotateY(*v, ay);
        vectorRotateZ(*v, az);
    }
}
Vector lightGetDirectionTo(const Light* light) { return -light->direction; }

float lightGetAmbient() { return lights->ambient; }
void lightSetAmbient(float intensity) { setAmbient(intensity); }
void lightAddAmbient(float delta) { setAmbient(lights->ambient + delta); }

void lightSetAmbientColour(float red, float green, float blue) {
    const auto level = [](float value) {
        return value > 0 ? static_cast<int>(31 * std::min(value, 1.0f)) : 0;
    };
    lights->ambientColour = {red, green, blue};
    setAmbient(lights->ambient);
    lights->ambientIndex = colorRgb15ToIndex(level(red) << 10 | level(green) << 5 | level(blue));
}
int lightGetAmbientIndex() { return lights->ambientIndex; }

// --- Frames ------------------------------------------------------------------------------------

void lightSetLocationHook(std::function<bool(const Location&)> isCurrent) {
    lights->isCurrentLocation = std::move(isCurrent);
}

void lightUpdateActive() {
    const double time = frameTime();
    lights->active.clear();
    for (Light* light = lights->head; light && lights->active.size() < maxActiveLights;
         light = light->next) {
        light->intensity = light->baseIntensity;
        if (light->flags.has(LightFlag::flickers))
            light->intensity *=
                light->flickerAmplitude *
                static_cast<float>(flicker[stepOf(light->flickerFrequency * time, 8)]);
        if (light->flags.has(LightFlag::locationBound))
            light->flags.set(LightFlag::activate, lights->isCurrentLocation &&
                                                      lights->isCurrentLocation(light->location));
        if (light->flags.hasAll({LightFlag::on, LightFlag::activate}))
            lights->active.push_back(light);
        // Its owner tells the place anew every frame; what is forgotten shines nowhere.
        light->location.quadrant[0] = 1;
        light->flags.clear(LightFlag::activate);
    }
}

std::span<Light* const> lightActive() { return lights->active; }

void lightPushActive(std::vector<Light*> own) {
    lights->pushed = std::exchange(lights->active, std::move(own));
}
void lightPopActive() { lights->active = std::exchange(lights->pushed, {}); }

void lightClearLinks() {
    for (Light* light = lights->head; light; light = light->next) light->linkCount = 0;
}

void lightLinkLights(float distance) {
    const auto free = [](const Light* light) {
        return light->linkCount == 0 && !light->flags.has(LightFlag::noLink);
    };
    for (Light* light = lights->head; light; light = light->next) {
        if (!free(light)) continue;
        for (Light* other = light->next; other; other = other->next) {
            if (!free(other) || vectorDistance(light->position, other->position) >= distance)
                continue;
            light->link = other;
            light->linkCount = other->linkCount = 1;
            break;
        }
    }
}

void lightsToObjectFrame(const Object3D* object) {
    const auto transform = [&](Light* light) {
        if (light->flags.has(LightFlag::positional))
            worldToObject(light->localPosition, object, light->position);
        worldDirectionToObject(light->localDirection, object, light->direction);
    };
    for (Light* light : lights->active) {
        transform(light);
        if (light->link) transform(light->link);
    }
}

float lightComputeVertexColour(const Vector& point, const Vector& normal, float scale,
                               const Vector& baseColour, Vector& out) {
    Vector sum = baseColour * lightCurrentShade() + lights->scaledAmbient;
    for (const Light* light : lights->active) {
        float strength;
        if (light->flags.has(LightFlag::positional)) {
            const Vector toLight = light->localPosition - point;
            const float squared =
                toLight.x * toLight.x + toLight.y * toLight.y + toLight.z * toLight.z;
            if (squared >= light->rangeSquared) continue;
            const float facing = toLight.x * normal.x + toLight.y * normal.y + toLight.z * normal.z;
            if (facing <= 0) continue;
            strength = scale * light->intensity * light->range * lightPerRange * facing *
                       floatReciprocal(squared);
        } else {
            const Vector& from = light->localDirection;
            const float facing = normal.x * from.x + normal.y * from.y + normal.z * from.z;
            if (facing <= 0) continue;
            strength = scale * light->intensity * facing;
        }
        sum += Vector{light->red, light->green, light->blue} * strength;
    }
    out = sum;
    return 1;
}

// --- Patterns ----------------------------------------------------------------------------------

namespace {

float noise(int which) {
    auto& source = lights->noise[which];
    if (source.frame != d3d_FrameCounter()) {
        source.frame = d3d_FrameCounter();
        randPushSeed(source.seed);
        source.value = randFloat(1);
        source.seed = randPopSeed();
    }
    return source.value;
}

float pulse(double time) {
    const double half = std::floor(2 * time);
    const auto x = static_cast<float>(2 * time - half);
    const int step = stepOf(half, 4);
    if (step & 2) return 0;
    return step & 1 ? 1 - x : x;
}

float ramp(double time) {
    const int step = stepOf(std::nearbyint(16 * time), 16);
    return static_cast<float>(step < 8 ? step : 15 - step) / 7;
}

float shadeValue(int index) {
    switch (index) {
        case 1:
            return noise(0);
        case 2:
            return stepOf(std::trunc(8 * frameTime()), 8) == 0 ? 1 : 0;
        case 3:
            return pulse(frameTime());
        case 4:
            return noise(1);
        case 5:
            return noise(2);
        case 6:
            return ramp(frameTime());
        default:
            return 1;
    }
}

}  // namespace

void lightSelectShade(int code) {
    lights->shade = code & 15;
    lights->shadeLevel = lights->levels[static_cast<size_t>(code >> 4 & 15)];
}
float lightCurrentShade() {
    return lights->shade ? shadeValue(lights->shade) * lights->shadeLevel : lights->shadeLevel;
}
float lightShadeFunction(int index) { return shadeValue(index); }
std::array<float, 16>& lightGetLevelTable() { return lights->levels; }
void lightSetFlag(int value) { lights->options = value; }
void lightToggleFlag() { lights->options = !lights->options; }

// --- The module ---------------------------------------------------------------------------------

int lightModuleInit() {
    lightModuleShutdown();
    return 1;
}

void lightModuleShutdown() {
    // The lights of models go with their models. A callback may free further lights.
    const auto isFree = [](const Light* light) {
        return !light->flags.has(LightFlag::locationBound);
    };
    for (Light* light = lights->head; light;) {
        const bool freed = isFree(light);
        if (freed) lightFree(light);
        light = freed ? lights->head : light->next;
    }
}

std::string_view lightModuleErrorText() { return "light: No errors.\n"; }
