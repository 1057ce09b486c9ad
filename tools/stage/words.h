// What the screens of a scene say, in a file beside its script: docs/scenes.md tells how it reads.
//
// A scene that runs compares as it goes. So whoever changes what a player is told sees all of it,
// also in places that he didn't think of.
#pragma once

#include "tools/stage/reading.h"

#include <filesystem>

class Stage;

class ScreenWords {
public:
    // Before the stage runs, and until it has.
    explicit ScreenWords(Stage& stage);

    bool asked() const { return !moments_.empty(); }
    double lastSecond() const;
    std::string difference() const;  // empty: the screens say what the file does
    [[nodiscard]] bool renew() const;

private:
    struct Moment {
        std::string second, usualColor;
        std::vector<std::string> written, seen;  // rows
    };
    void look(Moment& moment, const Picture32& picture);

    std::filesystem::path file_;
    std::string head_;  // the comment above the first moment
    std::vector<Moment> moments_;
    std::optional<ScreenReader> reader_;
    size_t looks_ = 0;
};
