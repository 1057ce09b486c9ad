#include "game/ship/flight/cloak.h"

#include "base/notyet.h"

void shipCloakOn(Ship*) { NOT_YET(); }

void shipCloakOff(Ship*) { NOT_YET(); }

void cloakInstallHooks(Ship*) { NOT_YET(); }

void shipBeginCloaking(Ship*) { NOT_YET(); }

void shipBeginDecloaking(Ship*) { NOT_YET(); }

void shipCloakImmediately(Ship*) { NOT_YET(); }

void shipDecloakImmediately(Ship*) { NOT_YET(); }

void shipUpdateCloakFade(Ship*) { NOT_YET(); }

void shipUpdateCloakTimers(Ship*) { NOT_YET(); }
