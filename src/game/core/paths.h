// Names of game files: from a bare name with a telling extension to the file's folder.
//
// Code, scripts and data name a file as "quadrant.qad" or "phaser.sfx". mainResolvePath picks the
// folder by the extension, may replace the extension by the file's real one, and may put a folder
// of "qel.cfg" in front. Its result has a type of its own, so that a name is mapped only once:
// handing it to mainResolvePath again, or to a loader that maps names, changes nothing.
#pragma once

#include <string>
#include <string_view>

class GamePath {
public:
    GamePath() = default;
    // For names that come with their folder and must not be mapped.
    explicit GamePath(std::string path) : text_(std::move(path)) {}

    const std::string& text() const { return text_; }
    const char* c_str() const { return text_.c_str(); }
    operator std::string_view() const { return text_; }
    bool empty() const { return text_.empty(); }

private:
    std::string text_;
};

GamePath mainResolvePath(std::string_view name);
inline GamePath mainResolvePath(GamePath path) { return path; }

// The same for the hooks of lower rooms, which know names as plain text.
std::string mainResolvePathText(std::string_view name);

// The folders that "qel.cfg" names, without a separator at their end; empty when it names none.
struct PathSettings {
    std::string voicePath, defaultVoicePath, defaultMoviePath, missiondatapath, datapath, moviepath,
        effectsPath, musicpath;
};
PathSettings& pathSettings();
// A path in one of these folders, or as it is when the folder is empty.
std::string pathUnder(const std::string& folder, std::string_view path);
