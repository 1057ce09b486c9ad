// What the player feels in a force-feedback stick. Without one, all of this does nothing.
//
// The effects 0 to 7 are those of "zr.ffe"; 8 is the pull of the tractor beam. Results are 0, or
// negative after a failure.
#pragma once

int FFInit();
void FFShutdown();
bool FFIsActive();

int FFPlayEffect(int effect);
int FFPlayEffectLoop(int effect);
void FFStopEffect(int effect);
int FFPlayEffectGain(int effect, int gain);  // 0 to 10,000
int FFPlayEffectTime(int effect, double seconds);
int FFPlayCollisionEffect(int gain);
int FFPlayCollisionTimed(int gain, double seconds);
int FFUpdateTractor(int x, int y);
