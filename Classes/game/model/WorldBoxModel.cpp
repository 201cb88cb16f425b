/*
 * Merges each box list of the server into the held boxes, so that a view's shared box lives on
 * with its countdown, rebuilds the store, and then tells the screens if the world map is visible.
 */
#include "game/model/WorldBoxModel.h"

#include "game/config/ModuleId.h"
#include "game/core/layer/Screens.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"

#include <world.pb.h>

#include <algorithm>

namespace varn {

WorldBoxModel::WorldBoxModel() = default;
WorldBoxModel::~WorldBoxModel() = default;

void WorldBoxModel::saveDatas(const msg::SCBoxInfo& message)
{
    // A box is known by its place and kind, and a known one keeps its own countdown.
    constexpr int64_t kHeadStart = 3000;
    std::map<int32_t, Box> listed;
    for (const msg::DBox& box : message.boxes()) {
        Box& here = listed[box.postion()];
        if (here) continue;
        if (const auto held = m_boxes.find(box.postion()); held != m_boxes.end() && held->second->type == box.type()) {
            // Taken out of m_boxes, so that only boxes that are gone remain there for the loop
            // below.
            here = held->second;
            m_boxes.erase(held);
        } else {
            // The countdown ends 3000 early but not below zero: 10000 left becomes 7000, and 2000
            // becomes 0.
            const int64_t left = std::max(box.lefttime(), kHeadStart) - kHeadStart;
            here = std::make_shared<WorldBox>(WorldBox{box.type(), box.postion(), RunningTime(left)});
        }
    }
    // A view may still share the box and sees by the spent time that it is gone.
    for (const auto& [position, gone] : m_boxes) gone->time = {};
    m_boxes = std::move(listed);

    m_store.clear();
    for (const msg::DBoxStore& entry : message.store()) m_store.push_back(std::make_shared<msg::DBoxStore>(entry));
    if (!Screens::get().isModuleVisible(ModuleId::World)) return;
    ResponderManager::dispatch(Event::WorldBoxesChanged);
    if (getStoreNum()) ResponderManager::dispatch(Event::BoxStoreFilled);
}

// An empty message lists nothing, so every held box runs out and the store is emptied.
void WorldBoxModel::forgetPlayer() { saveDatas({}); }

int32_t WorldBoxModel::getStored(int32_t type) const
{
    const auto entry = std::ranges::find(m_store, type, &msg::DBoxStore::type);
    return entry == m_store.end() ? 0 : (*entry)->amount();
}

bool WorldBoxModel::getStoreNum() const
{
    return std::any_of(m_store.begin(), m_store.end(), [](const auto& entry) { return entry->amount() > 0; });
}

} // namespace varn
