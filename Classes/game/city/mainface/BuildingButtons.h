// Which buttons a selected building has.
#pragma once

#include "game/model/Types.h"

#include <optional>
#include <set>

namespace varn {

class BuildingUnit;

enum class BuildingButton {
    Info,
    Upgrade,
    UpgradeSpeed,
    Train,
    TrainSpeed,
    Collect,
    Squad,
    StrengthenStatue,
    Remove,
    Research,
    SelectRow,
    Rotate,
    ResearchSpeed,
    RemoveSpeed,
    Patrol,
    Station,
    UseItem,
    Weapon,
    PowerUp,
    Statue,
    Refine,
    CancelStatue,
    FinishStatue,
    Deploy,
    Orders,
    LeagueHelp,
    FinishNow,
    NextLevel,
    ImproveStatue,
    RecastStatue,
    Heroes,
    Defenders,
    FinishResearch,
};

// All that decides it.
struct BuildingFacts {
    static BuildingFacts of(const BuildingUnit& unit);

    // Its own construction or upgrade runs.
    bool isBusy() const;
    bool isTraining() const;
    bool holdsTroops() const;

    int32_t type = 0, buildingClass = 0;
    int32_t countdowns = 0;             // CountdownType
    std::optional<int32_t> status = {}; // of its record; a row of walls has none
    bool researches = false;
    bool rowGoesOn = false; // a wall has a neighbour, a row of them one beyond its ends
    bool takesUnits = false;
    std::optional<bool> patrols = {};                    // of a flag that has guards
    bool isDefence = false;                              // by its record
    bool hasStatue = false;                              // a titanium factory's, done or not
    bool canBeStrengthened = false, canBeRecast = false; // a statue
    // What the headquarters' level has opened.
    bool squadsOpen = false, deploymentOpen = false, skillPowerUpOpen = false, defencePowerUpOpen = false;
    bool guided = false; // the tutorial allows nothing that it has not come to
};

// Without the button for items, which also depends on the bag.
std::set<BuildingButton> buttonsOf(const BuildingFacts& building);

} // namespace varn
