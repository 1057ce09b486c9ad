#include "tools/art/group.h"

#include <cstdio>
#include <future>

namespace make {

Made makeSideBySide(const std::vector<std::function<Made()>>& makers) {
    std::vector<std::future<Made>> work;
    for (const auto& maker : makers) work.push_back(std::async(std::launch::async, maker));
    Files files;
    bool fine = true;
    for (auto& result : work) {
        Made made = result.get();
        fine = fine && made;
        if (made) files.merge(*made);
    }
    return fine ? Made(std::move(files)) : std::nullopt;
}

std::optional<Faces> findFaces() {
    for (const std::string name : {"DejaVuSansCondensed", "DejaVuSans"}) {
        Faces faces{findFont(name + ".ttf"), findFont(name + "-Bold.ttf")};
        if (!faces.plain.empty() && !faces.bold.empty()) return faces;
    }
    std::fprintf(stderr, "No font. Install fonts-dejavu-core and fonts-dejavu-extra.\n");
    return std::nullopt;
}

std::optional<Lettering> drawLettering() {
    const auto faces = findFaces();
    if (!faces) return std::nullopt;
    const auto title = drawFont(faces->bold, 38, FontKind::antialiased);
    const auto label = drawFont(faces->bold, 14, FontKind::antialiased);
    if (!title || !label) return std::nullopt;
    return Lettering{*title, *label};
}

void addPictures(Files& files, const Pictures& pictures) {
    for (const auto& [path, picture] : pictures) files[path + ".pcx"] = packPcx(picture);
}

void addScene(Files& files, const std::string& folder, const std::string& name,
              const Model& model) {
    const Scene scene{.objects = {{.file = name + ".lwo"}}};
    files[folder + '/' + name + "_def.lws"] = toBytes(packScene(scene));
    files[folder + "/obj/" + name + ".lwo"] = packModel(model);
}

}  // namespace make
