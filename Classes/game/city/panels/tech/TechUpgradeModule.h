// One technology: what its next level brings, needs and costs, and its stars. The second tab, of technologies with skins,
// is the scripts'. Its views are in TechUpgradeModule.cpp, what its buttons do in TechUpgradeActions.cpp.
#pragma once

#include "engine/node/Sprite.h"
#include "game/city/panels/tech/TechRules.h"
#include "game/ui/PanelModule.h"
#include "game/ui/Shown.h"

namespace varn {

class ConfBuildStarLevel;
class ConfBuilding;
class ConfSkill;
class ConfStarLevel;

class TechUpgradeModule : public TabsPanelModule {
    PANEL_CLASS
public:
    explicit TechUpgradeModule(ModuleType type = kNoType) : TabsPanelModule(type) { m_nLastTab = 2; }
    void setData(int32_t sn);
    void updateView() override;
    engine::Node* getTabView(int tab) override;
    void onTab1(engine::Widget*) override { onBtnTab(1); }
    void onTab2(engine::Widget*) override { onBtnTab(2); }
    engine::Sprite* getIconImage() const { return m_pIconImage; }

private:
    PanelPart page() { return content().part("node_tab_1"); }
    // What of the panel the player's state decides: the requirement, and what he has of each price.
    struct Standing {
        TechRequirement requirement;
        std::vector<int32_t> facts;
        bool operator==(const Standing&) const = default;
    };
    Standing standing() const;
    void followNews();
    void showTechnology();
    void showOffer(const ConfTech& tech);
    void showVip(const std::string& place, const ConfTech& tech, bool alsoWhenMet);
    void tick(const std::string& path, bool met) { swapImage("node_tab_1." + path, met, "icon_notice_4.png"); }
    void showPhoto(const char* format, int32_t icon);
    void showAbout(const std::string& text);
    void showSoldier(const ConfActor& unit);
    void showSoldierStar(const ConfActor& unit, const ConfStarLevel& star);
    void showActivation(const ConfActor& unit);
    void showBuilding(const ConfBuilding& building);
    void showBuildingStar(const ConfBuildStarLevel& star, int32_t buildingType);
    void showSkill(const ConfSkill& skill);
    void afterStar();

    void initTab1();
    bool vipAllows() const;
    void onBtnUpgrade();
    void onBtnComplete();
    void onBtnAdvanced();
    void onBtnDrawing();
    void onBtnunlockSoldier();
    void onBtnunlockSoldierTip();
    void onBtnTab(int tab);
    static void closeResearchScreen();

    const ConfTech* m_pTechConf = nullptr;
    const ConfStarLevel* m_pStarLevel = nullptr;
    Shown<Standing> m_standing;
    engine::WeakPtr<engine::Sprite> m_pIconImage;
};

} // namespace varn
