// What a step of the tutorial is about. Its row says so in the text "target": the kind, and after it that kind's
// arguments, parted by ";". "15;10,10;90,90" is a rectangle with two corners.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <string>
#include <vector>

namespace varn {

class ConfGuide;

enum class StepKind : int32_t {
    None = 0,
    Never = 1,
    BuildButton = 2,
    MenuItem = 3,
    ConfirmPlace = 4,
    Building = 6,
    TrainButton = 7,
    FirstSoldier = 8,
    WorldButton = 9,
    WorldCity = 10,
    CollectPoint = 11,
    FirstSkill = 12,
    BattleMove = 13,
    FirstTroop = 14,
    Rectangle = 15,
    HomeButton = 16,
    DefenceItem = 17,
    DefenceItemAlone = 20,
    Replay = 38,
    UnlockedOk = 43,
    UpgradeButton = 44,
    UpgradeWithTime = 45,
    UpgradeAtOnce = 46,
    ConfirmSpending = 47,
    LayoutFilm = 48,
    Video = 49,
    PowerGauge = 50,
    OpenWhatNext = 51,
    WhatNextOk = 52,
    IdleBuilding = 53,
    SquadButton = 54,
    WorldHelp = 55,
    WeaponButton = 56,
    PowerUpButton = 57,
    ScrolledMenuItem = 58,
    SecondWeapon = 59,
    ThirdWeapon = 60,
    Cloud = 68,
    OpenCloud = 69,
    OfScripts = 80,
    MailButton = 81,
    MailTab = 82,
    MailAttachment = 83,
    MainGift = 85,
    HeroesButton = 86,
    DefendersButton = 87,
    Naming = 100,
    Yard = 101,
    Squad = 102,
    SquadOk = 103,
    BattleGroup = 104,
    BattlePause = 105,
    SecondSkill = 106,
    Delay = 200,
    LastHomeButton = 999,
    Story = 1000,
};

class StepTarget {
public:
    StepTarget() = default;
    explicit StepTarget(const ConfGuide& step);

    // A step without one that has a plot is a story.
    StepKind kind() const { return m_kind; }
    bool isFilm() const { return m_kind == StepKind::LayoutFilm || m_kind == StepKind::Video; }

    // Arguments count from 1. One that is not there is empty, or 0.
    std::string text(size_t item) const { return item < m_items.size() ? m_items[item] : std::string(); }
    int32_t number(size_t item) const;
    // "12,34.5", in per cent of the screen.
    engine::Vec2 screenPoint(size_t item) const;

private:
    std::vector<std::string> m_items;
    StepKind m_kind = StepKind::None;
};

// The two numbers of a field like "311001;12004"; 0 for one that is not there.
std::pair<int32_t, int32_t> twoNumbersOf(const std::string& text, const char* separator = ";");

} // namespace varn
