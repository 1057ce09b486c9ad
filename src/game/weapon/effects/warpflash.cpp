#include "game/weapon/effects/warpflash.h"

#include "base/notyet.h"
#include "game/script/procref.h"

void warpEffectsInit() { NOT_YET(); }

void warpEffectsFree() { NOT_YET(); }

void warpFlashCreate(Ship*, bool) { NOT_YET(); }

void warpFlashUpdateAll() { NOT_YET(); }

void warpFlashDrawAll(int) { NOT_YET(); }

size_t warpFlashCount() {
    NOT_YET();
    return {};
}

void warpSetPrewarpHandler(ProcRef) { NOT_YET(); }

void warpSetCompleteHandler(ProcRef) { NOT_YET(); }

void warpSetSuccessHandler(ProcRef) { NOT_YET(); }

bool warpCheckHelmScript(Ship*) {
    NOT_YET();
    return {};
}

int warpCompleteCallback(Ship*) {
    NOT_YET();
    return {};
}

void warpPlayerCinematic(Ship*) { NOT_YET(); }

int shipWarpAITick(Ship*) {
    NOT_YET();
    return {};
}
