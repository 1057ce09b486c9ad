// A scene drawn by the 3D library alone: hulls that turn before the stars, one behind a glass
// shield, an explosion, a beam, and a shape of the head-up display.
//
//     play_scene                      in a window, until it is closed
//     play_scene --shot 0,1,2.5       pictures of these seconds: look-scene-0.png ...
//     play_scene --size 1024x768 ...  on a larger screen
//     play_scene --from 0,0,-1500 ... seen from another place, here from farther away

#include "base/random.h"
#include "base/text.h"
#include "engine3d/polyline.h"
#include "engine3d/sprite.h"
#include "engine3d/texture.h"
#include "engine3d/viewspace.h"
#include "platform/clock.h"
#include "platform/window.h"
#include "tests/engine3d/memoryfiles.h"
#include "tests/engine3d/stage.h"
#include "tools/art/hulls.h"
#include "tools/art/scenery.h"
#include "tools/formats/png.h"

#include <cstring>
#include <map>

namespace {

constexpr double frameTime = 1.0 / 60;

uint16_t channelOf(float value, int max, int shift) {
    return static_cast<uint16_t>(
        static_cast<int>(make::clamp01(value) * static_cast<float>(max) + 0.5f) << shift);
}

// A canvas as texture pixels; alpha asks for a format that has it.
ObjectImage textureOf(const make::Canvas& canvas, bool alpha) {
    ObjectImage image{canvas.width, canvas.height, alpha ? 4 : 0, {}, {}};
    const PixelFormat f = d3d_GetPixelFormat(image.formatIndex);
    for (const make::Ink& ink : canvas.pixels)
        image.texels.push_back(static_cast<uint16_t>(
            channelOf(ink.r, f.redMax, f.redShift) | channelOf(ink.g, f.greenMax, f.greenShift) |
            channelOf(ink.b, f.blueMax, f.blueShift) | channelOf(ink.a, f.alphaMax, f.alphaShift)));
    return image;
}

make::Canvas canvasOf(const make::Photo& photo) {
    make::Canvas canvas(photo.width, photo.height);
    for (size_t i = 0; i < photo.pixels.size(); ++i) {
        const make::Colour c = photo.pixels[i];
        canvas.pixels[i] = make::ink(static_cast<uint32_t>(c.r << 16 | c.g << 8 | c.b));
    }
    return canvas;
}

// The library's files: models and their pictures, made when the program starts.
class Shipyard {
public:
    Shipyard() {
        objectSetAlphaImageLoader([this](std::string_view name, std::string_view, bool) {
            const auto found = images_.find(name);
            return found == images_.end() ? ObjectImage{} : found->second;
        });
    }
    void add(const std::string& name, const make::Model& model, const make::Photos& images) {
        files_.put(name, make::packModel(model));
        for (const auto& [image, photo] : images)
            images_[image] = textureOf(canvasOf(photo), false);
    }

private:
    MemoryFiles files_;
    std::map<std::string, ObjectImage, TextLessNoCase> images_;
};

// Frames of a fireball that swells, reddens and goes out.
std::unique_ptr<SpriteTemplate> makeExplosion() {
    constexpr int frames = 16, size = 64;
    auto sprite = spriteCreate(spriteLoop, nullptr, 0, {}, frames);
    for (int i = 0; i < frames; ++i) {
        const float age = static_cast<float>(i) / (frames - 1);
        make::Canvas canvas(size, size);
        canvas.paint(canvas.all(), [&](float x, float y) {
            const float r = std::hypot(x - size / 2, y - size / 2) / (size / 2);
            const float cloud = make::noise(x / 9, y / 9 + age * 2, 7, 3);
            const float heat = (1 - r / (0.35f + 0.6f * std::sqrt(age))) * 1.6f + (cloud - 0.5f);
            const float glow = make::clamp01(heat) * (1 - age * age);
            const make::Ink fire = make::mix(make::ink(0xC8321E), make::ink(0xFFE9A8),
                                             make::clamp01(glow * 1.5f - age * 0.6f));
            return make::faded(fire, make::smooth(0, 0.5f, glow));
        });
        spriteAddFrame(*sprite, textureOf(canvas, true), 2.2f);
    }
    return sprite;
}

struct Star {
    Vector direction;
    int colour;
};

std::vector<Star> makeStars() {
    constexpr make::Ramp tints[] = {make::Ramp::grey, make::Ramp::grey, make::Ramp::blue,
                                    make::Ramp::amber};
    DecorRandom random(3);
    std::vector<Star> stars;
    while (stars.size() < 1400) {
        const Vector at{random.below(2) - 1, random.below(2) - 1, random.below(2) - 1};
        const float length = vectorLength(at);
        if (length > 1 || length < 0.1f) continue;
        const int brightness = 5 + static_cast<int>(random.below(1) * random.below(1) * 10);
        stars.push_back({at * (1 / length), make::shade(tints[random.next() & 3], brightness)});
    }
    return stars;
}

struct Ship {
    ObjectTree object;
    Vector position;
    float turnSpeed;
};

class Space {
public:
    explicit Space(EngineStage& stage) : stage_(stage) {
        objectLibServices().frameStartTime = [this] { return now_; };
        objectLibServices().gameTime = [this] { return now_; };
        objectLibServices().frameTimeMs = [] { return 16; };
        objectSetTickSource([this] { return static_cast<int32_t>(now_ * 1000); });
        lightSetAmbientColour(0.35f, 0.42f, 0.6f);
        lightSetAmbient(0.25f);

        addShip('v', {-60, -75, 430}, 0.5f);
        addShip('a', {170, 60, 620}, -0.35f);
        addShip('c', {-260, 110, 950}, 0.25f);
        addShip('m', {330, -150, 1000}, 0.4f);
        addShield(ships_[1]);

        explosion_ = makeExplosion();
        stars_ = makeStars();
    }

