// The pictures of menus, dialogs and pointers.
#include "tools/art/group.h"
#include "tools/art/insignia.h"
#include "tools/formats/flic.h"

namespace make {
namespace {

Files makeMenu(const Lettering& letters) {
    Files files;
    addPictures(files, paintMenu(makeHull(peopleOf('v')), letters));
    addPictures(files, paintDialogs());
    addPictures(files, paintPointers());
    addPictures(files, {{"gfx/window", toPicture(paintFromAbove(makeHull(peopleOf('v')), 64))}});
    files["anims/banim.flc"] = packFlic(paintUnfoldingButton(), 16);
    return files;
}

}  // namespace

Made makeGroup(const fs::path&) {
    const auto letters = drawLettering();
    return letters ? Made(makeMenu(*letters)) : std::nullopt;
}

}  // namespace make
