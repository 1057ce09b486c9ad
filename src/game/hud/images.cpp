#include "game/hud/images.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/hud/colors.h"
#include "game/picture/images.h"

namespace {

constexpr const char* names[] = {
    "sh_fore",  "sh_aft",   "sh_port",  "sh_star",  "sh_dorl",  "sh_venl",  "vweap1",   "vweap2",
    "vweap3",   "vweap4",   "targarm",  "targecm",  "targjam",  "sh_dorr",  "sh_venr",  "vborel",
    "vborer",   "vradar",   "vpip",     "vimpulse", "vimpa",    "pblip",    "vreticle", "triret01",
    "triret02", "triret03", "vborder",  "vgun",     "vrad00",   "vrad01",   "vrad02",   "vrad03",
    "vrad04",   "vrad05",   "vrad06",   "vrad07",   "vrad08",   "vrad09",   "vhudart1", "vhudart2",
    "vhudart3", "vhudart4", "vicon1",   "vicon2",   "vicon3",   "vicon4",   "vicon5",   "vicon6",
    "vhudart5", "vpip2",    "vhudart6", "vhudart7", "vhudart8", "vhudart9", "triret04", "triret05",
    "triret06", "triret07", "triret08", "triret09", "vglobe00", "vglobe01", "vglobe02", "vglobe03",
    "vglobe04", "vglobe05", "vglobe06", "vglobe07", "vglobe08", "vglobe09", "vring00",  "vring01",
    "vring02",  "vring03",  "vring04",  "vring05",  "vring06",  "vring07",  "vring08",  "vring09",
    "sh_foreR", "sh_aftR",  "sh_portR", "sh_starR", "sh_dorlR", "sh_venlR", "sh_dorrR", "sh_venrR",
    "vcrew",    "sh_foreI", "sh_aftI",  "sh_portI", "sh_starI", "planetI",
};
constexpr int reticleSize = 43;

struct Images {
    std::array<RleImage, std::size(names)> numbered;
    std::array<RleImage, 36> directions;
    std::array<RleImage, 15> offAxis;
    std::array<RleImage, 8> statics;
};
ProgramState<Images> images;

// From a people's folder, only what is there.
void load(RleImage& slot, std::string_view folder, const std::string& name, int size = 0) {
    const std::string file = (folder.empty() ? "" : std::string(folder) + '/') + name + ".gfx";
    if (!folder.empty() && !fileExists(mainResolvePath(file))) return;
    const Image image = imageLoad(file);
    if (!image || (size && (image.width != size || image.height != size))) return;
    slot = imageEncodeRle(image.pixels.data(), image.width, image.height);
}

const RleImage& pick(std::span<const RleImage> from, int number) {
    static const RleImage none;
    return number >= 0 && number < std::ssize(from) ? from[static_cast<size_t>(number)] : none;
}

}  // namespace

void hudLoadImages() { hudLoadRaceImages(""); }

void hudLoadRaceImages(std::string_view folder) {
    for (size_t i = 0; i < std::size(names); ++i) load(images->numbered[i], folder, names[i]);
    for (int i = 0; RleImage & slot : images->directions)
        load(slot, folder, textFormat("retcle%02d", i++), reticleSize);
    for (int i = 1; RleImage & slot : images->offAxis)
        load(slot, folder, textFormat("retrot%02d", i++), reticleSize);
    for (int i = 1; RleImage & slot : images->statics)
        load(slot, folder, textFormat("vsrle%d", i++));
}

void hudFreeImages() { *images = {}; }

const RleImage& hudGetImage(int number) { return pick(images->numbered, number); }
const RleImage& hudGetReticleImage(int direction) { return pick(images->directions, direction); }
const RleImage& hudGetOffAxisImage(int step) { return pick(images->offAxis, step); }
const RleImage& hudGetStaticImage(int type) { return pick(images->statics, type); }

void hudDrawPicture(int number, int x, int y, int row) {
    hudBlitColorRow(hudGetImage(number), x, y, row);
}
