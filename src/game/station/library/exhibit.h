// What the library station shows beside a topic's text: a model, a picture, a movie, a star system,
// or else its logo.
#pragma once

#include "game/station/frame/screen.h"
#include "game/station/frame/shipviewer.h"
#include "game/station/frame/starmap.h"
#include "game/station/library/topicfiles.h"

class LibraryExhibit {
public:
    explicit LibraryExhibit(StationScreen& screen);  // with the logo
    ~LibraryExhibit();
    LibraryExhibit(const LibraryExhibit&) = delete;

    void clear();
    // After clear(). Returns the text of an error, or null.
    [[nodiscard]] const char* show(const LibraryEntry& entry);
    void draw();  // once a frame

    void turn(int direction, bool pressed);  // a PadDirection
    void zoom(float fraction);
    void setLight(float intensity);

private:
    enum class Shown { nothing, model, picture, map };

    void drawLogo() const;
    void openPictureView();
    const char* showModel(const std::string& className, bool isPlanet);
    const char* showMovie(const std::string& file);
    const char* showPicture(const std::string& file);
    const char* showSystem(const std::string& name);

    const StationScreen& screen_;
    StationMap map_;
    StationViewer viewer_;
    Shown shown_ = Shown::nothing;
    ThermometerPtr movie_;
    bool mapIsFresh_ = true;
};
