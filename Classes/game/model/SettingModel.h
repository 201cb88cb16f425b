// Settings of the player, kept in the settings store.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>

namespace varn {

class SettingModel : public Singleton<SettingModel> {
public:
    SettingModel();

    // Whether spending resources is asked about. Who has turned that off did so for himself.
    bool isConsumeConfirm() const { return m_consumeConfirm; }
    void setPlayer(int64_t id);
    void setConsumeConfirm(bool on);
    bool switchConsumeConfirm();
    // Whether battles show their effects.
    bool isBattleEff() const { return m_battleEff; }
    bool switchBattleEff();
    // Whether buildings show their level.
    static bool showsBuildingLevels();
    static void storeBuildingLevels(bool on);

private:
    bool m_consumeConfirm;
    bool m_battleEff;
};

} // namespace varn
