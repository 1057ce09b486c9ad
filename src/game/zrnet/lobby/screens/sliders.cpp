#include "game/zrnet/lobby/screens/sliders.h"

#include "base/text.h"
#include "game/text/langstring.h"
#include "game/zrnet/lobby/screens/kit.h"
#include "game/zrnet/lobby/settings.h"

#include <algorithm>

namespace {

constexpr double slowest = GameSettings::lowestSpeed, fastest = GameSettings::highestSpeed;
constexpr int narrowest = GameSettings::lowestBandwidth, widest = GameSettings::highestBandwidth;
constexpr double speedStep = 0.025;
constexpr int bandwidthStep = 256;

enum Id { speedSlider = 19, speedText, bandwidthSlider, bandwidthText, connectionText };

constexpr LobbyHelp speedHelp{
    "Game Speed",
    "This slider defines the complete movement and controls of the entire game. The lower the "
    "slider, the slower the game. The higher the slider, the faster the game."};
constexpr LobbyHelp bandwidthHelp{
    "Target Game Bandwidth",
    "This slider adjusts the bandwidth available based upon modem types. For optimum performance, "
    "the slider should be placed at the lowest connection speed of the player that is entering the "
    "game."};

int lengthOf(ScreenRange range) { return range.maximum - range.minimum; }

void showValues() {
    const GameSettings& settings = gameSettingsEdit();
    ScreenContainer& screen = screenContainer();
    screen.SetText(speedText, textFormat("%3.3f", settings.gameSpeed));
    screen.SetText(bandwidthText, textFormat("%u", settings.bandwidth));
    screen.SetText(connectionText, netBandwidthDescription(settings.bandwidth));
}

void netGameSpeedMoved(int position, int low, int high) {
    gameSettingsEdit().gameSpeed = netGameSpeedAt(position, {low, high});
    showValues();
}

void netBandwidthMoved(int position, int low, int high) {
    gameSettingsEdit().bandwidth = netBandwidthAt(position, {low, high});
    showValues();
}

}  // namespace

double netGameSpeedAt(int position, ScreenRange range) {
    if (position <= range.minimum) return slowest;
    if (position >= range.maximum) return fastest;
    const double exact =
        (position - range.minimum) * (fastest - slowest) / lengthOf(range) + slowest;
    return std::clamp(int((exact + speedStep / 2) / speedStep) * speedStep, slowest, fastest);
}

int netGameSpeedPosition(double speed, ScreenRange range) {
    return int(range.minimum + lengthOf(range) * ((speed - slowest) / (fastest - slowest)));
}

int netBandwidthAt(int position, ScreenRange range) {
    if (position <= range.minimum) return narrowest;
    if (position >= range.maximum) return widest;
    const int exact =
        (position - range.minimum) * (widest - narrowest) / lengthOf(range) + narrowest;
    return std::clamp((exact + bandwidthStep / 2) / bandwidthStep * bandwidthStep, narrowest,
                      widest);
}

int netBandwidthPosition(int bandwidth, ScreenRange range) {
    return range.minimum + lengthOf(range) * (bandwidth - narrowest) / (widest - narrowest);
}

const char* netBandwidthDescription(int bandwidth) {
    constexpr std::pair<int, const char*> lines[] = {
        {2048, "28kbps modem"}, {4096, "56kbps modem"}, {6553, "1B ISDN"}, {13106, "2B ISDN"}};
    for (const auto& [most, name] : lines)
        if (bandwidth <= most) return langTranslate(name);
    return langTranslate("LAN/DSL/cable modem");
}

void lobbyAddSliders(ScreenArea bandwidthTextArea) {
    namespace place = lobbyLayout::setup;
    ScreenContainer& screen = screenContainer();
    screen.AddSlider(speedSlider, place::speed, place::thumb, netGameSpeedMoved);
    screen.AddSlider(bandwidthSlider, place::bandwidth, place::thumb, netBandwidthMoved);
    lobbySetHelp(screen.FindSlider(speedSlider), speedHelp);
    lobbySetHelp(screen.FindSlider(bandwidthSlider), bandwidthHelp);
    lobbyAddText(speedText, place::speedText, speedHelp);
    lobbyAddText(bandwidthText, bandwidthTextArea, bandwidthHelp);
    lobbyAddText(connectionText, place::connectionText,
                 {"Target Game Bandwidth Description",
                  "This displays the various connecting speeds available."});

    const GameSettings& settings = gameSettingsEdit();
    screen.SetSliderValue(
        speedSlider, netGameSpeedPosition(settings.gameSpeed, screen.GetSliderRange(speedSlider)));
    screen.SetSliderValue(
        bandwidthSlider,
        netBandwidthPosition(settings.bandwidth, screen.GetSliderRange(bandwidthSlider)));
    showValues();
}
