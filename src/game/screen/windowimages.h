// Pictures in named windows: 8-bit images, scaled, framed, transparent, or blended by a mask.
//
// Whole-window operations and those on a rectangle act on the current window; all of them cut what
// lies beside the window or beside the picture. Nothing reaches the screen until a refresh.
#pragma once

#include "Wbx/draw.h"

#include <cstdint>
#include <span>
#include <string_view>

// ---- The whole current window ----

int nwinDisplay(std::string_view file);     // in the colours of the game's palette
int nwinDisplayRaw(std::string_view file);  // pixels as they are stored
int nwinDisplayImage(std::string_view file);
// The picture in its own colours, and with colour tables that choose none of the 256 entries where
// the mask is not 0. While it is copied, only those entries are lit, or none without a mask.
int nwinDisplayMasked(std::string_view file, std::span<const uint8_t> mask);
int nwinCopyImage(const uint8_t* pixels, int width, int height, int pitch);

// ---- A rectangle of it, in window pixels ----

int nwinDrawImageFile(std::string_view file, int x, int y, int width, int height);
int nwinDrawImageFileScaled(std::string_view file, int x, int y, int width, int height);
int nwinBlit(const uint8_t* pixels, int pitch, int rows, int x, int y, int width, int height);
int nwinBlitTransparent(const uint8_t* pixels, int pitch, int rows, int x, int y, int width,
                        int height);
int nwinBlitScaled(const uint8_t* pixels, int sourceWidth, int sourceHeight, int x, int y,
                   int width, int height);

// ---- Plain images ----

struct ImagePart {
    const uint8_t* first;
    int width, height, pitch;
};
struct ImageTarget {
    uint8_t* first;
    int width, height;
};

// Copies to a place in another image and cuts what lies beside it.
void imageCopyCut(const ImagePart& image, const ImageTarget& target, int x, int y,
                  DrawCopy copy = drawCopy);
void imageScale(uint8_t* destination, int width, int height, const uint8_t* source, int sourceWidth,
                int sourceHeight);
void imageScaleCopy(uint8_t* destination, int width, int height, int pitch, const uint8_t* source,
                    int sourceWidth, int sourceHeight, int sourcePitch);
void imageCopyCentred(uint8_t* destination, int width, int height, const uint8_t* source,
                      int sourceWidth, int sourceHeight);

// Draws a sprite over a background (pitch = width), as its mask stream says: runs that are left
// out, copied or blended. A damaged stream ends the drawing.
void imageRleDecode(const uint8_t* colors, int width, int height, int colorPitch,
                    const uint8_t* background, std::span<const uint8_t> mask, uint8_t* destination,
                    int pitch);
// The same for a part of it: right and bottom lie outside.
void imageRleBlend(const uint8_t* colors, int width, const uint8_t* background,
                   std::span<const uint8_t> mask, uint8_t* destination, int pitch, int left,
                   int top, int right, int bottom);

// Fills an image from a frame of 3 x 3 cells: corners once, edges and middle repeated.
void nwinFill3x3(const uint8_t* source, int sourceWidth, int sourceHeight, uint8_t* destination,
                 int width, int height);

// ---- Movies: 1 when it started ----

int nwinSetMovieFlags(int flags);
int nwinPlayMovie(std::string_view file);
int nwinPlayMovieAt(std::string_view file, int x, int y, int width, int height);
void nwinStopMovie();
