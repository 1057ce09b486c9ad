// A player who presses anything: keys, buttons on the screen, the mouse and the gamepad.
//
// His mood changes every few seconds, so that he gets deep into menus of orders, stays at a station
// for a while, and holds keys for long enough to fly. The same seed gives the same play.
#pragma once

#include <cstdint>
#include <deque>
#include <random>
#include <span>

class FakeInput;

class RandomPlayer {
public:
    RandomPlayer(FakeInput& input, unsigned seed) : input_(input), random_(seed) {}

    void act();    // once a frame
    void letGo();  // of all that he holds

private:
    enum class Mood { clicking, typing, ordering, flying, watching, count };

    int below(int limit) { return int(random_() % unsigned(limit)); }
    uint8_t oneOf(std::span<const uint8_t> keys) { return keys[size_t(below(int(keys.size())))]; }
    uint8_t anyKey();
    void changeMood();
    void click();
    void pointAtButton();
    void hold(uint8_t key);
    void useGamepad();

    FakeInput& input_;
    std::mt19937 random_;
    Mood mood_ = Mood::watching;
    int framesLeft_ = 0;
    bool aimed_ = false, pressed_ = false;
    std::deque<uint8_t> held_, toType_;
};
