// What the server's own armies and defences are made of.
#pragma once

namespace server {

// Keys of ConfActorType.
enum UnitKind {
    Rifleman = 1,
    Gunner = 2,
    Tank = 3,
    PatrolBoat = 4,
    Rocketeer = 5,
    Medic = 6,
    Sniper = 7,
    Jeep = 8,
    Artillery = 9,
    RocketTruck = 10,
    Gunship = 11,
    Bomber = 12,
    Destroyer = 13,
    Carrier = 14,
    Submarine = 15,
    Hovercraft = 16,
};

// Building types.
enum Defence { Dome = 10, GroundMine = 12, Cannon = 14, AirMine = 15, Flak = 16, Mortar = 17, FlameTower = 38, CoastBattery = 78 };

} // namespace server
