// The keys that dialogs and menus act on, as events of the input poll.
#pragma once

enum DialogKey {
    keyBackspace = 8,
    keyEnter = 13,
    keySpace = 32,
    keyHome = 0x147,
    keyUp = 0x148,
    keyPageUp = 0x149,
    keyLeft = 0x14B,
    keyRight = 0x14D,
    keyEnd = 0x14F,
    keyDown = 0x150,
    keyPageDown = 0x151,
};
