// Records what the mouse and the keyboard do into a file, and plays such a file back in their
// place, poll by poll and at the same pace.
#pragma once

#include "Wbx/database.h"

#include <cstdint>
#include <functional>
#include <string_view>

// The mode word; the request is a bit beside the mode.
constexpr uint32_t recordModeRecording = 0;
constexpr uint32_t recordModePlayback = 1;
constexpr uint32_t recordModeIdle = 2;
constexpr uint32_t recordStopRequested = 0x80000000;

// What ends a playback before its time.
constexpr int playbackStopsOnKey = 0x1;
constexpr int playbackStopsOnMovement = 0x2;
constexpr int playbackStopsOnButton = 0x4;

enum class PlaybackEnd { ranOut = 1, user = 2 };
using PlaybackEndCallback = std::function<void(int reason)>;

struct RecordedInputEvent {
    enum Type : int32_t { start = 1, key = 2, mouse = 3 };
    int32_t type = 0;
    uint32_t time = 0;                           // ms since the start
    uint32_t frame = 0;                          // polls since the start
    int32_t value1 = 0, value2 = 0, value3 = 0;  // x, y, layout; scan byte; dx, dy, buttons
};

int inputRecordStart(std::string_view name);
int inputPlaybackStart(std::string_view name, int options, PlaybackEndCallback callback);
int inputRecordStop();  // carried out by the next update
uint32_t inputRecordGetMode();
int inputRecordUpdate();  // once a poll; 3 when it has moved the mouse
int inputRecordFlush();
int inputRecordWriteEvent(const RecordedInputEvent& event, DbFile* file);
int inputRecordReadEvent(RecordedInputEvent& event, DbFile* file);

// What the live devices tell the recorder.
void inputRecordKey(uint16_t scanByte);
void inputRecordMouse(int dx, int dy, int rawButtons);
bool inputIsPlayingBack();
bool inputPlaybackInterrupt(int option);  // the player ends it, if this option is armed
