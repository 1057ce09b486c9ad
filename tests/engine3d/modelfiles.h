// Files and pictures in memory, behind the hooks of the 3D library, and small models to put there.
//
//     ModelFiles files;
//     files.put("box.lwo", box({.name = "Hull"}));
//     ObjectTree object(objectLoad("box.lwo", 0, 0, 0));
#pragma once

#include <cstring>
#include <map>
#include <string>

#include "engine3d/library.h"
#include "engine3d/object.h"
#include "tools/lightwave.h"

class ModelFiles {
public:
    ModelFiles() {
        objectSetFileHooks({
            .open = [this](std::string_view name, int) -> ObjectFile {
                const auto found = files_.find(std::string(name));
                return found == files_.end() ? nullptr : new Open{&found->second, 0};
            },
            .close = [](ObjectFile file) { delete static_cast<Open*>(file); },
            .read =
                [](ObjectFile file, void* buffer, int count) {
                    auto* open = static_cast<Open*>(file);
                    const size_t left = open->bytes->size() - open->at;
                    const size_t n = std::min(static_cast<size_t>(count), left);
                    std::memcpy(buffer, open->bytes->data() + open->at, n);
                    open->at += n;
                    return static_cast<int>(n);
                },
            .seek = {},
            .write = {},
            .tell = {},
        });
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
    ~ModelFiles() {
        objectSetFileHooks({});
        objectSetAlphaImageLoader({});
    }

    void put(const std::string& name, Bytes bytes) { files_[name] = std::move(bytes); }
    void put(const std::string& name, const std::string& text) {
        files_[name] = Bytes(text.begin(), text.end());
    }

    std::vector<std::string> pictures;  // that were asked for

private:
    struct Open {
        const Bytes* bytes;
        size_t at;
    };
    std::map<std::string, Bytes> files_;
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
