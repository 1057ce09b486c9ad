#include "game/hud/layout.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/texture.h"
#include "game/bridge/hudpass.h"
#include "game/bridge/radar.h"
#include "game/bridge/screens.h"
#include "game/core/config.h"
#include "game/hud/anchor.h"
#include "game/hud/hudoptions.h"
#include "game/hud/images.h"
#include "game/hud/sensing.h"
#include "game/hud/spoken.h"
#include "game/hud/verbal/engine.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"

#include <sstream>

namespace {

constexpr size_t mostPolygons = 16, mostCorners = 16;

int unmoved(int place) { return place; }
int stretched(int x) { return x == 640 ? displayWidth() : x; }

struct Element {
    std::string_view key;
    int (*moveX)(int), (*moveY)(int);
    ControlKind option;
    bool (*isUp)(const Ship& player);
};

bool always(const Ship&) { return true; }
bool seesPlanet(const Ship& player) {
    const Ship* const target = shipTargetShip(&player);
    return target && target->flags2.has(ShipState2::celestialBody) && !hudSensorsDown(&player);
}
bool inChair(const Ship& player) { return player.flags2.has(ShipState2::gunnery); }
template <RadarMode... modes>
bool hasRadar(const Ship& player) {
    return !inChair(player) && (shipShowsRadar(player, modes) || ...);
}
template <bool centred>
bool hasTargetView(const Ship& player) {
    return player.target && !inChair(player) &&
           shipShowsRadar(player, RadarMode::boreSight) == centred;
}

using enum ControlKind;
using enum RadarMode;
constexpr Element elements[] = {
    {"targetLeft", unmoved, hudBottom, playerDamageIcon,
     [](const Ship&) { return !verbalMenuIsShown(); }},
    {"targetRight", hudRight, hudBottom, targetDamageIcon,
     [](const Ship& player) { return shipTargetShip(&player) && !seesPlanet(player); }},
    {"planetTarget", hudRight, hudBottom, targetDamageIcon, seesPlanet},
    {"verbalBar", stretched, hudBottom, verbalOrders, always},
    {"verbalText", unmoved, hudBottom, verbalOrders,
     [](const Ship&) { return verbalMenuIsOpen(); }},
    {"radarElite", hudRight, unmoved, radar, hasRadar<solid>},
    {"radarBoreRight", hudRight, unmoved, radar, hasRadar<boreSight, plan>},
    {"radarBoreLeft", unmoved, unmoved, radar, hasRadar<boreSight>},
    {"pipLeft", unmoved, unmoved, pictureInPicture, hasTargetView<false>},
    {"pipCenter", hudCentred, unmoved, pictureInPicture, hasTargetView<true>},
    {"gunneryRadar", hudCentred, unmoved, gunneryRadar, inChair},
    {"multiDisplay", unmoved, hudMiddle, multiDisplay, always},
    {"hudDialog", hudCentred, hudBottom, hudDialog,
     [](const Ship&) { return hudDialogBoxShown(); }},
};

struct HudPolygon {
    std::vector<HudPoint> corners;
    std::string textureName, alphaName;
    std::optional<int> texture;  // none: not looked for yet
};

struct HudLayout {
    std::array<std::vector<HudPolygon>, std::size(elements)> polygons;
    HudColor background{0, 0, 0, 0.88f}, textured;
    int hudLastRaceLetter = 'v';
};
ProgramState<HudLayout> layout;

bool readColor(std::istream& words, HudColor& color, bool withAlpha) {
    int red, green, blue;
    float alpha = 0;
    if (!(words >> red >> green >> blue) || (withAlpha && !(words >> alpha))) return false;
    const auto part = [](int value) { return static_cast<float>(std::clamp(value, 0, 255)) / 255; };
    color = {part(red), part(green), part(blue), std::clamp(alpha, 0.f, 1.f)};
    return true;
}

bool readPolygon(std::istream& words, size_t element, bool isTexture) {
    int number, x = 0, y = 0;
    std::string name, alpha;
    words >> number;
    isTexture ? words >> name >> alpha : words >> x >> y;
    if (!words || number < 0 || std::cmp_greater_equal(number, mostPolygons)) return false;
    auto& polygons = layout->polygons[element];
    polygons.resize(std::max(polygons.size(), static_cast<size_t>(number) + 1));
    HudPolygon& polygon = polygons[static_cast<size_t>(number)];
    if (isTexture) {
        if (name != "0") polygon.textureName = name;
        if (alpha != "0") polygon.alphaName = alpha;
        return true;
    }
    if (polygon.corners.size() == mostCorners ||
        std::abs(int64_t{x}) + std::abs(int64_t{y}) > 60000)
        return false;
    polygon.corners.push_back({elements[element].moveX(x), elements[element].moveY(y)});
    return true;
}

// What is wrong with the line; empty when nothing is.
std::string_view readLine(std::string_view key, std::string_view value) {
    constexpr std::string_view misfit = "a number is missing or too large";
    std::istringstream words{std::string(value)};
    const auto is = [key](std::string_view name) { return textEqualNoCase(key, name); };
    HudColor color;
    if (is("hudEntryColor")) {
        int row;
        if (!(words >> row) || !readColor(words, color, true)) return misfit;
        hudSetColorRow(row, color.red, color.green, color.blue, color.alpha);
        return {};
    }
    if (is("hudBkgColor")) {
        if (!readColor(words, color, true)) return misfit;
        layout->background = {color.red, color.green, color.blue, hudGetBlend()};
        return {};
    }
    if (is("hudTextureSettings")) return readColor(words, layout->textured, true) ? "" : misfit;
    if (is("hudBlendColor")) {
        if (!readColor(words, color, false)) return misfit;
        hudSetBlendColor(color);
        return {};
    }
    for (size_t i = 0; i < std::size(elements); ++i)
        if (is(elements[i].key) || is(std::string(elements[i].key) + "Texture"))
            return readPolygon(words, i, !is(elements[i].key)) ? "" : misfit;
    return "unknown keyword";
}

// A textured polygon is a quad over the texture's inner rectangle.
void loadTexture(HudPolygon& polygon) {
    int width = 0, height = 0;
    polygon.texture = textureLoad(polygon.textureName, polygon.alphaName, width, height);
    for (size_t i = 0; i < std::min<size_t>(4, polygon.corners.size()); ++i) {
        polygon.corners[i].u = i == 1 || i == 2 ? static_cast<float>(width - 2) : 1;
        polygon.corners[i].v = i >= 2 ? static_cast<float>(height - 2) : 1;
    }
}

void draw(HudPolygon& polygon) {
    if (polygon.corners.size() < 3) return;
    if (polygon.textureName.empty()) {
        const auto [red, green, blue, alpha] = layout->background;
        return (void)polyDrawHudPolygon(polygon.corners, red, green, blue, alpha);
    }
    if (!polygon.texture) loadTexture(polygon);
    const auto [red, green, blue, alpha] = layout->textured;
    polyDrawHudPolygonEx(polygon.corners, red, green, blue, alpha, *polygon.texture);
}

}  // namespace

