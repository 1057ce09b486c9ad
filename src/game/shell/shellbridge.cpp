#include "game/shell/shellbridge.h"

#include "base/text.h"
#include "game/bridge/interfacestack.h"
#include "game/bridge/screenfile.h"
#include "game/bridge/screenshow.h"
#include "game/bridge/stationmenu.h"
#include "game/bridge/viewer.h"
#include "game/core/bridge.h"
#include "game/core/options.h"
#include "game/core/paths.h"
#include "game/frontend/movie.h"
#include "game/hud/keys/keys.h"
#include "game/hud/letterbox.h"
#include "game/hud/noise.h"
#include "game/hud/reticle.h"
#include "game/hud/spoken.h"
#include "game/screen/dialog/media.h"
#include "game/screen/dialog/messages.h"
#include "game/screen/history.h"
#include "game/screen/widget.h"
#include "game/shell/mainview.h"
#include "game/sound/music.h"
#include "game/station/energy/repairtimes.h"
#include "game/station/station.h"

namespace {

class ShellBridge final : public Bridge {
    void shipCreated(Ship* ship) override { shipInitScreens(ship); }
    void playerShipChanged(Ship* previous, Ship* present) override {
        stationMenuPlayerChanged(previous, present);
    }
    void stationMenuBind(Ship* ship, const uint8_t* palette) override {
        ::stationMenuBind(ship, palette);
    }
    void shipReleaseMenuPictures(Ship* ship) override {
        ::shipReleaseMenuPictures(shipGetScreen(ship));
    }
    void targetChanged(Ship* ship) override {
        if (InterfaceControl* control = shipFindInterfaceControl(ship, ControlKind::targetDamage))
            control->dirty = true;
    }
    void targetRangeChanged(Ship* ship) override { targetChanged(ship); }
    void shipDefineScreen(Ship* ship, std::string_view value) override {
        const size_t colon = value.find(':');
        if (colon == value.npos) return;
        shipParseScreen(ship, textTrim(value.substr(0, colon)), textTrim(value.substr(colon + 1)));
    }
    void shipSelectScreen(Ship* ship, std::string_view name) override {
        ::shipSelectScreen(ship, textTrim(name));
    }

    bool stationIsActive(const Ship* ship) override { return ::stationIsActive(ship); }
    void stationRequestExit() override { ::stationRequestExit(); }
    void viewerFreeModels() override { ::viewerFreeModels(); }
    void engineerRestoreDCValues(Ship* ship) override { ::engineerRestoreDCValues(ship); }
    void engineeringResetRepairAllocation() override { ::engineeringResetRepairAllocation(); }
    void engineeringHoldRepairTimes() override { ::engineeringHoldRepairTimes(); }

    void widgetStatusBarProgress(double fraction) override { ::widgetStatusBarProgress(fraction); }
    void historyAddText(std::string_view text) override { ::historyAddText(text); }
    void dialogSayTimed(std::string_view title, std::string_view text, int timeout) override {
        ::dialogSayTimed(std::string(title), std::string(text), timeout);
    }
    void mmSayMessage(std::string_view title, std::string_view text,
                      std::string_view media) override {
        ::mmSayMessage(std::string(title), std::string(text), media);
    }
    void mmQueuePlayNext() override { ::mmQueuePlayNext(); }
    bool dialogSpeechIsOff() override { return (dialogGetFlags() & dialogSpeechOff) != 0; }

    void hudClearVoiceQueue(int completed, int value) override {
        ::hudClearVoiceQueue(completed, value);
    }
    std::string hudTruncateText(std::string_view text) override { return ::hudTruncateText(text); }
    int hudAddSpokenMessage(std::string_view speaker, std::string_view text) override {
        return ::hudAddSpokenMessage(speaker, text, hudUntilCancelled, 1);
    }
    void hudCancelSpokenMessage(int key) override { ::hudCancelSpokenMessage(key); }
    void hudMessagesStart() override { ::hudMessagesStart(); }
    void hudClearTimedMessages() override { ::hudClearTimedMessages(); }
    bool hudMessagesActive() override { return ::hudMessagesActive(); }
    void hudSetScreenStaticLevel(float level) override { ::hudSetScreenStaticLevel(level); }
    void hudDrawTargetCorners(int left, int top, int right, int bottom, bool lit) override {
        ::hudDrawTargetCorners(left, top, right, bottom, lit);
    }
    ViewRect hudGetTargetViewRect() override { return ::hudGetTargetViewRect(); }

    void mainSetViewShip(Ship* ship) override { ::mainSetViewShip(ship); }
    void keyEnableFunctions(bool on) override { ::keyEnableFunctions(on); }
    void keyLockFunctions(bool locked) override { ::keyLockFunctions(locked); }

    int musicOpenList() override {
        if (!optionsFlagTest(optionMusic)) return 0;
        musicInit();
        mediaSetFileHook(mainResolvePathText);
        return musicLoadList(mainResolvePath("music.mjl"));
    }
    void musicCloseList() override { musicShutdown(); }
    void movieSetSoundOn(bool on) override { ::movieSetSoundOn(on); }
};

}  // namespace

void shellInstallBridge() {
    static ShellBridge real;
    bridgeInstall(&real);
}
