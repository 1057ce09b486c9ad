// The movies, rendered from our own hulls, with their subtitles; and the sprite on the bridges.
#include "base/text.h"
#include "tools/art/group.h"
#include "tools/art/layouts.h"
#include "tools/art/scenery.h"
#include "tools/formats/movie.h"
#include "tools/paint/score.h"
#include "tools/paint/speech.h"

namespace make {
namespace {

constexpr int width = 640, height = 288, rate = 15;
constexpr float zoom = 1.7f;

float along(float from, float to, float part) { return from + (to - from) * part; }

// --- Shots: a painted backdrop, and what moves before it ----------------------------------------

class Shot {
public:
    Shot(uint32_t seed, const std::function<void(Canvas&)>& scenery = {})
        : backdrop_(width, height, ink(0)) {
        paintSpace(backdrop_, seed);
        if (scenery) scenery(backdrop_);
        still_ = toPicture(backdrop_);
    }

    // The backdrop keeps its dither wherever nothing covers it, so that it neither flickers nor
    // takes room in the file.
    Picture frame(Canvas front, float light) const {
        Picture picture = still_;
        for (size_t i = 0; i < front.pixels.size(); ++i) {
            Ink& pixel = front.pixels[i];
            if (pixel.a < 0.02f && light >= 1) continue;
            pixel = dim(mix(backdrop_.pixels[i], {pixel.r, pixel.g, pixel.b, 1}, pixel.a), light);
        }
        const Picture changed = toPicture(front);
        for (size_t i = 0; i < picture.pixels.size(); ++i)
            if (changed.pixels[i] != transparent) picture.pixels[i] = changed.pixels[i];
        return picture;
    }

