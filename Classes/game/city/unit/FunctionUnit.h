// Things of the player's city that can be tapped and are no buildings. The ground's layout says where they stand.
#pragma once

#include "game/city/unit/MapUnit.h"

namespace varn {

// Their rows, which are also their ids.
namespace FunctionUnitSn {
enum : int32_t { LeagueHelp = 41001, OnlineGift = 463001, Liveness = 481001, SeaShip = 483001 };
} // namespace FunctionUnitSn

class FunctionUnit : public MapUnit {
public:
    ENGINE_CREATE(FunctionUnit)
    bool init(BaseCity* city, int32_t sn, const Vec2& cell);

    int64_t getUUID() const override { return m_conf.sn; }
    void setGridPos(const Vec2& cell) override;
    bool isInRect(const Vec2& worldPoint) const override { return isOnPicture(worldPoint); }
    bool isInBigRect(const Vec2& worldPoint) const override { return isInFootprintBox(worldPoint); }

    void showOnlineTime();
    // Seen while there is somebody to help.
    void showGuildHelp();
    // The sign of the daily tasks, lit while a reward waits.
    void showBloodbar();
    void showBuildingGuideInfo(const std::string& text);

    void showGoToSeaShip();
    // Sets sail, when the dock is ready.
    void onBtnShip();
    void resetShip();
    void showSailEff(bool shown);

protected:
    std::optional<UnitConfig> initConfData(int32_t sn) const override { return UnitConfig::ofBuilding(sn); }

private:
    using Sign = engine::WeakPtr<engine::Node>;
    // True when it was made just now.
    bool hang(Sign& sign, const char* layout);
    void updateOnlineTime();
    void onSailed();

    Sign m_livenessNode, m_guideInfoNode, m_onlineNode, m_leagueHelpNode, m_seaShipNode;
};

} // namespace varn
