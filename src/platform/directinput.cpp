#include "platform/directinput.h"

#include <algorithm>
#include <utility>

bool isKeyCode(uint8_t code) {
    constexpr uint8_t extended[] = {156, 157, 181, 184, 199, 200, 201,
                                    203, 205, 207, 208, 209, 210, 211};
    if (code > 127) return std::ranges::find(extended, code) != std::end(extended);
    return code > 0 && code <= 88 && code != 85;
}

void KeyBuffer::change(uint8_t code, bool down) {
    if (!isKeyCode(code) || down_[code] == down) return;
    down_[code] = down;
    for (const LockKey key : {LockKey::num, LockKey::caps, LockKey::scroll})
        if (down && code == static_cast<uint8_t>(key)) setLock(key, !lockIsOn(key));
    if (changes_.size() < capacity) changes_.push_back({code, down});
}

size_t KeyBuffer::read(std::span<KeyChange> changes) {
    size_t count = 0;
    while (count < changes.size() && !changes_.empty()) {
        const KeyChange change = changes_.front();
        changes_.pop_front();
        if (toldDown_[change.code] == change.down) continue;
        toldDown_[change.code] = change.down;
        changes[count++] = change;
    }
    if (!changes_.empty()) return count;
    for (size_t code = 0; code < toldDown_.size() && count < changes.size(); ++code) {
        if (!toldDown_[code] || down_[code]) continue;
        toldDown_[code] = false;
        changes[count++] = {static_cast<uint8_t>(code), false};
    }
    return count;
}

void KeyBuffer::flush() {
    changes_.clear();
    toldDown_ = down_;
}

void KeyBuffer::setLock(LockKey key, bool on) {
    if (on)
        locks_.insert(key);
    else
        locks_.erase(key);
}

void MouseBuffer::button(bool left, bool down, std::optional<MousePlace> place) {
    Button& button = left ? left_ : right_;
    button.changed |= button.down != down;
    button.down = down;
    (down ? button.pressedAt : button.releasedAt) = place;
}

bool MouseBuffer::Button::read(std::optional<MousePlace>& place) {
    // A click that is over already is told in two readings.
    const bool isOver = std::exchange(changed, false) && down == told;
    const bool before = std::exchange(told, isOver ? !told : down);
    if (told != before) place = told ? pressedAt : releasedAt;
    return told;
}

MouseReading MouseBuffer::read() {
    MouseReading reading{.dx = std::exchange(dx_, 0), .dy = std::exchange(dy_, 0), .place = {}};
    reading.left = left_.read(reading.place);
    reading.right = right_.read(reading.place);
    return reading;
}

void MouseBuffer::flush() { *this = {}; }
