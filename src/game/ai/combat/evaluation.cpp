#include "game/ai/combat/evaluation.h"

#include "base/notyet.h"

float shipDetectionLevel(const Ship*, const Ship*, bool) {
    NOT_YET();
    return {};
}
