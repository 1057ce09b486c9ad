#include "game/zrnet/sync/wire.h"

#include "base/state.h"
#include "game/core/netstate.h"
#include "game/ship/ship.h"
#include "game/ship/systems/lookup.h"
#include "game/zrnet/link/sending.h"

#include <array>
#include <cmath>

namespace {

struct Wire {
    std::array<int, 256> withheld{};  // open scopes, by code
    std::function<void(int, const Packet&)> diversion;
};
ProgramState<Wire> wire;

int& scopesOf(NetMessage code) { return wire->withheld[static_cast<size_t>(code)]; }

}  // namespace

int shipGetOwnerSlot(const Ship* ship) { return netIdOwnerSlot(ship->netId); }
int netIdOf(const Ship* ship) { return ship ? ship->netId : 0; }
bool netKnowsShip(const Ship* ship) { return netGameActive() && netIdOf(ship) != 0; }
bool netOwnsShip(const Ship* ship) { return netKnowsShip(ship) && shipIsLocal(ship); }

// --- Writing

Outgoing& Outgoing::byte(int value) { return after(packet_.WriteByte(value)); }
Outgoing& Outgoing::flag(bool value) { return after(packet_.WriteBool(value)); }
Outgoing& Outgoing::int16(int value) { return after(packet_.WriteShort(value)); }
Outgoing& Outgoing::int32(int value) { return after(packet_.WriteInt(value)); }
Outgoing& Outgoing::int64(uint64_t value) { return after(packet_.WriteInt64(value)); }
Outgoing& Outgoing::real(float value) { return after(packet_.WriteFloat(value)); }
Outgoing& Outgoing::wideReal(double value) { return after(packet_.WriteDouble(value)); }
Outgoing& Outgoing::text(std::string_view value) { return after(packet_.WriteString(value)); }
Outgoing& Outgoing::vector(const Vector& value) {
    return real(value.x).real(value.y).real(value.z);
}
Outgoing& Outgoing::system(const Resource* value) { return ship(value->ship).text(value->name); }

Outgoing& Outgoing::quaternion(const Quaternion& value) {
    for (const double part : {value.w, value.x, value.y, value.z}) real(static_cast<float>(part));
    return *this;
}

Outgoing& Outgoing::location(const Location& value) {
    for (const Location::Triple& triple : {value.quadrant, value.sector, value.system})
        for (const int coordinate : triple) int32(coordinate);
    return *this;
}

void Outgoing::toSlot(int slot) {
    if (!netGameActive() || slot == netGetOwnSlot() || scopesOf(packet_.GetCode()) > 0) return;
    if (wire->diversion)
        wire->diversion(slot, packet_);
    else if (slot == everybody)
        netSendToAllPlayers(packet_);
    else
        netSendToSlot(slot, packet_);
}

Withheld::Withheld(NetMessage code) : code_(code) { ++scopesOf(code_); }
Withheld::~Withheld() { --scopesOf(code_); }

void netDivertMessages(std::function<void(int, const Packet&)> sink) {
    wire->diversion = std::move(sink);
}

// --- Reading

int Incoming::byte() { return packet_.ReadByte(); }
int Incoming::int16() { return packet_.ReadShort(); }
int Incoming::int32() { return packet_.ReadInt(); }
uint64_t Incoming::int64() { return packet_.ReadInt64(); }
float Incoming::anyReal() { return packet_.ReadFloat(); }
std::string Incoming::text() { return packet_.ReadString(); }
Vector Incoming::vector() { return {real(), real(), real()}; }
Quaternion Incoming::anyQuaternion() { return {anyReal(), anyReal(), anyReal(), anyReal()}; }
Ship* Incoming::ship() { return shipFindById(int32()); }

bool netIsReasonable(double value) { return std::abs(value) <= 1e12; }

float Incoming::real() {
    const float value = anyReal();
    reasonable_ &= netIsReasonable(value);
    return value;
}

double Incoming::wideReal() {
    const double value = packet_.ReadDouble();
    reasonable_ &= netIsReasonable(value);
    return value;
}

Location Incoming::location() {
    Location value;
    for (Location::Triple* triple : {&value.quadrant, &value.sector, &value.system})
        for (int& coordinate : *triple) coordinate = int32();
    return value;
}

Resource* Incoming::system() {
    const Ship* const owner = ship();
    const std::string name = text();
    return owner && sound() ? shipFindResource(owner, name) : nullptr;
}
