// The menus of cities, of the own base, of marches and of clouds. The scripts make the panel, and hear through their
// function "sendLuaViewUpdate" of every menu that has been filled; the world's overlay holds it and says what to show.
//
// WorldCityMenuUi.cpp makes and fills the menus, WorldCityMenuActions.cpp has what their buttons do.
#pragma once

#include "game/world/menus/MapMenuPanel.h"

namespace varn {

// The scripts use the numbers; of the last they hear nothing.
enum class CityMenuToLuaType : int32_t {
    Attack = 0,
    ConquerMy = 1,
    Home = 2,
    ConquerHome = 3,
    InvasionDetail = 4,
    InvasionStart = 5,
    Cloud = 6,
    CloudTip = 7,
    SpeedUp = 8,
    PlaneView = 9,
    InvasionLord = 10,
    InvasionReport = 11,
};

class WorldCityMenuUi : public MapMenuPanel {
public:
    using Kind = CityMenuToLuaType;
    using Node = engine::Node;
    using Vec2 = engine::Vec2;

    ENGINE_CREATE(WorldCityMenuUi)
    WorldCityMenuUi() : MapMenuPanel("WorldCityMenuUi") {}
    bool init() override;
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;
    void onTouch() override;

    // Each is null before its first use.
    Node* getMenuByType(int32_t kind) const;
    Node* getMenu() const { return made(Kind::Attack); }
    Node* getCloudMenu() const { return made(Kind::Cloud); }

    // ---- Showing, at a point of the screen
    void showByType(WorldCityUi* city, const Vec2& position);
    // Beside the menu of the invaded city, which stays.
    void showInvasionLordMenu();
    void showSpeedUpMenu(WorldCityUi* city, Node* plane, const Vec2& position);
    void showCloudMenu(int32_t cloudId, int32_t cost, const Vec2& position);
    void showCloudTipMenu(int32_t cloudId, int32_t radarLevel, const Vec2& position);
    void showInvasionReportMenu(int32_t id, const Vec2& position);
    void showWorldConquerTips(Node* at);

    // ---- Filling
    void updateMenuConquerMyView(Node* menu, WorldCityUi* city);
    void updateMenuInvasionStartView(Node* menu, WorldCityUi* city);
    void updateSpeedUpView(Node* menu, WorldCityUi* city);
    void updateConquerResNode(Node* menu, int index, int32_t currency, int64_t perHour);

    // ---- What follows the check of the super weapon; the kind is an AttackType
    void attackEvent(int32_t kind);
    void conquerEvent(int32_t kind);
    void revoltEvent();

    // ---- Buttons that the scripts may press too
    void onBtnSpeedUp();
    void onBtnItemSpeedUp();
    void onBtnCloud(engine::Widget* sender);

private:
    Node* made(Kind kind) const { return madeMenu(static_cast<int>(kind)); }
    bool isOpen(Kind kind) const { return made(kind) && made(kind)->isVisible(); }
    Node* menu(Kind kind);
    void wire(Kind kind, const PanelPart& content);
    void sendLuaViewUpdate(Kind kind, const std::string& text = {});
    void reportMarchMenus();

    void fill(Kind kind, Node* menu, WorldCityUi& city);
    void fillAttack(const PanelPart& content, const WorldCityUi& city);
    void fillConquerHome(const PanelPart& content, const WorldCityUi& city);
    void fillInvasionDetail(const PanelPart& content, const WorldCityUi& city);
    void showTribute(const PanelPart& content, const char* key, const WorldCityUi& city);
    void lockFor(const PanelPart& deed, const char* button, const char* clock, int64_t milliseconds, const char* readyKey = nullptr);
    void placeLordMenu();

    void onBtnSpy(int32_t searchType);
    void onBtnInfo();
    void onBtnAttack(int32_t kind);
    void onBtnConquer(int32_t kind);
    void onBtnConquerCheckOwner();
    void onBtnInvasion();
    void onBtnRevolt();
    void onBtnCancel();
    void onBtnChangeFortressPlayer();
    void onBtnDestory();
    void onBtnEscape();
    void onBtnRecruit();
    void onBtnGoLord();
    void onBtnEnter();
    void onBtnHideLord();
    void onBtnBar();

    int32_t m_cloudId = 0;
};

} // namespace varn
