// The ships.
#include "tools/art/group.h"
#include "tools/art/hulls.h"

namespace make {
namespace {

Files makeShip(const People& people, const Lettering& letters) {
    const Hull hull = makeHull(people);
    const std::string name = std::string(1, people.letter) + "cru";
    Files files;
    addScene(files, "ships/" + name, name, hull.model);
    for (const auto& [image, photo] : hull.images) files["textures/" + image] = packBmp(photo);
    addPictures(files, {{"gfx/icons/" + name + "0000", toPicture(paintIcon(hull, 32))},
                        {"gfx/" + name, paintPortrait(people, hull, letters)}});
    return files;
}

}  // namespace

Made makeGroup(const fs::path&) {
    const auto letters = drawLettering();
    if (!letters) return std::nullopt;
    std::vector<std::function<Made()>> makers;
    for (const People& people : peoples)
        makers.emplace_back([&] { return makeShip(people, *letters); });
    return makeSideBySide(makers);
}

}  // namespace make
