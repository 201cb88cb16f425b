/*
 * Takes in a report as a fresh copy; holders of an earlier one keep theirs.
 */
#include "game/world/reports/BattleReportData.h"

#include <shared.pb.h>

namespace varn {

void BattleReportData::setData(const msg::DBattleReport* report)
{
    if (report) m_report = std::make_shared<msg::DBattleReport>(*report);
}

} // namespace varn
