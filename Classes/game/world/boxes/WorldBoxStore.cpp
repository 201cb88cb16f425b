// The boxes that the player has carried home, a slot for each of the three kinds, and the keys that he has for them.
#include "engine/layout/Layout.h"
#include "game/config/ConfBoxType.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldBoxModel.h"
#include "game/net/Deeds.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelModule.h"
#include "game/world/boxes/BoxOpening.h"

#include <world.fwd.h>
#include <world.pb.h>

namespace varn {

namespace {

constexpr const char* worldboxstore = "csd/world/world_box_view.csb";
constexpr const char* worldboxstorehelp = "csd/world/world_box_tips.csb";
constexpr int32_t kSlots = 3; // counted from 1

// Slot 1 holds the kind with sn 2, slot 3 the one with sn 4, since sn 1 is the plain box. Null
// when the table has no such row.
const ConfBoxType* kindOf(int32_t slot) { return rowOf<ConfBoxType>(BoxOpening::kPlainBox + slot); }

// A press runs from onBtnOpenBox() through the tips, where the player agrees, to playOpenEffect().
// That leaves the request in m_opening, and finishOpening() sends it when the effect ends or the
// panel is removed, whichever comes first.
class WorldBoxStore : public PanelModule {
    PANEL_CLASS
public:
    void remove() override;
    // The panel itself goes back only when there was no help to hide.
    bool goBack() override { return hide(m_help) || PanelModule::goBack(); }

private:
    PanelPart slot(int32_t index) { return content().part(engine::format("node_box_%d", index)); }
    void addHelp();
    void showHelp(bool shown);
    void updateView();
    void onBtnOpenBox(int32_t index);
    void playOpenEffect(int32_t index, bool forKey);

    void finishOpening();

    engine::WeakPtr<engine::Node> m_help;
    std::function<void()> m_opening; // while the lid lifts
};

} // namespace

MODULE(WorldBoxStore, ModuleId::WorldBoxStore)
PANEL(WorldBoxStore, worldboxstore)
{
    bg.text("node_content.txt_title", "world_box_store");
    bindCloseButtons();
    content.text("txt_1", "copper_box");
    content.text("txt_2", "silver_box");
    content.text("txt_3", "gold_box");
    content.click("btn_help", [this] { showHelp(true); });
    // Covers the whole opening: m_opening is set until the request is sent, and isUnderWay() takes
    // over from there.
    const auto isOpening = [this] { return m_opening || isUnderWay(MsgId::CSOpenBox); };
    for (int32_t index = 1; index <= kSlots; ++index) {
        const auto open = [this, index] { onBtnOpenBox(index); };
        slot(index).click("btn_1", open, isOpening);
    }
    addHelp();
    listen(Event::WorldBoxesChanged, &WorldBoxStore::updateView);
    onShown(&WorldBoxStore::updateView);
}

void WorldBoxStore::addHelp()
{
    m_help = engine::LayoutLoader::load(worldboxstorehelp);
    // Without its layout the panel works on with no help; showHelp() checks for that.
    if (!m_help || !m_pCSBNode) return;
    m_pCSBNode->addChild(m_help);
    const PanelPart help(*this, m_help);
    help.click("panel_close_self", [this] { showHelp(false); });
    help.text("node_content.txt_tips", "world_box_tips");
    showHelp(false);
}

void WorldBoxStore::showHelp(bool shown)
{
    if (m_help) m_help->setVisible(shown);
}

void WorldBoxStore::remove()
{
    // Comes before the base class, so that an opening still waiting is sent while the panel is
    // whole.
    finishOpening();
    PanelModule::remove();
}

void WorldBoxStore::updateView()
{
    for (int32_t index = 1; index <= kSlots; ++index) {
        const ConfBoxType* kind = kindOf(index);
        // A missing row leaves its slot as the layout has it, and the others are still filled.
        if (!kind) continue;
        content().plain(engine::format("node_key.txt_%d", index), std::to_string(BoxOpening::keysFor(*kind)));
        slot(index).image("world_box_d", engine::format("world_box_%d_d.png", index));
        slot(index).image("world_box_u", engine::format("world_box_%d_u.png", index));
        // The name is followed by the stock and the limit, such as 2/5.
        slot(index).plain("txt_name", kind->boxName + engine::format("%d/%d", WorldBoxModel::Instance()->getStored(kind->sn), kind->limit));
    }
}

void WorldBoxStore::onBtnOpenBox(int32_t index)
{
    const ConfBoxType* kind = kindOf(index);
    if (!kind) return;
    msg::DBoxStore stored;
    stored.set_type(kind->sn);
    stored.set_amount(WorldBoxModel::Instance()->getStored(kind->sn));
    if (stored.amount() < 1) return notify("tips_world_box_not_has");
    // The tips may outlast the panel, hence the weak pointer. The key is looked up now, when the
    // player is asked: if it is gone by the time the effect ends, send() refuses instead of
    // spending diamonds.
    const auto open = [store = engine::WeakPtr<WorldBoxStore>(this), index, forKey = BoxOpening::keysFor(*kind) > 0] {
        if (store) store->playOpenEffect(index, forKey);
    };
    ModuleManager::Instance()->showTipsWorldBoxBagOpen(stored, nullptr, open);
}

void WorldBoxStore::playOpenEffect(int32_t index, bool forKey)
{
    const ConfBoxType* kind = kindOf(index);
    const engine::WeakPtr<engine::Node> box = slot(index).node();
    if (!kind || !box) return;
    const engine::Node* ground = slot(index).node("bg");
    // The effect is moved by half the width and three fifths of the height: 100 and 60 for a
    // ground of 200 by 100. Without a ground it lies at the box's own position.
    const engine::Size size = ground ? ground->contentSize() : engine::Size();
    // Must be set before playEffect(), which calls back at once when it has no layout; set later,
    // it would stay and block the buttons. It holds a copy of the row and a weak box, and nothing
    // of the panel.
    m_opening = [box, forKey, row = *kind] {
        if (box) box->setVisible(true);
        BoxOpening::send(row, BoxOpening::kInStore, forKey);
    };
    // Hidden before the effect starts, because the end of the effect shows it again.
    box->setVisible(false);
    // The effect lies inside this panel, and ends with it.
    BoxOpening::playEffect(index, box->parent(), box->position() + engine::Vec2(size.width / 2, size.height * 3 / 5), [this] {
        finishOpening();
    });
}

// Also when the panel closes first: the player has agreed.
void WorldBoxStore::finishOpening()
{
    // Emptied before it runs, so of the effect's end and remove() the later one finds nothing, and
    // the request is sent once.
    if (const auto open = std::exchange(m_opening, nullptr)) open();
}

} // namespace varn
