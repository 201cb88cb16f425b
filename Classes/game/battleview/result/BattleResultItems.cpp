/*
 * Builds the small nodes of the result screen from layouts and battle data, and animates the loot
 * figures. The free functions load a layout by its kind and fill in texts and pictures. A resource
 * item starts at 0 and is sent towards the taken amount by countUp() and towards the total by
 * addBonuses(); update() moves the figure and unschedules itself when nothing is left to count.
 */
#include "game/battleview/result/BattleResultItems.h"

#include "engine/base/Format.h"
#include "game/battle/input/BattleConfProxy2Lua.h"
#include "game/config/ConfItem.h"
#include "game/config/ConfSuperWeaponSkin.h"
#include "game/config/ConfSuperWeaponSkinData.h"
#include "game/config/TemplateDataUtil.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

using engine::Node;

namespace {

Node* load(const std::string& kind) { return DisplayUtil::CsbnodeByName("csd/battle/report/battle_report_" + kind + "_item.csb"); }

Node* figure(const std::string& kind, int32_t value)
{
    Node* node = load(kind);
    DisplayUtil::SetTextString(node, "txt_res", std::to_string(value));
    return node;
}

} // namespace

Node* BattleResultItems::medals(int32_t change) { return figure("honor", change); }
Node* BattleResultItems::score(int32_t points) { return figure("arena", points); }

Node* BattleResultItems::army(const BattleResultArmy& lost)
{
    Node* node = load("lose");
    DisplayUtil::SetTextString(node, "txt_num", std::to_string(lost.amount));
    DisplayUtil::SetImg(node, "img_army_head",
                        engine::format("army_head_%d.png", BattleConfProxy2Lua::Instance()->getSkinIcon(lost.sn, lost.skinSn)));
    return node;
}

Node* BattleResultItems::superWeapon(const BattleSuperWeaponResultInfo& weapon)
{
    const auto* data = rowOf<ConfSuperWeaponSkinData>(weapon.skinSn);
    if (!data || weapon.hpPer >= weapon.kUnhurt) return nullptr;
    Node* node = load("swloss");
    if (const auto* skin = rowOf<ConfSuperWeaponSkin>(data->skinId)) DisplayUtil::SetImg(node, "img_army_head", skin->skinIcon + ".png");
    // Integer division drops the remainder: an hpPer of 7550 shows as 75/100. The bar below stops
    // at 0 for a negative value.
    DisplayUtil::SetTextString(node, "txt_num", engine::format("%d/100", weapon.hpPer / 100));
    if (Node* bar = DisplayUtil::GetChildByName(node, "slider"))
        bar->setScaleX(static_cast<float>(std::max(weapon.hpPer, 0)) / weapon.kUnhurt);
    return node;
}

Node* BattleResultItems::item(const BattleResultItem& found)
{
    Node* node = load("drop");
    DisplayUtil::SetTextString(node, "node_IconItem.txt_count", std::to_string(found.amount));
    // Without a row for the sn the count still shows, beside the layout's own picture.
    if (const ConfItem* row = rowOf<ConfItem>(found.sn)) DisplayUtil::SetImg(node, "node_IconItem.icon_item", row->iconId + ".png");
    return node;
}

bool BattleResultResourceItem::init(const BattleResultResource& resource)
{
    m_resource = resource;
    m_root = figure("res", 0);
    if (!m_root) return false;
    setPassOpacityOn(true); // it fades in with its panel
    addChild(m_root);
    if (const std::string icon = TemplateDataUtil::getResourceIcon(resource.type); !icon.empty())
        DisplayUtil::SetImg(m_root, "img_res", icon);
    return true;
}

void BattleResultResourceItem::countUp()
{
    aimAt(std::max(m_resource.taken, 0), 30);
    scheduleUpdate();
}

void BattleResultResourceItem::addBonuses()
{
    // Only a flag, so it may come while the first count still runs: update() turns to the total
    // after that. Scheduling again wakes an item that has already stopped.
    m_hasBonuses = true;
    scheduleUpdate();
}

void BattleResultResourceItem::aimAt(int32_t amount, int32_t frames)
{
    m_target = amount;
    // The step is at least 1, or small amounts would never move: 10 over 30 frames divides to 0
    // and takes 10 frames instead. 1000 gives a step of 33 and needs 31 frames.
    m_step = std::max<int64_t>((m_target - m_current) / frames, 1);
}

void BattleResultResourceItem::update(float)
{
    m_current = std::min(m_current + m_step, m_target);
    DisplayUtil::SetTextString(m_root, "txt_res", std::to_string(m_current));
    if (m_current < m_target) return;
    // Once the total is reached m_target equals it, so this test fails and the updates end.
    if (m_hasBonuses && m_target < m_resource.total) aimAt(m_resource.total, 60);
    else unscheduleUpdate();
}

} // namespace varn
