/*
 * Builds a grid of the battle's units, in which a click on an item adds its id to the debug
 * manager or removes it. The board's button fills the grid on its first click and from then on
 * only shows or hides it. The selection itself lives in the manager, so the board clears it on
 * leaving.
 */
#include "game/battleview/hud/BattleDebugBoard.h"

#include "game/battle/ai/BattleDebugManager.h"
#include "game/ui/PanelPart.h"

namespace varn {

namespace {

constexpr size_t kItemsInARow = 10;
constexpr float kItemWidth = 60, kItemHeight = 40;

// One unit in the grid. Its colour and the manager's set of ids change in the same click, which
// keeps them in step.
class BattleDebugItem : public engine::Node {
public:
    using Node::init;
    bool init(int32_t type, const std::string& id)
    {
        m_root = DisplayUtil::CsbnodeByName("csd/battle/debug/battle_debug_item.csb");
        if (!m_root) return false;
        addChild(m_root);
        m_id = id;
        root().plain("txt_sn", std::to_string(type));
        root().plain("txt_id", id);
        root().tap("btn", &BattleDebugItem::onClick);
        updateView();
        return true;
    }

private:
    PanelPart root() { return {*this, m_root}; }
    void updateView() { root().image("img", m_selected ? "world_dialog_btn_org_normal_down.png" : "world_dialog_btn_blu_normal_down.png"); }
    void onClick()
    {
        m_selected = !m_selected;
        updateView();
        if (m_selected) BattleDebugManager::Instance()->insertId(m_id);
        else BattleDebugManager::Instance()->deleteId(m_id);
    }

    engine::WeakPtr<engine::Node> m_root;
    std::string m_id;
    bool m_selected = false;
};

} // namespace

bool BattleDebugBoard::init()
{
    m_root = DisplayUtil::CsbnodeByName("csd/battle/debug/battle_debug.csb");
    if (!m_root) return false;
    addChild(m_root);
    const PanelPart root(*this, m_root);
    root.click("btn", &BattleDebugBoard::onClick);
    root.visible("scroll", false);
    return true;
}

void BattleDebugBoard::onExit()
{
    // The ids are held outside the board and would otherwise stay selected after it is gone.
    if (BattleDebugManager* debug = BattleDebugManager::Instance()) debug->cleanIds();
    Node::onExit();
}

void BattleDebugBoard::onClick()
{
    // The flag is set before the first filling and not reset, so the grid keeps the units of that
    // moment and the items keep their selection.
    if (!std::exchange(m_filled, true)) setView();
    if (engine::Node* list = DisplayUtil::GetChildByName(m_root, "scroll")) list->setVisible(!list->isVisible());
}

void BattleDebugBoard::setView()
{
    auto* list = DisplayUtil::find<engine::ScrollView>(m_root, "scroll");
    if (!list) return;
    list->removeAllChildren();
    const BattleDebugManager::UnitList& units = BattleDebugManager::Instance()->getAllUnits();
    // A started row counts in full: 23 units need 3 rows and a height of 120.
    const float height = std::ceil(static_cast<float>(units.size()) / kItemsInARow) * kItemHeight;
    list->setInnerSize({list->contentSize().width, height});
    // Rows are placed downwards from the top edge. A list shorter than the view starts from the
    // view's height instead, or it would sit at the bottom. Unit 12 lands in column 2 of row 1, at
    // x 150 and 60 below the top.
    const float top = std::max(height, list->contentSize().height);
    for (size_t i = 0; i < units.size(); ++i) {
        auto* item = engine::make<BattleDebugItem>(units[i].first, units[i].second);
        if (!item) return;
        const size_t column = i % kItemsInARow, row = i / kItemsInARow;
        item->setPosition((static_cast<float>(column) + 0.5f) * kItemWidth, top - (static_cast<float>(row) + 0.5f) * kItemHeight);
        list->addChild(item);
    }
}

} // namespace varn