    void advance() {
        now_ += frameTime;
        for (Ship& ship : ships_)
            objectRotate(ship.object.get(), 0, ship.turnSpeed * static_cast<float>(frameTime), 0);
        spriteAnimate(*explosion_);
    }

    void draw() {
        // A light is taken up by one frame: this one shines in all of them.
        Light* sun = shineFrom({-6000, 8000, -7000});
        lightSetColour(sun, 1, 0.95f, 0.86f);
        stage_.frame([this] { drawScene(); });
        lightFree(sun);
    }
    double now() const { return now_; }

private:
    void addShip(char letter, const Vector& position, float turnSpeed) {
        const make::Hull hull = make::makeHull(make::peopleOf(letter));
        const std::string file = std::string(1, letter) + "hull.lwo";
        yard_.add(file, hull.model, hull.images);
        Object3D* object = objectLoad(file, position.x, position.y, position.z);
        if (!object) {
            std::fprintf(stderr, "%s can't be read\n", file.c_str());
            std::exit(1);
        }
        objectSetAngles(object, 0.25f, 2.4f + position.x, 0.1f);
        ships_.push_back({ObjectTree(object), position, turnSpeed});
    }

    // A ball of glass around a ship.
    void addShield(Ship& ship) {
        make::Model ball = make::makeBall("", ship.object->radius * 0.8f, false);
        for (make::ModelSurface& surface : ball.surfaces) {
            surface.texture.reset();
            surface.colour = {111, 227, 255};
            surface.luminosity = 0.5f;
            surface.diffuse = 0.5f;
            surface.transparent = true;
            surface.smoothAngle = 1.5f;
        }
        yard_.add("shield.lwo", ball, {});
        shield_.reset(objectLoad("shield.lwo", ship.position.x, ship.position.y, ship.position.z));
        if (!shield_) return;
        // Denser toward the rim, as seen from the front.
        for (int i = 0; i < shield_->points.size(); ++i) {
            const float edge = std::abs(shield_->points[i].z) / shield_->radius;
            shield_->pointWeights[static_cast<size_t>(i)] = 0.45f - 0.4f * edge;
        }
    }

