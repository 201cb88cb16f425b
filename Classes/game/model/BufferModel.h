// Buffs that speed up single buildings, and the bonuses that the server sums up for the player.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <msg_forward.h>

namespace varn {

class BufferModel : public Singleton<BufferModel> {
public:
    BufferModel();
    ~BufferModel() override;

    void saveDatas(const RecordList<msg::DBuff>& buffs);
    void saveBuffInfo(const msg::SCBuffInfo& message);
    // All bonuses of that class and effect together.
    msg::DBuffInfo getBuffInfoByType(int32_t buffClass, int32_t effect) const;
    bool isHaveBuffer(int64_t buildingId) const;
    // By building. The building panel counts their time down.
    const RecordMap<int64_t, msg::DBuff>& getBuildingBuffs() const { return m_buildingBuffs; }

private:
    RecordMap<int64_t, msg::DBuff> m_buildingBuffs;
    std::vector<std::shared_ptr<msg::DBuffInfo>> m_buffInfos;
};

} // namespace varn
