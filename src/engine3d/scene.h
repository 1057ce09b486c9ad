// Animated models, from LightWave scene files: hatches that open, dishes that turn.
//
// A Scene has objects under a root of its own, and one or more animations of them, each from a
// scene file. Every frame its owner advances the current animation (sceneAdvance) and draws the
// scene under its own object (sceneDrawObject). Scenes are cached by name; further users get
// instances that share geometry and keys.
#pragma once

#include "base/flags.h"
#include "engine3d/object.h"

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

enum class SceneAnimationFlag : uint32_t { playing = 0x1, stopped = 0x2 };

// Place and angles of an object from one frame to the next key: six polynomials of the frames since
// then. Keys on neighbouring frames are steps, others are joined by lines or splines.
struct SceneKey {
    enum Channel { x, y, z, pitch, heading, bank, channelCount };

    int frame = 0;
    std::array<std::array<double, 4>, channelCount> channels{};  // a + b t + e t^2 + f t^3
};

struct SceneTrack {  // of one object in one animation
    std::vector<SceneKey> keys;
    bool repeats = false;  // else it stays at its last key
    Vector pivot;
};

struct SceneAnimation {
    float framesPerSecond = 0;
    int msPerFrame = 0;
    int elapsedMs = 0;  // towards the next frame
    Flags<SceneAnimationFlag> flags;
    int currentFrame = 0;
    int frameCount = 0;
    std::shared_ptr<std::vector<SceneTrack>> tracks;  // by object; shared with instances
};

struct SceneObjectInfo {
    std::string name;
    int parentIndex = -1;  // -1: the root
    int cloneOf = -1;      // index of the earlier object with the same file
};

struct Scene {
    Scene();
    ~Scene();
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    Object3D* root = nullptr;
    std::vector<Object3D*> objects;
    std::shared_ptr<std::vector<SceneObjectInfo>> info;
    std::vector<SceneAnimation> animations;
    int currentAnimation = 0;
    int cacheSlot = -1;

    int objectCount() const { return static_cast<int>(objects.size()); }
    SceneAnimation* current();  // null without animations
};

// For those who put a scene together.
void sceneAttachObjects(Scene& scene);  // each to its parent or the root
void sceneSetAnimationRate(SceneAnimation& animation, float framesPerSecond);

// How scenes reach the game. The files themselves come through the library's file hooks.
struct SceneHooks {
    std::function<std::string(std::string_view name)> mapPath = {};  // interpretMapPath
    // Turns the star's light toward a place before the scene there is drawn.
    std::function<void(const Vector& place)> aimMainLight = {};
};
void sceneSetHooks(SceneHooks hooks);

// Loads the model of an object; the game resolves the path.
using SceneObjectLoader = std::function<Object3D*(std::string_view path, std::string_view pool,
                                                  float x, float y, float z)>;
void sceneSetObjectLoader(SceneObjectLoader loader);
const SceneObjectLoader& sceneGetObjectLoader();
void sceneModuleInit();
void sceneModuleShutdown();

// Reads a file as one more animation of the scene, or into a new scene for null. The result is null
// when the file is missing, foreign or doesn't fit the scene, which then stays as it was. A damaged
// file ends the game, with the reason and its name on stderr.
[[nodiscard]] Scene* sceneLoad(Scene* scene, std::string_view fileName);
[[nodiscard]] Scene* sceneLoadEx(Scene* scene, std::string_view fileName, std::string_view pool);
void sceneFree(Scene* scene);

int sceneSetAnimation(Scene* scene, int index, int direction);
// Moves the current animation by so many frames a step: when it plays, by the steps that game time
// covers, else by one. Returns 1 when it has reached its last frame going forward, or its first
// going back.
int sceneAdvance(Scene* scene, int frames);
void sceneSetPlaying(Scene* scene, bool on);
void sceneSetFrameRate(Scene* scene, float framesPerSecond);  // 0 stops it
void sceneApplyFrame(Scene* scene);
float sceneDrawObject(Object3D* object, Scene* scene, int drawFlags);
void sceneScale(Scene* scene, float factor);

int sceneAddCached(std::string_view name, Scene* scene);
int sceneFindCached(std::string_view name, Scene*& scene);      // a new instance
int sceneFindCachedCopy(std::string_view name, Scene*& scene);  // with geometry of its own
Scene* sceneCloneInstance(const Scene* scene);
Scene* sceneCopyInstance(const Scene* scene);
void sceneFreeCache();
