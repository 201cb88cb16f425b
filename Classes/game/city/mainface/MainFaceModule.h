// The overlay over the main city: the player, his stocks and builders, and the buttons that lead everywhere else. It is
// made once for a login and then only hidden. The build menu and the buttons of the selected building are its children.
//
// Each part has a file of its own: MainFaceModule (its life, and what it shows of the models), MainFaceEvents (what it
// listens to, and its timers), MainFaceButtons, MainFaceGuide (the tutorial's hold on it, and where things fly to) and
// MainFaceActivity (the column of gifts and events).
#pragma once

#include "game/city/mainface/ResourceBar.h"
#include "game/config/ModuleId.h"
#include "game/core/event/ProcessManager.h"
#include "game/model/ModelUtil.h"
#include "game/ui/CityOverlay.h"
#include "game/ui/PanelModule.h"
#include "game/ui/Shown.h"

namespace engine {
class Timeline;
}

namespace varn {

class BuildingInfoModule;
class BuildingModule;
class ConfGuideTips;
class PowerBarModule;

class MainFaceModule : public PanelModule, public IProcess, public CityOverlay {
    PANEL_CLASS
public:
    MainFaceModule() : PanelModule(ModuleId::MainFace) {}
    // Null while there is none.
    static MainFaceModule* shown() { return ModuleManager::Instance()->get<MainFaceModule>(ModuleId::MainFace); }

    bool init() override;
    void show() override;
    void setVisible(bool visible) override;
    void remove() override { removeFromParent(); }
    void process(float dt) override;

    // ---- What it shows of the models
    void updateFaceView();
    void updateAddArmyBtnState();
    void updateQueueTxt();
    void updateBagNewItem();
    void updateMailNewItem();
    void updateExtraShopItem();
    void updateEffectTips();
    void updateMainGift();

    // ---- Its children
    void showBuildingModule(bool open);
    void showBuildingBuildMenu() override;
    void showBuildingInfoModule(bool visible) override;
    BuildingModule* getBuildingModule() const;
    BaseUIModule* getBuildingInfoModule() const override;
    void showPowerTipsModule();
    void showNotice(bool visible) { root().visible("btn_extend.icon_notice", visible); }
    // The lower edge, for the chat bar.
    bool leavesRoomForChat() const;
    // Takes all touches while the ferry sails.
    void showShieldVisible(bool visible) { root().visible("shield", visible); }

    // ---- Buttons that other screens press too
    void onBtnAttack();
    void onBtnChat();
    void onBuyDimond() { showChargeModule(true); }
    void showChargeModule(bool open);

    // ---- For the tutorial
    // Hides the parts with these numbers; an empty list shows all again.
    void setFaceNodeVisible(const std::vector<int32_t>& ids);
    void setBlackNodeVisible(bool visible);
    bool isUiReady() const;
    void updateLevelGuideUi();

    // ---- Where things fly to
    engine::Vec2 getResNodePosition(int32_t currency, const std::string& name) const override;
    engine::Vec2 getBagPosition() const;
    void playResNodeEffect(int32_t currency) override;

protected:
    ~MainFaceModule() override;
    void onLeft() override;
    Frame frame() const override { return Frame::None; }

private:
    // The counts that the server sends for the overlay.
    struct Prompt {
        enum : int32_t { Arena = 6, League = 7, Attack = 8, Cooperation = 9, EliteArena = 12 };
    };

    // The path of a currency's counter; empty without one.
    static std::string counterOf(int32_t currency);
    engine::Timeline* timeline() const;
    void playAnimation(const char* name);
    // Until the next show().
    void slideOut(std::function<void()> done);
    engine::Vec2 worldPositionOf(const std::string& path, const engine::Vec2& offset = {}) const;

    bool addHostedChildren();
    void requestOnShow();
    void updatePlayer();
    void updateExperience();
    void updateCounters();
    void updatePowerGauge();

    void listenToPlayer();
    void listenToCity();
    void listenToSocial();
    void listenToActivities();
    void showSelection();
    void refreshBuildingButtons();
    void announceReadyTroops();
    void updateLivenessMark();
    void onFunctionUnit(int64_t sn);
    void sail();
    void showBuilderState();
    void tickPaymentGift();
    void tickLeagueWar();

    void bindButtons();
    void onBtnWorker();
    void onBtnSetting(ModuleType type);
    void onBtnLiveness();
    void onBtnGuildWar();
    void onBtnDevelopment();
    void enterWorld();

    // By a step of the tutorial; these parts depend on the models too.
    struct FacePart {
        enum : int32_t { Mall = 66, Chat = 70, Cooperation = 82 };
    };
    bool isHidden(int32_t part) const;
    void showAllParts();
    void updateLevelGuideUiView();
    const ConfGuideTips* levelTip() const; // null when all have been shown
    void switchLevelGuildeUi();
    void onLevelGuide();

    PanelPart column() { return root().part("node_right_top.node_activity.layout_activity"); }
    void initActivityView();
    void initMonthCardAction();
    void updateActiveBtnLayout();
    void updateActivityBtns() { updateMainGift(); }
    void updatePaymentGift();
    void updateMonthCard(bool held, bool takenToday);
    void updateChargeGifts();
    void updateFirstCharge();
    void updateTimeGift();
    void onBtnShowActivity();
    void onBtnActivityGroup(int32_t group);
    void onBtnTimeGift();

    engine::WeakPtr<BuildingModule> m_buildMenu;
    engine::WeakPtr<BuildingInfoModule> m_buildingButtons;
    engine::WeakPtr<PowerBarModule> m_powerBar;
    engine::WeakPtr<engine::Node> m_blackCover, m_rollingNotice;
    ResourceBar m_resources;
    RunNumber m_experience{"Exp", true};
    PassedTime m_passed;
    std::vector<int32_t> m_levelTips; // rows of ConfGuideTips, in their order
    int32_t m_levelOfTips = 0;
    int32_t m_lastLevelTip = 0; // the one that has been shown at that level
    bool m_columnExpanded = true;
    bool m_monthCardExpiring = false;
    bool m_madeRoomForButtons = false;
    bool m_slidOut = false;
    bool m_leagueNewsSeen = false;
    Shown<bool> m_leagueMark{false};
    std::vector<int32_t> m_hiddenParts; // by the tutorial
    std::vector<engine::WeakPtr<engine::Node>> m_lentParts;
};

} // namespace varn
