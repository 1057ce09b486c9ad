// What the simulation reads of a network game. Only the network sets it.
#pragma once

struct NetState {
    bool gameActive = false;
    int ownSlot = 0;  // the host's is 0
    bool remoteContacts = true;
    bool basesRepair = false;
};
NetState& netState();

inline bool netGameActive() { return netState().gameActive; }
inline int netGetOwnSlot() { return netState().ownSlot; }
inline bool netRemoteContactFlag() { return netState().remoteContacts; }
inline bool netBasesRepair() { return netState().basesRepair; }
