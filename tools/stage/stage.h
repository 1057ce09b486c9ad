// A scene in the real game, on a machine of our own.
//
// The scene's script runs in place of the first one. The clock makes one 60th of a second a frame,
// the sound card follows it, the user's folder starts empty, and pixels are filled only for the
// pictures that are asked for: so a scene is the same in every run. A test adds what a script can't
// see or do:
//
//     Stage stage("wreck");
//     stage.at(2.5, [] { EXPECT_GT(shipGetPlayer()->speed, 0); });
//     EXPECT_EQ(stage.run().failure, "");
#pragma once

#include "tools/stage/cues.h"
#include "tools/stage/picture32.h"

#include <filesystem>
#include <map>
#include <memory>

class Recorder;

struct SceneVerdict {
    std::string failure;  // empty: it has passed
    std::vector<std::string> notes;
    std::string told;  // a line for each complaint of the log, and for each error box
    double gameSeconds = 0;
    int frames = 0;
};

class Stage {
public:
    // The name of a script in data/scenes/, or a path.
    explicit Stage(std::string_view scene);
    // A script of the test's own, which includes as if it lay in data/scenes/.
    struct Source {
        std::string text, cues = {}, switches = {};  // the last as on the command line
    };
    explicit Stage(Source source);
    ~Stage();

    void at(double second, std::function<void()> action);
    void everyFrame(std::function<void()> action);
    void shoot(double second, std::function<void(const Picture32&)> take);
    void fillAlways();                                // every frame is drawn whole, as for a player
    void record(std::shared_ptr<Recorder> recorder);  // otherwise nobody hears it
    void setFrameRate(int frames);                    // 60 unless told otherwise
    void endAt(double second);                        // without waiting for the scene's own verdict
    void needsNoVerdict();                            // the game may end when its player wants
    // A file that the game finds before the small world's. What it writes lies there too.
    void put(std::string_view name, std::string_view content);
    // This folder of the player's lies there instead, and outlives the stage.
    void keep(std::string_view folder, const std::filesystem::path& place);
    std::filesystem::path beside(std::string_view extension) const;  // the scene's own files
    std::filesystem::path userFolder() const;
    std::string written(std::string_view name) const;  // a file there, empty when it is missing

    // While it runs.
    double seconds() const;
    FakeInput& input();
    const SceneVerdict& verdictSoFar() const;

    SceneVerdict run();
    SceneVerdict runLive();  // the same on the clock and the sockets that are installed
    SceneVerdict play();     // in a window; the person has the keys unless the scene has cues

private:
    struct Set;
    std::unique_ptr<Set> set_;
};
