#include "game/core/events.h"

#include "base/state.h"
#include "game/core/clock.h"
#include "game/core/debug.h"

#include <algorithm>
#include <iterator>
#include <list>

namespace {

struct Event {
    uint64_t serial;
    std::function<void()> callback;
    int64_t due;  // game milliseconds
    const char* file;
    int line;
    uint64_t order;  // of its coming in: a run leaves what came after it began
    bool deleted = false, rescheduled = false;  // while it runs
};
using Events = std::list<Event>;

struct Timed {
    Events pending;  // earliest first
    Events added;    // while others run
    Events running;  // an event may show a screen whose ticks run further events
    uint64_t serial = 0, order = 0;
    int64_t pausedAt = 0;
    bool paused = false;
};
ProgramState<Timed> timed;

int64_t now() { return timed->paused ? timed->pausedAt : clockGetGameTimeLong(); }

Events::iterator find(Events& events, TimedEvent event) {
    return std::find_if(events.begin(), events.end(),
                        [event](const Event& one) { return one.serial == event.serial(); });
}

// Moves an event to its place among the pending ones: behind those that are due at the same time.
void insertPending(Events& from, Events::iterator event) {
    const auto place = std::find_if(timed->pending.begin(), timed->pending.end(),
                                    [event](const Event& one) { return one.due > event->due; });
    timed->pending.splice(place, from, event);
}

void insert(Events& from, Events::iterator event) {
    if (timed->running.empty())
        insertPending(from, event);
    else
        timed->added.splice(timed->added.begin(), from, event);
}

void run(Events::iterator event) {
    timed->running.splice(timed->running.begin(), timed->pending, event);
    if (event->callback) event->callback();
    Events done;
    done.splice(done.begin(), timed->running, event);
    if (event->rescheduled && !event->deleted) {
        event->rescheduled = false;
        timed->added.splice(timed->added.begin(), done, event);
    }
}

void takeInAdded() {
    while (!timed->added.empty()) insertPending(timed->added, timed->added.begin());
}

void dump(DbFile* file, const char* list, const Event& event) {
    const int64_t time = now();
    dbfPrintf(file, "%s: %s,%d time %d (%f)\n", list, event.file, event.line,
              static_cast<int>(event.due),
              static_cast<double>(static_cast<float>(event.due - time) / 1000.0f));
}

}  // namespace

void eventInit() {}

TimedEvent eventAdd(std::function<void()> callback, int delayMs, CallPlace where) {
    Events one;
    one.push_back({++timed->serial, std::move(callback), now() + delayMs, where.file, where.line,
                   ++timed->order});
    const TimedEvent event(timed->serial);
    insert(one, one.begin());
    return event;
}

void eventReschedule(TimedEvent event, int delayMs, CallPlace where) {
    for (Events* events : {&timed->pending, &timed->added, &timed->running}) {
        const auto it = find(*events, event);
        if (it == events->end()) continue;
        it->due = now() + delayMs;
        it->file = where.file;
        it->line = where.line;
        it->order = ++timed->order;
        if (events == &timed->running)
            it->rescheduled = true;
        else
            insert(*events, it);
        return;
    }
}

void eventDelete(TimedEvent event) {
    if (const auto it = find(timed->running, event); it != timed->running.end()) {
        it->deleted = true;
        return;
    }
    for (Events* events : {&timed->pending, &timed->added}) {
        const auto it = find(*events, event);
        if (it == events->end()) continue;
        Events gone;  // what the function owns may come back here when it goes
        gone.splice(gone.begin(), *events, it);
        return;
    }
}

bool eventIsPending(TimedEvent event) {
    return !event || find(timed->pending, event) != timed->pending.end() ||
           find(timed->added, event) != timed->added.end();
}

void eventRunDue() {
    if (timed->paused) return;
    takeInAdded();
    const int64_t time = now();
    const uint64_t newest = timed->order;
    while (!timed->paused) {
        const auto event =
            std::find_if(timed->pending.begin(), timed->pending.end(),
                         [=](const Event& one) { return one.due > time || one.order <= newest; });
        if (event == timed->pending.end() || event->due > time) break;
        run(event);
    }
    takeInAdded();
}

void eventPause(bool pause) {
    if (pause == timed->paused) return;
    const int64_t time = clockGetGameTimeLong();
    if (!pause)
        for (Events* events : {&timed->pending, &timed->added, &timed->running})
            for (Event& event : *events) event.due += time - timed->pausedAt;
    timed->pausedAt = time;
    timed->paused = pause;
}

void eventFreeAll() {
    for (Event& event : timed->running) event.deleted = true;
    Events gone;
    gone.splice(gone.begin(), timed->pending);
    gone.splice(gone.begin(), timed->added);
}

void eventDump(DbFile* file) {
    for (const Event& event : timed->pending) dump(file, "EVENT", event);
    for (const Event& event : timed->added) dump(file, "NEWEVENTS", event);
}
