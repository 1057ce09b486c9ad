// The way up to what the player sees: stations, the head-up display, messages and keys.
//
//     bridge().historyAddText(text);
//
// Nothing happens by default. The shell installs its own Bridge, a test one that records.
#pragma once

#include "game/names.h"

#include <cstdint>
#include <string>
#include <string_view>

struct Vector;

class Bridge {
public:
    virtual ~Bridge() = default;

    // --- Notices
    virtual void shipCreated(Ship*) {}
    virtual void playerShipChanged(Ship* /*previous*/, Ship* /*present*/) {}
    // Puts its bridge on the screen, with this palette or the present one.
    virtual void stationMenuBind(Ship*, const uint8_t* /*palette*/ = nullptr) {}
    virtual void shipReleaseMenuPictures(Ship*) {}  // before its screens are freed
    virtual void targetChanged(Ship*) {}
    virtual void targetRangeChanged(Ship*) {}  // the player's target has passed 25,000

    // --- The lines "Screen" and "SelectScreen" of a ship's definition
    virtual void shipDefineScreen(Ship*, std::string_view /*value*/) {}
    virtual void shipSelectScreen(Ship*, std::string_view /*name*/) {}

    // --- Stations
    virtual void engineerRestoreDCValues(Ship*) {}
    virtual bool stationIsActive(const Ship* = nullptr) { return false; }
    virtual void stationRequestExit() {}
    virtual void viewerFreeModels() {}
    virtual void engineeringResetRepairAllocation() {}
    virtual void engineeringHoldRepairTimes() {}

    // --- Messages
    virtual void widgetStatusBarProgress(double /*fraction*/) {}
    virtual void historyAddText(std::string_view) {}
    virtual void dialogSayTimed(std::string_view /*title*/, std::string_view, int /*timeout*/) {}
    virtual void mmSayMessage(std::string_view /*title*/, std::string_view /*text*/,
                              std::string_view /*media*/) {}
    virtual bool dialogSpeechIsOff() { return false; }
    virtual void mmQueuePlayNext() {}  // the dialogues' step of each frame

    // --- The head-up display
    virtual std::string hudTruncateText(std::string_view text) { return std::string(text); }
    // The text that goes with a spoken line. Returns its number, or -1 when none is shown.
    virtual int hudAddSpokenMessage(std::string_view /*speaker*/, std::string_view /*text*/) {
        return -1;
    }
    virtual void hudCancelSpokenMessage(int /*number*/) {}
    virtual void hudClearVoiceQueue(int /*completed*/, int /*value*/) {}
    virtual void hudMessagesStart() {}
    virtual void hudClearTimedMessages() {}
    virtual bool hudMessagesActive() { return false; }
    virtual void hudSetScreenStaticLevel(float /*staticStrength*/) {}
    virtual void hudDrawTargetCorners(int /*left*/, int /*top*/, int /*right*/, int /*bottom*/,
                                      bool /*lit*/) {}
    struct ViewRect {
        int x = 0, y = 0, width = 0, height = 0;
    };
    virtual ViewRect hudGetTargetViewRect() { return {}; }  // empty while it isn't shown

    // --- The main view
    virtual void mainSetViewShip(Ship*) {}

    // --- Keys
    virtual void keyEnableFunctions(bool) {}
    virtual void keyLockFunctions(bool) {}

    // --- Music and movies
    virtual int musicOpenList() { return 0; }
    virtual void musicCloseList() {}
    virtual void movieSetSoundOn(bool) {}
};

Bridge& bridge();
void bridgeInstall(Bridge* installed);  // not owned; null: nothing happens
