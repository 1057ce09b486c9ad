#include "game/bridge/screenshow.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "game/bridge/screens.h"
#include "game/core/files.h"
#include "game/core/options.h"
#include "game/screen/namedwindows.h"

#include <utility>

namespace {

constexpr int longestPreloaded = 40000;  // bytes of an animation
constexpr int moviePriority = 0, movieRate = 10;
constexpr int shortestPauseMs = 2000, pauseSpreadMs = 10000;

struct Shown {
    Ref<InterfaceControl> radarControl;
    DecorRandom random;
};
ProgramState<Shown> shown;

void animGroupNextMovie(AnimGroup& group, int window);

// It is asked in every frame after the end. True keeps the sprite.
bool animGroupOnMovieEnd(AnimGroup& group, int window) {
    if (std::exchange(group.ended, true)) return true;
    eventDelete(group.timer);
    group.timer = eventAdd(
        [kept = Ref(&group), window] {
            if (kept) animGroupNextMovie(*kept, window);
        },
        shortestPauseMs + shown->random.next() * pauseSpreadMs / 32767);
    movieSpriteRemove(group.sprite.get());
    return true;
}

void animGroupNextMovie(AnimGroup& group, int window) {
    if (group.movies.empty()) return;
    group.current = shown->random.next() % static_cast<int>(group.movies.size());
    const std::string& name = group.movies[static_cast<size_t>(group.current)];
    const GamePath movie = mainResolvePath(name + ".msp"), alpha = mainResolvePath(name + ".mra");
    if (group.sprite)
        movieSpriteOpen(group.sprite.get(), movie, alpha);
    else
        group.sprite =
            movieSpriteCreate(movie, alpha, group.x, group.y, moviePriority, movieRate, window);
    if (group.sprite)
        movieSpriteSetTest(group.sprite.get(),
                           [&group, window] { return animGroupOnMovieEnd(group, window); });
    group.ended = false;
    eventDelete(std::exchange(group.timer, {}));
}

void loadAnimation(ScreenAnim& anim) {
    anim.gauge = thermoNew(-1, -1, -1);
    if (!anim.gauge) return;
    thermoPlace(nwinGetWbxId(), anim.gauge.get(), anim.x, anim.y, anim.width, anim.height);
    thermoAttachFlic(anim.name, anim.gauge.get());
    thermoFlicSetFrame(anim.gauge.get(), longestPreloaded);
}

void loadSubImage(SubImage& image) {
    if (image.picture || image.flic || image.name.empty()) return;
    if (!fileExists(mainResolvePath(image.name))) return;
    if (!textEndsNoCase(image.name, ".flc")) image.picture = imageLoadRemapped(image.name);
    if (image.picture) return;
    image.flic = flicLoad(image.name);
    if (image.flic) flicPreloadIfFits(image.flic.get(), longestPreloaded);
}

void loadControl(InterfaceControl& control) {
    if (control.modes.has(ControlKind::radar)) shown->radarControl = &control;
    control.window = nwinGetCurrent();
    if (!control.picture.empty() && !control.pictureImage)
        control.pictureImage = imageLoadRemapped(control.picture);
    for (SubImage& image : control.subImages) loadSubImage(image);
    const uint32_t modes = control.modes.word();
    if (!control.kind) control.kind = Flags<ControlKind>::fromWord(modes & (~modes + 1));
}

}  // namespace

void shipLoadMenuPictures(Screen* screen) {
    shown->radarControl.reset();
    if (!screen) return;
    for (ScreenAnim& anim : screen->anims) loadAnimation(anim);
    if (optionsFlagTest(optionMovieSprite))
        for (AnimGroup& group : screen->animGroups) animGroupNextMovie(group, nwinGetWbxId());
    for (InterfaceControl& control : screen->controls) loadControl(control);
}

void shipReleaseMenuPictures(Screen* screen) {
    if (!screen) return;
    for (AnimGroup& group : screen->animGroups) {
        group.sprite = {};
        group.current = -1;
        eventDelete(std::exchange(group.timer, {}));
    }
    for (ScreenAnim& anim : screen->anims) anim.gauge = {};
    for (InterfaceControl& control : screen->controls) {
        control.pictureImage = {};
        for (SubImage& image : control.subImages) image = {image.name};
    }
}

InterfaceControl* shipGetRadarControl() { return shown->radarControl.get(); }
void shipSetRadarControl(InterfaceControl* control) { shown->radarControl = control; }
