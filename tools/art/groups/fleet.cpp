// The ships: each file of data/fleet/classes/ becomes a folder with all that its class needs.
#include "base/text.h"
#include "tools/art/group.h"
#include "tools/art/insignia.h"
#include "tools/art/macros.h"
#include "tools/art/outfit.h"
#include "tools/art/shields.h"
#include "tools/art/wreckage.h"

#include <cstdio>

namespace make {
namespace {

struct Shipwright {
    const fs::path& sources;
    const FontSource& plateFont;
    const std::string name;  // of the class's file and folder
    const Definition ship;
    const Layout& layout;
    const People& people = peopleOf(textLower(ship.value("race"))[0]);
    const Hull hull = makeHull(people, layout.model);
    const std::string folder = "ships/" + name + '/';
    Files files = {};

    void addImages(const Photos& images) {
        for (const auto& [image, photo] : images) files["textures/" + image] = packBmp(photo);
    }

    void addModels() {
        Model model = outfit(hull.model, layout, ship);
        liftShadows(model, people.plates);
        addImages(hull.images);
        addScene(files, folder + "high", name, model);
        files[folder + name + ".dmg"] = toBytes(damageAreas(model, layout, ship));
        for (const auto& [level, cell] : {std::pair{"medium", 8.0f}, std::pair{"low", 18.0f}})
            if (ship.text.find(textFormat("Range: %s:", level)) != std::string::npos)
                addScene(files, folder + level, name, distantModel(model, cell));
    }

    void addShields() {
        constexpr std::pair<const char*, Vector> sectors[] = {
            {"_for", {0, 0, 1}}, {"_aft", {0, 0, -1}}, {"_str", {1, 0, 0}}, {"_prt", {-1, 0, 0}}};
        const Model shield = makeShield(hull.model, people);
        files[folder + "shield.lwb"] = packModel(shield);
        files[folder + "shield.sld"] = packShieldTables(shield);
        addImages(paintShieldImages(people));
        for (const auto& [end, direction] : sectors)
            files[folder + "damage/" + name + end + ".pcx"] =
                packPcx(paintRadarSector(direction), greyPalette());
    }

    // A ship wears its class until it is given a name that has a plate.
    void addNamePlates() {
        const std::string names = readText(sources / "names.txt");
        for (const std::string side : {"top", "bot"}) {
            const auto plate = [&](std::string_view text) {
                return paintNamePlate(people, plateFont, text, side == "bot");
            };
            addImages({{plateImage(name, side), toPhoto(plate(ship.value("class")))}});
            for (const std::string_view line : textSplit(names, '\n')) {
                if (!line.starts_with(name + ':')) continue;
                for (const std::string_view each : textSplit(line.substr(name.size() + 1), ',')) {
                    const std::string start = textLower(textTrim(each).substr(0, 4));
                    addPictures(files, {{"textures/" + folder + "texture/" + start + side,
                                         toPicture(plate(textTrim(each)))}});
                }
            }
        }
    }

    void addMacros() {
        for (const auto& entry : fs::directory_iterator(sources / "macros")) {
            const auto write = entry.path().extension() == ".pmc" ? powerMacro : damageMacro;
            files[folder + "macros/" + name + entry.path().filename().string()] =
                toBytes(write(ship, readText(entry.path())));
        }
    }

    Files build() {
        files[folder + name + ".shp"] = toBytes(ship.text);
        addModels();
        addMacros();
        if (ship.find("Shields")) addShields();
        if (layout.top.width > 0) addNamePlates();
        files[folder + "damage/" + name + ".pcx"] = packPcx(paintRadarPicture(hull), greyPalette());
        addPictures(files, {{"gfx/icons/" + name + "0000", toPicture(paintFromAbove(hull, 32))}});
        return std::move(files);
    }
};

}  // namespace

Made makeGroup(const fs::path& sources) {
    const auto faces = findFaces();
    const auto plateFont = faces ? drawFont(faces->bold, 28, FontKind::antialiased) : std::nullopt;
    if (!plateFont) return std::nullopt;

    std::vector<std::function<Made()>> makers{makeWreckage};
    for (const auto& entry : fs::directory_iterator(sources / "classes")) {
        makers.emplace_back([&, file = entry.path()]() -> Made {
            const std::string name = file.stem().string();
            const auto ship = composeDefinition(file, sources / "common", {{"file", name}});
            if (!ship) return std::nullopt;
            if (const Layout* layout = findLayout(ship->value("model", name)))
                return Shipwright{sources, *plateFont, name, *ship, *layout}.build();
            std::fprintf(stderr, "%s: there is no model for this class\n", file.c_str());
            return std::nullopt;
        });
    }
    return makeSideBySide(makers);
}

}  // namespace make
