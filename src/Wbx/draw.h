// Drawing on 8-bit images: lines, fills, copies and a few effects on palette indices.
//
// An image is a pointer to its first pixel and a pitch, the bytes from one row to the next.
// Nothing here clips: callers pass what lies inside their image. Copies are the inner loop of
// every window refresh.
#pragma once

#include <cstdint>
#include <vector>

// A small picture that is repeated to fill an area.
struct FillTexture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

void drawLine(uint8_t* buffer, int pitch, int x1, int y1, int x2, int y2, uint8_t color);
void drawRectangle(uint8_t* buffer, int pitch, int x1, int y1, int x2, int y2, uint8_t color);
// Light above and left, dark below and right.
void drawBevel(uint8_t* buffer, int pitch, int x1, int y1, int x2, int y2, uint8_t light,
               uint8_t dark);
void drawCircle(uint8_t* buffer, int pitch, int x, int y, int radius, uint8_t color);
void drawFill(uint8_t* destination, int width, int height, int pitch, uint8_t color);
void drawTextureFill(uint8_t* destination, int width, int height, int pitch,
                     const FillTexture& texture, int originX, int originY);

void drawScaled(const uint8_t* source, int sourceWidth, int sourceHeight, int sourcePitch,
                uint8_t* destination, int width, int height, int pitch);
// Leaves out source pixels of colour 0, as all the transparent copies do.
void drawScaledTransparent(const uint8_t* source, int sourceWidth, int sourceHeight,
                           int sourcePitch, uint8_t* destination, int width, int height, int pitch);

// How a transparent window is copied over what lies below it; drawCopy and drawCopyTransparent
// have this form.
using DrawCopy = void (*)(const uint8_t* source, int width, int height, int sourcePitch,
                          uint8_t* destination, int pitch);
void drawCopy(const uint8_t* source, int width, int height, int sourcePitch, uint8_t* destination,
              int pitch);
void drawCopyTransparent(const uint8_t* source, int width, int height, int sourcePitch,
                         uint8_t* destination, int pitch);
// Copies where the mask is not 0.
void drawCopyMasked(const uint8_t* source, int width, int height, int sourcePitch,
                    const uint8_t* mask, int maskPitch, uint8_t* destination, int pitch);
void drawCopyMaskedTransparent(const uint8_t* source, int width, int height, int sourcePitch,
                               const uint8_t* mask, int maskPitch, uint8_t* destination, int pitch);
// Right becomes left; colour 0 is left out.
void drawCopyMirrored(const uint8_t* source, int width, int height, int sourcePitch,
                      uint8_t* destination, int pitch);

void drawBrighten(uint8_t* buffer, int width, int height, int pitch);
void drawSwapColors(uint8_t* buffer, int width, int height, int pitch, uint8_t a, uint8_t b);
// Draws a line of one pixel round every shape that stands out from colour 0.
void drawOutline(uint8_t* image, int width, int height, int pitch, uint8_t color);

void copyRect(uint8_t* destination, int pitch, const uint8_t* source, int sourcePitch, int width,
              int height);
void copyRectTransparent(uint8_t* destination, int pitch, const uint8_t* source, int sourcePitch,
                         int width, int height);

// Whether the processor copies eight bytes at once; asked once, by the first video mode.
int cpuHasMmx();
