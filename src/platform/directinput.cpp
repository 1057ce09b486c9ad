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
    const MouseReading& now = readings_.back();
    buttons(left ? down : now.left, left ? now.right : down, place);
}

void MouseBuffer::buttons(bool left, bool right, std::optional<MousePlace> place) {
    MouseReading& now = readings_.back();
    if (now.left == left && now.right == right) return;
    now.left = left;
    now.right = right;
    if (readings_.size() == capacity) return;
    now.place = place;
    readings_.push_back({.left = left, .right = right, .place = {}});
}

MouseReading MouseBuffer::read() {
    const MouseReading reading = readings_.front();
    if (readings_.size() > 1)
        readings_.pop_front();
    else
        readings_.front().dx = readings_.front().dy = 0;
    return reading;
}

const MouseReading& MouseBuffer::forgetClicks() {
    while (readings_.size() > 1) {
        const MouseReading forgotten = read();
        readings_.front().dx += forgotten.dx;
        readings_.front().dy += forgotten.dy;
    }
    return readings_.front();
}
