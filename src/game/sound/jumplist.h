// A song's jump list: its name, the number of its parts, and a line for each part.
//
//     a fight b @tag rise
//
// After part "a" the song "fight" goes on with its part "b", and any other one begins after the
// piece "rise". The tag "none" is no piece, and the tag "end" ends the music. The song itself goes
// on with its next part, or loops.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

struct MusicPart {
    std::string name, tag;
    std::vector<std::optional<size_t>> jumps;  // for each song: the part with which it goes on
};

struct MusicSong {
    std::string name;
    std::vector<MusicPart> parts;
};

// One song for each text; an empty text is a song without parts.
std::vector<MusicSong> musicReadJumpLists(std::span<const std::string> texts);