    // `act` gets the part of the shot that has passed. It fades in and out by so many frames.
    void film(Film& film, float seconds, const std::function<void(Canvas&, float)>& act,
              int fade = 3) const {
        const int count = int(seconds * rate);
        for (int number = 0; number < count; ++number) {
            Canvas front(width, height);
            act(front, float(number) / float(count));
            const int edge = std::min(number + 1, count - number);
            film.frames.push_back(frame(std::move(front), clamp01(float(edge) / float(fade + 1))));
        }
    }

private:
    Canvas backdrop_;
    Picture still_;
};

struct Flyer {
    const Hull& hull;
    Vector place;
    float heading, pitch = -12, bank = 0;
};

View viewOf(const Flyer& flyer) {
    return {.heading = flyer.heading,
            .pitch = flyer.pitch,
            .bank = flyer.bank,
            .position = flyer.place,
            .zoom = zoom,
            .sun = {-0.6f, 0.65f, -0.35f},
            .shadowCells = 256};
}

// From far to near.
void fly(Canvas& front, std::initializer_list<Flyer> flyers, float alpha = 1) {
    constexpr int finer = 2;
    thread_local Canvas fine(width * finer, height * finer);
    std::ranges::fill(fine.pixels, Ink{0, 0, 0, 0});
    for (const Flyer& flyer : flyers)
        render(fine, flyer.hull.model, flyer.hull.images, viewOf(flyer));
    front.copy(fine.scaled(width, height), 0, 0, alpha);
}

// From a Morivanth's forward guns.
void beam(Canvas& front, const Flyer& raider, Vector to) {
    const Ink glow = peopleOf('m').light;
    const Vector from = raider.place + turnOf(viewOf(raider)) * findLayout("mcru")->bow;
    const auto across = [](Vector at) { return width / 2.0f * (1 + zoom * at.x / at.z); };
    const auto down = [](Vector at) { return (height - width * zoom * at.y / at.z) / 2.0f; };
    front.paint(front.all(), [&](float x, float y) {
        const float away = lineDistance(x, y, across(from), down(from), across(to), down(to));
        return faded(mix(glow, ink(0xFFFFFF), cover(away - 0.6f)), smooth(4, 0.5f, away));
    });
}

auto globe(World world, float x, float y, float radius) {
    return [=](Canvas& canvas) { paintGlobe(canvas, world, 4, x, y, radius, {-0.6f, 0.7f, 0.1f}); };
}

// --- Words --------------------------------------------------------------------------------------

struct Line {
    float at;
    std::string_view who, words;
};

void addMovie(Files& files, const std::string& name, Film film, std::initializer_list<Line> lines) {
    std::string subtitles;
    for (const Line& line : lines) {
        subtitles += textFormat("%d:%s\n", int(line.at * rate), std::string(line.words).c_str());
        const Samples voice = speak(line.who, std::string(line.words)).value_or(Samples{});
        const size_t first = 2 * size_t(line.at * sampleRate);
        film.stereo.resize(std::max(film.stereo.size(), first + 2 * voice.size()));
        for (size_t i = 0; i < 2 * voice.size(); ++i) {
            int16_t& sample = film.stereo[first + i];
            sample = static_cast<int16_t>(std::clamp(sample + voice[i / 2] / 2, -32767, 32767));
        }
    }
    files["movies/" + name + ".rlv"] = packMovie(film);
    if (!subtitles.empty()) files["movies/" + name + ".slv"] = toBytes(subtitles);
}

// --- The movies ---------------------------------------------------------------------------------

Hull hullOf(char people) { return makeHull(peopleOf(people)); }

Made intro() {
    const auto letters = drawLettering();
    if (!letters) return std::nullopt;
    const Hull varkesh = hullOf('v'), ally = hullOf('a'), nolvari = hullOf('n'), dask = hullOf('d'),
               crysand = hullOf('c'), raider = hullOf('m');
    Film film;
    film.stereo = composeOverture().perform(Score::Ending::diesAway);
    Shot(11, globe(World::bandedGas, 520, 250, 170)).film(film, 4.6f, [&](Canvas& front, float t) {
        fly(front, {{crysand, {along(420, 250, t), 150, 1250}, 250},
                    {dask, {along(160, -60, t), -110, 950}, 245},
                    {nolvari, {along(-40, -330, t), 80, 800}, 240},
                    {ally, {along(190, -150, t), -5, along(560, 470, t)}, 238}});
    });
    Shot(5, globe(World::earthly, 130, 470, 300)).film(film, 4, [&](Canvas& front, float t) {
        fly(front,
            {{varkesh, {along(-150, 70, t), 8, along(560, 300, t)}, 140, -16, along(0, -9, t)}});
    });
    Shot(17).film(film, 4.4f, [&](Canvas& front, float t) {
        const Vector prey{along(-200, -150, t), -30, 640};
        const Flyer hunter{raider, {along(190, 120, t), 25, 480}, 285, -18, 12};
        fly(front, {{varkesh, prey, 110}});
        if (t > 0.55f && int(t * 22) % 3 != 0) beam(front, hunter, prey);
        fly(front, {hunter}, smooth(0.1f, 0.5f, t));
    });
    Shot(23).film(
        film, 4.5f,
        [&](Canvas& front, float t) {
            constexpr std::string_view name = "VARKESH DROMERY";
            const int wide = widthOf(letters->title, name),
                      rule = int(float(wide) * smooth(0, 0.4f, t));
            front.write(letters->title, (width - wide) / 2, 112, name, ink(Ramp::grey, 15));
            front.fill({(width - rule) / 2, 156, rule, 2}, ink(Ramp::amber, 10));
        },
        8);
    Files files;
    addMovie(files, "VID00100", std::move(film),
             {{0.4f, "varkesh", "Six peoples share one small corner of space."},
              {4.9f, "varkesh", "The Varkesh lend to all of them."},
              {8.8f, "varkesh", "Not all of them intend to pay."},
              {13.0f, "varkesh", "Captain, go and collect."}});
    return files;
}

Made theft() {
    const Hull vault = hullOf('v'), thief = hullOf('m');
    const Vector lying{-120, -20, 560};
    Film film;
    film.stereo = composeFight().perform(Score::Ending::loops);
    for (int16_t& sample : film.stereo) sample /= 2;
    Shot(31, globe(World::ice, 90, 40, 110))
        .film(
            film, 9,
            [&](Canvas& front, float t) {
                const float away = smooth(0.68f, 1.2f, t);
                const Flyer raider{
                    thief,
                    {along(170, 110, t) + 500 * away, 30 + 150 * away, 470 + 1500 * away},
                    along(280, 390, smooth(0.6f, 0.85f, t)),
                    -18,
                    12};
                fly(front, {{vault, lying, 120, -14, along(0, 22, smooth(0.3f, 1, t))}});
                if (t > 0.25f && t < 0.62f && int(t * 45) % 4 != 0) beam(front, raider, lying);
                fly(front, {raider}, smooth(0.03f, 0.22f, t) * smooth(0.98f, 0.84f, t));
            },
            6);
    Files files;
    addMovie(files, "VID00300", std::move(film),
             {{0.6f, "comm", "A Morivanth, out of nowhere! They are aboard!"},
              {5.2f, "comm", "The ledger. They have taken the ledger."}});
    return files;
}

// The credits' texts run down the left, over a ship that rides at anchor.
Made credits() {
    const Hull ship = hullOf('v');
    const Shot shot(7, globe(World::earthly, 600, 400, 230));
    Film opening, loop;
    const auto ride = [&](Canvas& front, float t) {
        fly(front, {{ship,
                     {130, 14 + 4 * std::sin(t * 6.2832f), 430},
                     222,
                     -14,
                     3 * std::sin(t * 6.2832f)}});
    };
    for (int frame = 0; frame < 10; ++frame) {
        Canvas front(width, height);
        ride(front, 0);
        opening.frames.push_back(shot.frame(std::move(front), float(frame + 1) / 10));
    }
    shot.film(loop, 3, ride, 0);
    loop.framesPerSecond = 25;
    Files files;
    addMovie(files, "credits0", opening, {});
    addMovie(files, "credits", loop, {});
    loop.framesPerSecond = rate;
    loop.stereo = composeVictory().perform(Score::Ending::diesAway);
    addMovie(files, "test", loop, {});
    return files;
}

// A world that turns in light above a bridge's console, comes and goes.
Made hologram() {
    constexpr int size = 48, count = 60;
    Files files;
    for (const People& people : peoples) {
        Film film{.frames = {}, .framesPerSecond = 10, .stereo = {}, .isSprite = true};
        std::vector<Picture> masks;
        for (int frame = 0; frame < count; ++frame) {
            const float light = clamp01(float(std::min(frame, count - 1 - frame)) / 6);
            Picture mask(size, size);
            for (int y = 0; y < size; ++y)
                for (int x = 0; x < size; ++x) {
                    const float u = (float(x) - 23.5f) / 21, v = (float(y) - 23.5f) / 21;
                    if (u * u + v * v > 1) continue;
                    const float around =
                        std::atan2(u, std::sqrt(1 - u * u - v * v)) + float(frame) / 16;
                    const bool land = noise3(1.6f * std::sin(around) + 9, 2 * v + 9,
                                             1.6f * std::cos(around) + 9, 3, 3) > 0.52f;
                    const float rim = smooth(0.7f, 1, u * u + v * v);
                    mask.at(x, y) = uint8_t(255 * light * std::max(rim, land ? 0.85f : 0.2f) *
                                            (y % 2 ? 1 : 0.7f));
                }
            film.frames.emplace_back(size, size, shade(people.accent, 12));
            masks.push_back(std::move(mask));
        }
        const std::string name = std::string("movies/holo") + people.letter;
        files[name + ".rlv"] = packMovie(film);
        files[name + ".mra"] = packMovieMasks(masks);
    }
    return files;
}

}  // namespace

Made makeGroup(const fs::path&) {
    return makeSideBySide({intro, theft, credits, hologram, [] {
                               return Files{{"palettes/movies.pal", packSharedColours()}};
                           }});
}

}  // namespace make
