#include "Wbx/record.h"

#include "base/state.h"
#include "platform/clock.h"
#include "platform/window.h"
#include "Wbx/input.h"
#include "Wbx/keyboard.h"
#include "Wbx/mouse.h"

#include <cstdlib>
#include <utility>

namespace {

constexpr size_t bufferSize = 4095;
constexpr uint32_t clockTolerance = 5;  // ms
// A pause in a recording; a longer one comes from a damaged file.
constexpr uint32_t longestWait = 1000;  // ms

struct Recorder {
    uint32_t mode = recordModeIdle;
    std::vector<RecordedInputEvent> events;  // playback: loaded ones, `next` is the next to play
    size_t next = 0;
    DbFilePtr file;
    uint32_t startTime = 0, elapsed = 0, frame = 0;
    int options = 0, activeOptions = 0;
    PlaybackEnd reason = PlaybackEnd::ranOut;
    PlaybackEndCallback endCallback;
    int savedLayout = kbEnglish;
    RecordedInputEvent lastPlayed;
    bool exitHookRegistered = false;
};
ProgramState<Recorder> recorder;

void waitForButtonUp() {
    mouseUpdate();
    while (mouseIsButtonDown() && !mouseIsHidden() && !mouseIsFrozen() && !inputQuitRequested()) {
        inputPumpMessages();
        frameWait();
        mouseWasSeen();  // by nobody: the release is what counts
        mouseUpdate();
    }
}

void add(int type, int value1, int value2, int value3) {
    if (recorder->events.size() >= bufferSize) return;
    recorder->events.push_back({type, recorder->elapsed, recorder->frame, value1, value2, value3});
}

bool load() {
    recorder->events.clear();
    recorder->next = 0;
    RecordedInputEvent event;
    while (recorder->events.size() <= bufferSize && inputRecordReadEvent(event, recorder->file))
        recorder->events.push_back(event);
    return !recorder->events.empty();
}

void end() {
    const uint32_t mode = std::exchange(recorder->mode, recordModeIdle);
    if (mode == recordModeRecording) inputRecordFlush();
    recorder->file.reset();
    recorder->events.clear();
    if (mode != recordModePlayback) return;
    kbSetLayout(recorder->savedLayout);
    // The callback may start the next playback.
    const PlaybackEndCallback callback = std::exchange(recorder->endCallback, nullptr);
    if (callback) callback(static_cast<int>(recorder->reason));
}

// When the program ends in the middle of a recording, what it has goes into the file.
void finishAtExit() {
    inputRecordStop();
    if (recorder->mode != recordModeIdle) inputRecordUpdate();
}

void playStart(const RecordedInputEvent& event) {
    recorder->mode = recordModeIdle;  // the mouse is read for this moment
    recorder->savedLayout = kbGetLayout();
    kbSetLayout(event.value3);
    waitForButtonUp();
    recorder->mode = recordModePlayback;
    mouseHideCursor();
    mouseSetPosition(event.value1, event.value2);
    mouseShowCursor();
    kbFlush();
    recorder->activeOptions = recorder->options;
    recorder->startTime = tickCount();
    recorder->frame = 0;
}

// True when the mouse was moved.
bool play(const RecordedInputEvent& event) {
    recorder->elapsed = timerElapsed(recorder->startTime);
    const auto late = static_cast<int32_t>(recorder->elapsed - event.time);
    if (std::abs(static_cast<int64_t>(late)) > clockTolerance)
        recorder->startTime += static_cast<uint32_t>(late);
    if (event.type == RecordedInputEvent::start) playStart(event);
    if (event.type == RecordedInputEvent::key) kbKeyEvent(static_cast<uint16_t>(event.value1));
    if (event.type == RecordedInputEvent::mouse)
        mouseMove(event.value1, event.value2, event.value3);
    recorder->lastPlayed = event;
    return event.type == RecordedInputEvent::mouse;
}

// Spreads the polls between two events evenly over the recorded time.
void keepPace(const RecordedInputEvent& next) {
    const RecordedInputEvent& last = recorder->lastPlayed;
    if (next.frame <= last.frame || next.time <= last.time) return;
    const uint64_t polls = recorder->frame - last.frame;
    const uint64_t due =
        last.time + uint64_t{next.time - last.time} * polls / (next.frame - last.frame);
    recorder->elapsed = timerElapsed(recorder->startTime);
    if (due > recorder->elapsed)
        sleepMilliseconds(
            static_cast<uint32_t>(std::min<uint64_t>(due - recorder->elapsed, longestWait)));
}

int playBack() {
    if (recorder->next >= recorder->events.size() && !load()) {
        inputRecordStop();
        return 0;
    }
    keepPace(recorder->events[recorder->next]);
    ++recorder->frame;
    bool moved = false;
    while (recorder->next < recorder->events.size() &&
           recorder->events[recorder->next].frame <= recorder->frame)
        moved |= play(recorder->events[recorder->next++]);
    return moved ? 3 : 0;
}

}  // namespace

