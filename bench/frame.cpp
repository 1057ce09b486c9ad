// A frame of a battle: 16 hulls of 1,500 textured polygons, shots between them, glows, and the
// shapes of the head-up display, from the objects to the finished picture. It has to take no longer
// than the other renderer takes for the triangles at the same size; and 500 hulls that the view
// doesn't show may add a tenth at most.
#include "base/text.h"
#include "bench/yardstick.h"
#include "engine3d/polyline.h"
#include "engine3d/sprite.h"
#include "engine3d/texture.h"
#include "tests/engine3d/shapes.h"
#include "tests/engine3d/stage.h"

namespace {

constexpr int hullCount = 16;
constexpr int hiddenCount = 500;

class Battle {
public:
    explicit Battle(EngineStage& stage) : stage_(stage) {
        objectSetAlphaImageLoader([](std::string_view name, std::string_view, bool) {
            ObjectImage image{128, 128, 0, {}, {}};
            for (int i = 0; i < 128 * 128; ++i)
                image.texels.push_back(bench::texel(name.back() - '0', i % 128, i / 128));
            return image;
        });
        std::vector<int> textures;
        for (const char* name : {"plates0", "plates1", "plates2", "plates3"}) {
            int width, height;
            textures.push_back(textureLoad(name, {}, width, height));
        }
        first_ = body(50, 30, textures);  // 1,500 polygons
        for (int i = 0; i < hullCount + hiddenCount; ++i) {
            ObjectTree hull(objectClone(first_.get()));
            const bool hidden = i >= hullCount;
            const auto column = static_cast<float>(i % 4) - 1.5f;
            const auto row = static_cast<float>(i / 4 % 4) - 1.5f;
            objectSetPosition(hull.get(), column * 130, row * 95,
                              hidden ? -900.0f - static_cast<float>(i) : 620);
            objectSetAngles(hull.get(), 0.4f, 0.7f + static_cast<float>(i), 0.2f);
            hulls_.push_back(std::move(hull));
        }
        const auto glow = spriteCreate(spriteLoop, nullptr, 0, {}, 1);
        ObjectImage picture{32, 32, 4, {}, {}};
        for (int i = 0; i < 32 * 32; ++i) {
            const int x = i % 32 - 16, y = i / 32 - 16;
            picture.texels.push_back(
                static_cast<uint16_t>(std::max(0, 15 - (x * x + y * y) / 16) << 12 | 0xFC8));
        }
        spriteAddFrame(*glow, picture, 1);
        for (int i = 0; i < 3 * hullCount; ++i) glows_.push_back(spriteCreateInstance(*glow, {}));
        sun_ = shineFrom({-9000, 6500, -5000});
        lightSetAmbient(0.2f);
    }
    ~Battle() { lightFree(sun_); }

    double drawFrame(int hulls) {
        const auto start = std::chrono::steady_clock::now();
        stage_.frame([&] {
            for (int i = 0; i < hulls; ++i) polyDrawObject(hulls_[static_cast<size_t>(i)].get(), 0);
            for (int i = 0; i < hullCount; ++i) drawShot(i);
            drawHud();
        });
        const BufferAccess finished(lockColour);
        return bench::milliseconds(start);
    }

    // Of the rows between the shapes of the head-up display.
    double coveredShare(int width, int height) {
        int lit = 0, all = 0;
        for (int y = 60; y < std::min(height, 420); ++y)
            for (int x = 0; x < width; ++x, ++all) lit += stage_.pixel(x, y) != 0;
        return static_cast<double>(lit) / all;
    }

private:
    void drawShot(int i) {
        const Vector& from = hulls_[static_cast<size_t>(i)]->position;
        const Vector& to = hulls_[static_cast<size_t>((i + 5) % hullCount)]->position;
        polyDrawBeam3D(from, to, {1, 0.6f, 0.2f}, {1, 0.9f, 0.6f}, 2, beamClip);
        for (int k = 0; k < 3; ++k) {
            SpriteInstance& glow = *glows_[static_cast<size_t>(3 * i + k)];
            spriteSetPosition(glow, from + (to - from) * (static_cast<float>(k + 1) / 4));
            spriteDraw(glow, 0);
        }
    }
    void drawHud() {
        for (int i = 0; i < 40; ++i) {
            const int x = 10 + i % 10 * 62, y = i < 20 ? 10 + i / 10 * 20 : 430 + i / 10 % 2 * 20;
            const HudPoint corners[] = {{x, y}, {x + 50, y}, {x + 50, y + 14}, {x, y + 14}};
            polyDrawHudPolygon(corners, 0.2f, 0.5f, 0.9f, 0.5f);
        }
    }

    EngineStage& stage_;
    ObjectTree first_;
    std::vector<ObjectTree> hulls_;
    std::vector<std::unique_ptr<SpriteInstance>> glows_;
    Light* sun_;
};

double median(std::vector<double> values) {
    const auto middle = values.begin() + static_cast<ptrdiff_t>(values.size() / 2);
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

void compare(bench::Limits& limits, int width, int height) {
    constexpr int rounds = 10;
    double battle = 1e9, triangles = 1e9;
    // Other programs come and go: each frame is compared with the one right beside it, and half of
    // the ratios may be disturbed.
    std::vector<double> crowded;
    const bench::Scene random = bench::makeScene(width, height);
    bench::Theirs theirs(random);
    double covered = 0;
    for (int round = 0; round < rounds; ++round) {
        {
            EngineStage stage(width, height);
            Battle scene(stage);
            scene.drawFrame(hullCount);
            for (int i = 0; i < 30; ++i) {
                const bool crowdFirst = i % 2 != 0;
                const double first = scene.drawFrame(hullCount + (crowdFirst ? hiddenCount : 0));
                const double second = scene.drawFrame(hullCount + (crowdFirst ? 0 : hiddenCount));
                battle = std::min(battle, crowdFirst ? second : first);
                crowded.push_back(crowdFirst ? first / second : second / first);
            }
            covered = scene.coveredShare(width, height);
        }
        triangles = std::min(triangles, theirs.bestFrame());
    }
    const std::string size = textFormat("%d x %d, ", width, height);
    limits.atMost(size + "of the other renderer's time", battle / triangles, 1);
    limits.atMost(size + "with hidden hulls", median(std::move(crowded)), 1.1);
    limits.atLeast(size + "share of the picture that the battle covers", covered, 0.1);
}

}  // namespace

int main() {
    bench::Limits limits;
    compare(limits, 640, 480);
    compare(limits, 1600, 1200);
    return limits.exitCode();
}