    void drawScene() {
        for (const Star& star : stars_) polyDrawPoint(star.direction * 70000, star.colour);
        for (const Ship& ship : ships_) polyDrawObject(ship.object.get(), 0);
        if (shield_) polyDrawObject(shield_.get(), 0);

        const Vector from = ships_[0].position + Vector{20, 10, 20};
        const Vector to = ships_[2].position + Vector{30, 0, 0};
        const Vector glow{1, 0.55f, 0.15f}, core{1, 0.95f, 0.8f};
        polyDrawBeam3D(from, to, glow, glow * 0.6f, 5, beamClip);
        // The core lies a little before the glow.
        const Vector toEye = stage_.eye()->position * 0.01f;
        polyDrawBeam3D(from * 0.99f + toEye, to * 0.99f + toEye, core, core, 1.6f, beamClip);

        spriteSetPosition(*explosion_, to);
        spriteDraw(*explosion_, 40);
        drawHud();
    }

    // A dark panel with a bright edge in the lower left corner.
    void drawHud() {
        const auto at = [this](int x, int y) {
            return HudPoint{x * stage_.width() / 640, y * stage_.height() / 480};
        };
        polyDrawHudPolygon(
            std::array{at(16, 400), at(176, 400), at(192, 416), at(192, 464), at(16, 464)}, 0.05f,
            0.12f, 0.2f, 0.6f);
        polyDrawHudPolygon(std::array{at(16, 398), at(176, 398), at(176, 400), at(16, 400)}, 1,
                           0.71f, 0.28f, 0.9f);
        const int charge = 20 + static_cast<int>(130 * (0.5 + 0.5 * std::sin(now_)));
        polyDrawHudPolygon(
            std::array{at(26, 440), at(26 + charge, 440), at(26 + charge, 446), at(26, 446)}, 0.44f,
            0.89f, 1, 0.8f);
    }

    EngineStage& stage_;
    Shipyard yard_;
    std::vector<Ship> ships_;
    ObjectTree shield_;
    std::unique_ptr<SpriteTemplate> explosion_;
    std::vector<Star> stars_;
    double now_ = 0;
};

int takeShots(EngineStage& stage, Space& space, std::string_view seconds) {
    for (const std::string_view text : textSplit(seconds, ',')) {
        const auto second = textToNumber<double>(text);
        if (!second) return 2;
        while (space.now() + frameTime / 2 < *second) {
            space.advance();
            space.draw();
        }
        space.draw();
        const std::string file = "look-scene-" + std::string(text) + ".png";
        if (!savePng(file, stage.width(), stage.height(), stage.picture())) return 1;
        std::printf("%s\n", file.c_str());
    }
    return 0;
}

int showWindow(Space& space) {
    Window& window = Window::get();
    bool open = window.open("Scene");
    if (!open) return 1;
    screenSetPresenter(&window);
    window.setProcedure([&open](const WindowEvent& event) {
        if (event.message == WindowMessage::destroy) open = false;
    });
    while (open) {
        window.pump();
        space.advance();
        space.draw();
        d3d_Caps().frontBuffer->Flip(DDFLIP_WAIT);
    }
    window.close();
    return 0;
}

}  // namespace

int main(int argc, char** argv) {
    int width = 640, height = 480;
    Vector from;
    std::string_view shots;
    for (int i = 1; i + 1 < argc; i += 2) {
        if (!std::strcmp(argv[i], "--shot")) shots = argv[i + 1];
        if (!std::strcmp(argv[i], "--size")) std::sscanf(argv[i + 1], "%dx%d", &width, &height);
        if (!std::strcmp(argv[i], "--from"))
            std::sscanf(argv[i + 1], "%f,%f,%f", &from.x, &from.y, &from.z);
    }
    EngineStage stage(width, height);
    objectSetPositionVector(stage.eye(), from);
    Space space(stage);
    return shots.empty() ? showWindow(space) : takeShots(stage, space, shots);
}
