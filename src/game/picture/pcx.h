// PCX pictures of 256 colours.
#pragma once

#include "game/picture/images.h"

// The palette gets 8-bit values, all 255 when the file has none. An empty picture when the file is
// missing, damaged or something else.
Image pcxRead8(const GamePath& path, ImagePalette& palette);
RgbImage imagePcxToRgb(const GamePath& path);
