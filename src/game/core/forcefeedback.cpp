#include "game/core/forcefeedback.h"

#include "base/notyet.h"

int FFInit() {
    NOT_YET();
    return -1;
}

void FFShutdown() { NOT_YET(); }

bool FFIsActive() {
    NOT_YET();
    return {};
}

int FFPlayEffect(int) {
    NOT_YET();
    return {};
}

int FFPlayEffectLoop(int) {
    NOT_YET();
    return {};
}

void FFStopEffect(int) { NOT_YET(); }

int FFPlayEffectGain(int, int) {
    NOT_YET();
    return {};
}

int FFPlayEffectTime(int, double) {
    NOT_YET();
    return {};
}

int FFPlayCollisionEffect(int) {
    NOT_YET();
    return {};
}

int FFPlayCollisionTimed(int, double) {
    NOT_YET();
    return {};
}

int FFUpdateTractor(int, int) {
    NOT_YET();
    return {};
}
