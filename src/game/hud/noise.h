// Static, in bursts: over the whole screen in a cloud, and over a display whose sensors are down.
#pragma once

void hudSetScreenStaticLevel(float level);                             // 0 to 1
inline constexpr auto& hudSetMessageOption = hudSetScreenStaticLevel;  // old name
void hudDrawScreenStatic();                                            // once a frame

enum class HudStatic {
    radar,
    rearRadar,
    frontRadar,
    targetView,
    centredTargetView,
    ownPanel,
    targetPanel,
    gunneryRadar,
};
// In the shape of that display, whose place is given for 640 x 480.
void hudDrawStaticImage(HudStatic type, int x, int y, float level = 0.5f);
