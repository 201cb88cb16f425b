#include "game/panels/arena/ArenaRankModule.h"

#include "engine/base/Log.h"
#include "game/config/ModuleId.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/ArenaCSHelper.h"
#include "game/net/requests/NarenaCSHelper.h"
#include "game/panels/BaseViews.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <arena.pb.h>
#include <shared.pb.h>

namespace varn {

namespace {

constexpr const char* kRankLine = "csd/panel/rank_item_arena.csb";
constexpr engine::Size kBand{217, 33}, kLadderLine{1090, 84};
constexpr int32_t kPodium = 3;

bool isMe(int64_t id) { return id == PlayerModel::Instance()->getHuman().id(); }

template <class Record>
std::vector<std::shared_ptr<const Record>> copiesOf(const google::protobuf::RepeatedPtrField<Record>& records)
{
    std::vector<std::shared_ptr<const Record>> copies;
    for (const Record& record : records) copies.push_back(std::make_shared<Record>(record));
    return copies;
}

// The first run of them in the table.
std::vector<ConfArenaBox> bandsOf(int32_t tier)
{
    std::vector<ConfArenaBox> bands;
    for (const auto& [sn, row] : ConfArenaBox::m_rows) {
        if (row.ArenaSn == tier) bands.push_back(row);
        else if (!bands.empty()) break;
    }
    return bands;
}

template <class Player>
void showRanked(const PanelPart& line, int32_t index, const Player& player)
{
    line.plain("txt_num", std::to_string(index + 1));
    line.fitted("txt_name", player.name());
    line.plain("txt_level", engine::format("Lv  %d", player.level()));
    line.visible("icon_bg", false);
    showFace(line, player.icon(), player.locale());
    showPlayerTitle(line, player.titlesn());
}

} // namespace

// ---- The classic arena

bool ArenaRankItem::init()
{
    if (!loadLayout(kRankLine)) return false;
    root().tap("btn_info", &ArenaRankItem::onBtnInfo);
    return true;
}

void ArenaRankItem::setData(const std::shared_ptr<const msg::DArenaRankPlayer>& player)
{
    m_data = player;
    const PanelPart line = root();
    showRanked(line, m_nIndex, *player);
    line.plain("icon_honor.txt_num", std::to_string(player->score()));
    line.visible("icon_rank_num", m_nIndex < kPodium);
    line.visible("txt_name.node_1", !isMe(player->id()));
}

void ArenaRankItem::onBtnInfo()
{
    if (!m_data || isMe(m_data->id())) return;
    engine::log("RankItem::onBtnInfo");
    askForPlayerTip(*this, m_data->id());
}

bool ArenaRankRewardItem::init()
{
    m_fWidth = kBand.width;
    m_fHeight = kBand.height;
    return loadLayout("csd/panel/rank_reward_item_arena.csb");
}

void ArenaRankRewardItem::setData(const ConfArenaBox& band)
{
    constexpr int32_t kAllOthers = 10001;
    m_data = band;
    const PanelPart line = root();
    if (band.rankMin == band.rankMax) line.format("txt_rank_num", "arena_level_txt2", band.rankMin);
    else line.format("txt_rank_num", "arena_level_txt", band.rankMin, band.rankMax < kAllOthers ? std::to_string(band.rankMax) : "+");
    line.plain("txt_reward_num", engine::format("x%d", band.boxNum));
    line.image("icon_box", band.boxIcon);
}

MODULE(ArenaRankModule, ModuleId::ClassicArenaRank)
PANEL(ArenaRankModule, "csd/arena/arena_rank_view.csb")
{
    setUpList("arena_rank");
    m_players = makeRecycleGrid<ArenaRankItem::List>(content.find<engine::ScrollView>("scroll_rank"), lineSizeOf(kRankLine));
    m_rewards = makeRecycleGrid<ArenaRankRewardItem::List>(content.find<engine::ScrollView>("scroll_reward"), kBand);
    listen(Event::SCArenaRankList, &ArenaRankModule::updateView);
}

void ArenaRankModule::onFadeInOver()
{
    PanelModule::onFadeInOver();
    ArenaCSHelper::CSArenaRankList();
}

void ArenaRankModule::updateView(const msg::SCArenaRankList* ranking)
{
    if (!m_players) return;
    content().plain("node_rank.txt_rank", std::to_string(PlayerModel::Instance()->getMyArenaRank()));
    content().plain("node_rank_history.txt_rank", std::to_string(ranking->bestscore()));
    showTier(content(), ranking->arenasn());
    m_players->setDatas(copiesOf(ranking->players()));
    content().visible("txt_nothing", ranking->players().empty());
    const std::vector<ConfArenaBox> bands = bandsOf(ranking->arenasn());
    if (m_rewards) m_rewards->setDatas(bands);
    content().visible("txt_no_reward", bands.empty());
}

// ---- The elite arena

bool ArenaRankNewItem::init()
{
    if (!loadLayout("csd/battlearena/battlearena_rank_item.csb")) return false;
    root().tap("btn_visit", &ArenaRankNewItem::onBtnInfo);
    DisplayUtil::setSwallowTouches(m_pCSBNode, "btn_info", false);
    return true;
}

void ArenaRankNewItem::setData(const std::shared_ptr<const msg::NArenaPlayer>& player)
{
    m_data = player;
    const PanelPart line = root();
    showRanked(line, m_nIndex, *player);
    showName();
    line.plain("txt_vip_level", vipName(player->viplevel()));
    line.visible("icon_rank_num", false);
    line.visible("txt_num_bg", m_nIndex < kPodium);
    line.visible("btn_visit", !isMe(player->humanid()));
}

// A member of a league has his name in another place.
void ArenaRankNewItem::showName()
{
    constexpr float kLeagueGap = 100;
    const PanelPart line = root();
    line.fitted("txt_name_guild", m_data->name());
    line.fitted("txt_name_guild.txt_guild_name", m_data->leaguename());
    line.visible("txt_name", m_data->leaguename().empty());
    line.visible("txt_name_guild", !m_data->leaguename().empty());
    placeBehind(line, "txt_name");
    placeBehind(line, "txt_name_guild", kLeagueGap);
    for (const char* mark : {"txt_name.node_1", "txt_name_guild.node_1"}) line.visible(mark, false);
}

void ArenaRankNewItem::onBtnInfo()
{
    if (m_data) visitBase(m_data->humanid());
}

MODULE(ArenaRankNewModule, ModuleId::ArenaRank)
PANEL(ArenaRankNewModule, "csd/battlearena/battlearena_rank.csb")
{
    setUpList("arena_leaderboards");
    m_players = makeRecycleGrid<ArenaRankNewItem::List>(content.find<engine::ScrollView>("scroll"), kLadderLine);
    listen(Event::SCNArenaRank, &ArenaRankNewModule::updateView);
}

void ArenaRankNewModule::onFadeInOver()
{
    PanelModule::onFadeInOver();
    NarenaCSHelper::CSNArenaRank();
}

void ArenaRankNewModule::updateView(const msg::SCNArenaRank* ranking)
{
    if (!m_players) return;
    const auto own = std::ranges::find_if(ranking->players(), isMe, &msg::NArenaPlayer::humanid);
    const int32_t rank = own == ranking->players().end() ? 0 : own->index();
    // That of a player below the last of them is told by the scripts.
    const int32_t known = rank > 0 ? rank : PlayerModel::Instance()->getMyArenaRank();
    const PanelPart view = content();
    view.plain("node_rank.txt_rank", known > 0 ? std::to_string(known) : "-");
    if (rank > 0) view.format("my_root.rank_txt", "playerinfo_medalrank", rank);
    else view.text("my_root.rank_txt", "my_rank_not");
    view.plain("txt_active_time", arenaHours());
    m_players->setDatas(copiesOf(ranking->players()));
    content().visible("txt_nothing", ranking->players().empty());
}

} // namespace varn
