#include "tools/stage/stage.h"

#include "base/log.h"
#include "base/text.h"
#include "game/shell/gamemain.h"
#include "platform/directsound.h"
#include "platform/fakes.h"
#include "platform/fakesockets.h"
#include "platform/files.h"
#include "platform/rasteriser.h"
#include "tools/formats/files.h"
#include "tools/script/assembler.h"
#include "tools/stage/recorder.h"
#include "tools/stage/testpilot.h"
#include "Wbx/database.h"
#include "Wbx/entry.h"
#include "Wbx/input.h"

#include <algorithm>
#include <cstdlib>

namespace fs = std::filesystem;

namespace {

constexpr double fillAhead = 0.25;    // seconds before a picture: some effects use earlier frames
constexpr double endingSeconds = 10;  // for a game that was asked to end

fs::path buildFolder() { return fs::path(programFile()).parent_path(); }
fs::path scenesFolder() { return buildFolder() / "sources/scenes/"; }

class SilentCard final : public SoundMixer {
    bool open(int rate) override {
        SoundMixer::open(rate);
        runSilently();
        return true;
    }
};

// A window whose frames move the clock.
class StageWindow final : public FakeWindow {
public:
    std::function<void()> onPump, onFrame;
    bool keeps = false;
    Picture32 picture;

private:
    bool open(std::string_view text) override {
        screenSetPresenter(this);
        return FakeWindow::open(text);
    }
    void close() override {
        screenSetPresenter(nullptr);
        FakeWindow::close();
    }
    void pump() override {
        onPump();
        Sockets::get().pump();
        FakeWindow::pump();
    }
    void show(const ScreenPicture& screen) override {
        if (keeps) picture = toPicture32(screen);
    }
    void pace() override {
        onFrame();
        flipped_ = true;
    }
    void frameWait() override {
        if (std::exchange(flipped_, false)) return;
        if (keeps) screenShowChanges();
        onFrame();
    }

    bool flipped_ = false;
};

class CuedInput final : public FakeInput {
public:
    std::function<void()> onRead;

private:
    size_t readKeys(std::span<KeyChange> changes) override {
        if (onRead) onRead();
        return FakeInput::readKeys(changes);
    }
};

// Thrown through a game that won't end.
struct Stuck {};

}  // namespace

struct Stage::Set {
    fs::path root, script;
    Cues list;
    CuedInput input;
    TestPilot pilot;
    std::multimap<double, std::function<void()>> actions;
    std::multimap<double, std::function<void(const Picture32&)>> shots;
    std::vector<std::function<void()>> eachFrame;
    std::string switches;
    std::shared_ptr<Recorder> recorder;
    bool fillsAlways = false, cutShort = false;
    int frameRate = 60, actionsLeft = 0;
    uint64_t start = 0;
    SceneVerdict verdict;

    Set(const std::string& source, const fs::path& path, const std::string& cues) : script(path) {
        std::string name = (fs::temp_directory_path() / "sceneXXXXXX").string();
        if (!mkdtemp(name.data())) std::abort();
        root = name;
        const make::AssembledScript code = make::assembleScript(source, path.string());
        if (!code.error.empty()) fail(code.error);
        put("user/scripts/main.int", code.code);
        list = readCues(cues);
        if (!list.error.empty())
            fail(fs::path(path).replace_extension(".keys").string() + ':' + list.error);
    }
    ~Set() { fs::remove_all(root); }

    void fail(std::string_view reason) {
        if (verdict.failure.empty()) verdict.failure = reason;
    }
    void put(const fs::path& name, std::span<const uint8_t> bytes) {
        if (!make::writeFile(root / name, bytes)) fail(name.string() + " can't be written");
    }
    double seconds() const {
        return static_cast<double>(Clock::get().microseconds() - start) / 1e6;
    }

