// What the library knows: data/topics/ as an index and a file for each topic, and their pictures.
#include "base/text.h"
#include "game/station/layout/library.h"
#include "tools/art/group.h"
#include "tools/art/insignia.h"
#include "tools/art/scenery.h"
#include "tools/formats/flic.h"

#include <numbers>

namespace make {
namespace {

constexpr int width = stationLayout::library::view.width,
              height = stationLayout::library::view.height;
constexpr float turn = 2 * std::numbers::pi_v<float>;
constexpr Ink black = ink(0), white = ink(0xFFFFFF);

// The sources hold one record after the other, with an empty line between them.
Files splitTopics(const fs::path& sources) {
    Files files;
    std::string index;
    for (const char* source : {"peoples", "ships", "arms", "places", "law"}) {
        const std::string text = readText(sources / (std::string(source) + ".txt"));
        for (size_t from = 0, number = 1; from < text.size(); ++number) {
            const size_t to = std::min(text.find("\n\n", from), text.size());
            const std::string record = text.substr(from, to - from);
            const std::string_view topic = textTrim(textSplit(record, '\n').front().substr(6));
            const std::string name = textFormat("%s%02zu.dbe", source, number);
            index += std::string(topic) + ":" + name + "\n";
            files["library/" + name] = toBytes(record + "\n");
            from = to + 2;
        }
    }
    files["library/indexe.dbi"] = toBytes(index);
    return files;
}

// --- Pictures

Picture paintShipOver(const Hull& hull, World world, uint32_t seed) {
    constexpr int finer = 3;
    const Vector sun{-0.6f, 0.62f, -0.42f};
    Canvas canvas(width, height, black), ship(width * finer, height * finer);
    paintSpace(canvas, 30 + seed);
    paintGlobe(canvas, world, 50 + seed, seed % 2 ? 170 : 44, 214, 78, {sun.x, sun.y, 0.25f});
    render(ship, hull.model, hull.images,
           {.heading = 138,
            .pitch = -24,
            .bank = -6,
            .position = {4, 14, 330},
            .zoom = 2.3f,
            .sun = sun});
    canvas.copy(ship.scaled(width, height), 0, 0);
    return toPicture(canvas);
}

// --- Diagrams: a ship below does something to a ship above, as a phase runs from 0 to 1.

struct Point {
    float x, y;
};
constexpr Point gun{width / 2.0f, 160}, victim{width / 2.0f, 48};

void glowAlong(Canvas& canvas, Point from, Point to, float size, Ink colour) {
    canvas.shine(canvas.all(), [&](float x, float y) {
        const float away = lineDistance(x, y, from.x, from.y, to.x, to.y + 0.01f) / size;
        return faded(mix(white, colour, clamp01(away)), 1 - smooth(0.3f, 2.5f, away));
    });
}

void ripple(Canvas& canvas, float phase, Ink colour) {
    canvas.shine(canvas.all(), [&](float x, float y) {
        const float dx = x - victim.x, dy = y - victim.y;
        const float shell = cover(std::abs(std::hypot(dx, dy) - 38) - 1.5f);
        return faded(colour, shell * smooth(20 - 40 * phase, 38, dy) * (1 - phase));
    });
}

void drawBeam(Canvas& canvas, float phase, Ink colour) {
    if (phase < 0.4f) glowAlong(canvas, gun, {victim.x, victim.y + 38}, 2.2f - 4 * phase, colour);
    ripple(canvas, phase, ink(0x6FE3FF));
}

void drawBolts(Canvas& canvas, float phase, Ink colour) {
    const float flown = std::fmod(2 * phase, 1.0f), y = std::lerp(gun.y, victim.y + 40, flown);
    for (const float x : {gun.x - 9, gun.x + 9})
        glowAlong(canvas, {x, y}, {x, y + 10}, 1.4f, colour);
    ripple(canvas, flown, ink(0x6FE3FF));
}

template <int curve>
void drawTorpedo(Canvas& canvas, float phase, Ink colour) {
    const auto at = [](float part) {
        return Point{gun.x + curve * std::sin(part * turn / 2),
                     std::lerp(gun.y, victim.y + 10, part)};
    };
    const float flown = phase / 0.7f;
    if (flown < 1) glowAlong(canvas, at(std::max(flown - 0.12f, 0.0f)), at(flown), 1, colour);
    const float size = flown < 1 ? 3 : 14 * std::sin((phase - 0.7f) / 0.3f * turn / 2) + 0.1f;
    glowAlong(canvas, at(std::min(flown, 1.0f)), at(std::min(flown, 1.0f)), size,
              flown < 1 ? colour : ink(0xFF8030));
}

void drawTractor(Canvas& canvas, float phase, Ink colour) {
    canvas.shine(canvas.all(), [&](float x, float y) {
        const float along = (gun.y - y) / (gun.y - victim.y);
        if (along < 0 || along > 1) return Ink{0, 0, 0, 0};
        const float wave = 0.3f + 0.2f * std::sin((4 * along + phase) * turn);
        return faded(colour, wave * cover(std::abs(x - gun.x) - 2 - 24 * along) *
                                 (1 - smooth(0.8f, 1, along)));
    });
}

struct Diagram {
    const char* name;
    char attacker, target;
    void (*draw)(Canvas&, float phase, Ink colour);
};
constexpr Diagram diagrams[] = {{"libbeam", 'a', 'd', drawBeam},
                                {"libbolt", 'v', 'c', drawBolts},
                                {"libtorp", 'd', 'n', drawTorpedo<0>},
                                {"libguide", 'c', 'v', drawTorpedo<64>},
                                {"libtract", 'n', 'a', drawTractor}};

Bytes paintDiagram(const Diagram& diagram, const std::map<char, Hull>& hulls) {
    constexpr int frameCount = 30, shipSize = 60;
    Canvas still(width, height, black);
    still.paint(still.all(), [](float x, float y) {
        return faded(ink(Ramp::steel, 1), int(x) % 26 == 1 || int(y) % 26 == 13);
    });
    const auto place = [&](char letter, float y) {
        still.copy(paintFromAbove(hulls.at(letter), shipSize), (width - shipSize) / 2,
                   int(y) - shipSize / 2);
    };
    place(diagram.attacker, gun.y + 28);
    place(diagram.target, victim.y);
    std::vector<Picture> frames;
    for (int i = 0; i < frameCount; i++) {
        Canvas frame = still;
        diagram.draw(frame, float(i) / frameCount, peopleOf(diagram.attacker).light);
        frames.push_back(toPicture(frame));
    }
    return packFlic(frames, 55);
}

}  // namespace

Made makeGroup(const fs::path& sources) {
    constexpr World homes[] = {World::earthly, World::ice,      World::blueGas,
                               World::rock,    World::amberGas, World::bandedGas};
    Files files = splitTopics(sources);
    std::map<char, Hull> hulls;
    for (uint32_t number = 0; const People& people : peoples) {
        const Hull& hull = hulls[people.letter] = makeHull(people);
        addPictures(files, {{std::string("gfx/libfolk") + people.letter,
                             paintShipOver(hull, homes[number], number)}});
        ++number;
    }
    addPictures(files,
                {{"gfx/libsalv", paintShipOver(makeHull(peopleOf('c'), "cfre"), World::sun, 7)}});
    for (const Diagram& diagram : diagrams)
        files[std::string("anims/") + diagram.name + ".flc"] = paintDiagram(diagram, hulls);
    return files;
}

}  // namespace make
