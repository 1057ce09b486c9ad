#include "engine3d/scenereader.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/text.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double radians = std::numbers::pi / 180;
constexpr int lastPossibleFrame = 10'000'000;  // four days

// The words of a line.
std::vector<std::string_view> wordsOf(std::string_view line) {
    std::vector<std::string_view> words = textSplit(line, ' ');
    std::erase_if(words, [](std::string_view word) { return word.empty(); });
    return words;
}

double numberOf(std::string_view word) {
    constexpr double largest = 1e9;
    return std::clamp(textLeadingDouble(word), -largest, largest);
}

int frameOf(std::string_view word) {
    return std::clamp(textLeadingInt(word), -lastPossibleFrame, lastPossibleFrame);
}

// What the file says of a key, before the way between keys is known.
struct FileKey {
    int frame = 0;
    bool linear = false;  // the way from the key before
    std::array<double, SceneKey::channelCount> value{};
};

// --- Curves -------------------------------------------------------------------------------------

// The spline through all keys of a channel, without bend at both ends. The keys take its pieces.
void fitSpline(std::vector<SceneKey>& keys, size_t channel) {
    const size_t count = keys.size();
    const auto value = [&](size_t i) { return keys[i].channels[channel][0]; };
    const auto step = [&](size_t i) { return double(keys[i + 1].frame) - keys[i].frame; };
    std::vector<double> mu(count), z(count), bend(count);
    for (size_t i = 1; i + 1 < count; ++i) {
        const double before = step(i - 1), after = step(i);
        const double alpha =
            3 * (value(i + 1) * before - value(i) * (before + after) + value(i - 1) * after) /
            (before * after);
        const double l = 2 * (before + after) - before * mu[i - 1];
        mu[i] = after / l;
        z[i] = (alpha - before * z[i - 1]) / l;
    }
    for (size_t j = count - 1; j-- > 0;) {
        const double h = step(j);
        bend[j] = z[j] - mu[j] * bend[j + 1];
        auto& piece = keys[j].channels[channel];
        piece[1] = (value(j + 1) - value(j)) / h - h * (bend[j + 1] + 2 * bend[j]) / 3;
        piece[2] = bend[j];
        piece[3] = (bend[j + 1] - bend[j]) / (3 * h);
    }
}

std::vector<SceneKey> joinKeys(const std::vector<FileKey>& from, int frameCount) {
    std::vector<SceneKey> keys(from.size());
    for (size_t i = 0; i < from.size(); ++i) {
        keys[i].frame = from[i].frame;
        for (size_t c = 0; c < SceneKey::channelCount; ++c)
            keys[i].channels[c][0] = from[i].value[c];
    }
    // With more keys than frames there is nothing between them.
    if (from.size() < 2 || static_cast<int>(from.size()) > frameCount) return keys;

    std::vector<SceneKey> curved = keys;
    for (size_t c = 0; c < SceneKey::channelCount; ++c) fitSpline(curved, c);
    for (size_t i = 0; i + 1 < keys.size(); ++i) {
        const int frames = keys[i + 1].frame - keys[i].frame;
        if (frames == 1) continue;
        if (!from[i + 1].linear) {
            keys[i] = curved[i];
            continue;
        }
        for (size_t c = 0; c < SceneKey::channelCount; ++c)
            keys[i].channels[c][1] = (keys[i + 1].channels[c][0] - keys[i].channels[c][0]) / frames;
    }
    return keys;
}

// --- The file -----------------------------------------------------------------------------------

class Reader {
public:
    Reader(std::string_view text, std::string_view folder, std::string_view pool,
           std::string& fatal)
        : folder_(folder), pool_(pool), fatal_(fatal) {
        LineReader in(text);
        for (auto line = in.next(); line; line = in.next()) {
            while (!line->empty() && static_cast<unsigned char>(line->back()) <= ' ')
                line->remove_suffix(1);
            lines_.push_back(*line);
        }
    }

    // Adds an animation, and the objects when the scene has none yet. On failure a scene that had
    // objects is unchanged.
    bool read(Scene& scene);

private:
    bool readHeader(SceneAnimation& animation);
    bool readObjects(Scene& scene);
    bool readObject(Scene& scene, std::vector<SceneObjectInfo>& info);
    void readParent(SceneObjectInfo& info);
    bool readMotions(const Scene& scene, SceneAnimation& animation);
    bool readMotion(SceneTrack& track, int frameCount);
    bool readKeys(std::vector<FileKey>& keys);
    SceneObjectInfo nameObject(std::string_view line, const std::vector<SceneObjectInfo>& earlier);

    // The next line that isn't empty, empty at the end; see atEnd().
    std::string_view next() {
        while (at_ < lines_.size() && lines_[at_].empty()) ++at_;
        return at_ < lines_.size() ? lines_[at_++] : std::string_view();
    }
    std::string_view peek() {
        const std::string_view line = next();
        if (!line.empty()) --at_;
        return line;
    }
    static bool isObject(std::string_view line) {
        return line.starts_with("LoadObject") || line.starts_with("AddNullObject");
    }
    bool toNextObject() {
        while (!peek().empty() && !isObject(peek())) next();
        return !peek().empty();
    }

