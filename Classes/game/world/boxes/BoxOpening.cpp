/*
 * Counts the player's keys for a kind of box, sends the request to open one, and plays the effect
 * of the opening. Callers hand the request to playEffect() as its callback, so it goes out when
 * the effect ends.
 */
#include "game/world/boxes/BoxOpening.h"

#include "engine/base/Format.h"
#include "engine/layout/Layout.h"
#include "game/config/ConfBoxType.h"
#include "game/model/ItemModel.h"
#include "game/net/requests/BoxCSHelper.h"

namespace varn {

int32_t BoxOpening::keysFor(const ConfBoxType& kind) { return ItemModel::Instance()->getItemNumBySnId(kind.unlockItem, false); }

bool BoxOpening::send(const ConfBoxType& kind, int32_t position, bool forKey)
{
    const bool hasKey = keysFor(kind) > 0;
    // Only a lost key stops the request. A key gained since the opening began is used, although
    // forKey is false.
    if (forKey && !hasKey) return false;
    BoxCSHelper::CSOpenBox(hasKey, position, kind.sn);
    return true;
}

engine::Node* BoxOpening::playEffect(int32_t index, engine::Node* parent, const engine::Vec2& place, std::function<void()> over)
{
    engine::Node* effect = parent ? engine::LayoutLoader::load(engine::format("csd/effect/effect_world_box_%d.csb", index)) : nullptr;
    engine::Timeline* timeline = effect ? engine::LayoutLoader::runningTimeline(effect) : nullptr;
    if (!timeline) {
        // Runs before playEffect() returns, so a caller must have set up whatever its callback
        // needs before the call.
        over();
        return nullptr;
    }
    effect->setPosition(place);
    parent->addChild(effect);
    timeline->setLastFrameCallback([effect, over = std::move(over)] {
        over();
        effect->removeFromParent();
    });
    timeline->play(0, false);
    return effect;
}

} // namespace varn
