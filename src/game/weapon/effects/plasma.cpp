#include "game/weapon/effects/plasma.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/textureformat.h"
#include "game/core/files.h"
#include "game/picture/images.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr int mostFrames = 64;
constexpr int depthSteps = 32768;
constexpr float fullPixel = 2040;  // so the brightest pixel adds an eighth of the color

struct Plasma {
    std::vector<uint16_t> blendTable;
};
ProgramState<Plasma> plasma;

PlasmaFrame frameOf(const Image& image, const Vector& color) {
    PlasmaFrame frame;
    for (int y = 0; y < image.height; ++y) {
        const uint8_t* row = &image.pixels[static_cast<size_t>(y * image.width)];
        // A run that reaches the row's end glows fully.
        int lastRun = image.width;
        while (lastRun > 0 && row[lastRun - 1] != 0) --lastRun;
        for (int x = 0; x < image.width; ++x) {
            if (row[x] == 0) continue;
            const Vector glow = color * (x >= lastRun ? 0.125f : row[x] / fullPixel);
            frame.pixels.push_back({static_cast<int16_t>(x - image.width / 2),
                                    static_cast<int16_t>(y - image.height / 2),
                                    d3d_MakeColour(glow.x, glow.y, glow.z)});
        }
    }
    return frame;
}

}  // namespace

PlasmaFrames plasmaReadGraphics(std::string_view pattern, float red, float green, float blue) {
    std::vector<PlasmaFrame> frames;
    for (int number = 1; number <= mostFrames; ++number) {
        const GamePath path = mainResolvePath(textFillNumber(pattern, number));
        if (!fileExists(path)) break;
        const Image image = imageLoad(path);
        if (image.pixels.empty()) break;
        frames.push_back(frameOf(image, {red, green, blue}));
    }
    if (!frames.empty()) return std::make_shared<std::vector<PlasmaFrame>>(std::move(frames));
    logMissing("picture", textFillNumber(pattern, 1));
    return nullptr;
}

PlasmaFrames plasmaLoadFrames(float red, float green, float blue) {
    return plasmaReadGraphics("vorn%02d.gfx", red, green, blue);
}

void plasmaDraw(const BufferAccess& buffer, const PlasmaFrames& frames, int frame, int x, int y) {
    if (!frames) return;
    const std::array<int, 3> channels{d3d_MakeColour(1, 0, 0), d3d_MakeColour(0, 1, 0),
                                      d3d_MakeColour(0, 0, 1)};
    const size_t index = std::min(static_cast<size_t>(frame), frames->size() - 1);
    for (const PlasmaFrame::Pixel& pixel : (*frames)[index].pixels) {
        if (!buffer.contains(x + pixel.x, y + pixel.y)) continue;
        uint16_t& there = buffer.row(y + pixel.y)[x + pixel.x];
        int sum = 0;
        for (const int mask : channels)
            sum |= std::min((there & mask) + (pixel.color & mask), mask);
        there = static_cast<uint16_t>(sum);
    }
}

bool plasmaBlendTableMissing() { return plasma->blendTable.empty(); }

void plasmaInitBlendTable() {
    plasma->blendTable.resize(depthSteps);
    for (uint32_t i = 0; i < depthSteps; ++i)
        plasma->blendTable[i] = static_cast<uint16_t>(i * 65535 >> 15);
}

int plasmaBufferDepth(float projectedDepth) {
    const double index = std::round(projectedDepth * 65536.0 / 65535);
    if (!(index >= 0 && index < static_cast<double>(plasma->blendTable.size()))) return 0;
    return plasma->blendTable[static_cast<size_t>(index)];
}
