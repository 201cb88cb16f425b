/*
 * Plays the arrival of an item as a picture only; no count is changed here. drop() puts a node on
 * the top layer and starts the parachute, whose end calls onLandDown(). That adds an icon which
 * flies to the bag of the main face, and the last action removes the whole node.
 */
#include "game/city/collect/ItemCollector.h"

#include "engine/node/Actions.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/core/layer/LayerManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelPart.h"

namespace varn {

namespace {

constexpr int kDropZ = 70;
constexpr int32_t kAnyItem = 2010001; // whose icon stands for one without a row
constexpr float kSmall = 0.5f, kLarge = 1.5f, kFlightSeconds = 1;
constexpr engine::Vec2 kIntoBag{20, 0};

} // namespace

bool ItemCollector::init()
{
    m_parachute = DisplayUtil::CsbnodeByName("csd/effect/parachute.csb");
    if (m_parachute) addChild(m_parachute);
    return m_parachute != nullptr;
}

void ItemCollector::drop(const engine::Vec2& point, int32_t item, int32_t count)
{
    ItemCollector* drop = LayerManager::TopLayer() ? create() : nullptr;
    if (!drop) return;
    drop->setPosition(point);
    LayerManager::TopLayer()->addChild(drop, kDropZ);
    DisplayUtil::PlayNodeAnimationWithCallback(drop->m_parachute, false, [=] { drop->onLandDown(item, count); });
}

void ItemCollector::onLandDown(int32_t item, int32_t count)
{
    const MainFaceModule* face = MainFaceModule::shown();
    engine::Node* icon = face && face->isVisible() ? DisplayUtil::CsbnodeByName("csd/common/IconItem.csb") : nullptr;
    // With no visible main face there is no bag to fly to, so the node goes at once.
    if (!icon) return removeFromParent();
    const PanelPart cell(*this, icon);
    // An item without an icon borrows that of kAnyItem; if that is empty too, the layout's own
    // image stays.
    if (const std::string image = itemIcon(itemIcon(item).empty() ? kAnyItem : item); !image.empty()) cell.image("icon_item", image);
    cell.plain("txt_count", std::to_string(count));
    icon->setScale(kSmall);
    addChild(icon);
    using namespace engine::actions;
    // The flight and the two scalings run side by side for one second: from 0.5 up to 1.5 in the
    // first half, back to 0.5 in the second. Removal comes last in the outer sequence, so it waits
    // for both.
    icon->runAction(sequence({spawn({moveTo(kFlightSeconds, toNode(face->getBagPosition()) + kIntoBag),
                                     sequence({scaleTo(kFlightSeconds / 2, kLarge), scaleTo(kFlightSeconds / 2, kSmall)})}),
                              call([this] { removeFromParent(); })}));
}

} // namespace varn
