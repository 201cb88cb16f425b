// The menus of every place that is no city: resource points, the sites that they leave, and resource lands. The scripts
// make the panel and hear of each menu through their function "sendLuaViewUpdate"; a menu's kind is a ResMenuType.
#pragma once

#include "game/world/menus/MapMenuPanel.h"

namespace varn {

enum class ResMenuType : int32_t;

class WorldResCityMenuUi : public MapMenuPanel {
public:
    using Node = engine::Node;

    ENGINE_CREATE(WorldResCityMenuUi)
    WorldResCityMenuUi() : MapMenuPanel("WorldResCityMenuUi") {}

    // Each is null before its first use.
    Node* getMenuByType(int32_t kind) const;
    Node* getMenu() const;

    // At a point of the screen.
    void showByType(WorldCityUi* city, const engine::Vec2& position);
    void updateCollectHardView(WorldCityUi* city, Node* menu);
    void updateResNode(Node* menu, int index, int32_t currency, int64_t amount);
    void sendLuaViewUpdate(int32_t kind);
    // What follows the check of the super weapon.
    void collectEvent();

private:
    Node* menu(ResMenuType kind);
    void wire(ResMenuType kind, const PanelPart& content);
    void fill(ResMenuType kind, Node* menu, WorldCityUi& city);
    void fillCollect(Node* menu, const WorldCityUi& city);
    void fillCollectDetail(const PanelPart& content, int64_t restingFor);

    void onBtnSpy();
    void onBtnAttack(int32_t kind);
    void onBtnCollect();
    void onBtnEnterMyRes();
    void onBtnReset();
    void onBtnCollectCd();

    std::string m_collectingTitle; // the layout's own, in place of which a collected site says so
};

} // namespace varn
