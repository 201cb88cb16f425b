#include "game/model/WorldBoxModel.h"

#include "game/config/ModuleId.h"
#include "game/core/layer/Screens.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/Types.h"

#include <monument_shop.pb.h>

#include <algorithm>

namespace varn {

WorldBoxModel::WorldBoxModel() = default;
WorldBoxModel::~WorldBoxModel() = default;

void WorldBoxModel::saveDatas(const msg::SCBoxInfo& message)
{
    if (m_boxes.empty()) m_passed.restart();
    if (message.boxes().empty()) ProcessManager::remove(this);
    else ProcessManager::add(this);

    // A box is known by its place and kind, and a known one keeps its own countdown.
    constexpr int64_t kHeadStart = 3000, kGone = 10;
    RecordMap<int32_t, msg::DBox> listed;
    for (const msg::DBox& box : message.boxes()) {
        Box& here = listed[box.postion()];
        if (here) continue;
        if (const auto held = m_boxes.find(box.postion()); held != m_boxes.end() && held->second->type() == box.type()) {
            here = held->second;
            m_boxes.erase(held);
        } else {
            here = std::make_shared<msg::DBox>(box);
            here->set_lefttime(std::max(box.lefttime(), INT64_MIN + kHeadStart) - kHeadStart);
        }
    }
    for (const auto& [position, gone] : m_boxes) gone->set_lefttime(kGone);
    m_boxes = std::move(listed);

    m_store.clear();
    for (const msg::DBoxStore& entry : message.store()) m_store.push_back(std::make_shared<msg::DBoxStore>(entry));
    if (!Screens::get().isModuleVisible(ModuleId::World)) return;
    ResponderManager::dispatch(Event::WorldBoxesChanged);
    if (getStoreNum()) ResponderManager::dispatch(Event::BoxStoreFilled);
}

int32_t WorldBoxModel::getStored(int32_t type) const
{
    const auto entry = std::ranges::find(m_store, type, &msg::DBoxStore::type);
    return entry == m_store.end() ? 0 : (*entry)->amount();
}

bool WorldBoxModel::getStoreNum() const
{
    return std::any_of(m_store.begin(), m_store.end(), [](const auto& entry) { return entry->amount() > 0; });
}

void WorldBoxModel::process(float)
{
    constexpr int64_t kLast = 1000; // at which a box rests
    const int64_t passed = m_passed.take();
    for (const auto& [position, box] : m_boxes)
        if (passed > 0 && box->lefttime() > kLast) box->set_lefttime(lessened(box->lefttime(), passed));
}

} // namespace varn
