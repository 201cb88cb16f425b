#include "game/model/CommandModel.h"

#include <league.pb.h>

namespace varn {

CommandItemData::CommandItemData() = default;
CommandItemData::CommandItemData(const CommandItemData&) {}
CommandItemData::~CommandItemData() = default;
void CommandItemData::setData(const msg::DCommand*) {}
CommandModel::CommandModel() = default;
CommandModel::~CommandModel() = default;
void CommandModel::saveDCommands(const RecordList<msg::DCommand>&) {}
void CommandModel::updateDCommands(const RecordList<msg::DCommand>&, const RecordList<msg::DCommand>&, const NumberList<int64_t>&) {}
CommandItemData* CommandModel::saveDCommand(const msg::DCommand&) { return nullptr; }
void CommandModel::saveDPulishInfo(const RecordList<msg::DPulishInfo>&) {}
void CommandModel::saveDResources(int64_t, const RecordList<msg::DResource>&) {}
const msg::DResource* CommandModel::getDResourceByIdType(int64_t, int32_t) const { return nullptr; }
void CommandModel::addCollector(const msg::DCommand&) const {}
void CommandModel::removeCollector(const msg::DCommand&) const {}

} // namespace varn
