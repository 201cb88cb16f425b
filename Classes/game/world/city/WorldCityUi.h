// One place on the world map, or the own base. It joins the place's node in the map, its row and the server's record:
// builds the small layout of its kind, shows name, level, badges, countdown and march, and decides which menu a tap asks
// the world's overlay for (Event::CityMenuAsked, Event::ResourceMenuAsked). It belongs to the map and is no node.
#pragma once

#include "engine/node/Node.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/WorldModel.h"
#include "game/model/WorldTypes.h"

#include <memory>
#include <string>

namespace varn::msg {
class DFortress;
class SCBaseFortress;
} // namespace varn::msg

namespace varn {

class ConfFortress;
class PanelPart;
class WorldPathNode;

// Which menu a city has. The scripts use the numbers.
enum class CityMenuType : int32_t { Attack = 0, ConquerHome = 1, ConquerMy = 2, Home = 3, InvasionDetail = 4, InvasionStart = 5 };
// Likewise every other kind of place.
enum class ResMenuType : int32_t {
    LandDetail = 0,
    OtherLand = 1,
    OwnLand = 2,
    Collect = 3,
    CollectDetail = 4,
    Collected = 5,
    LimitedPoint = 6,
};

// A place's row, which its view may change; null without one.
ConfFortress* fortressRow(int32_t sn);

class WorldCityUi : public engine::ScriptObject, public IResponder {
public:
    WorldCityUi();
    ~WorldCityUi() override;

    // ---- What it stands for
    bool isMySelf() const { return m_isSelf; }
    bool isFortrssDataSet() const { return m_fortressId != 0; }
    // A copy of the last record, at one address for good; never null, and empty before the first.
    const msg::DFortress* getFortressData() const { return m_record.get(); }
    // Null for the own base.
    const ConfFortress* getConfData() const { return m_row; }
    // Only for the own base, and once the server has told of it.
    const msg::SCBaseFortress* getMyData() const { return m_base.get(); }
    CityMenuType getCityMenuType() const { return m_cityMenu; }
    void setCityMenuType(CityMenuType type) { m_cityMenu = type; }
    ResMenuType getResMenuType() const { return m_resMenu; }
    // When the record's "leftFortressTime" and "collectLeftTime" began to run, by Time::getMilliseconds().
    int64_t getLeftFortressDataTimeGet() const { return m_times.left.toldAt(); }
    int64_t getCollectLeftTimeGet() const { return m_times.collect.toldAt(); }
    // What is left of them now, in milliseconds; never below 0.
    int64_t fortressTimeLeft() const { return m_times.left.left(); }
    int64_t collectTimeLeft() const { return m_times.collect.left(); }
    bool canRematchPlayer() const { return false; }

    // ---- Where it is
    // Its layout; another one after its kind has changed.
    engine::Node* getNode() const { return m_node; }
    // Its node in the map's layout.
    engine::Node* getPosNode() const { return m_posNode; }
    engine::Vec2 getCenterWorldPos() const;

    // ---- Fed by the map. Record and row may be null.
    virtual void setNodeSelf(engine::Node* node);
    virtual void setNodeData(engine::Node* node, const msg::DFortress* record, ConfFortress* row);
    // The record's kind is written into the row.
    virtual void setData(const msg::DFortress* record, ConfFortress* row);
    virtual void setSelfData(const msg::SCBaseFortress* base);
    virtual void show();
    virtual void hide();
    virtual void showInvasionStatus();
    virtual void setupPath();
    virtual void clearPath();

    // ---- Taps
    virtual void onBtnShow(engine::Node* sender);
    // Marks it as selected until Event::WorldMenusClosed, and asks for its menu.
    virtual void doBtnShow();
    void onBtnTimeShow(engine::Node* sender);

    void listResponder() override;
    virtual void listResponderSelected();
    void handleResponder(int id, const EventArgs& args) override;

    static std::string getRedIconName(const std::string& icon);
    static std::string getWaterIconName(const std::string& icon);

private:
    PanelPart view() const;
    // True when a timer is new.
    bool store(const msg::DFortress* record);
    void loadLayout(int32_t kind);
    void setSelected(bool selected);
    void showBasics();
    void showKind();
    void showLimitedPoint();
    void showLand();
    void showCity();
    void showInhabitant();
    void showMarch();

    WorldModel::Times m_times;
    bool m_isSelf = false;
    bool m_selected = false;
    engine::WeakPtr<engine::Node> m_node, m_posNode;
    engine::WeakPtr<WorldPathNode> m_path;
    int32_t m_fortressId = 0;
    std::unique_ptr<msg::DFortress> m_record;
    const ConfFortress* m_row = nullptr;
    std::unique_ptr<msg::SCBaseFortress> m_base;
    CityMenuType m_cityMenu = CityMenuType::Attack;
    ResMenuType m_resMenu = ResMenuType::LandDetail;
};

} // namespace varn