    void prepare() {
        put("settings.txt", bytesOf(textFormat("xRes = %d\nyRes = %d\n", list.width, list.height)));
        std::string options;
        for (const std::string& line : list.options) options += line + '\n';
        if (!options.empty()) put("user/options.cfg", bytesOf(options));
        if (list.gamepad) input.joysticks[0] = {{true, true}, {32767, 32767, 32767}};
        schedule(list.cues, 0);
        if (list.testPilot) actions.emplace(0, [this] { askPilot(); });
    }

    // Returns when the last of them is due.
    double schedule(const std::vector<Cue>& cues, double from) {
        double last = from;
        for (const Cue& cue : cues) {
            actions.emplace(from + cue.second, [this, cue] { cue.act(input); });
            last = std::max(last, from + cue.second);
        }
        return last;
    }

    void askPilot() {
        const Cues moves = readCues(pilot.look());
        if (!moves.error.empty()) fail("the test pilot: " + moves.error);
        const double now = seconds();
        actions.emplace(std::max(schedule(moves.cues, now), now + 0.1), [this] { askPilot(); });
    }

    void runDueActions() {
        while (!actions.empty() && actions.begin()->first <= seconds())
            actions.extract(actions.begin()).mapped()();
    }

    void endFrame(StageWindow& window) {
        while (!shots.empty() && shots.begin()->first <= seconds() && window.picture.width > 0)
            shots.extract(shots.begin()).mapped()(window.picture);
        ++verdict.frames;
        const uint64_t rate = static_cast<uint64_t>(frameRate);
        const uint64_t passed = Clock::get().microseconds() - start;
        const uint64_t next = ((passed * rate / 1'000'000 + 1) * 1'000'000 + rate - 1) / rate;
        Clock::get().sleepMicroseconds(next - passed);
        if (recorder) recorder->listen();

        window.keeps = !shots.empty() && shots.begin()->first - fillAhead <= seconds();
        rasterSetResting(!window.keeps && !fillsAlways);
        if (seconds() > list.limit + endingSeconds) throw Stuck{};
        if (seconds() <= list.limit || inputQuitRequested()) return;
        fail(textFormat("it hasn't ended after %g seconds", list.limit));
        inputRequestQuit();
    }

    void hear(Complaint kind, std::string_view text) {
        verdict.told.append(text) += '\n';
        fail(kind == Complaint::scriptError ? "script error: " + std::string(text) : text);
        if (kind == Complaint::scriptError) inputRequestQuit();
    }

    // The script tells its verdict in a file, a line for each thing that it has to say.
    void readVerdict() {
        const std::string said = make::readText(root / "user/verdict.txt");
        bool passed = cutShort;
        for (const auto line : textSplit(said, '\n')) {
            if (line == "passed") passed = true;
            if (line.starts_with("failed: ")) fail(line.substr(8));
            if (line.starts_with("note: ")) verdict.notes.emplace_back(line.substr(6));
        }
        if (!passed) fail("it has ended without a verdict");
    }

    SceneVerdict perform() {
        if (!verdict.failure.empty()) return verdict;
        prepare();
        const char* const data = std::getenv("VARKESH_DATA");
        FolderFiles files({root, root / "user", data ? fs::path(data) : buildFolder() / "data"});
        const Installed<Files> installedFiles(files);
        logSetListener([this](Complaint kind, std::string_view text) { hear(kind, text); });
        start = Clock::get().microseconds();
        try {
            if (!WinMain(switches, gameMain)) fail("the game didn't start");
        } catch (const ProcessExit& exit) {
            fail(textFormat("the game gave up with code %d", exit.code));
        } catch (const Stuck&) {
            fail("the game doesn't end");
        }
        verdict.gameSeconds = seconds();
        logSetListener({});
        Window::get().close();
        dbCloseAll();
        readVerdict();
        return verdict;
    }
};

Stage::Stage(std::string_view scene) {
    fs::path path = scene;
    if (path.extension() != ".script") path = scenesFolder() / (std::string(scene) + ".script");
    set_ = std::make_unique<Set>(make::readText(path), path,
                                 make::readText(fs::path(path).replace_extension(".keys")));
    if (!fs::exists(path)) set_->verdict.failure = "there is no " + path.string();
}
Stage::Stage(Source source)
    : set_(std::make_unique<Set>(source.text, scenesFolder() / "test.script", source.cues)) {
    set_->switches = source.switches;
}
Stage::~Stage() = default;

