// A report of a battle on the world map as the list and the menu hold it: a copy, which outlives the model's record.
#pragma once

#include <memory>

namespace varn::msg {
class DBattleReport;
} // namespace varn::msg

namespace varn {

// "reportClass": the tab of the list.
namespace ReportClass {
enum : int32_t { Attack = 1, Defence = 2 };
} // namespace ReportClass

// "type" of a fight with another player: only such a report is announced as new.
constexpr int32_t kPlayerReport = 1;

// Those of the server's "subType" that look different.
namespace ReportSubType {
enum : int32_t { Conquest = 2, Subjugated = 9, Tribute = 10 };
constexpr bool isWithPlayer(int32_t type) { return (type >= 1 && type <= 9) || (type >= 12 && type <= 17) || type == 19; }
} // namespace ReportSubType

class BattleReportData {
public:
    BattleReportData() = default;
    explicit BattleReportData(const msg::DBattleReport* report) { setData(report); }
    // Null changes nothing.
    void setData(const msg::DBattleReport* report);
    // Null before the first.
    const msg::DBattleReport* getData() const { return m_report.get(); }

private:
    std::shared_ptr<const msg::DBattleReport> m_report; // never changed, so copies may share it
};

} // namespace varn
