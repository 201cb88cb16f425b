/*
 * Shows one of several rankings at a time, each in a list of its own. A tab sends a request and
 * changes nothing on screen; the event of the answer calls updateView, which switches tabs and
 * lists, fills the list and then works out the player's own place from the number of rows. Tips
 * are made when first needed and placed where the tapped row reports.
 */
#include "game/panels/rank/RankModule.h"

#include "game/config/ModuleId.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/RankCSHelper.h"
#include "game/panels/PanelEvents.h"
#include "game/panels/PickedLine.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <rank.pb.h>
#include <shared.pb.h>

namespace varn {

namespace {

// Ties a tab to its label, its request and its list.
struct Ranking {
    int view;
    const char* label;
    int32_t rankType; // as the server numbers it
    const char* scroll;
};
// The rows must stay in the order of View, since makeList finds them by index: Levels is 1 and
// takes row 0. The request numbers follow another order, so the first tab asks for type 3.
constexpr Ranking kRankings[] = {
    {RankModule::Levels, "MVP_level", 3, "scroll_level"},
    {RankModule::Leagues, "league", 2, "scroll_guild"},
    {RankModule::Honour, "MVP", 1, "scroll"},
    {RankModule::Charm, "rank_charm", 4, "scroll_worship"},
};
constexpr const char* kTabPath = "node_content.tab%d";

const msg::DHuman& human() { return PlayerModel::Instance()->getHuman(); }

} // namespace

template <class Row>
typename Row::List* RankModule::makeList(View view)
{
    return makeRecycleGrid<typename Row::List>(content().find<engine::ScrollView>(kRankings[view - 1].scroll), {802, 76});
}

// Gives the tip, made on first use and made anew if the old one is gone, since the pointer is
// weak. The result is null if it cannot be created, so callers test it before they use the member.
// The point comes in world coordinates and is turned into the panel's own.
template <class Tip>
Tip* RankModule::tipAt(engine::WeakPtr<Tip>& tip, const engine::Vec2& worldPoint)
{
    if (!tip) {
        tip = Tip::create();
        if (!tip) return nullptr;
        addChild(tip);
    }
    tip->setPosition(toNode(worldPoint));
    return tip;
}

MODULE(RankModule, ModuleId::Rank)
PANEL(RankModule, "csd/panel/rank_view.csb")
{
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr("rank_title"));
    for (const Ranking& ranking : kRankings) {
        const std::string tab = engine::format(kTabPath, ranking.view);
        bg.click(tab, [type = ranking.rankType] { RankCSHelper::CSRank(type); });
        bg.text(tab + ".txt", ranking.label);
        bg.visible(tab + ".icon_notice", false);
    }
    m_levels = makeList<RankLevelItem>(Levels);
    m_leagues = makeList<RankLeagueItem>(Leagues);
    m_honour = makeList<RankItem>(Honour);
    m_charm = makeList<RankWorshipItem>(Charm);
    showOwnLine();

    listen(Event::PlayerLevelRankReceived, [this] { updateView(Levels); });
    listen(Event::LeagueRankReceived, [this] { updateView(Leagues); });
    listen(Event::PlayerRankReceived, [this] { updateView(Honour); });
    listen(Event::PlayerGlamourRankReceived, [this] { updateView(Charm); });
    // Lines of other kinds may come with the same event; those without a rank record are ignored.
    listen(Event::LineTapped, [this](const PickedLine* line, engine::Vec2 point) {
        if (line && line->rank && tipAt(m_playerTip, point)) m_playerTip->show(*line->rank, RankInfoTipModule::InRanking);
    });
    listen(Event::RankTimeTipAsked, [this](const RankData* data, engine::Vec2 point) {
        if (data && tipAt(m_keepTimeTip, point)) m_keepTimeTip->show(data->player->top1keeptime());
    });
}

// Fills the parts of the own line that are the same in every ranking. The place and the number
// beside it depend on the view and are left to showOwnPlace.
void RankModule::showOwnLine()
{
    const PanelPart line = content().part("my_info");
    line.text("my_txt", "my_rank_info");
    line.text("my_state", "my_rank_not_info");
    line.text("help.txt_help", "my_rank_rule");
    line.click("help", &RankModule::onBtnHelp);
    showHead(line, "img_head", human().imageid());
    line.plain("txt_level", std::to_string(human().level()));
    line.image("img_flag", countryFlag(human().localetype()));
    showPlayerTitle(line, human().titlesn());
}

void RankModule::onBtnHelp()
{
    if (m_pCSBNode && tipAt(m_rules, m_pCSBNode->toWorld({}))) m_rules->show();
}

// The tab of the shown ranking is disabled, so it cannot be asked for again while it is open. The
// list is filled before the own line, which needs the row count.
void RankModule::updateView(int view)
{
    for (const Ranking& ranking : kRankings) {
        DisplayUtil::SetButtonEnabled(m_pBgNode, engine::format(kTabPath, ranking.view), ranking.view != view, true, false);
        content().visible(ranking.scroll, ranking.view == view);
    }
    const size_t rows = fillList(view);
    if (engine::Node* word = content().optional("txt_nothing")) word->setVisible(rows == 0);
    content().visible("my_info", view != Leagues);
    if (view != Leagues) showOwnPlace(view, rows);
}

// Returns the number of records in the model, even if the list itself is gone. A view that is not
// named here is treated as Charm.
size_t RankModule::fillList(int view)
{
    const auto fill = [](const auto& list, const auto& records) {
        if (list) list->setDatas(records);
        return records.size();
    };
    RankModel& model = *RankModel::Instance();
    switch (view) {
    case Levels: return fill(m_levels, model.getPlayerLevelDatas());
    case Leagues: return fill(m_leagues, model.getLeagueDatas());
    case Honour: return fill(m_honour, model.getDatas());
    default: return fill(m_charm, model.getWorshipDatas());
    }
}

void RankModule::showOwnPlace(int view, size_t rows)
{
    const RankModel& model = *RankModel::Instance();
    const int32_t place = view == Levels ? model.getSelfLevelRank() : view == Honour ? human().medalrank() : model.getSelfWorshipRank();
    // A place counts as listed if it lies within the rows received: with 100 rows, 37 is printed,
    // while 250 leaves the number blank and shows the "my_state" text instead. The sign is tested
    // before the cast, which would turn a negative place into a huge number.
    const bool listed = place >= 0 && static_cast<size_t>(place) <= rows;
    const PanelPart line = content().part("my_info");
    line.visible("help", view != Charm);
    line.plain("my_rank", listed ? std::to_string(place) : " ");
    line.visible("my_state", !listed);
    // Level for the level ranking, medals for Honour, and nothing for Charm.
    line.plain("my_num", view == Charm ? "" : std::to_string(view == Levels ? human().level() : human().medals()));
}

} // namespace varn