    bool fail(std::string reason) {
        fatal_ = std::move(reason);
        return false;
    }

    std::string folder_, pool_;
    std::string& fatal_;
    std::vector<std::string_view> lines_;
    size_t at_ = 0;
};

std::string str(std::string_view text) { return std::string(text); }

bool Reader::read(Scene& scene) {
    if (!next().starts_with("LWSC")) return false;
    next();  // the format's version
    SceneAnimation animation;
    if (!readHeader(animation)) return false;
    const size_t objectSection = at_;
    if (scene.objects.empty() && !readObjects(scene)) return false;
    at_ = objectSection;
    if (!readMotions(scene, animation)) return false;

    scene.currentAnimation = static_cast<int>(scene.animations.size());
    scene.animations.push_back(std::move(animation));
    const auto& tracks = *scene.animations[0].tracks;
    for (size_t i = 0; i < scene.objects.size(); ++i) scene.objects[i]->pivot = tracks[i].pivot;
    return true;
}

bool Reader::readHeader(SceneAnimation& animation) {
    constexpr std::string_view keywords[] = {"FirstFrame", "LastFrame", "FrameStep",
                                             "FramesPerSecond"};
    double values[std::size(keywords)];
    for (size_t i = 0; i < std::size(keywords); ++i) {
        std::string_view line = next();
        while (line.find("Preview") != std::string_view::npos) line = next();
        const auto words = wordsOf(line);
        if (words.size() < 2) return fail("couldn't read 2 things, got " + str(line));
        if (words[0] != keywords[i])
            return fail("Expecting " + str(keywords[i]) + ", got " + str(line));
        values[i] = numberOf(words[1]);
    }
    const double frames = values[1] - values[0] + 1;
    animation.frameCount = static_cast<int>(std::clamp<double>(frames, 0, lastPossibleFrame));
    animation.flags = SceneAnimationFlag::playing;
    sceneSetAnimationRate(animation, static_cast<float>(values[3]));
    return true;
}

// Whether an object's name was given to the file of this name, or to a further use of it.
bool sameFile(std::string_view objectName, std::string_view file) {
    if (!textStartsNoCase(objectName, file)) return false;
    objectName.remove_prefix(file.size());
    return objectName.empty() ||
           (objectName[0] == '-' &&
            objectName.find_first_not_of("0123456789", 1) == std::string_view::npos);
}

SceneObjectInfo Reader::nameObject(std::string_view line,
                                   const std::vector<SceneObjectInfo>& earlier) {
    std::string_view file = wordsOf(line)[1];
    file.remove_prefix(file.find_last_of("/\\") + 1);
    SceneObjectInfo info;
    int uses = 0;
    for (size_t i = 0; i < earlier.size(); ++i) {
        if (!sameFile(earlier[i].name, file)) continue;
        if (uses++ == 0) info.cloneOf = static_cast<int>(i);
    }
    info.name = uses ? str(file) + "-" + std::to_string(uses) : str(file);
    return info;
}

bool Reader::readObjects(Scene& scene) {
    std::vector<SceneObjectInfo> info;
    while (toNextObject())
        if (!readObject(scene, info)) return false;

    const int count = static_cast<int>(info.size());
    for (int i = 0; i < count; ++i) {
        // An object that hangs on itself, by whatever detour, hangs on the root.
        int& parent = info[static_cast<size_t>(i)].parentIndex;
        int ancestor = parent;
        for (int steps = 0; ancestor >= 0 && steps <= count; ++steps)
            ancestor = ancestor < count && ancestor != i
                           ? info[static_cast<size_t>(ancestor)].parentIndex
                           : count;
        if (ancestor >= 0) parent = -1;
    }
    scene.info = std::make_shared<std::vector<SceneObjectInfo>>(std::move(info));
    sceneAttachObjects(scene);
    return true;
}

bool Reader::readObject(Scene& scene, std::vector<SceneObjectInfo>& info) {
    const std::string_view line = next();
    if (wordsOf(line).size() < 2) return fail("Error parsing object line, got " + str(line));
    const SceneObjectLoader& load = sceneGetObjectLoader();
    if (!load) return fail("No load object function given to anim loader");

    SceneObjectInfo object = nameObject(line, info);
    Object3D* node;
    if (object.cloneOf >= 0) {
        node = objectClone(scene.objects[static_cast<size_t>(object.cloneOf)]);
    } else if (line.starts_with("LoadObject")) {
        node = load(folder_ + "obj/" + object.name, pool_, 0, 0, 0);
    } else {
        node = objectCreate();
    }
    if (!node) return fail("Couldn't find object " + object.name);
    node->userData = static_cast<intptr_t>(info.size());
    scene.objects.push_back(node);
    readParent(object);
    info.push_back(std::move(object));
    return true;
}

