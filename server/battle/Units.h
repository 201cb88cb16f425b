// The kinds of units that the server's own armies are made of: keys of ConfActorType.
#pragma once

namespace server {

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

} // namespace server
