// The rows of the four rankings.
#pragma once

#include "game/model/RankModel.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn::msg {
class DLeague;
class DRankLeagueMember;
} // namespace varn::msg

namespace varn {

// Common base of the ranking rows. Row is the derived class itself, which lets List name a list of
// exactly that row; RankModule gets its list types from there.
template <class Row, class Record>
class RankRowOf : public IGridItem<DataGridSuper<Row, Record>, Record> {
public:
    using List = DataGridSuper<Row, Record>;
    explicit RankRowOf(List* list) : IGridItem<List, Record>(list)
    {
        // Set in the constructor, so the size is known before init() loads a layout.
        this->m_fWidth = 920;
        this->m_fHeight = 75;
    }

protected:
    // For a row whose button does nothing: the list is dragged by it too.
    bool loadSilent(const char* layout)
    {
        // The button exists only once the layout is loaded, so a failure has to return first.
        if (!this->loadLayout(layout)) return false;
        DisplayUtil::setSwallowTouches(this->m_pCSBNode, "btn_info", false);
        return true;
    }
};

// By medals.
class RankItem : public RankRowOf<RankItem, RankData> {
public:
    using RankRowOf::RankRowOf;
    bool init() override;
    void setData(const RankData& data) override;
};

// By level. Keeps its record for the taps, as RankItem does.
class RankLevelItem : public RankRowOf<RankLevelItem, RankData> {
public:
    using RankRowOf::RankRowOf;
    bool init() override;
    void setData(const RankData& data) override;
};

// By the order of the list: the place shown comes from the row's index.
class RankLeagueItem : public RankRowOf<RankLeagueItem, std::shared_ptr<msg::DLeague>> {
public:
    using RankRowOf::RankRowOf;
    bool init() override { return loadSilent("csd/panel/rank_item_guild.csb"); }
    void setData(const std::shared_ptr<msg::DLeague>& league) override;
};

// By charm.
class RankWorshipItem : public RankRowOf<RankWorshipItem, std::shared_ptr<msg::DRankLeagueMember>> {
public:
    using RankRowOf::RankRowOf;
    bool init() override { return loadSilent("csd/panel/rank_item_worship.csb"); }
    void setData(const std::shared_ptr<msg::DRankLeagueMember>& member) override;
};

} // namespace varn
