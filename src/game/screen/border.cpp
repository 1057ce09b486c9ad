#include "game/screen/border.h"

#include "game/screen/namedwindows.h"
#include "Wbx/draw.h"
#include "Wbx/scheme.h"

void screenBorderFill() {
    const NamedWindow* const window = nwinCurrentWindow();
    uint8_t* const buffer = nwinGetBuffer();
    if (!window || !buffer || window->width < 2 || window->height < 2) return;
    nwinFill(0, 0, 0);
    const int right = window->width - 1, bottom = window->height - 1;
    drawRectangle(buffer, window->width, 0, 0, right, bottom,
                  static_cast<uint8_t>(winsysColorIndex(colorFace)));
    const auto light = static_cast<uint8_t>(winsysColorIndex(colorLight));
    const auto dark = static_cast<uint8_t>(winsysColorIndex(colorDark));
    for (const int x : {0, right - 1})
        for (const int y : {0, bottom - 1}) {
            uint8_t* const corner = buffer + y * window->width + x;
            corner[0] = corner[window->width + 1] = light;
            corner[1] = corner[window->width] = dark;
        }
}