void Stage::at(double second, std::function<void()> action) {
    ++set_->actionsLeft;
    set_->actions.emplace(second, [this, action] {
        --set_->actionsLeft;
        action();
    });
}
void Stage::everyFrame(std::function<void()> action) {
    set_->eachFrame.push_back(std::move(action));
}
void Stage::shoot(double second, std::function<void(const Picture32&)> take) {
    set_->shots.emplace(second, std::move(take));
}
void Stage::fillAlways() { set_->fillsAlways = true; }
void Stage::record(std::shared_ptr<Recorder> recorder) { set_->recorder = std::move(recorder); }
void Stage::setFrameRate(int frames) { set_->frameRate = frames; }
void Stage::endAt(double second) {
    set_->actions.emplace(second, [this] {
        set_->cutShort = true;
        inputRequestQuit();
    });
}
void Stage::needsNoVerdict() { set_->cutShort = true; }
void Stage::put(std::string_view name, std::string_view content) {
    set_->put(fs::path("user") / name, bytesOf(content));
}
void Stage::keep(std::string_view folder, const fs::path& place) {
    std::error_code error;
    fs::create_directories(place, error);  // without it, the game tells that it can't save
    fs::create_directory_symlink(place, userFolder() / folder, error);
    if (error) set_->fail(place.string() + ": " + error.message());
}
fs::path Stage::beside(std::string_view extension) const {
    return fs::path(set_->script).replace_extension(extension);
}
fs::path Stage::userFolder() const { return set_->root / "user"; }
std::string Stage::written(std::string_view name) const {
    return make::readText(userFolder() / name);
}

double Stage::seconds() const { return set_->seconds(); }
FakeInput& Stage::input() { return set_->input; }
const SceneVerdict& Stage::verdictSoFar() const { return set_->verdict; }

SceneVerdict Stage::run() {
    FakeClock clock;
    FakeSockets sockets;
    const Installed<Clock> installedClock(clock);
    const Installed<Sockets> installedSockets(sockets);
    return runLive();
}

SceneVerdict Stage::runLive() {
    StageWindow window;
    FakeProcess process;
    SilentCard silentCard;
    DirectSound& card = set_->recorder ? static_cast<DirectSound&>(*set_->recorder) : silentCard;
    const Installed<Window> installedWindow(window);
    const Installed<DirectInput> installedInput(set_->input);
    const Installed<Process> installedProcess(process);
    const Installed<DirectSound> installedCard(card);

    Set& set = *set_;
    int lastFrame = -1, idlePumps = 0;
    window.onFrame = [&] {
        idlePumps = 0;
        set.endFrame(window);
    };
    window.onPump = [&] {
        // For a script that loops without end time has to pass, though it draws nothing.
        constexpr int mostInAFrame = 100;
        if (++idlePumps > mostInAFrame) set.endFrame(window);
        set.runDueActions();
        if (std::exchange(lastFrame, set.verdict.frames) == set.verdict.frames) return;
        for (const auto& action : set.eachFrame) action();
    };
    window.keeps = !set.shots.empty();
    set.perform();
    rasterSetResting(false);
    for (const std::string& box : process.errors) set.verdict.told += box + '\n';
    if (set.actionsLeft > 0) set.fail("it has ended before all that the test wanted was done");
    if (!set.shots.empty())
        set.fail(textFormat("there is no picture of second %g", set.shots.begin()->first));
    return set.verdict;
}

SceneVerdict Stage::play() {
    std::optional<Installed<DirectInput>> cued;
    if (!set_->list.cues.empty() || set_->list.testPilot) cued.emplace(set_->input);
    set_->input.onRead = [this] { set_->runDueActions(); };
    needsNoVerdict();
    return set_->perform();
}
