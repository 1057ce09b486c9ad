// Damaged jump lists: every jump that is read leads to a part that exists.
#include "game/sound/jumplist.h"

#include "base/reader.h"
#include "base/text.h"
#include "tests/fuzz/seeds.h"

#include <cstdlib>

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    fuzzSeed(*argc, *argv, "jumplist",
             bytesOf("calm\n2\na war a\nb @tag rise\n|war\n1\na @tag end\n"));
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const auto pieces = textSplit(textOf({data, size}), '|');
    const auto songs = musicReadJumpLists(std::vector<std::string>(pieces.begin(), pieces.end()));
    for (const MusicSong& song : songs)
        for (const MusicPart& part : song.parts)
            for (size_t other = 0; other < songs.size(); ++other)
                if (const auto jump = part.jumps.at(other);
                    jump && *jump >= songs[other].parts.size())
                    std::abort();
    return 0;
}
