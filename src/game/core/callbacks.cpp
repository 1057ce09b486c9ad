#include "game/core/callbacks.h"

#include "base/state.h"
#include "base/sweeplist.h"
#include "game/core/debug.h"
#include "game/core/frametime.h"
#include "game/script/interpret.h"

#include <algorithm>

namespace {

constexpr double shortestDelay = 1e-30;

struct ScriptCallback {
    CallbackId id;
    ProcRef procedure;
    double remaining;  // game seconds
};

struct Callbacks {
    SweepList<ScriptCallback> list;  // newest first
    CallbackId lastId = 0;
};
ProgramState<Callbacks> callbacks;

}  // namespace

CallbackId callbackAdd(ProcRef procedure, double delaySeconds) {
    const CallbackId id = ++callbacks->lastId;
    const double delay = delaySeconds > shortestDelay ? delaySeconds : shortestDelay;
    callbacks->list.addFirst({id, std::move(procedure), delay});
    return id;
}

void callbackRunDue() {
    const double step = mainGetFrameTime();  // a tick inside a procedure measures its own
    callbacks->list.forEach([step](ScriptCallback& callback) {
        callback.remaining -= step;
        if (callback.remaining > 0) return;
        // First off the list: the procedure may show a screen, and its ticks come here too.
        const ProcRef procedure = callback.procedure;
        callbacks->list.remove(&callback);
        procedure.interrupt();
    });
}

void callbackDelete(CallbackId id) {
    callbacks->list.removeIf([id](const ScriptCallback& one) { return one.id == id; });
}
void callbackDeleteAll() { callbacks->list.clear(); }
void callbackDeleteByKey(const ProcRef& procedure) {
    callbacks->list.removeIf(
        [&procedure](const ScriptCallback& one) { return one.procedure == procedure; });
}

void callbackDumpAll() {
    debugPrintLevel(4, "*** Active callbacks:  ***\n");
    callbacks->list.forEach([](ScriptCallback& callback) {
        debugPrintLevel(
            4, "Callback %s should occur in %lg seconds.\n",
            interpretProcedureName(callback.procedure.program(), callback.procedure.procedure())
                .c_str(),
            callback.remaining);
    });
    debugPrintLevel(4, "**************************\n");
}
