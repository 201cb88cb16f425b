/*
 * Shows a box of the world map in a node that it is given, and carries out a press on it.
 * setData() keeps the node and the box and fills the view. onBtnShow() then opens the box, picks
 * it up or offers a trade, depending on its kind, the keys and the room in the store. Opening and
 * picking up hide the node at once, and hideWhile() settles by the map's list of boxes whether it
 * comes back. The scripts reach the same methods through the binding at the end.
 */
#include "game/world/boxes/WorldBoxUi.h"

#include "engine/layout/Layout.h"
#include "engine/node/Actions.h"
#include "engine/script/Binder.h"
#include "game/config/ConfBoxType.h"
#include "game/core/base/CalculateUtil.h"
#include "game/net/Deeds.h"
#include "game/net/requests/BoxCSHelper.h"
#include "game/world/boxes/BoxOpening.h"
#include "game/world/hud/WorldModuleUi.h"
#include "game/world/scene/WorldMap.h"
#include "game/world/scene/WorldModule.h"

#include <world.fwd.h>

namespace varn {

namespace {

using BoxOpening::kPlainBox;

float mapScale() { return WorldModule::map() ? WorldModule::map()->scale() : 1; }

void showKind(const PanelPart& box, const ConfBoxType& kind)
{
    box.plain("txt_1", kind.boxName);
    // Pictures count from 0, so the plain box with sn 1 gets world_box_0.png.
    box.image("img_box", engine::format("world_box_%d.png", kind.sn - kPlainBox));
    // Off for every box; setData() turns it on again where time is left, and the flying copy stays
    // without.
    box.visible("node_time", false);
}

// What scripts hand back of a box that they got as a table.
struct BoxTable {
    // The spelling is part of what the scripts see: tableOfBox() writes the same key, so both must
    // change together.
    int32_t postion = 0;
};

// The server takes it from the map, or refuses: then it still lies there.
void hideWhile(const engine::WeakPtr<engine::Node>& node, const WorldBoxModel::Box& box, int request)
{
    constexpr const char* kTimer = "answer";
    if (!node) return;
    // The timer hangs on the node itself and asks again until the request is no longer under way,
    // which is why the closure can do with a plain pointer to the node.
    node->schedule(
        [node = node.get(), box, request](float) {
            if (isUnderWay(request)) return;
            const auto& boxes = WorldBoxModel::Instance()->getBoxes();
            const auto here = boxes.find(box->position);
            // The box must be the same one, too: another that has meanwhile appeared at this
            // position does not bring the node back.
            node->setVisible(here != boxes.end() && here->second == box);
            // Comes last, since dropping the timer may destroy the closure that is running.
            node->unschedule(kTimer);
        },
        kTimer);
}

} // namespace

WorldBoxUi::~WorldBoxUi()
{
    // The node belongs to the map's tree and not to this object, so it has to be taken out by
    // hand.
    if (m_node) m_node->removeFromParent();
}

// Null before setData() as well as for a type without a row; the methods below rely on this one
// check for both.
const ConfBoxType* WorldBoxUi::kind() const { return m_box ? rowOf<ConfBoxType>(m_box->type) : nullptr; }

void WorldBoxUi::setData(engine::Node* node, WorldBoxModel::Box box)
{
    constexpr int64_t kSecond = 1000;
    m_node = node;
    m_box = std::move(box);
    if (!node || !kind()) return;
    const PanelPart view(*node, node);
    showKind(view, *kind());
    // Shown only while more than a second is left.
    view.visible("node_time", m_box->time.left() > kSecond);
    // Both values are in milliseconds: a disappearTime of 60 becomes 60000.
    view.bar("node_time.bar", m_box->time.left(), kind()->disappearTime * kSecond);
    view.tap("btn_1", [self = engine::WeakPtr<WorldBoxUi>(this)] {
        if (self) self->onBtnShow();
    });
}

void WorldBoxUi::onBtnShow()
{
    const ConfBoxType* row = kind();
    if (!row) return;
    const int32_t index = row->sn - kPlainBox;
    // The plain box needs no key, and a kind whose key the player has is opened straight from the
    // map. The index is one less than the sn, as the effects count from 0.
    if (row->sn <= kPlainBox || BoxOpening::keysFor(*row) > 0) return playOpenEffect(index);
    if (WorldBoxModel::Instance()->getStored(row->sn) < row->limit) {
        // Must be sent before hideWhile(), which would otherwise find no request under way and
        // show the box again.
        BoxCSHelper::CSPickUpBox(m_box->position);
        playGetBoxEffect();
        return hideWhile(m_node, m_box, MsgId::CSPickUpBox);
    }
    // Reached only without a key and with a full store. The tips may outlast this object, hence
    // the weak pointer.
    ModuleManager::Instance()->showTipsTradeWorldBox(m_box, nullptr, [self = engine::WeakPtr<WorldBoxUi>(this), index] {
        if (self) self->playOpenEffect(index);
    });
}

void WorldBoxUi::playOpenEffect(int32_t index)
{
    if (!m_node || !kind()) return;
    m_node->setVisible(false);
    // Copies of all that the end of the effect needs, since this object may be gone by then. The
    // key is looked up now, so that send() can tell when it has been lost meanwhile.
    const auto open = [node = m_node, box = m_box, row = *kind(), forKey = BoxOpening::keysFor(*kind()) > 0] {
        BoxOpening::send(row, box->position, forKey);
        // Needed also when send() refused: the box still lies on the map, and this shows it again.
        hideWhile(node, box, MsgId::CSOpenBox);
    };
    // Null when no effect could play; the request has then already been dealt with.
    if (engine::Node* effect = BoxOpening::playEffect(index, m_node->parent(), m_node->position(), open)) effect->setScale(mapScale());
}

void WorldBoxUi::playGetBoxEffect()
{
    using namespace engine::actions;
    constexpr float kSeconds = 0.9f, kSecondsMoreOrLess = 0.2f, kSwing = 180, kDip = 30, kBelowEnd = 5;
    if (!m_node || !m_node->parent() || !kind()) return;
    // Hidden even when no copy can fly, since the pick-up has been asked for all the same.
    m_node->setVisible(false);
    WorldModuleUi* hud = WorldModuleUi::shown();
    engine::Node* flying = hud ? engine::LayoutLoader::load(kLayout) : nullptr;
    if (!flying) return;
    const PanelPart view(*flying, flying);
    showKind(view, *kind());
    // The copy is only a picture and must not take presses during its flight.
    DisplayUtil::setWidgetTouchEnable(flying, "btn_1", false);

    const engine::Vec2 start = m_node->parent()->toWorld(m_node->position()), end = hud->getBoxUIPos() + hud->getRightTopUIPos();
    // The curve sets out up to 180 to either side and 30 downwards, and comes in from 5 below its
    // end.
    const engine::Vec2 aside(start.x + CalculateUtil::Random(-kSwing, kSwing), start.y - kDip);
    const float seconds = kSeconds + CalculateUtil::Random(-kSecondsMoreOrLess, kSecondsMoreOrLess);
    flying->setScale(mapScale());
    flying->setPosition(start);
    hud->addChild(flying);
    flying->runAction(sequence({bezierTo(seconds, aside, {end.x, end.y - kBelowEnd}, end), removeSelf()}));
}

} // namespace varn

