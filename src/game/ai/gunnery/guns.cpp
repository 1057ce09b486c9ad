#include "game/ai/gunnery/guns.h"

#include "base/notyet.h"

ProcessPtr RShootAtEnemies(ShipCell, IntCell) {
    NOT_YET();
    return std::make_unique<RProcess>("RShootAtEnemies");
}

ProcessPtr Shoot_GHRC_QCB_Process(ShipCell) {
    NOT_YET();
    return std::make_unique<RProcess>("Shoot_GHRC_QCB_Process");
}

ProcessPtr ShootAMFP(ShipCell, NumberCell) {
    NOT_YET();
    return std::make_unique<RProcess>("ShootAMFP");
}

ProcessPtr ShootByGunnerMode(IntCell) {
    NOT_YET();
    return std::make_unique<RProcess>("ShootByGunnerMode");
}

ProcessPtr SetShipToldToAttack(ShipCell) {
    NOT_YET();
    return std::make_unique<RProcess>("SetShipToldToAttack");
}

ProcessPtr ShootGDDSWhenCloseToTargetShip(ShipCell) {
    NOT_YET();
    return std::make_unique<RProcess>("ShootGDDSWhenCloseToTargetShip");
}

ProcessPtr FailWhenGDDSOffOrAfterCollision() {
    NOT_YET();
    return std::make_unique<RProcess>("FailWhenGDDSOffOrAfterCollision");
}
