// Short 8-bit animations in the FLIC format (".flc"): gauges, interface pictures.
//
// An animation is advanced against real time and decoded into a picture of its own. Its palette is
// there as screen colours too.
#pragma once

#include "Wbx/handle.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

struct FlicAnimation;

struct FlicFrame {
    uint8_t* pixels = nullptr;
    int width = 0, height = 0, stride = 0;
};

enum FlicFlag : int { flicLoop = 1, flicTransparent = 2 };  // colour 0 is left out in copies

enum FlicResult : int {
    flicOk = 0,
    flicNoAnimation = -2,
    flicReadError = -4,
    flicEnded = -5,
    flicNotDue = -6,
    flicHeld = -7,
};

int flicInit();
int flicShutdown();

int flicClose(FlicAnimation*);
using FlicPtr = Handle<FlicAnimation, flicClose>;

[[nodiscard]] FlicPtr flicLoad(std::string_view name);
// Goes back to the first frame, and from here on plays from memory.
void flicPreload(FlicAnimation*);
void flicPreloadIfFits(FlicAnimation*, int64_t limit);

int flicFramesDue(FlicAnimation*);
// Decodes what is due, and copies the last frame into the destination when it has pixels: as much
// of it as both have.
int flicRead(FlicAnimation*, const FlicFrame& destination = {});
const FlicFrame* flicGetFrame(const FlicAnimation*);
const uint16_t* flicGetPalette(const FlicAnimation*);  // 256 screen colours

void flicSetFlags(FlicAnimation*, int flags);
void flicClearFlags(FlicAnimation*, int flags);
int flicTestFlags(const FlicAnimation*, int flags);
void flicSetEndCallback(FlicAnimation*, void (*callback)(int frames, int flags));

// While something holds the animations, none of them moves.
void flicSetHold(const void* holder);
// Each animation shows its first frame and stays there.
void flicSingleStepOn();
void flicSingleStepOff();
