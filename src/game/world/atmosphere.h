// Atmospheres: shells around bodies that thin out toward their rim and fog what is inside them.
#pragma once

#include "base/flags.h"
#include "game/names.h"
#include "math/location.h"
#include "math/vector.h"

#include <cstdint>
#include <string>

enum class AtmosphereFlag : uint32_t { suddenFalloff = 2, gradualFalloff = 4, opaque = 8 };

struct AtmosphereShape {
    std::string model, puffGraphic;
    Vector fogColor;  // red, green, blue: 0 to 1
    Vector radii;
    float thickness = 0, maxFog = 0, maxTransparency = 0;
    Flags<AtmosphereFlag> flags;
    int dustCount = 0;
};

// Below 1 inside the shell around this body, 0 at its middle.
double ellipsoidReach(const Object3D* body, const AtmosphereShape& shape, const Vector& point);

// It is drawn while the camera is within the activation radius of the body; 0 is no limit.
void atmosphereCreate(Object3D* body, const AtmosphereShape& shape, const Location& location,
                      float activationRadius);
void atmosphereForgetBody(const Object3D* body);
void atmosphereFree();  // all of them

void atmosphereUpdate();  // draws them
// The dust count of the atmosphere around the point, whose puffs become the current ones.
int atmosphereValueAt(const Vector& point);
// 0 to 255. With the color it is the camera's own fog; without, that of something seen at the
// point.
int atmosphereFogValue(const Vector& point, bool applyColor);

inline void atmosphereTickNoop(Ship*) {}
