// A bridge for each people: its picture, and the screen definition that makes the consoles answer.
#include "base/text.h"
#include "tools/art/group.h"

namespace make {
namespace {

constexpr Area viewer{112, 40, 416, 236};
constexpr Area historyKey{268, 308, 104, 28};
constexpr Area chart{200, 298, 48, 48};  // the hologram's movie
constexpr int deckTop = 300;

struct Console {
    std::string_view label, command;
    Area area;
};
constexpr Console consoles[] = {
    {"SCIENCE", "Science", {8, 72, 88, 84}},        {"LIBRARY", "Library", {8, 176, 88, 84}},
    {"HAILS", "Communications", {544, 72, 88, 84}}, {"SECURITY", "Security", {544, 176, 88, 84}},
    {"DAMAGE", "Damage", {16, 328, 104, 88}},       {"WEAPONS", "Helm", {140, 356, 112, 96}},
    {"HELM", "Navigation", {264, 364, 112, 96}},    {"ENGINES", "Engineering", {388, 356, 112, 96}},
    {"MEDICAL", "Medical", {520, 328, 104, 88}},
};

Ink tone(Ramp ramp, float step) {
    const int below = std::clamp(static_cast<int>(step), 0, 14);
    return mix(ink(ramp, below), ink(ramp, below + 1), clamp01(step - float(below)));
}

// The viewer is the room's one light: walls and deck fall off from it.
void paintRoom(Canvas& room, const People& people) {
    room.paint({0, 0, 640, deckTop}, [&](float x, float y) {
        const float side = std::abs(x - 320) / 320;
        const float rib = std::abs(std::fmod(side * side * 7 + 0.5f, 1.0f) - 0.5f) < 0.035f;
        return tone(people.panel, 3.6f - 2 * side - rib - 1.5f * smooth(36, 0, y));
    });
    room.paint({0, deckTop, 640, 480 - deckTop}, [&](float x, float y) {
        const float depth = (y - 200) / 100, across = (x - 320) / depth;
        const float seam =
            cover((std::abs(std::fmod(std::abs(across), 56.0f) - 28) - 0.2f) * depth);
        return tone(people.panel, 4.2f - 1.1f * depth - std::abs(across) / 200 - 1.2f * seam);
    });
    room.fill({0, deckTop - 4, 640, 4}, ink(people.panel, 1));
    room.paint({0, deckTop - 3, 640, 1}, [&](float x, float) {
        return tone(people.accent, 10 - 8 * std::abs(x - 320) / 320);
    });
    room.fill(viewer.inset(-8), ink(people.panel, 5));
    room.bevel(viewer.inset(-8), ink(people.panel, 9), ink(people.panel, 1));
    room.bevel(viewer.inset(-1), ink(people.panel, 1), ink(people.panel, 8));
    room.fill(viewer, ink(0));
}

void paintConsole(Canvas& room, const Console& console, const People& people,
                  const FontSource& letters, uint32_t seed) {
    const Area area = console.area;
    room.fill({area.x + 4, area.y + 4, area.width, area.height}, ink(0, 0.5f));
    room.fill(area, ink(people.panel, 4));
    room.bevel(area, ink(people.panel, 8), ink(people.panel, 1));

    const Area glass{area.x + 8, area.y + 8, area.width - 16, area.height - 44};
    room.fill(glass, ink(0));
    room.bevel(glass.inset(-1), ink(people.panel, 1), ink(people.panel, 6));
    for (int x = glass.x + 4; x + 6 <= glass.right(); x += 4) {
        const int height = 2 + int(noise(float(x) / 11, 0, seed, 2) * float(glass.height - 10));
        room.fill({x, glass.bottom() - 4 - height, 2, height}, ink(people.accent, 6));
        room.fill({x, glass.bottom() - 4 - height, 2, 1}, ink(people.accent, 12));
    }
    for (int x = glass.x; x + 8 <= glass.right(); x += 12) {
        const bool lit = noise(float(x), 7, seed) > 0.55f;
        room.fill({x + 2, glass.bottom() + 6, 8, 4},
                  ink(lit ? people.accent : people.panel, lit ? 10 : 2));
    }
    room.write(letters, area.x + (area.width - widthOf(letters, console.label)) / 2,
               area.bottom() - 20, console.label, ink(people.accent, 12));
}

void paintHistoryKey(Canvas& room, const People& people, const FontSource& letters) {
    constexpr std::string_view label = "MESSAGES";
    room.fill(historyKey, ink(people.panel, 4));
    room.bevel(historyKey, ink(people.panel, 8), ink(people.panel, 1));
    room.write(letters, historyKey.x + (historyKey.width - widthOf(letters, label)) / 2,
               historyKey.y + 6, label, ink(people.accent, 12));
}

// What the hologram stands on, with the light that rises from it.
void paintProjector(Canvas& room, const People& people) {
    const Area lens{chart.x + 10, chart.bottom() + 1, chart.width - 20, 2};
    for (int rise = 1; rise <= 20; ++rise)
        room.fill({lens.x - rise / 2, lens.y - rise, lens.width + rise / 2 * 2, 1},
                  ink(people.accent, 10, 0.3f * (1 - float(rise) / 21)));
    const Area foot{lens.x - 6, lens.bottom(), lens.width + 12, 5};
    room.fill(foot, ink(people.panel, 5));
    room.bevel(foot, ink(people.panel, 9), ink(people.panel, 1));
    room.fill(lens, ink(people.accent, 13));
}

std::string region(std::string_view name, const Area& area, std::string_view command) {
    return textFormat("region %s %d,%d,%d,%d,%d,%d,%d,%d %s\n", std::string(name).c_str(), area.x,
                      area.y, area.right(), area.y, area.right(), area.bottom(), area.x,
                      area.bottom(), std::string(command).c_str());
}

std::string definition(const std::string& name) {
    std::string text = textFormat("background %s.gfx\n3d %d,%d,%d,%d\n", name.c_str(), viewer.x,
                                  viewer.y, viewer.width, viewer.height);
    text += textFormat("bridgeanim chart,%d,%d,holo%c\n", chart.x, chart.y, name[0]);
    text += region("Fullview", viewer, "Fullview");
    text += region("HISTORY", historyKey, "History");
    for (const Console& console : consoles)
        text += region(console.label, console.area, console.command);
    return text;
}

}  // namespace

Made makeGroup(const fs::path&) {
    const auto letters = drawLettering();
    if (!letters) return std::nullopt;
    Files files;
    for (const People& people : peoples) {
        Canvas room(640, 480);
        paintRoom(room, people);
        for (auto seed = static_cast<uint32_t>(people.letter); const Console& console : consoles)
            paintConsole(room, console, people, letters->label, seed++);
        paintHistoryKey(room, people, letters->label);
        paintProjector(room, people);
        const std::string name = people.letter + std::string("bridge");
        addPictures(files, {{"gfx/" + name, toPicture(room)}});
        files["screens/" + name + ".sdf"] = toBytes(definition(name));
    }
    addPictures(files, {{"gfx/fullview", toPicture(Canvas(640, 480, ink(0)))}});
    return files;
}

}  // namespace make
