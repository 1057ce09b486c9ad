#include "game/zrnet/lobby/slotrecord.h"

#include <algorithm>
#include <cmath>

namespace {

int readClamped(Packet& packet, int least, int most = INT16_MAX) {
    return std::clamp<int>(packet.ReadShort(), least, most);
}

void selectionWrite(const ShipSelection& selection, Packet& packet) {
    packet.WriteString(selection.shipName);
    for (size_t i = 0; i < selection.counts.size(); ++i)
        packet.WriteShort(selection.counts[i]).WriteFloat(selection.experience[i]);
    for (const bool bought : selection.eliteOfficers) packet.WriteBool(bought);
}

void selectionRead(ShipSelection& selection, Packet& packet) {
    constexpr float least = ShipSelection::leastExperience, most = ShipSelection::mostExperience;
    selection.shipName = packet.ReadString();
    for (size_t i = 0; i < selection.counts.size(); ++i) {
        selection.counts[i] = readClamped(packet, 0);
        const float experience = packet.ReadFloat();
        selection.experience[i] =
            std::isnan(experience) ? least : std::clamp(experience, least, most);
    }
    for (bool& bought : selection.eliteOfficers) bought = packet.ReadBool();
}

void writeChoices(const PlayerSlot& record, Packet& packet) {
    packet.WriteShort(record.race).WriteShort(record.shipIndex);
    packet.WriteShort(record.team).WriteShort(record.escortOf);
}

void readChoices(PlayerSlot& record, Packet& packet) {
    record.race = readClamped(packet, 0, slotRaceCount - 1);
    record.shipIndex = readClamped(packet, 0);
    record.team = readClamped(packet, 0, slotTeamCount - 1);
    record.escortOf = readClamped(packet, -1, slotCount - 1);
}

}  // namespace

Packet slotRecordPacket(int slot, const PlayerSlot& record) {
    Packet packet(NetMessage::slotRecord);
    packet.WriteShort(slot).WriteString(record.playerName).WriteBool(record.locked);
    packet.WriteShort(static_cast<int>(record.type)).WriteAddress(record.address);
    writeChoices(record, packet);
    packet.WriteBool(record.routed);
    selectionWrite(record.selection, packet);
    for (const std::string& text : record.strings) packet.WriteString(text);
    return packet;
}

void slotRecordRead(PlayerSlot& record, Packet& packet) {
    record.playerName = packet.ReadString();
    record.locked = packet.ReadBool();
    record.type = static_cast<SlotType>(readClamped(packet, 0, static_cast<int>(SlotType::human)));
    record.address = packet.ReadAddress();
    readChoices(record, packet);
    record.routed = packet.ReadBool();
    selectionRead(record.selection, packet);
    for (std::string& text : record.strings) text = packet.ReadString();
}

Packet playerSettingsPacket(const PlayerSlot& record) {
    Packet packet(NetMessage::playerSettings);
    packet.WriteBool(record.locked);
    writeChoices(record, packet);
    selectionWrite(record.selection, packet);
    return packet;
}

void playerSettingsRead(PlayerSlot& record, Packet& packet) {
    record.locked = packet.ReadBool();
    readChoices(record, packet);
    selectionRead(record.selection, packet);
}
