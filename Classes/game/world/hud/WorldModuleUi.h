// The overlay over the world map: the player, his stocks, the ways to reports, boxes and chat, and the way home. It is made
// once for a login and then only hidden. It holds the menus of the map, and sees to it that one of them is open at a time.
//
// WorldModuleUi.cpp has its life and what it shows of the models, WorldModuleUiButtons.cpp its buttons, and
// WorldModuleUiMenus.cpp what opens over the map.
#pragma once

#include "game/city/mainface/ResourceBar.h"
#include "game/config/ModuleId.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelModule.h"

namespace varn {

class WorldCityMenuUi;
class WorldQueueTipModule;
class WorldReportMenuUi;
class WorldReportUi;
class WorldResCityMenuUi;

class WorldModuleUi : public PanelModule {
    PANEL_CLASS
public:
    WorldModuleUi() : PanelModule(ModuleId::WorldUi) {}
    // Null while there is none; it may be hidden.
    static WorldModuleUi* shown() { return ModuleManager::Instance()->get<WorldModuleUi>(ModuleId::WorldUi); }

    bool init() override;
    void show() override;
    void remove() override;
    void destory() override { remove(); }
    // What is open over the map closes when the overlay is hidden.
    void setVisible(bool visible) override;
    bool goBack() override;
    // Whether it follows the player's stocks and troops.
    void worldUIVisible(bool visible) { m_following = visible; }

    // ---- What it shows of the models
    void updateView();
    void updatePlayerView();
    void updateAddArmyBtnState();
    void updateCollectQueueInfo();
    // The scripts may show the troops.
    void updateArmyList();
    void updateArmyListByBuildingID(int64_t id);

    // ---- What it holds; each may be null
    WorldCityMenuUi* getCityMenu() const;
    WorldResCityMenuUi* getResCityMenu() const;
    void initReportUi();
    void initReportMenu();
    // As a touch beside them does: what is marked on the map loses its mark.
    void closeMenus();

    // Their sum is the place of the boxes' button.
    engine::Vec2 getBoxUIPos() const;
    engine::Vec2 getRightTopUIPos() const;
    void showChargeModule(bool open);
    // The lower edge, for the chat bar.
    bool leavesRoomForChat() const;
    // For the tutorial: hides the parts with these numbers; an empty list shows them again.
    void setWorldNodeVisible(const std::vector<int32_t>& ids, bool unused = true);

protected:
    ~WorldModuleUi() override;
    Frame frame() const override { return Frame::None; }

private:
    void listenToPlayer();
    void listenToSocial();
    void onTroopsChanged(int64_t buildingId);
    void updateCooperation();
    void hideWorldNode(int32_t id);

    void bindButtons();
    void onBtnLog();
    void onBtnChat();
    void onQueueTip();

    bool addMenus();
    void listenToMap();
    // Null without one, and while the overlay is hidden: news of the map may ask for a menu when the player has left.
    WorldCityMenuUi* turnToCityMenu();
    void showReportOnMap(int64_t reportId);
    void focusCity(int32_t cityId);

    engine::WeakPtr<WorldCityMenuUi> m_cityMenu;
    engine::WeakPtr<WorldResCityMenuUi> m_resourceMenu; // on the top layer
    engine::WeakPtr<WorldReportUi> m_reportList;
    engine::WeakPtr<WorldReportMenuUi> m_reportMenu;
    engine::WeakPtr<WorldQueueTipModule> m_queueTip;
    ResourceBar m_resources;
    bool m_following = true;
    bool m_chatHidden = false; // by the tutorial, as are these
    std::vector<engine::WeakPtr<engine::Node>> m_hiddenByStep;
};

} // namespace varn
