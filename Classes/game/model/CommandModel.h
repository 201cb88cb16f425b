// Orders of lords to the players of their lead cities, such as delivering resources. While one is delivered, a
// truck waits in the player's city.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/RunningTime.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <orders.fwd.h>

namespace varn {

// One order, as lists hold it.
class CommandItemData {
public:
    CommandItemData() = default;
    explicit CommandItemData(const msg::DCommand& command);
    const msg::DCommand* getData() const { return m_command.get(); }

    RunningTime time; // until it lapses

private:
    std::shared_ptr<const msg::DCommand> m_command;
};

class CommandModel : public Singleton<CommandModel> {
public:
    using Orders = std::vector<std::shared_ptr<CommandItemData>>;

    CommandModel();
    ~CommandModel() override;
    void forgetPlayer();

    void saveDCommands(const RecordList<msg::DCommand>& commands);
    void updateDCommands(const RecordList<msg::DCommand>& added, const RecordList<msg::DCommand>& changed,
                         const NumberList<int64_t>& removed);
    // Null for a new one when there are more than a lord can give.
    CommandItemData* saveDCommand(const msg::DCommand& command);
    // In the order in which they came.
    const Orders& getCommands() const { return m_orders; }
    Orders ordersOf(int64_t playerId) const;

    // How many orders of each type may still be given.
    void saveDPulishInfo(const RecordList<msg::DPulishInfo>& infos);
    const RecordMap<int32_t, msg::DPulishInfo>& getPulishInfos() const { return m_publishInfos; }

    // What the lead cities hold, by owner.
    void saveDResource(int64_t playerId, const msg::DResource& resource);
    void saveDResources(int64_t playerId, const RecordList<msg::DResource>& resources);
    bool knowsResourcesOf(int64_t playerId) const { return m_resources.contains(playerId); }
    const msg::DResource* getDResourceByIdType(int64_t playerId, int32_t type) const;
    void removeRes(int64_t playerId) { m_resources.erase(playerId); }

private:
    void addCollector(const msg::DCommand& command) const;
    void removeCollector(const msg::DCommand& command) const;

    Orders m_orders;
    std::map<int64_t, RecordMap<int32_t, msg::DResource>> m_resources;
    RecordMap<int32_t, msg::DPulishInfo> m_publishInfos;
};

} // namespace varn
