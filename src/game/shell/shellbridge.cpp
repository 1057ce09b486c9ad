#include "game/shell/shellbridge.h"

#include "game/core/bridge.h"
#include "game/core/options.h"
#include "game/core/paths.h"
#include "game/frontend/movie.h"
#include "game/hud/hud.h"
#include "game/screen/dialog.h"
#include "game/screen/widget.h"
#include "game/sound/music.h"
#include "game/station/station.h"

namespace {

class ShellBridge final : public Bridge {
    bool stationIsActive(const Ship* ship) override { return ::stationIsActive(ship); }
    void stationRequestExit() override { ::stationRequestExit(); }

    void widgetStatusBarProgress(double fraction) override { ::widgetStatusBarProgress(fraction); }
    bool dialogSpeechIsOff() override { return (dialogGetFlags() & dialogSpeech) != 0; }

    void hudClearVoiceQueue(int completed, int value) override {
        ::hudClearVoiceQueue(completed, value);
    }
    bool hudMessagesActive() override { return ::hudMessagesActive(); }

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
