// The fields that the messages about ships are made of, and where such a message goes.
//
//     Outgoing(NetMessage::cloak).ship(ship).flag(on).toAll();
//
// A handler reads all its fields, and acts only when the message is sound().
#pragma once

#include "game/names.h"
#include "game/zrnet/link/packet.h"
#include "math/location.h"
#include "math/quaternion.h"
#include "math/vector.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

constexpr int netIdOwnerSlot(int id) { return static_cast<int>(static_cast<uint32_t>(id) >> 24); }
int shipGetOwnerSlot(const Ship* ship);
int netIdOf(const Ship* ship);  // 0 for none

bool netKnowsShip(const Ship* ship);  // a network game runs, and the peers have a copy of it
bool netOwnsShip(const Ship* ship);   // and it is this machine's

class Outgoing {
public:
    explicit Outgoing(NetMessage code) : packet_(code) {}

    Outgoing& byte(int value);
    Outgoing& flag(bool value);
    Outgoing& int16(int value);
    Outgoing& int32(int value);
    Outgoing& int64(uint64_t value);
    Outgoing& words(uint32_t low, uint32_t high) { return int64(uint64_t{high} << 32 | low); }
    Outgoing& real(float value);
    Outgoing& wideReal(double value);
    Outgoing& text(std::string_view value);
    Outgoing& vector(const Vector& value);
    Outgoing& quaternion(const Quaternion& value);
    Outgoing& location(const Location& value);
    Outgoing& ship(const Ship* value) { return int32(netIdOf(value)); }
    Outgoing& system(const Resource* value);  // its ship, and its name

    // Outside a network game nothing is sent, nor ever to the own slot.
    void toAll() { toSlot(everybody); }
    void toOwner(const Ship* owned) { toSlot(shipGetOwnerSlot(owned)); }
    void toSlot(int slot);

    static constexpr int everybody = 0xFFFF;

private:
    Outgoing& after(Packet&) { return *this; }  // a write, for chaining

    Packet packet_;
};

// Within this scope no message of that code is sent: the peers know already.
class Withheld {
public:
    explicit Withheld(NetMessage code);
    ~Withheld();
    Withheld(const Withheld&) = delete;

private:
    NetMessage code_;
};

// For tests and benchmarks: the messages go there and not to the session.
void netDivertMessages(std::function<void(int slot, const Packet&)> sink);

// It is a number, and so far below the largest one that what is reckoned from it is a number, too.
bool netIsReasonable(double value);

class Incoming {
public:
    explicit Incoming(Packet& packet) : packet_(packet) {}

    // No field so far was cut off, and all numbers were reasonable. What is cut off reads as 0.
    bool sound() const { return !packet_.ReadFailed() && reasonable_; }

    int byte();
    bool flag() { return byte() != 0; }
    int int16();
    int int32();
    uint64_t int64();
    float real();
    float anyReal();  // the caller sees to it that it is reasonable
    double wideReal();
    std::string text();
    Vector vector();
    Quaternion anyQuaternion();
    Location location();
    Ship* ship();        // null for 0 and for an unknown id
    Resource* system();  // null when the ship or its system is unknown

private:
    Packet& packet_;
    bool reasonable_ = true;
};
