// The songs, cut into their parts, and the lists that tell how one leads to another.
#include "base/text.h"
#include "tools/art/group.h"
#include "tools/paint/loudness.h"
#include "tools/paint/score.h"

namespace make {
namespace {

// Scripts choose by these numbers: 1 to 4 and 5 to 8 are two sets, which fight to other tunes; 25
// is for the credits and 26 for the title. All others are silent.
std::string songList() {
    constexpr int count = 27;
    constexpr std::string_view set[] = {"calm", "defeat", "fight", "victory"};
    std::string list = std::to_string(count) + "\n";
    for (int number = 0; number < count; ++number)
        list.append(number >= 25                 ? "title"
                    : number == 7                ? "pursuit"
                    : number >= 1 && number <= 8 ? set[(number - 1) % 4]
                                                 : "silence")
            .append(".mjl\n");
    return list;
}

// Any part may follow any other, so its ends are at rest.
void addPiece(Files& files, const std::string& name, Samples samples) {
    constexpr size_t edge = 80;
    for (size_t i = 0; i < edge; ++i)
        for (int16_t* sample : {&samples[i], &samples[samples.size() - 1 - i]})
            *sample = static_cast<int16_t>(*sample * static_cast<int>(i) / static_cast<int>(edge));
    files["music/" + name + ".scm"] = packCompressed(samples, 2, 9);
}

// The song's parts from this one on, and then those before it.
Bytes partList(const Song& song, int first) {
    std::string list = textFormat("%s\n%d\n", std::string(song.name).c_str(), song.parts);
    for (int i = 0; i < song.parts; ++i) {
        list += static_cast<char>('a' + (first + i) % song.parts);
        // From calm, the drums lead to whatever has no jump of its own: to the fight.
        list += song.ending == Score::Ending::diesAway ? " @tag end\n"
                : song.name == "calm" ? " victory a defeat a title a silence a @tag arms\n"
                                      : " @tag none\n";
    }
    return toBytes(list);
}

void addSong(Files& files, const Song& song) {
    const std::string name(song.name);
    const Samples all = atLoudness(song.lufs, song.score.perform(song.ending), 2, Heard::asWhole);
    const auto cut = [&](int part) {
        return all.begin() + std::ssize(all) / 2 * part / song.parts * 2;
    };
    for (int part = 0; part < song.parts; ++part)
        addPiece(files, name + static_cast<char>('a' + part), {cut(part), cut(part + 1)});
    files["music/" + name + ".txt"] = partList(song, 0);
    if (name == "fight") files["music/pursuit.txt"] = partList(song, pursuitPart);
}

}  // namespace

Made makeGroup(const fs::path&) {
    Files files;
    for (const Song& song : composeSongs()) addSong(files, song);
    const Score arms = composeCallToArms();
    Samples tag = arms.perform(Score::Ending::diesAway);
    tag.resize(arms.samplesUpTo(4));
    addPiece(files, "calmarms", tag);
    // The stream ends with its data, so this is as long as what the stream holds.
    addPiece(files, "silencea", Samples(4 * sampleRate));
    files["music/silence.txt"] = toBytes("silence\n1\na @tag end\n");
    files["music/music.txt"] = toBytes(songList());
    return files;
}

}  // namespace make
