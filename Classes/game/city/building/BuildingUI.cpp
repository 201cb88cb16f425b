#include "game/city/building/BuildingUI.h"

#include "engine/node/Shapes.h"
#include "engine/node/Sprite.h"
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/map/MapUtils.h"
#include "game/city/scene/BaseCity.h"
#include "game/config/ServerConfig.h"
#include "game/core/node/CSBAnimation.h"
#include "game/core/node/TexturedRing.h"
#include "game/net/Deeds.h"
#include "game/ui/PanelPart.h"

#include <city.fwd.h>
#include <monument.fwd.h>

namespace varn {

using engine::Vec2;

namespace {

constexpr engine::Color3B kFree{0, 255, 0}, kTaken{255, 0, 0};

// The server's switches "rang_show_type" and "rang_calc_type".
enum RangeLook { TexturedRings = 1, Sprites = 2 };
constexpr int kRangeLessMargin = 2;

struct RingLook {
    const char* texture;
    const char* sprite;
    float margin; // of the sprite
};
constexpr RingLook kInnerRing{"common/red_128.png", "common/red_ring.png", 84};
constexpr RingLook kOuterRing{"common/white_128.png", "common/white_ring.png", 64};
constexpr float kRingSpriteRadius = 225;
constexpr unsigned kRingSegments = 50;

// From the left corner of a footprint.
Vec2 atCells(float x, float y) { return MapUtils::isometricToNormal(MapUtils::tileGridToMapPos({x, y})); }

engine::Node* texturedRing(float range, const RingLook& look)
{
    const bool lessMargin = ServerConfig::Instance()->getSwitchInt("rang_calc_type", 1) == kRangeLessMargin;
    engine::Node* ring =
        TexturedRing::create(lessMargin ? range - kOuterRing.margin : range / 1.414f, kRingSegments, std::string(look.texture));
    if (ring) ring->setScaleY(0.5f);
    return ring;
}

engine::Node* spriteRing(float range, const RingLook& look)
{
    engine::Node* ring = engine::Sprite::create(std::string(look.sprite));
    const float scale = (range - look.margin) / kRingSpriteRadius;
    if (ring && scale > 0) ring->setScale(scale, scale / 2);
    return ring;
}

} // namespace

bool BuildingUI::init()
{
    m_ranges = engine::Node::create();
    m_footprint = engine::DrawNode::create();
    m_arrows = DisplayUtil::CsbnodeByName("csd/building/building_arrow.csb");
    if (!m_arrows) return false;
    addChild(m_footprint);
    addChild(m_arrows);
    addChild(m_ranges);
    CSBAnimationUtil::keepMoving(m_arrows);
    return true;
}

void BuildingUI::show(BuildingUnit* unit)
{
    ResponderManager::add(this);
    setVisible(true);
    updateData(unit);
}

void BuildingUI::hide()
{
    setVisible(false);
    m_unit = nullptr;
    ResponderManager::remove(this);
}

void BuildingUI::updateData(BuildingUnit* unit)
{
    if (!unit) return;
    m_unit = unit;
    follow();
    drawGrid(unit->isLayDown());
    drawDefenceArea();
}

void BuildingUI::follow()
{
    setPosition(m_unit->getBasePos());
    setLocalZ(m_unit->localZ() - 1);
}

void BuildingUI::listResponder() { m_ids = {Event::UnitDragged, Event::UnitPlaceChecked, Event::UnitLaidDown}; }

void BuildingUI::handleResponder(int id, const EventArgs&)
{
    if (!m_unit) return;
    follow();
    if (id != Event::UnitDragged && m_footprint) drawGrid(m_unit->isLayDown());
}

void BuildingUI::drawGrid(bool valid)
{
    m_footprint->clear();
    m_arrows->setVisible(m_mode == Mode::Placing && m_unit->isCanMove());
    if (m_mode != Mode::Placing) return;
    const auto [width, height] = m_unit->getSize();
    const engine::Color3B color = valid ? kFree : kTaken;
    const engine::Color4F border(color.r / 255.f, color.g / 255.f, color.b / 255.f, 1), fill(border.r, border.g, border.b, 0.5f);
    const Vec2 corners[] = {atCells(0, 0), atCells(width, 0), atCells(width, height), atCells(0, height)};
    m_footprint->drawPolygon(corners, std::size(corners), fill, 1, border);

    const Vec2 sides[] = {atCells(-0.5f, height / 2), atCells(width / 2, height + 0.5f), atCells(width + 0.5f, height / 2),
                          atCells(width / 2, -0.5f)};
    for (size_t side = 0; side < std::size(sides); ++side) {
        engine::Node* arrow = DisplayUtil::GetChildByName(m_arrows, "array_" + std::to_string(side + 1));
        if (!arrow) continue;
        arrow->setPosition(sides[side]);
        arrow->setColor(color);
    }
}

void BuildingUI::drawDefenceArea()
{
    m_ranges->removeAllChildren();
    m_ranges->setPosition(atCells(m_unit->getSize().width / 2, m_unit->getSize().height / 2));
    const int look = ServerConfig::Instance()->getSwitchInt("rang_show_type", TexturedRings);
    const auto addRing = [&](int32_t range, int32_t ofScripts, const RingLook& ring) {
        if (range <= 0 && look == TexturedRings) range = ofScripts;
        if (range <= 0 || (look != TexturedRings && look != Sprites)) return;
        if (engine::Node* node = (look == Sprites ? spriteRing : texturedRing)(static_cast<float>(range), ring)) m_ranges->addChild(node);
    };
    const UnitConfig& conf = *m_unit->getConf();
    addRing(conf.minAttackRange, conf.rangeOverride1, kInnerRing);
    if (conf.buildingClass == BuildingClass::Mine) addRing(conf.triggerRadius, conf.rangeOverride3, kOuterRing);
    else addRing(conf.maxAttackRange, conf.rangeOverride2, kOuterRing);
}

// ---- Yes and no

bool BuildingBuildUI::init()
{
    m_buttons = DisplayUtil::CsbnodeByName("csd/building/building_ui_btn.csb");
    if (!m_buttons) return false;
    addChild(m_buttons);
    const PanelPart buttons(*this, m_buttons);
    const auto isOrdered = [this] {
        const bool awaitsNext = m_unit && !m_unit->isNew(); // the next wall comes in a frame of its own
        return awaitsNext || isUnderWay(MsgId::CSBuyBuilding) || isUnderWay(MsgId::CSPlaceMonument);
    };
    const auto build = [this] {
        if (m_unit) m_unit->build();
    };
    const auto cancel = [this] {
        if (m_unit) m_unit->cancelBuild();
    };
    // The map may slide, and carry "no" to where a finger aims at "yes".
    const auto isUnseen = [this, isOrdered] {
        if (m_unit && m_unit->getCity()->isLocked()) m_taps.hold(TapGuard::Seen);
        return m_taps.holds() || isOrdered();
    };
    buttons.click("node_btn.btn_yes", build, isOrdered);
    buttons.click("node_btn.btn_no", cancel, isUnseen);
    enum { Build = 1, Cancel };
    buttons.purpose("node_btn.btn_yes", [] { return Build; });
    buttons.purpose("node_btn.btn_no", [] { return Cancel; });
    return true;
}

void BuildingBuildUI::updateData(BuildingUnit* unit)
{
    if (!unit) return;
    m_unit = unit;
    m_buttons->setPositionY(unit->getHeight());
    setLocalZ(BuildingUnit::kLiftedZ);
    follow();
}

void BuildingBuildUI::follow() { setPosition(m_unit->position()); }
void BuildingBuildUI::listResponder() { m_ids = {Event::UnitDragged, Event::UnitLaidDown}; }
engine::Node* BuildingBuildUI::getYesBtnNode() const { return DisplayUtil::GetChildByName(m_buttons, "node_btn.btn_yes"); }
engine::Node* BuildingBuildUI::getNoBtnNode() const { return DisplayUtil::GetChildByName(m_buttons, "node_btn.btn_no"); }

} // namespace varn
