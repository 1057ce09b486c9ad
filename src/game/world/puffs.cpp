#include "game/world/puffs.h"

#include "base/log.h"
#include "base/random.h"
#include "base/state.h"
#include "engine3d/viewspace.h"
#include "game/picture/icons.h"

#include <algorithm>
#include <utility>

struct PuffSet {
    std::unique_ptr<SpriteTemplate> pictures;
    std::vector<std::unique_ptr<SpriteInstance>> sprites;  // each is drawn once a frame at most
};

namespace {

constexpr int spritesInSet = 256, puffsInGroup = 5, lastGroup = 50;
constexpr float nearest = 50, farthest = 5000, scatter = 854;

struct Puffs {
    bool enabled = true, generalLoaded = false;
    std::shared_ptr<PuffSet> general;
    std::weak_ptr<PuffSet> chosen;
};
ProgramState<Puffs> puffs;

// 0 to 63, in 1024 steps of distance.
int intensityAt(float distance) {
    const int step = std::min(1023, static_cast<int>(distance * 1024 / farthest));
    const float d = static_cast<float>(step) * farthest / 1023;
    const float fade = std::min({(d - nearest) / 450, 1.0f, (farthest - d) / 1500});
    return static_cast<int>(std::max(fade, 0.0f) * 63);
}

}  // namespace

std::shared_ptr<PuffSet> puffsLoadSet(std::string_view name) {
    const float pixelSize = randFloat(2) + 28;
    int width = 0, height = 0;
    auto set = std::make_shared<PuffSet>();
    set->pictures =
        loadNumberedSprite(std::string(name) + "%02d.col", spriteSolid | spriteTinted | spriteLoop,
                           width, height, pixelSize);
    if (!set->pictures || set->pictures->frames.empty()) {
        logMissing("puffs", name);
        return nullptr;
    }
    for (int i = 0; i < spritesInSet; ++i)
        set->sprites.push_back(spriteCreateInstance(*set->pictures, {}));
    return set;
}

void puffsSelectSet(const std::shared_ptr<PuffSet>& set) { puffs->chosen = set; }

void puffsInit() {
    if (!std::exchange(puffs->generalLoaded, true)) puffs->general = puffsLoadSet("PUFF");
}

void puffsFree() {
    puffs->general.reset();
    puffs->generalLoaded = false;
}

void puffsNearPoint(const Vector& point, int group) {
    if (!puffs->enabled || group < 0 || group > lastGroup) return;
    puffsInit();
    const auto set = puffs->chosen.expired() ? puffs->general : puffs->chosen.lock();
    Vector eye;
    polyGetViewPosition(eye);
    const float distance = vectorDistance(point, eye);
    if (!set || !(distance > nearest && distance < farthest)) return;
    const int intensity = intensityAt(distance);
    if (intensity == 0) return;

    randPushSeed(static_cast<uint32_t>(10 * group + 1));
    for (int number = group * puffsInGroup; number < (group + 1) * puffsInGroup; ++number) {
        Vector place = point;
        for (int axis = 0; axis < 3; ++axis) place[axis] += randFloat(scatter) - scatter / 2;
        SpriteInstance& sprite = *set->sprites[static_cast<size_t>(number)];
        spriteSetPosition(sprite, place);
        spriteSetFrame(sprite, number % spriteGetFrameCount(sprite));
        spriteSetIntensity(sprite, intensity);
        spriteDraw(sprite, 0);
    }
    randPopSeed();
}

void atmosphereDebugOn() { puffs->enabled = true; }
void atmosphereDebugOff() { puffs->enabled = false; }
