// The lights of the scene, and the light that a vertex has of them.
//
// They are in one list, newest first; at most 16 of them are active in a frame. Some belong to
// models and move with them, see objectlights.h.
#pragma once

#include "base/flags.h"
#include "math/fastmath.h"
#include "math/location.h"
#include "math/vector.h"

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

struct Object3D;

enum class LightFlag : uint32_t {
    on = 0x1,
    positional = 0x4,  // otherwise directional
    spot = 0x8,
    noLink = 0x10,
    flickers = 0x20,
    activate = 0x40,       // by the next lightUpdateActive
    locationBound = 0x80,  // shines only where it is
};

// At a distance of 1 a positional light is so bright for each unit of its range.
constexpr float lightPerRange = 0.01f;

struct Light {
    Vector position;
    // Of a directional light: where the light comes from. Its position is the way that the rays
    // travel, such as from the star to the object that is drawn.
    Vector direction;
    Vector localPosition, localDirection;  // the same for the object being drawn
    Location location{};
    float red = 1, green = 1, blue = 1;
    float flickerAmplitude = 0, flickerFrequency = 0;
    int spotClass = 0;  // 0 wide to 3 narrow
    float baseIntensity = 0, intensity = 0;
    float range = 0, rangeSquared = 0;
    Flags<LightFlag> flags;
    std::function<void(Light*)> freeCallback;
    Light* next = nullptr;  // older
    Light* prev = nullptr;  // newer
    Light* link = nullptr;  // another light that follows the object's frame with this one
    int linkCount = 0;
};

// --- Scene lights ------------------------------------------------------------------------------

Light* lightCreate(float intensity, float x, float y, float z);
Light* lightCopy(const Light* light);
int lightFree(Light* light);           // returns the number of those left
Light* lightNext(const Light* light);  // the newest for null
Light* lightPrev(const Light* light);  // the oldest for null
int lightCount();
void lightInsert(Light* light);

void lightSetPosition(Light* light, const Vector& point);
void lightSetPositionXYZ(Light* light, float x, float y, float z);
void lightSetPositionFrom(Light* light, const Vector& point);  // keeps the direction
void lightSetColour(Light* light, float red, float green, float blue);
Vector lightGetColour(const Light* light);
void lightSetIntensity(Light* light, float value);
void lightAddIntensity(Light* light, float delta);
float lightGetIntensity(const Light* light);
void lightOn(Light* light);
void lightOff(Light* light);
void lightSetPositional(Light* light);
void lightSetRange(Light* light, float range);
void lightSetFreeCallback(Light* light, std::function<void(Light*)> callback);
void lightRotate(Light* light, float ax, float ay, float az);
Vector lightGetDirectionTo(const Light* light);

// For a view with lights of its own: until the pop these are the active ones. No nesting.
void lightPushActive(std::vector<Light*> own);
void lightPopActive();

float lightGetAmbient();
void lightSetAmbient(float intensity);
void lightAddAmbient(float delta);
void lightSetAmbientColour(float red, float green, float blue);
int lightGetAmbientIndex();  // in the palette

// --- Frames ------------------------------------------------------------------------------------

void lightUpdateActive();
void lightClearLinks();
void lightLinkLights(float distance);  // lights that are nearer to each other form pairs
std::span<Light* const> lightActive();
void lightsToObjectFrame(const Object3D* object);
// Tells whether a light's location is the one on the screen; installed by the game.
void lightSetLocationHook(std::function<bool(const Location&)> isCurrent);

// The light of a vertex from the active lights, in the frame of lightsToObjectFrame.
float lightComputeVertexColour(const Vector& point, const Vector& normal, float scale,
                               const Vector& baseColour, Vector& out);

// Patterns that animate a polygon's brightness. The low digit of a code selects the function, the
// high one its level.
void lightSelectShade(int code);
float lightCurrentShade();
float lightShadeFunction(int index);
std::array<float, 16>& lightGetLevelTable();
void lightSetFlag(int value);
void lightToggleFlag();

int lightModuleInit();
void lightModuleShutdown();
std::string_view lightModuleErrorText();