int inputRecordStart(std::string_view name) {
    if (recorder->mode != recordModeIdle || name.empty()) return 0;
    recorder->file = dbfOpen(name, "wb");
    if (!recorder->file) return 0;
    if (!std::exchange(recorder->exitHookRegistered, true)) std::atexit(finishAtExit);
    recorder->events.clear();
    recorder->elapsed = recorder->frame = 0;
    waitForButtonUp();
    int x, y;
    mouseGetPosition(x, y);
    add(RecordedInputEvent::start, x, y, kbGetLayout());
    recorder->frame = 1;
    recorder->startTime = tickCount();
    kbFlush();
    recorder->mode = recordModeRecording;
    return 1;
}

int inputPlaybackStart(std::string_view name, int options, PlaybackEndCallback callback) {
    if (recorder->mode != recordModeIdle || name.empty()) return 0;
    recorder->file = dbfOpen(name, "rb");
    if (!recorder->file || !load()) {
        recorder->file.reset();
        return 0;
    }
    waitForButtonUp();
    kbFlush();
    recorder->options = options;
    recorder->endCallback = std::move(callback);
    recorder->reason = PlaybackEnd::ranOut;
    recorder->activeOptions = 0;
    recorder->frame = recorder->elapsed = 0;
    recorder->startTime = tickCount();
    recorder->savedLayout = kbGetLayout();
    recorder->lastPlayed = {};
    recorder->mode = recordModePlayback;
    return 1;
}

int inputRecordStop() {
    if (recorder->mode != recordModeIdle) recorder->mode |= recordStopRequested;
    kbFlush();
    return 1;
}

uint32_t inputRecordGetMode() { return recorder->mode; }

int inputRecordUpdate() {
    if (recorder->mode & recordStopRequested) {
        recorder->mode &= ~recordStopRequested;
        end();
    }
    if (recorder->mode == recordModeRecording) {
        ++recorder->frame;
        recorder->elapsed = timerElapsed(recorder->startTime);
        if (recorder->events.size() >= bufferSize) inputRecordFlush();
    }
    return recorder->mode == recordModePlayback ? playBack() : 0;
}

int inputRecordFlush() {
    if (!recorder->file) return 0;
    for (const RecordedInputEvent& event : recorder->events)
        if (!inputRecordWriteEvent(event, recorder->file)) return 0;
    recorder->events.clear();
    return 1;
}

int inputRecordWriteEvent(const RecordedInputEvent& event, DbFile* file) {
    const auto number = [&](auto value) {
        return dbfWriteBeLong(file, static_cast<uint32_t>(value)) == 0;
    };
    if (event.type < RecordedInputEvent::start || event.type > RecordedInputEvent::mouse) return 0;
    if (!number(event.type) || !number(event.time) || !number(event.frame)) return 0;
    if (event.type == RecordedInputEvent::key)
        return dbfWriteBeShort(file, static_cast<uint16_t>(event.value1)) == 0;
    return number(event.value1) && number(event.value2) && number(event.value3);
}

int inputRecordReadEvent(RecordedInputEvent& event, DbFile* file) {
    const auto number = [&](auto& value) {
        uint32_t word = 0;
        if (dbfReadBeLong(file, word) != 0) return false;
        value = static_cast<std::remove_reference_t<decltype(value)>>(word);
        return true;
    };
    event = {};
    if (!number(event.type) || !number(event.time) || !number(event.frame)) return 0;
    if (event.type == RecordedInputEvent::key) {
        uint16_t scanByte = 0;
        const bool good = dbfReadBeShort(file, scanByte) == 0;
        event.value1 = scanByte;
        return good;
    }
    if (event.type != RecordedInputEvent::start && event.type != RecordedInputEvent::mouse)
        return 0;
    return number(event.value1) && number(event.value2) && number(event.value3);
}

void inputRecordKey(uint16_t scanByte) {
    if (recorder->mode == recordModeRecording) add(RecordedInputEvent::key, scanByte, 0, 0);
}

void inputRecordMouse(int dx, int dy, int rawButtons) {
    if (recorder->mode != recordModeRecording) return;
    if (recorder->events.size() >= bufferSize) inputRecordFlush();
    add(RecordedInputEvent::mouse, dx, dy, rawButtons);
}

bool inputIsPlayingBack() { return (recorder->mode & ~recordStopRequested) == recordModePlayback; }

bool inputPlaybackInterrupt(int option) {
    if (!inputIsPlayingBack() || !(recorder->activeOptions & option)) return false;
    recorder->reason = PlaybackEnd::user;
    inputRecordStop();
    return true;
}