void hudLayoutLoad(std::string_view fileName) {
    layout->polygons = {};
    const auto read = [fileName](std::string_view key, std::string_view value) {
        if (const std::string_view fault = readLine(key, value); !fault.empty())
            logDataFault(fileName, 0, key, fault);
    };
    if (!configForEach(mainResolvePathText(fileName), read)) logMissing("layout", fileName);
}

void hudSelectLayoutForShip(const Ship* ship) {
    if (!ship || shipIsExternalCamera(ship)) return;
    if (std::exchange(layout->hudLastRaceLetter, ship->raceLetter) == ship->raceLetter) return;
    const char letter = textLower(static_cast<char>(ship->raceLetter));
    if (std::string_view("vadnmc").find(letter) == std::string_view::npos) return;
    const std::string name = letter + std::string("hud");
    hudLayoutLoad(name + ".sdf");
    hudFreeImages();
    hudLoadImages();
    if (letter != 'v') hudLoadRaceImages(name);
}

void hudLayoutClear() {
    for (auto& polygons : layout->polygons)
        for (HudPolygon& polygon : polygons) polygon.texture.reset();
}

bool hudElementVisible(HudElement which) {
    if (shipHudIsDisplayOnly()) return which == HudElement::multiDisplay;
    const Element& element = elements[static_cast<size_t>(which)];
    return shipShowsFullView(shipGetPlayer()) && hudShows(element.option) &&
           element.isUp(*shipGetPlayer());
}

std::span<const HudPoint> hudGetPolygon(HudElement element, int polygon) {
    const auto& polygons = layout->polygons[static_cast<size_t>(element)];
    if (polygon < 0 || polygon >= std::ssize(polygons)) return {};
    return polygons[static_cast<size_t>(polygon)].corners;
}

void hudDrawPolygons() {
    for (size_t i = 0; i < std::size(elements); ++i)
        if (hudElementVisible(static_cast<HudElement>(i)))
            for (HudPolygon& polygon : layout->polygons[i]) draw(polygon);
}

void hudSetBlend(float alpha) { layout->background.alpha = std::clamp(alpha, 0.f, 1.f); }
float hudGetBlend() { return layout->background.alpha; }
