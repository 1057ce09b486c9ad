// What a frame of a movie of 640 x 480 costs to decode, when every block of it is new: patterns of
// two and four colors, raw pixels and copies, a quarter of each.
#include "tools/formats/movie.h"

#include "bench/yardstick.h"
#include "game/frontend/movie/records.h"

namespace {

constexpr int frameCount = 20;

make::Picture frame(int number) {
    make::Picture picture(640, 480);
    for (int y = 0; y < 480; ++y)
        for (int x = 0; x < 640; ++x) {
            const int noise = ((x + 1) * (y + 7) * 73 + number * x) >> 4;
            const int byQuarter[] = {noise % 2, noise % 4, noise, (x + number) * 7 + y};
            picture.at(x, y) = static_cast<uint8_t>(byQuarter[y / 120] + (y < 360) * number);
        }
    return picture;
}

}  // namespace

int main() {
    bench::Limits limits;
    make::Film film;
    film.isSprite = true;
    for (int number = 0; number < frameCount; ++number) film.frames.push_back(frame(number));
    const Bytes file = packMovie(film);

    bool same = true;
    const double time = bench::bestOf(20, [&] {
        RlvStream stream;
        bool open = stream.rlvStreamOpen(rlvReadFrom(file));
        while (open) open = stream.rlvStreamStep() == 0;
        same = same && stream.picture().indices() == film.frames.back().pixels;
    });
    limits.require("the last frame is the one that was packed", same);
    limits.atMost("a frame, in yardsticks", time / frameCount / bench::yardstick(), 0.05);
    return limits.exitCode();
}
