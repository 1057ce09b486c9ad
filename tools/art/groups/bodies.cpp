// The suns, planets and moons that one flies to. Each file of data/bodies/classes/ is a ship class.
#include "base/text.h"
#include "tools/art/definition.h"
#include "tools/art/scenery.h"
#include "tools/art/spheres.h"
#include "tools/paint/carving.h"

#include <cstdio>

namespace make {
namespace {

constexpr float globeRadius = 500;  // so that a body's scale is its diameter in thousands

constexpr std::pair<std::string_view, World> worlds[] = {
    {"ice", World::ice},           {"rock", World::rock},
    {"earthly", World::earthly},   {"blueGas", World::blueGas},
    {"amberGas", World::amberGas}, {"bandedGas", World::bandedGas},
    {"sun", World::sun},           {"whiteDwarf", World::whiteDwarf}};

// The targets on the ground are patches, spread evenly along a parallel.
std::string damageAreas(const Model& globe, const std::vector<std::string>& targets) {
    constexpr float reach = 70;
    std::string text = textFormat("%zu\nResources: Hull\nSystems: \n", targets.size() + 1);
    for (const std::string& target : targets) text += "Resources: " + target + "\nSystems: \n";
    text += textFormat("1\n0 %zu\n", globe.polygons.size());
    for (const ModelPolygon& polygon : globe.polygons) {
        size_t area = 1;
        for (size_t i = 0; i < targets.size(); i++) {
            const float angle = 3.4f + 6.283f * float(i) / float(targets.size());
            const Vector site{std::sin(angle), 0.3f, std::cos(angle)};
            const Vector middle = middleOf(cornersOf(globe, polygon));
            if (vectorDistance(middle, vectorNormalized(site) * globeRadius) < reach) area = i + 2;
        }
        text += textFormat("%zu\n", area);
    }
    return text;
}

Files makeBody(const std::string& name, const Definition& body, World world) {
    const auto number = [&](std::string_view key) { return textLeadingInt(body.value(key)); };
    const auto seed = static_cast<uint32_t>(number("seed"));
    const std::string folder = "ships/" + name + '/', light = body.value("light");
    const auto globe = [&](int cells) {
        Model model = makeSphere({.radius = globeRadius,
                                  .cells = cells,
                                  .tiles = number("tiles"),
                                  .surface = {.name = "ground",
                                              .luminosity = light.empty() ? 0.05f : 1,
                                              .smoothAngle = 1.0f,
                                              .texture = Texture{.image = name}}});
        if (!light.empty()) addMark(model, "$sun:" + light, {});
        return model;
    };

    Files files;
    const Model near = globe(number("cells"));
    files[folder + name + ".shp"] = toBytes(body.text);
    files[folder + name + ".dmg"] = toBytes(damageAreas(near, body.childrenOf("PlanetTargets")));
    addScene(files, folder + "high", name, near);
    addScene(files, folder + "low", name, globe(8));
    paintSphere(files, near, number("texels"), [&](Vector d) { return surfaceOf(world, d, seed); });
    Canvas icon(96, 96);
    paintGlobe(icon, world, seed, 48, 48, 44, {-0.6f, 0.5f, 0.6f});
    addPictures(files, {{"gfx/icons/" + name + "0000", toPicture(icon.scaled(24, 24))}});
    return files;
}

}  // namespace

Made makeGroup(const fs::path& sources) {
    std::vector<std::function<Made()>> makers;
    for (const auto& entry : fs::directory_iterator(sources / "classes")) {
        makers.emplace_back([&, file = entry.path()]() -> Made {
            const std::string name = file.stem().string();
            const auto body = composeDefinition(file, sources / "common", {{"file", name}});
            if (!body) return std::nullopt;
            for (const auto& [word, world] : worlds)
                if (word == body->value("look")) return makeBody(name, *body, world);
            std::fprintf(stderr, "%s: there is no such look\n", file.c_str());
            return std::nullopt;
        });
    }
    return makeSideBySide(makers);
}

}  // namespace make
