#include "game/ai/power/preview.h"

#include "base/notyet.h"

PowerPreview powerPreview(Ship*, Ship*, PowerMode, double budget) {
    NOT_YET();
    return {.left = budget};
}
