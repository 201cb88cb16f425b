// The screen of a replay: the battlefield alone. The player pans and zooms, and commands nothing.
#pragma once

#include "game/battleview/screen/BattleScreen.h"

namespace varn::msg {
class DFightUnit;
} // namespace varn::msg

namespace varn {

class BattleReportFace;

class BattleReportModule : public BattleScreen {
public:
    bool init() override;
    void process(float dt) override;
    bool goBack() override;

    void addBossFightUnit(const msg::DFightUnit&, const std::vector<const msg::DFightUnit*>&) override {}
    void addUnlockBeach() override {}
    bool isLockBeach() const override { return false; }

private:
    engine::WeakPtr<BattleReportFace> m_face;
    void addSkillShow(const std::string& id, int32_t sn, int32_t nextCost, const Operations* operations) override;
};

} // namespace varn
