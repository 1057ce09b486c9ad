// The controls for one system's power, which most stations have: a slider, and the buttons that
// switch the system and give it priority.
#pragma once

#include "game/station/frame/screen.h"

// On with the least power that makes it work, or off with none; it clicks even without a system.
void stationSwitchSystem(Resource* system, bool on);
// With no power it goes off.
void stationSetDrivePower(Resource* drive, double power);
void stationSwitchCloak(Resource* cloak, bool on);  // it has sounds of its own
// The power that it asks for, even where its request is for an output; 0 while it is off.
float stationAskedPower(const Resource* system);
// Its output as "120%" or "OFF", pulsing while it is on but gives nothing. With a refresh.
void stationDrawOutputPercent(const StationScreen& screen, stationLayout::Box box,
                              const Resource* system);

// Asks for anything between the system's least power and half of what the generators can give,
// and shows what arrives. It can't be moved while the system is off.
class PowerSlider {
public:
    static constexpr int steps = 1000;

    // `moved` is called after the player has changed the request.
    PowerSlider(StationScreen& screen, const stationLayout::Slider& place, Resource* system,
                std::function<void()> moved = {});
    PowerSlider(const PowerSlider&) = delete;

    void update();  // once a pass: hears the mouse, follows the request, and draws
    void follow();  // only moves the thumb to the request

private:
    double span() const;
    double shareOf(double power) const;
    void request(int position);
    void drawTrack() const;

    StationScreen& screen_;
    stationLayout::Slider place_;
    Ref<Resource> system_;
    double top_;
    std::function<void()> moved_;
    ScrollDevicePtr device_;
    std::optional<float> shownRequest_;
};

// The buttons that switch a system and give it priority. They follow what is changed elsewhere.
// Without a system they only click.
class PowerButtons {
public:
    // `switched` is called after the player has switched the system on or off.
    PowerButtons(StationScreen& screen, const stationLayout::Button& onOff,
                 const stationLayout::Button& priority, Resource* system,
                 std::function<void()> switched = {});

    void update();  // once a pass

private:
    StationScreen& screen_;
    const char *onOff_, *priority_;
    Ref<Resource> system_;
};

// A slider with both buttons. Only for a system that the ship has: keep it in a std::optional.
class PowerBox {
public:
    PowerBox(StationScreen& screen, const stationLayout::PowerControls& place, Resource* system,
             std::function<void()> switched = {});

    void update();  // once a pass

private:
    PowerButtons buttons_;
    PowerSlider slider_;
};

// Whether it is on, or will be when its delay is over.
bool stationSystemIsOn(const Resource* system);
