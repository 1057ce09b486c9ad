// The planets and suns of generated star systems.
#include "tools/art/group.h"
#include "tools/art/scenery.h"

namespace make {

Made makeGroup(const fs::path&) {
    struct Globe {
        std::string_view name;
        World world;
        float radius;
    };
    constexpr Globe globes[] = {
        {"pl2", World::ice, 2000},         {"pl3", World::rock, 3000},
        {"pl5", World::whiteDwarf, 5000},  {"pl8", World::earthly, 8000},
        {"pl9", World::blueGas, 9000},     {"pl10", World::amberGas, 10000},
        {"pl15", World::bandedGas, 15000}, {"pl20", World::sun, 20000},
    };
    constexpr Vector sun{-0.6f, 0.5f, 0.6f};
    Files files;
    for (uint32_t seed = 1; const auto& [name, world, radius] : globes) {
        const std::string text(name);
        const bool shines = world == World::sun || world == World::whiteDwarf;
        addScene(files, "objects/" + text, text, makeBall(text + ".bmp", radius, shines));
        files["textures/" + text + ".bmp"] = packBmp(toPhoto(paintWrapped(world, seed, 256, 128)));
        Canvas icon(96, 96);
        paintGlobe(icon, world, seed++, 48, 48, 44, sun);
        addPictures(files, {{"gfx/icons/" + text + "0000", toPicture(icon.scaled(24, 24))}});
    }
    // Every sun and every planet on the map's system level, which shows them a third as large.
    for (const auto& [name, world, size] :
         {std::tuple{"01zrs000", World::sun, 64}, {"01zrp000", World::earthly, 44}}) {
        Canvas icon(96, 96);
        paintGlobe(icon, world, 1, 48, 48, 44, sun);
        addPictures(files,
                    {{std::string("gfx/icons/") + name, toPicture(icon.scaled(size, size))}});
    }
    return files;
}

}  // namespace make
