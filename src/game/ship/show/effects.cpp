#include "game/ship/show/effects.h"

#include "base/state.h"
#include "engine3d/light.h"
#include "engine3d/sprite.h"
#include "engine3d/viewspace.h"
#include "game/core/forcefeedback.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/core/options.h"
#include "game/core/peers.h"
#include "game/ship/flight/place.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/ship/show/explosions.h"
#include "game/sound/sfx.h"
#include "game/weapon/effects/pointmgr.h"
#include "game/world/galaxy/locations.h"
#include "game/world/viewcamera.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr int framesPerSecond = 20;
constexpr float flashIntensity = 0.075f, flashFade = 0.00375f, flashRange = 128;
constexpr float depthOffset = 10.0f / 65536;

struct Effect {
    Ref<Object3D> owner, anchor;
    Vector offset;    // in the anchor's frame
    Vector position;  // in the world, where it was last
    Location location;
    float size = 1;
    float reach = 0;  // of what it hides, from its middle
    std::unique_ptr<SpriteInstance> sprite;
    Light* light = nullptr;  // owned
};

struct Effects {
    std::vector<Effect> list;
};
ProgramState<Effects> effects;

// From the owner's frame down through the parts of its model.
Vector intoPart(const Object3D* owner, const Object3D* part, const Vector& onOwner) {
    if (!part || part == owner) return onOwner;
    Vector turned;
    matrixTransposeTransformVector(intoPart(owner, part->parent, onOwner) - part->position,
                                   part->orientation, turned);
    return turned + part->pivot;
}

void place(Effect& effect) {
    if (effect.owner && effect.anchor)
        effect.position =
            shipModelPointToWorld(effect.owner.get(), effect.anchor.get(), effect.offset);
    if (effect.light) lightSetPosition(effect.light, effect.position);
}

void release(Effect& effect) {
    if (effect.light) lightFree(std::exchange(effect.light, nullptr));
    if (effect.sprite) spriteFreeInstance(effect.sprite);
}

std::unique_ptr<SpriteInstance> makeSprite(const EffectStart& start) {
    const ExplosionGraphic* const graphic =
        start.graphic ? start.graphic : explosionPick(start.kind);
    if (!graphic) return nullptr;
    auto sprite = spriteCreateInstance(*graphic->sprite, start.position);
    if (!start.graphic && graphic->color != 0) spriteSetPalette(*sprite, graphic->color);
    spriteSetRate(*sprite, framesPerSecond);
    return sprite;
}

// A blast that is larger than its ship hides it, so that nobody sees it vanish.
float reachOf(const EffectStart& start, const SpriteInstance* sprite) {
    if (!start.owner || !sprite || sprite->frames.empty()) return 0;
    const SpriteFrame& frame = sprite->frames.front();
    const float width = static_cast<float>(frame.width) * frame.pixelSize * start.size;
    return width / 2 > start.owner->radius ? start.owner->radius : 0;
}

Light* makeFlash(const EffectStart& start) {
    if (!start.light || !optionValues().explosionLighting) return nullptr;
    Light* const light = lightCreate(flashIntensity, 0, 0, 0);
    if (!light) return nullptr;
    lightSetPositional(light);
    lightSetColour(light, 1, 0.0125f, 0);
    lightSetRange(light, flashRange);
    light->location = start.location;
    light->flags.set(LightFlag::locationBound);
    return light;
}

void fadeFlash(Effect& effect) {
    const float intensity = lightGetIntensity(effect.light) - flashFade;
    // A dark light would still take one of the few places of the active ones.
    if (intensity <= 0) {
        lightFree(std::exchange(effect.light, nullptr));
        return;
    }
    lightSetIntensity(effect.light, intensity);
    const Vector& color = explosionLightColour();
    lightSetColour(effect.light, color.x, color.y, color.z);
}

// The picture stands before all that it hides, as large on the screen as in its own place.
void drawSprite(const Effect& effect) {
    constexpr float nearest = 200;
    Vector eye;
    polyGetViewPosition(eye);
    const float distance = vectorDistance(effect.position, eye);
    const float part = std::min(std::max(distance - effect.reach, nearest) / distance, 1.0f);
    spriteSetPosition(*effect.sprite, eye + (effect.position - eye) * part);
    spriteDrawScaled(*effect.sprite, depthOffset, effect.size * part);
}

void tellPeers(const EffectStart& start) {
    if (!netGameActive() || !start.owner) return;
    for (Ship& ship : ships())
        if (ship.object == start.owner && shipIsLocal(&ship)) peers().netSendEffect(&ship, start);
}

void shakeStick(const Vector& position) {
    constexpr float reach = 10000;
    const Object3D* const viewer = FFIsActive() ? cameraGetRootObject() : nullptr;
    if (!viewer) return;
    const float distance = vectorDistance(position, viewer->position);
    if (distance <= reach) FFPlayCollisionEffect(static_cast<int>(reach - distance));
}

}  // namespace

bool effectAttachToObject(const EffectStart& start) {
    tellPeers(start);
    Effect& effect = effects->list.emplace_back();
    effect.position = start.position;
    effect.location = start.location;
    effect.size = start.size;
    if (start.anchor) {
        // A part may be given without its owner, and then hangs under it.
        effect.owner = start.owner ? start.owner : start.anchor;
        effect.anchor = start.anchor;
        Vector onOwner;
        worldToObject(onOwner, effect.owner.get(), start.position);
        effect.offset = intoPart(effect.owner.get(), start.anchor, onOwner);
    }
    effect.sprite = makeSprite(start);
    effect.reach = reachOf(start, effect.sprite.get());
    effect.light = makeFlash(start);
    place(effect);
    return doExplosion(start.position, start.location, start.sound);
}

bool doExplosion(const Vector& position, const Location& location, int sound) {
    if (!sfxGetSetting(sfxExplosionSounds) || sound == sfxNone || !spaceIsCurrentLocation(location))
        return false;
    const bool begun = sfxPlayAt(pointSoundTarget(position, false), sound, true) != nullptr;
    shakeStick(position);
    return begun;
}

void effectsUpdate() {
    for (Effect& effect : effects->list) {
        if (effect.sprite && spriteAnimate(*effect.sprite))
            release(effect);
        else if (effect.light)
            fadeFlash(effect);
    }
    std::erase_if(effects->list,
                  [](const Effect& effect) { return !effect.sprite && !effect.light; });
}

void effectsDraw() {
    for (Effect& effect : effects->list) {
        place(effect);
        if (effect.sprite && spaceIsCurrentLocation(effect.location)) drawSprite(effect);
    }
}

void effectsDetachObject(Object3D* object) {
    for (Effect& effect : effects->list)
        if (effect.owner == object) effect.owner = effect.anchor = nullptr;
    pointmgrDetachObject(object);
}

void effectsFreeAll() {
    for (Effect& effect : effects->list) release(effect);
    effects->list.clear();
}

size_t effectsCount() { return effects->list.size(); }