void Reader::readParent(SceneObjectInfo& info) {
    constexpr std::string_view ends[] = {"AddLight", "ShowCamera", "AmbientColor", "AmbIntensity"};
    while (!peek().empty() && !isObject(peek())) {
        const std::string_view line = next();
        if (std::any_of(std::begin(ends), std::end(ends),
                        [&](std::string_view end) { return line.starts_with(end); }))
            return;
        const auto words = wordsOf(line);
        if (words.size() >= 2 && words[0] == "ParentObject")
            info.parentIndex = frameOf(words[1]) - 1;
    }
}

bool Reader::readMotions(const Scene& scene, SceneAnimation& animation) {
    const int count = scene.objectCount();
    animation.tracks = std::make_shared<std::vector<SceneTrack>>(scene.objects.size());
    std::vector<SceneObjectInfo> seen;
    while (toNextObject()) {
        const std::string_view line = next();
        if (static_cast<int>(seen.size()) >= count)
            return fail(
                textFormat("Too many objects! %d %d", static_cast<int>(seen.size()) + 1, count));
        if (wordsOf(line).size() < 2) return fail("bad object load line, got " + str(line));
        seen.push_back(nameObject(line, seen));

        const std::string& name = seen.back().name;
        const auto& info = *scene.info;
        const auto found = std::find_if(info.begin(), info.end(), [&](const SceneObjectInfo& each) {
            return textEqualNoCase(each.name, name);
        });
        if (found == info.end()) return fail("couldn't find object name " + name);
        SceneTrack& track = (*animation.tracks)[static_cast<size_t>(found - info.begin())];
        if (!readMotion(track, animation.frameCount)) return false;
    }
    if (static_cast<int>(seen.size()) == count) return true;
    logLine("Object count mismatch relative to other animations.");
    return false;
}

bool Reader::readMotion(SceneTrack& track, int frameCount) {
    const double scale = objectGetLoadScale();
    while (!peek().empty() && !isObject(peek())) {
        const std::string_view line = next();
        const auto words = wordsOf(line);
        if (line.starts_with("PivotPoint")) {
            if (words.size() < 4) return fail("badly formed pivot line " + str(line));
            for (int axis = 0; axis < 3; ++axis)
                track.pivot[axis] =
                    static_cast<float>(numberOf(words[static_cast<size_t>(axis) + 1]) / scale);
        }
        if (!line.starts_with("ObjectMotion")) continue;

        std::vector<FileKey> keys;
        if (!readKeys(keys)) return false;
        track.keys = joinKeys(keys, frameCount);
        const std::string_view end = next();
        if (!textStartsNoCase(end, "EndBehavior"))
            return fail("ObjectMotion: Expecting EndBehavior, got " + str(end));
        const auto endWords = wordsOf(end);
        track.repeats = endWords.size() >= 2 && textLeadingInt(endWords[1]) == 2;
        return true;
    }
    return true;
}

bool Reader::readKeys(std::vector<FileKey>& keys) {
    const double scale = objectGetLoadScale();
    const std::string_view channels = next();
    if (textTrim(channels) != "9")
        return fail("Badly formed objectmotion section, got " + str(channels));
    for (int left = textLeadingInt(textTrim(next())); left > 0; --left) {
        const std::string_view place = next(), timing = next();
        const auto values = wordsOf(place), times = wordsOf(timing);
        if (values.size() < 9 || times.size() < 5)
            return fail("Not enough data in motion line " +
                        str(values.size() < 9 ? place : timing));
        FileKey key;
        key.frame = frameOf(times[0]);
        key.linear = times[1].starts_with('1');
        for (size_t axis = 0; axis < 3; ++axis) key.value[axis] = numberOf(values[axis]) / scale;
        key.value[SceneKey::heading] = numberOf(values[3]) * radians;
        key.value[SceneKey::pitch] = numberOf(values[4]) * radians;
        key.value[SceneKey::bank] = numberOf(values[5]) * radians;
        // Time only goes forward: a later line replaces those whose frame it doesn't pass.
        while (!keys.empty() && keys.back().frame >= key.frame) keys.pop_back();
        keys.push_back(key);
    }
    return true;
}

}  // namespace

Scene* sceneReadText(Scene* scene, std::string_view text, std::string_view folder,
                     std::string_view pool, std::string& fatal) {
    Reader reader(text, folder, pool, fatal);
    if (scene && !scene->objects.empty()) return reader.read(*scene) ? scene : nullptr;
    auto created = std::make_unique<Scene>();
    if (!reader.read(*created)) return nullptr;
    if (!scene) return created.release();
    std::swap(scene->root, created->root);
    std::swap(scene->objects, created->objects);
    std::swap(scene->info, created->info);
    std::swap(scene->animations, created->animations);
    std::swap(scene->currentAnimation, created->currentAnimation);
    return scene;
}
