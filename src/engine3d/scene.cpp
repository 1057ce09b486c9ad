#include "engine3d/scene.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "engine3d/camera.h"
#include "engine3d/library.h"
#include "engine3d/objectreader.h"
#include "engine3d/poly.h"
#include "engine3d/polyrender.h"
#include "engine3d/scenereader.h"

#include <algorithm>
#include <cmath>

namespace {

struct CachedScene {
    std::string name;
    std::unique_ptr<Scene> scene;
};

struct Scenes {
    SceneHooks hooks;
    SceneObjectLoader loader;
    std::vector<CachedScene> cache;
};
ProgramState<Scenes> scenes;

}  // namespace

Scene::Scene() : root(objectCreate()) { root->userData = -1; }

Scene::~Scene() {
    for (Object3D* object : objects) objectDetach(object);
    for (Object3D* object : objects) objectFreeTree(object);
    objectDetach(root);
    objectFreeTree(root);
}

SceneAnimation* Scene::current() {
    const auto index = static_cast<size_t>(currentAnimation);
    return index < animations.size() ? &animations[index] : nullptr;
}

void sceneSetHooks(SceneHooks hooks) { scenes->hooks = std::move(hooks); }
void sceneSetObjectLoader(SceneObjectLoader loader) { scenes->loader = std::move(loader); }
const SceneObjectLoader& sceneGetObjectLoader() { return scenes->loader; }
void sceneModuleInit() {}
void sceneModuleShutdown() {}

// --- Loading -------------------------------------------------------------------------------------

Scene* sceneLoad(Scene* scene, std::string_view fileName) {
    return sceneLoadEx(scene, fileName, {});
}

Scene* sceneLoadEx(Scene* scene, std::string_view fileName, std::string_view pool) {
    const auto map = [](const std::string& name) {
        return scenes->hooks.mapPath ? scenes->hooks.mapPath(name) : name;
    };
    const size_t folderEnd = fileName.find_last_of("/\\");
    std::string folder, file(fileName.substr(folderEnd + 1));
    if (folderEnd != std::string_view::npos)
        folder = std::string(fileName.substr(0, folderEnd)) + "/";
    if (file.find('.') == std::string::npos) file += ".scs";
    // The game knows the folder of "dolmar_def.scs"; of other names it knows nothing.
    if (const std::string home = map(file); home != file) folder = home + folder;

    const std::string path = map(folder + file.substr(0, file.rfind('.')) + ".lws");
    std::vector<uint8_t> data;
    if (!objectFileReadWhole(path, data)) {
        logLine("couldn't load animation %s for read", path.c_str());
        logMissing("scene", path);
        return nullptr;
    }
    const std::string_view text = textOf(data);
    if (!text.starts_with("LWSC")) {
        logLine("%s not a valid scene file", path.c_str());
        return nullptr;
    }
    std::string fatal;
    Scene* result = sceneReadText(scene, text, folder, pool, fatal);
    if (!fatal.empty()) objectFileFatal(path, fatal);
    return result;
}

void sceneFree(Scene* scene) { delete scene; }

void sceneAttachObjects(Scene& scene) {
    for (size_t i = 0; i < scene.objects.size(); ++i) {
        const int parent = (*scene.info)[i].parentIndex;
        objectAttach(parent < 0 ? scene.root : scene.objects[static_cast<size_t>(parent)],
                     scene.objects[i]);
    }
    objectComputeBounds(scene.root);
}

// --- Playing -------------------------------------------------------------------------------------

int sceneSetAnimation(Scene* scene, int index, int direction) {
    if (index < 0 || index >= static_cast<int>(scene->animations.size()))
        return scene->objectCount();
    scene->currentAnimation = index;
    SceneAnimation& animation = *scene->current();
    animation.currentFrame = direction == 1 ? 0 : animation.frameCount - 1;
    animation.elapsedMs = 0;
    for (size_t i = 0; i < scene->objects.size(); ++i)
        scene->objects[i]->pivot = (*animation.tracks)[i].pivot;
    return scene->objectCount();
}

