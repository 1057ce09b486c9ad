#include "game/weapon/effects/weaponlights.h"

#include "base/state.h"
#include "engine3d/light.h"
#include "engine3d/object.h"
#include "game/world/galaxy/locations.h"
#include "game/world/viewcamera.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

struct Placed {
    Light* light;
    Location location;
};

struct WeaponLights {
    std::vector<Placed> all;
    double factor = 1;
};
ProgramState<WeaponLights> lights;

}  // namespace

void WeaponLight::create(float intensity, const Vector& position, const Vector& color, float range,
                         const Location& location) {
    free();
    light_ = lightCreate(intensity, position.x, position.y, position.z);
    light_->flags = {LightFlag::noLink, LightFlag::locationBound};
    light_->location.quadrant[0] = 1;  // nowhere, until it is chosen
    lightSetIntensity(light_, intensity);
    lightSetColour(light_, color.x, color.y, color.z);
    lightSetPositional(light_);
    lightSetRange(light_, range);
    lights->all.push_back({light_, location});
}

void WeaponLight::free() {
    if (!light_) return;
    std::erase_if(lights->all, [this](const Placed& placed) { return placed.light == light_; });
    lightFree(std::exchange(light_, nullptr));
}

void WeaponLight::moveTo(const Vector& position) {
    if (light_) lightSetPosition(light_, position);
}

void weaponLightsUpdate() {
    const Object3D* camera = cameraGetRootObject();
    const Vector eye = camera ? camera->position : Vector();
    std::vector<std::pair<double, const Placed*>> candidates;
    for (const Placed& placed : lights->all)
        if (placed.light->flags.has(LightFlag::on) && spaceIsCurrentLocation(placed.location))
            candidates.emplace_back(vectorLengthSquared(placed.light->position - eye), &placed);
    if (candidates.size() > weaponLightsAtOnce) {
        std::ranges::nth_element(candidates, candidates.begin() + weaponLightsAtOnce);
        candidates.resize(weaponLightsAtOnce);
    }
    // The scene forgets a light's place in every frame, so the others stay dark by themselves.
    for (const auto& [distance, placed] : candidates) placed->light->location = placed->location;
}

void phaserWeaponLightsOn() { lights->factor = 1; }
void phaserWeaponLightsOff() { lights->factor = 0; }
double WeaponLightFactor() { return lights->factor; }
