// Files and pictures in memory, behind the hooks of the 3D library, and small models to put there.
//
//     ModelFiles files;
//     files.put("box.lwo", box({.name = "Hull"}));
//     ObjectTree object(objectLoad("box.lwo", 0, 0, 0));
#pragma once

#include "engine3d/object.h"
#include "tests/engine3d/memoryfiles.h"
#include "tools/formats/lightwave.h"

#include <string>
#include <vector>

class ModelFiles : public MemoryFiles {
public:
    ModelFiles() {
        objectSetAlphaImageLoader([this](std::string_view colour, std::string_view alpha, bool) {
            ObjectImage image;
            pictures.emplace_back(colour);
            if (colour.find("missing") != std::string_view::npos) return image;
            image.width = image.height = 64;
            image.formatIndex = alpha.empty() ? 0 : 4;
            image.texels.assign(64 * 64, 0);
            return image;
        });
    }
    ~ModelFiles() { objectSetAlphaImageLoader({}); }

    std::vector<std::string> pictures;  // that were asked for
};

// A box of half this size around the origin, each side a polygon of the surface.
inline make::Model boxModel(std::vector<make::ModelSurface> surfaces, float half = 1) {
    make::Model model;
    for (int i = 0; i < 8; ++i)
        model.points.push_back({i & 1 ? half : -half, i & 2 ? half : -half, i & 4 ? half : -half});
    const std::vector<uint16_t> sides[] = {{0, 2, 3, 1}, {5, 7, 6, 4}, {0, 1, 5, 4},
                                           {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
    for (const auto& side : sides) model.polygons.push_back({side, 0});
    model.surfaces = std::move(surfaces);
    return model;
}

inline Bytes box(make::ModelSurface surface, float half = 1) {
    return make::packModel(boxModel({std::move(surface)}, half));
}
