// Timed events: native code that runs once the game clock has gone on by a delay.
//
// Events run in the tick, earliest first. An event that a running event adds waits for the next
// tick. While the game is paused nothing runs, and what was due in 3 seconds is still due in 3
// seconds afterwards. The function owns what it captures; a ship in it is a Ref, for the ship may
// be gone by then.
#pragma once

#include "base/callplace.h"
#include "Wbx/database.h"

#include <cstdint>
#include <functional>

// Names an event as long as it is pending; afterwards it names nothing.
class TimedEvent {
public:
    TimedEvent() = default;
    explicit TimedEvent(uint64_t serial) : serial_(serial) {}
    uint64_t serial() const { return serial_; }
    explicit operator bool() const { return serial_ != 0; }  // was ever set
    friend bool operator==(TimedEvent, TimedEvent) = default;

private:
    uint64_t serial_ = 0;
};

void eventInit();
// A delay that is used up already, 0 or below, lets the event run in the next tick.
TimedEvent eventAdd(std::function<void()> callback, int delayMs, CallPlace = CallPlace::here());
// Works on the event that is just running too: it then stays, with its function.
void eventReschedule(TimedEvent event, int delayMs, CallPlace = CallPlace::here());
void eventDelete(TimedEvent event);
bool eventIsPending(TimedEvent event);
void eventRunDue();  // once a tick
void eventPause(bool pause);
void eventFreeAll();
void eventDump(DbFile* file);  // a line for each event