int sceneAdvance(Scene* scene, int frames) {
    SceneAnimation* animation = scene ? scene->current() : nullptr;
    if (!animation || animation->flags.has(SceneAnimationFlag::stopped) || frames == 0) return 0;
    int steps = 1;
    if (animation->flags.has(SceneAnimationFlag::playing)) {
        // The clock goes back at the end of a pause; the animation then waits for no one.
        animation->elapsedMs += std::max(objectLibServices().frameTimeMs(), 0);
        steps = animation->elapsedMs / animation->msPerFrame;
        animation->elapsedMs %= animation->msPerFrame;
        if (steps == 0) return 0;
    }
    const int64_t frame = animation->currentFrame + int64_t{steps} * frames;
    animation->currentFrame = static_cast<int>(std::clamp<int64_t>(frame, INT32_MIN, INT32_MAX));
    return frames > 0 ? animation->currentFrame >= animation->frameCount - 1
                      : animation->currentFrame <= 0;
}

void sceneSetPlaying(Scene* scene, bool on) {
    if (SceneAnimation* animation = scene->current())
        animation->flags.set(SceneAnimationFlag::playing, on);
}

void sceneSetAnimationRate(SceneAnimation& animation, float framesPerSecond) {
    animation.framesPerSecond = framesPerSecond;
    animation.flags.set(SceneAnimationFlag::stopped, !(framesPerSecond > 0));
    // Above 1000 frames a second the clock can't tell them apart.
    if (framesPerSecond > 0)
        animation.msPerFrame =
            static_cast<int>(std::clamp(1000.0 / framesPerSecond, 1.0, double(INT32_MAX)));
}

void sceneSetFrameRate(Scene* scene, float framesPerSecond) {
    if (SceneAnimation* animation = scene->current())
        sceneSetAnimationRate(*animation, framesPerSecond);
}

namespace {

// Where the object's own time stands. It runs one ahead of the animation's frame: that frame is the
// one being left.
int trackFrame(const SceneTrack& track, int currentFrame) {
    const int length = track.keys.back().frame;
    if (!track.repeats) return currentFrame < 0 ? 0 : std::min(currentFrame, length - 1) + 1;
    if (length <= 0) return 0;
    const int within = currentFrame % length;
    return within < -1 ? within + length + 1 : within + 1;
}

void pose(Object3D* object, const SceneTrack& track, int currentFrame) {
    object->pivot = track.pivot;
    if (track.keys.empty()) return;
    const int frame = trackFrame(track, currentFrame);
    const auto after =
        std::upper_bound(track.keys.begin(), track.keys.end(), frame,
                         [](int value, const SceneKey& key) { return value < key.frame; });
    const SceneKey& key = after == track.keys.begin() ? *after : *(after - 1);
    const double t = std::max(frame - key.frame, 0);
    const auto channel = [&](size_t c) {
        const auto& [a, b, e, f] = key.channels[c];
        return static_cast<float>(a + t * (b + t * (e + t * f)));
    };
    object->position = {channel(SceneKey::x), channel(SceneKey::y), channel(SceneKey::z)};
    objectSetAngles(object, channel(SceneKey::pitch), channel(SceneKey::heading),
                    channel(SceneKey::bank));
}

}  // namespace

void sceneApplyFrame(Scene* scene) {
    const SceneAnimation* animation = scene->current();
    if (!animation) return;
    for (size_t i = 0; i < scene->objects.size(); ++i)
        pose(scene->objects[i], (*animation->tracks)[i], animation->currentFrame);
}

float sceneDrawObject(Object3D* object, Scene* scene, int drawFlags) {
    if (!cameraGetCurrent()) return 0;
    const auto flags = static_cast<uint32_t>(drawFlags);
    if (!scene) return polyDrawObject(object, flags);
    objectAttach(object, scene->root);
    sceneApplyFrame(scene);
    if (scenes->hooks.aimMainLight) scenes->hooks.aimMainLight(object->position);
    const float depth = polyDrawObject(object, flags);
    objectDetach(scene->root);
    return depth;
}

