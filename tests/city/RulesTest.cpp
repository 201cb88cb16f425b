// What can be told without a running game: the buttons of a building, and the steps of a rolling number.
#include "game/city/building/BuildingUnit.h"
#include "game/city/mainface/BuildingButtons.h"
#include "game/city/mainface/RunNumber.h"

#include <gtest/gtest.h>

using namespace varn;

// The rows give just the facts that differ from the defaults, and the names read on from one row
// to the next. Kinds of countdown can be joined with |, and then one decides over the other: a
// yard that trains loses Upgrade and keeps Train, but once it is raised as well, Upgrade returns
// and Train goes.
TEST(BuildingButtons, FollowKindCountdownsAndProgress)
{
    using enum BuildingButton;
    namespace Type = BuildingType;
    namespace Class = BuildingClass;
    constexpr int32_t kBuild = CountdownType::Build, kTraining = CountdownType::Training;
    // clang-format off
    const struct {
        const char* name;
        BuildingFacts building;
        // A set, so the test fixes which buttons appear but not their order on the screen.
        std::set<BuildingButton> buttons;
    } cases[] = {
        {"a yard",                {.type = Type::Troops, .squadsOpen = true},                                {Info, Upgrade, Train, Squad}},
        {"a yard that trains",    {.type = Type::Troops, .countdowns = kTraining},                           {Info, Train, FinishNow}},
        {"and is raised too",     {.type = Type::Troops, .countdowns = kTraining | kBuild},                  {Info, Upgrade, FinishNow}},
        {"a flag on patrol",      {.type = Type::RallyFlag, .patrols = true, .squadsOpen = true},            {Info, Upgrade, Train, Patrol}},
        {"an agency",             {.type = Type::Research},                                                  {Info, Upgrade, Research}},
        {"that researches",       {.type = Type::Research, .countdowns = CountdownType::Research, .researches = true}, {Info, Research, FinishResearch}},
        {"a rock",                {.type = Type::Obstacle, .status = BuildingStatus::Idle},                  {Remove}},
        {"that is cleared",       {.type = Type::Obstacle, .countdowns = kBuild, .status = BuildingStatus::Removing}, {RemoveSpeed}},
        {"a statue",              {.type = Type::Decoration, .status = BuildingStatus::Idle},                {Info, Remove, ImproveStatue}},
        {"a row of walls",        {.type = Type::WallGroup, .rowGoesOn = true},                              {Upgrade, SelectRow, Rotate}},
        {"a mine",                {.type = Type::GroundMine, .buildingClass = Class::Mine},                  {Info}},
        {"a pump at work",        {.type = Type::OilPump, .buildingClass = Class::Producer, .countdowns = kBuild}, {Info, Upgrade, FinishNow}},
        {"a dome",                {.type = Type::Dome, .buildingClass = Class::Defence, .isDefence = true, .defencePowerUpOpen = true}, {Info, Upgrade, Weapon, PowerUp}},
        {"a dome at work",        {.type = Type::Dome, .buildingClass = Class::Defence, .countdowns = kBuild}, {Info, Upgrade, FinishNow, NextLevel}},
        {"a factory that casts",  {.type = Type::Titanium, .countdowns = CountdownType::StatueMaking, .hasStatue = true}, {Info, Statue, Refine, CancelStatue, FinishStatue}},
        {"a full yard, guided",   {.type = Type::Troops, .guided = true},                                    {Info}},
        {"an empty one, guided",  {.type = Type::Troops, .takesUnits = true, .guided = true},                {Info, Train}},
    };
    // clang-format on
    for (const auto& [name, building, buttons] : cases) EXPECT_EQ(buttonsOf(building), buttons) << name;
}

// A step is what the number moves by at a time. Rising from 1500 to 2100 takes about 55 steps of
// 11, while falling from 2100 to 1000 takes about 18 of 61, though the way is longer. A step keeps
// the sign of its direction, and even the shortest ways here move by 1, so the number can't stand
// still.
TEST(RunNumber, StepsGrowWithTheDistanceAndFallFaster)
{
    const struct {
        // The last row goes past 32 bits: 5000000000 in steps of 10000000 still needs 500 of them.
        int64_t from, to, step;
    } cases[] = {{0, 499, 1},
                 {1500, 2100, 11},
                 {0, 5000, 111},
                 {99, 0, -1},
                 {2100, 1000, -61},
                 {500'000, 0, -44'461},
                 {0, 5'000'000'000, 10'000'000}};
    for (const auto& [from, to, step] : cases) EXPECT_EQ(RunNumber::stepOf(from, to), step) << from << " to " << to;
    // Up to here the number is written in full. Three thousand million is far enough above it to
    // be shortened: divided by 1000 it gives 3000000, followed by k.
    EXPECT_EQ(RunNumber("", true).getStringFormat(99'999), "99999");
    EXPECT_EQ(RunNumber("", true).getStringFormat(3'000'000'000), "3000000k");
}