// Stands outside varn, because a template of engine cannot be specialised from within another
// namespace, and before the binding, which needs it.
template <>
struct engine::ScriptType<varn::BoxTable> : engine::ScriptRecord<varn::BoxTable, engine::ScriptField<"postion", &varn::BoxTable::postion>> {
};

namespace varn {

// Only the position counts in the table. The box is looked up afresh, so a table of a box that has
// gone changes nothing.
static void setDataOfScripts(WorldBoxUi& self, engine::Node* node, const BoxTable& wanted)
{
    const auto& boxes = WorldBoxModel::Instance()->getBoxes();
    if (const auto box = boxes.find(wanted.postion); box != boxes.end()) self.setData(node, box->second);
}

static std::optional<engine::ScriptDict> tableOfBox(WorldBoxUi& self)
{
    const WorldBox* box = self.getData();
    if (!box) return std::nullopt;
    return engine::ScriptDict{{"type", box->type}, {"postion", box->position}, {"leftTime", std::to_string(box->time.shown())}};
}

// Registered during static initialisation. onBtnShow takes an optional node from the scripts and
// ignores it.
static const auto binding =
    engine::ScriptClass<WorldBoxUi>("varnui", "varn.WorldBoxUi")
        .constructor()
        .fn<&setDataOfScripts>("setData")
        .fn<[](WorldBoxUi& self, std::optional<engine::Node*>) { self.onBtnShow(); }>("onBtnShow")
        .fn<&WorldBoxUi::playOpenEffect>("playOpenEffect")
        .fn<&WorldBoxUi::playGetBoxEffect>("playGetBoxEffect")
        .fn<&tableOfBox>("getData")
        .fn<&WorldBoxUi::getNode>("getNode");

} // namespace varn
