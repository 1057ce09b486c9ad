// Lit, textured triangles through the game's own 3D device, beside the same triangles through the
// processor renderer of the installed OpenGL ES, both with eight threads. Other programs may be
// running, so the two take turns and the best time of each counts.
#include "base/text.h"
#include "bench/yardstick.h"

using namespace bench;

namespace {

// Of a colour's 255 steps. Dithering and the rounding of 16 bits make some.
double meanDifference(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b) {
    double sum = 0;
    for (size_t i = 0; i < a.size(); ++i) sum += std::abs(a[i] - b[i]);
    return sum / static_cast<double>(a.size());
}

void compare(Limits& limits, int width, int height) {
    const Scene scene = makeScene(width, height);
    Ours ours(scene);
    Theirs theirs(scene);
    double best = 1e9, single = 1e9, other = 1e9;
    for (int round = 0; round < 5; ++round) {
        ours.setThreads(8);
        for (int i = 0; i < 11; ++i) best = std::min(best, ours.drawFrame());
        other = std::min(other, theirs.bestFrame());
        ours.setThreads(1);
        for (int i = 0; i < 3; ++i) single = std::min(single, ours.drawFrame());
    }
    const std::string size = textFormat("%d x %d, ", width, height);
    limits.atMost(size + "of the other renderer's time", best / other, 2.0 / 3);
    limits.atLeast(size + "eight threads against one", single / best, 3);
    theirs.drawFrame(runLength);  // with the textures that ours has
    limits.atMost(size + "mean difference of the pictures",
                  meanDifference(ours.rgbPicture(), theirs.picture()), 12);
}

}  // namespace

int main() {
    Limits limits;
    compare(limits, 640, 480);
    compare(limits, 1600, 1200);
    return limits.exitCode();
}