namespace {

void copySize(const Object3D* from, Object3D* to) {
    to->radius = from->radius;
    to->radiusSquared = from->radiusSquared;
    to->mipDistances = from->mipDistances;
}

void copySizes(const Scene& from, Scene& to) {
    copySize(from.root, to.root);
    for (size_t i = 0; i < std::min(from.objects.size(), to.objects.size()); ++i)
        copySize(from.objects[i], to.objects[i]);
}

}  // namespace

void sceneScale(Scene* scene, float factor) {
    // One by one: each would compute the normals of all that follow it in the tree anew.
    for (Object3D* object : scene->objects) objectDetach(object);
    for (size_t i = 0; i < scene->objects.size(); ++i) {
        Object3D* object = scene->objects[i];
        // Clones share the points of the first one.
        if ((*scene->info)[i].cloneOf < 0) {
            objectScale(object, factor, factor, factor);
        } else {
            object->pivot *= factor;
            objectComputeMipDistances(object);
        }
        object->position *= factor;
    }
    for (const SceneAnimation& animation : scene->animations) {
        for (SceneTrack& track : *animation.tracks) {
            track.pivot *= factor;
            for (SceneKey& key : track.keys)
                for (size_t axis = 0; axis < 3; ++axis)
                    for (double& coefficient : key.channels[axis]) coefficient *= factor;
        }
    }
    sceneAttachObjects(*scene);
    for (Object3D* object : scene->objects) objectComputeBounds(object);
    const auto slot = static_cast<size_t>(scene->cacheSlot);
    if (slot < scenes->cache.size()) copySizes(*scene, *scenes->cache[slot].scene);
}

// --- Instances and the cache --------------------------------------------------------------------

namespace {

template <class MakeObject>
Scene* makeInstance(const Scene* source, const MakeObject& makeObject) {
    auto* scene = new Scene;
    scene->info = source->info;
    scene->animations = source->animations;
    scene->currentAnimation = source->currentAnimation;
    scene->cacheSlot = source->cacheSlot;
    for (size_t i = 0; i < source->objects.size(); ++i) {
        Object3D* object = makeObject(*scene, i);
        object->userData = static_cast<intptr_t>(i);
        scene->objects.push_back(object);
    }
    if (scene->info) sceneAttachObjects(*scene);
    copySizes(*source, *scene);
    return scene;
}

}  // namespace

Scene* sceneCloneInstance(const Scene* scene) {
    return makeInstance(scene, [&](Scene&, size_t i) { return objectClone(scene->objects[i]); });
}

Scene* sceneCopyInstance(const Scene* scene) {
    return makeInstance(scene, [&](Scene& copy, size_t i) {
        const int first = (*scene->info)[i].cloneOf;
        if (first < 0) return objectCopy(scene->objects[i]);
        Object3D* clone = objectClone(scene->objects[i]);
        objectShareGeometry(clone, copy.objects[static_cast<size_t>(first)]);
        return clone;
    });
}

int sceneAddCached(std::string_view name, Scene* scene) {
    auto& cache = scenes->cache;
    scene->cacheSlot = static_cast<int>(cache.size());
    cache.push_back({std::string(name), std::unique_ptr<Scene>(sceneCloneInstance(scene))});
    return static_cast<int>(cache.size());
}

namespace {

int findCached(std::string_view name, Scene*& out, Scene* (*makeInstanceOf)(const Scene*)) {
    for (const CachedScene& cached : scenes->cache) {
        if (cached.name != name) continue;
        out = makeInstanceOf(cached.scene.get());
        return 1;
    }
    return 0;
}

}  // namespace

int sceneFindCached(std::string_view name, Scene*& scene) {
    return findCached(name, scene, sceneCloneInstance);
}
int sceneFindCachedCopy(std::string_view name, Scene*& scene) {
    return findCached(name, scene, sceneCopyInstance);
}
void sceneFreeCache() { scenes->cache.clear(); }
