#include "game/league/guild/GuildPromptlyDirectedInfoTab.h"

#include "game/config/ConfPromptlyDirectedInfo.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

constexpr int32_t kHeadings = 1;

// Empty cells count, and a cell may hold commas and blanks.
std::vector<std::string> cellsOf(int32_t row)
{
    constexpr std::string_view kSeparator = ", ";
    const auto* found = rowOf<ConfPromptlyDirectedInfo>(row);
    std::string_view rest = found ? found->row : std::string_view();
    std::vector<std::string> cells;
    for (size_t end; (end = rest.find(kSeparator)) != rest.npos; rest.remove_prefix(end + kSeparator.size()))
        cells.emplace_back(rest.substr(0, end));
    cells.emplace_back(rest);
    return cells;
}

} // namespace

bool AllisNum(std::string_view text) { return text.find_first_not_of("0123456789") == text.npos; }

void PromptlyDirectedItem::setData(const ItemData& cell)
{
    m_data = cell;
    const bool isHeading = cell.row == kHeadings, isBox = !isHeading && AllisNum(cell.text);
    root().visible("node_1", isHeading);
    root().visible("node_2", isBox);
    root().visible("node_3", !isHeading && !isBox);
    if (isBox) root().checked("node_2.checkbox", cell.text.find_first_not_of('0') != std::string::npos);
    else root().fitted(isHeading ? "node_1.txt" : "node_3.txt", cell.text);
}

PANEL(GuildPromptlyDirectedInfoTab, "csd/guild/guild_view_promptly_directed_tab.csb")
{
    m_grid = makeFlowGrid<PromptlyDirectedGrid>(listPlace(), static_cast<int>(cellsOf(kHeadings).size()));
}

void GuildPromptlyDirectedInfoTab::updateView()
{
    std::vector<ItemData> cells;
    for (int32_t row = kHeadings; row <= std::ssize(ConfPromptlyDirectedInfo::m_rows); ++row)
        for (std::string& text : cellsOf(row)) cells.push_back({row, std::move(text)});
    if (m_grid) m_grid->setDatas(cells);
}

} // namespace varn
