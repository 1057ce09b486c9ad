#include "game/resource/marines.h"

#include "base/notyet.h"

BoardingParty::~BoardingParty() { NOT_YET(); }

std::unique_ptr<BoardingParty> BoardingPartyCreate(Ship*) {
    NOT_YET();
    return {};
}

void BoardingPartyFreeList(Ship*) { NOT_YET(); }

BoardingParty* AddBoardingParty(Ship*, Ship*) {
    NOT_YET();
    return {};
}

void RemoveBoardingParty(Ship*, BoardingParty*) { NOT_YET(); }

BoardingParty* FindBoardingParty(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

BoardingParty* shipGetMarinesParty(const Ship*) {
    NOT_YET();
    return {};
}

int GetBoardingRoom(const Ship*) {
    NOT_YET();
    return {};
}

double MarinesStrengthRatio(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

std::span<const std::string> defaultSabotageTargets() {
    NOT_YET();
    return {};
}

void SetSabotageTargets(BoardingParty*, std::span<const std::string>) { NOT_YET(); }

void SetShipSabotageTargets(Ship*, std::span<const std::string>) { NOT_YET(); }

void MarinesScheduleBattle(Ship*, BoardingParty*) { NOT_YET(); }

void MarinesOnArrival(Ship*, BoardingParty*) { NOT_YET(); }

bool BoardingPartyFight(Ship*, BoardingParty*) {
    NOT_YET();
    return {};
}

void BoardingPartyCaptureShip(Ship*, BoardingParty*) { NOT_YET(); }
