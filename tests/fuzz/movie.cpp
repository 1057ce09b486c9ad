// Damaged movies end with a code, and neither leave their buffers nor wait without end.
#include "tools/formats/movie.h"

#include "game/frontend/movie/player.h"
#include "platform/fakes.h"
#include "tests/fuzz/seeds.h"

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    make::Film film{{{32, 16, 3}, {32, 16, 3}}, 1050, make::Samples(200, 77)};
    for (int x = 0; x < 32; ++x) film.frames[1].at(x, x / 2) = static_cast<uint8_t>(x * x / 40);
    fuzzSeed(*argc, *argv, "movie", packMovie(film));
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    FakeClock clock;
    const Installed<Clock> installedClock(clock);
    SoundMixer mixer;
    const Installed<DirectSound> installedMixer(mixer);
    const RlvRead read = rlvReadFrom({data, size});
    RlvPlayer player;
    if (player.PrepMovie({read, [](auto&, int, int) {}, [](auto, int) {}}, -1, -1, 0) != 0)
        return 0;
    while (player.StepMovie() == 0) {
    }
    RlvStream stream;
    for (bool open = stream.rlvStreamOpen(read); open;) open = stream.rlvStreamStep() == 0;
    return 0;
}
