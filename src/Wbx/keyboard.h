// From key positions to characters, for five keyboard layouts.
//
// In the English layout letters and signs go by what stands on the player's key, so that W is W on
// a French keyboard, too. All other keys go by their place: digits need no Shift, and letters of
// another script are where Latin ones are. A text field asks for what the player really types.
//
// Presses wait in a queue together with the modifiers of that moment; kbGetKey takes the oldest
// and looks it up in the current layout. The library repeats held keys by itself.
#pragma once

#include "platform/directinput.h"

#include <cstdint>

enum KeyboardLayout { kbEnglish, kbFrench, kbGerman, kbItalian, kbSpanish, kbLayoutCount };

[[nodiscard]] int kbInit();  // -1 when it runs already
int kbExit();
void kbFlush();                            // a key that is still held has to be pressed anew
void kbFlushBut(bool (*goesOn)(int key));  // the same, but for some of the held ones
void kbWaitForKey();
int kbGetKey();  // an event code, or -1

// Whether a key is down now: its scan code, plus 0x80 for an extended key.
bool kbIsKeyHeld(int key);
bool kbIsRepeated(int code);  // it was taken last, and is no new press

void kbSetLayout(int layout);  // any other number is ignored
int kbGetLayout();
// A text field listens, or does no longer. Meanwhile keys give the characters of the player's own
// layout, if it is one of the five.
void kbTypeText(bool on);

// Which of the keys Shift, Alt and Ctrl the player has given something else to do: except in a
// text, other keys are then the same beside them.
void kbSetTestOfOwnUse(bool (*hasOwnUse)(int key));

bool kbKeyTypes(int key, int code);  // in any way, as with Shift
int kbKeyForChar(int code);          // the first such key, or -1
bool kbNeedsShift(int code);         // that key gives another one alone
// What stands on the player's key for this one of the English layout; 0 if that is the same sign.
int kbSignInPlaceOf(int key);

// Suspends what the devices report; it waits in their buffer.
void kbDisable();
void kbEnable();
bool kbIsDisabled();
void kbKeypadDisable();
void kbKeypadEnable();
bool kbKeypadIsDisabled();
void kbIgnoreNumLock();
void kbUseNumLock();
bool kbIgnoresNumLock();

uint32_t kbIdleTime();
void kbResetIdleTime();

void kbKeyEvent(uint16_t scanByte);  // one byte as a PC keyboard sends it
void kbDirectInputKey(const KeyChange& key);
void kbRepeatKeys();  // whose time has come

void kbResetRepeat();
void kbSetRepeatRate(uint32_t milliseconds);
uint32_t kbGetRepeatRate();
void kbSetRepeatDelay(uint32_t milliseconds);
uint32_t kbGetRepeatDelay();

// Takes the keyboard and the mouse when the program gets the focus, and gives them back.
void inputSetKeyboardHook(int on);
bool inputHasKeyboardHook();
