// The effect sounds that the game's code names itself, by their row in the table of names
// (sfxtable.cpp). Ships and weapons name theirs in their definitions.
#pragma once

struct SoundId {
    enum : int {
        engine = 0,
        hum = 1,  // the first of six, one for each race
        collisionAlarm = 7,
        generalAlert = 8,  // by race as well
        warpRampUp = 26,
        warpIdle = 27,
        warpAcceleration = 28,
        warpBoom = 29,
        warpDeceleration = 30,
        warpCruise = 31,
        transporter = 32,
        computerButton = 33,
        mechanicalButton = 34,
        typing = 35,
        menuButton = 36,

        engineeringStation = 37,
        destructCover = 38,
        powerOn = 40,
        powerOff = 41,
        commStation = 42,
        securityStation = 44,
        medicalStation = 45,
        scienceStation = 46,
        scan = 47,
        probeLaunch = 48,
        libraryStation = 49,
        weaponsStation = 50,
        targetLock = 51,
        helmStation = 52,
        chosenSystem = 53,
        chosenSector = 54,
        engage = 55,
        damageStation = 56,

        beamOnShield = 57,
        beamOnHull = 58,
        torpedoOnShield = 59,
        torpedoOnHull = 60,
        beamOnOwnShield = 61,
        beamOnOwnHull = 62,
        torpedoOnOwnShield = 63,
        torpedoOnOwnHull = 64,
        disruptor = 72,
        shieldDrain = 87,
        antimatterField = 88,
        cloak = 89,
        decloak = 90,
        majorCollision = 91,
        minorCollision = 92,
        otherShipsEngine = 93,  // by race as well
        tractorRepel = 99,
        cageOff = 120,

        heavyTurbulence = 121,
        lightTurbulence = 122,
        gasGiant = 123,
        coronaHeat = 124,
        blackHole = 125,
        nebula = 126,
        videoStatic = 127,
        ring = 128,
        asteroidBelt = 129,
        shipBlast = 130,  // the other machines show the ship's own graphic with it
        otherShipBlast = 131,
        burst = 132,
        systemBlast = 133,
    };
};
