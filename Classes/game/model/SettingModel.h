// Settings of the player, kept in the settings store.
#pragma once

#include "game/core/base/Singleton.h"

namespace varn {

class SettingModel : public Singleton<SettingModel> {
public:
    SettingModel();

    // Whether spending resources is asked about.
    bool isConsumeConfirm() const { return m_consumeConfirm; }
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
