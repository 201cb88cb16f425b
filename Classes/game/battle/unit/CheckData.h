// What a unit notes for the game server to check a battle with: the hit points that it lost and gained, and how
// often it fired with which values.
#pragma once

#include <array>
#include <cstdint>
#include <map>

namespace varn {

class FightUnitHpCheckData {
public:
    // `over` is the damage that went below zero.
    void chgHpData(int32_t change, int32_t over);
    int32_t getSubHp() const { return m_subHp; }
    int32_t getAddHp() const { return m_addHp; }
    int32_t getOverHp() const { return m_overHp; }

private:
    int32_t m_subHp = 0, m_addHp = 0, m_overHp = 0;
};

struct BulletCheckData {
    // In the order of the fields of DUnitBulletData.
    using Values = std::array<int32_t, 25>;
    Values values{};
    int32_t fireCount = 0;
};

class FightUnitBulletCheckData {
public:
    // Shots with the same hash count on the record of the first.
    void insertBulletCheckData(const BulletCheckData::Values& values);
    static uint32_t getHash(const BulletCheckData::Values& values);
    const std::map<uint32_t, BulletCheckData>& getData() const { return m_shots; }

private:
    std::map<uint32_t, BulletCheckData> m_shots;
};

} // namespace varn
