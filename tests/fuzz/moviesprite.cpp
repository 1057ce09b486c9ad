// Damaged masks of movie sprites, drawn into their window and over the view from the bridge.
#include "engine3d/renderer.h"
#include "game/core/files.h"
#include "game/frontend/movie/sprites.h"
#include "tests/fuzz/ingame.h"
#include "tools/formats/movie.h"
#include "Wbx/windows.h"

static int window;

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    const Stage::Source world{R"(
        include "shared/home.script"
        openSpace()
        board(place("Varkesh Cruiser", "Fair Interest", friends, 0, 0, 0))
        while 1 { wait 1000 })",
                              "limit 1e12"};
    return fuzzInGame(*argc, *argv, world, [=](Stage& stage) {
        const make::Film film{{{16, 8, 70}, {16, 8, 80}}, 10, {}, true};
        stage.put("sprite.rlv", textOf(packMovie(film)));
        make::Picture mask(16, 8);
        for (size_t i = 0; i < 60; ++i) mask.pixels[i] = static_cast<uint8_t>(i < 20 ? 255 : 4 * i);
        fuzzSeed(*argc, *argv, "mask", make::packMovieMasks({mask, mask}));
        window = winsysWindowCreate(0, 0, 32, 16, 9, WindowFlag::hidden);
    });
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (!fileWriteWhole("sprite.mra", {data, size})) fuzzFinding("no mask can be written");
    const MovieSpritePtr sprite =
        movieSpriteCreate(GamePath("sprite.rlv"), GamePath("sprite.mra"), 20, 4, 0, -1, window);
    for (int frame = 0; sprite && frame < 10; ++frame) {
        movieSpritesDraw();
        movieSpritesDrawClip({23, 6, 27, 8});
    }
    d3d_BeginFrame(fogOff);
    d3d_EndScene();
    for (const Rect& part : {Rect{0, 0, 31, 15}, {23, 6, 27, 8}}) movieSpritesDrawClip(part);
    d3d_EndFrame();
    return 0;
}
