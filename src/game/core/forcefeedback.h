// What the player feels in a force-feedback stick. Without one, all of this does nothing.
//
// The effects 0 to 7 are those of "zr.ffe", by their place in it: 0 a shot, 1 and 2 a blast, 3 the
// stick's own resistance, 4 a breakdown, 5 and 6 another ship's tractor beam. 8 is the pull of the
// player's own. A place without an effect does nothing. Results are 0, or negative after a failure.
#pragma once

int FFInit();
void FFShutdown();
bool FFIsActive();          // callers ask first
void FFSetActive(bool on);  // the player's option; it stays off without a device

int FFPlayEffect(int effect);
int FFPlayEffectLoop(int effect);
void FFStopEffect(int effect);
int FFPlayEffectGain(int effect, int gain);        // 0 to 10,000
int FFPlayEffectTime(int effect, double seconds);  // 10 at most
int FFPlayCollisionEffect(int gain);
int FFPlayCollisionTimed(int gain, double seconds);
int FFUpdateTractor(int x, int y);  // where the held ship is
