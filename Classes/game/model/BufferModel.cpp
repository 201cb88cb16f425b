/*
 * Holds two separate sets: one timed buff for each building, and the bonuses, which each message
 * replaces as a whole. The constructor registers the model with ProcessManager, whose calls to
 * process remove the buffs that have run out and tell the listeners.
 */
#include "game/model/BufferModel.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"

#include <city.pb.h>

namespace varn {

BufferModel::BufferModel() { ProcessManager::add(this); }
BufferModel::~BufferModel() = default;

void BufferModel::saveDatas(const RecordList<msg::DBuff>& buffs)
{
    for (const msg::DBuff& buff : buffs) {
        engine::log("buff change::BuildingId:%lld, ItemSn:%d, leftTime:%lld", buff.buildingid(), buff.buffid(), buff.lefttime());
        // No time left means that the buff is gone. Buildings that the list does not name keep
        // theirs.
        if (buff.lefttime() > 0) m_buildingBuffs[buff.buildingid()] = {buff.buffid(), RunningTime(buff.lefttime())};
        else m_buildingBuffs.erase(buff.buildingid());
    }
    ResponderManager::dispatch(Event::BuildingBuffsChanged);
}

void BufferModel::saveBuffInfo(const msg::SCBuffInfo& message)
{
    m_buffInfos.clear();
    for (const msg::DBuffInfo& info : message.buffs()) m_buffInfos.push_back(std::make_shared<msg::DBuffInfo>(info));
    ResponderManager::dispatch(Event::BuffInfosChanged);
}

msg::DBuffInfo BufferModel::getBuffInfoByType(int32_t buffClass, int32_t effect) const
{
    // Added up in 64 bits and narrowed only at the end by saturated. Percentages of 10 and 5 give
    // 15; without a match both sums are 0.
    int64_t value = 0;
    int64_t percentage = 0;
    for (const auto& info : m_buffInfos) {
        if (info->buffclass() != buffClass || info->buffeffecttype() != effect) continue;
        value += info->addvalue();
        percentage += info->addpercentage();
    }
    msg::DBuffInfo sum;
    sum.set_buffeffecttype(effect);
    sum.set_addvalue(saturated(value));
    sum.set_addpercentage(saturated(percentage));
    return sum;
}

const BuildingBuff* BufferModel::runningBuffOf(int64_t buildingId) const
{
    // A buff that is over stays in the map until process runs, so its time is checked here too.
    const auto buff = m_buildingBuffs.find(buildingId);
    return buff != m_buildingBuffs.end() && buff->second.time.left() > 0 ? &buff->second : nullptr;
}

// The server does not tell when one ends.
void BufferModel::process(float)
{
    const auto isOver = [](const auto& entry) { return entry.second.time.left() == 0; };
    if (std::erase_if(m_buildingBuffs, isOver) > 0) ResponderManager::dispatch(Event::BuildingBuffsChanged);
}

} // namespace varn
