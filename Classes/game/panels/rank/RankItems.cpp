/*
 * Draws the rows of the rankings. The rows for medals and levels share one path and differ in
 * layout, level format and the place of the league's name; the charm row reuses the parts that fit
 * its record, and the league row draws its own. Rows that answer taps keep their record, and send
 * it on by event with the row's position, so that the panel can place a tip there.
 */
#include "game/panels/rank/RankItems.h"

#include "game/config/ConfRank.h"
#include "game/core/event/ResponderManager.h"
#include "game/panels/PanelEvents.h"
#include "game/panels/PickedLine.h"
#include "game/ui/PlayerMarks.h"

#include <rank.pb.h>
#include <shared.pb.h>

namespace varn {

namespace {

constexpr int32_t kPodium = 3, kFramedFromLevel = 40;
constexpr int32_t kStayed = 1, kRose = 2, kFell = 3;

void showPlace(const PanelPart& line, int32_t place)
{
    line.plain("txt_num", std::to_string(place));
    // Places up to 3 get the badge. The others hide it explicitly, because a row may have shown a
    // better place before.
    line.visible("icon_rank_num", place <= kPodium);
    if (place <= kPodium) line.image("icon_rank_num", "common_10_ranking_bg.png");
}

// The badge follows the name, and "node_1" the badge.
void showName(const PanelPart& group, const std::string& words, int32_t vip)
{
    group.plain("txt_name", words);
    const PanelPart name = group.part("txt_name");
    // moveTo measures this node, so without it there is nothing to line up with.
    if (!name.node()) return;
    const auto moveTo = [&](const char* path, float x) {
        // The offset counts from the right end of the name, so the text must be set before. With a
        // name 120 wide and a VIP level, the badge goes to 140 and "node_1" to 190; without one,
        // "node_1" goes to 130.
        if (engine::Node* node = name.node(path)) node->setPosition(name.node()->contentSize().width + x, node->position().y);
    };
    name.visible("node_2", vip > 0);
    name.plain("node_2.txt_vip_level", vipName(vip));
    moveTo("node_2", 20);
    moveTo("node_1", vip > 0 ? 70 : 10);
}

// A template because the ranked player and the league member are separate message types with
// getters of the same names. Both name groups are filled and then one is shown, according to
// whether the player has a league.
template <class Player>
void showPlayer(const PanelPart& line, const Player& player, const char* leagueName)
{
    for (const char* group : {"have_guild", "without_guild"}) showName(line.part(group), player.name(), player.viplevel());
    line.visible("have_guild", player.unionid() > 0);
    line.visible("without_guild", player.unionid() <= 0);
    line.plain(leagueName, player.unionname());
    line.visible("panel_hide", false);
    line.image("img_player", headImage(player.icon()));
    line.image("img_flag", countryFlag(player.locale()));
    showPlayerTitle(line, player.titlesn());
}

// The longer somebody has led, the finer his frame.
void showFrame(const PanelPart& line, int32_t keepTime)
{
    // Widened before multiplying, so a large value cannot overflow 32 bits.
    const int64_t time = int64_t{keepTime} * 60;
    // The lower bound is outside a band and the upper one inside: a keepTime of 10 gives 600,
    // which fits a band from 300 to 600 but not one from 600 up. A time of 0 takes the first row
    // of the table, whatever its bounds.
    for (const auto& [sn, band] : ConfRank::m_rows)
        if (time == 0 || (band.timeLower < time && time <= band.timeUpper)) return line.image("icon_bg", band.icon);
}

void showTrend(const PanelPart& line, int32_t trend, int32_t places)
{
    for (const char* path : {"icon_rank_arrow", "txt_rank_arrow"}) line.visible(path, trend != kStayed);
    if (trend == kRose || trend == kFell) line.image("icon_rank_arrow", trend == kRose ? "rank_arrow_up.png" : "rank_arrow_down.png");
    line.plain("txt_rank_arrow", std::to_string(places));
}

void showRanked(const PanelPart& line, const RankData& data, const char* levelFormat, const char* leagueName)
{
    const msg::DRankPlayer& player = *data.player;
    showPlace(line, data.rank);
    showPlayer(line, player, leagueName);
    line.plain("txt_level", engine::format(levelFormat, player.level()));
    line.plain("icon_honor.txt_num", std::to_string(player.medals()));
    showTrend(line, player.upordown(), player.upordownrank());
    // Below level 40 the frame is hidden, though showFrame still sets its picture.
    line.visible("icon_bg", player.level() >= kFramedFromLevel);
    showFrame(line, player.top1keeptime());
}

// `shown` is the row's own record, whichever that is by then.
void bindTips(const PanelPart& line, const engine::Node& row, RankData& shown)
{
    line.tap("btn_info", [&row, &shown] {
        // Lives on the stack, so a listener may use the pointer during the dispatch but must not
        // keep it.
        PickedLine picked{.rank = &shown};
        ResponderManager::dispatch(Event::LineTapped, &picked, row.toWorld({}));
    });
    line.tap("btn_rank", [&row, &shown] {
        // Somebody who has never led has no time to show, and the tap does nothing.
        if (shown.player->top1keeptime() > 0) ResponderManager::dispatch(Event::RankTimeTipAsked, &shown, row.toWorld({}));
    });
}

} // namespace

bool RankItem::init()
{
    if (!loadLayout("csd/panel/rank_item_honor.csb")) return false;
    // Bound once to m_data itself; setData later overwrites that same object, so the handlers need
    // no new binding.
    bindTips(root(), *this, m_data);
    return true;
}

void RankItem::setData(const RankData& data)
{
    // The tap handlers read this copy. Without it a reused row would open the tip of an earlier
    // player.
    m_data = data;
    showRanked(root(), data, "%d", "have_guild.txt_guildname");
}

bool RankLevelItem::init()
{
    if (!loadLayout("csd/panel/rank_item_level.csb")) return false;
    bindTips(root(), *this, m_data);
    return true;
}

void RankLevelItem::setData(const RankData& data)
{
    m_data = data;
    showRanked(root(), data, "LV  %d", "have_guild.txt_name.txt_guildname");
}

void RankLeagueItem::setData(const std::shared_ptr<msg::DLeague>& league)
{
    const PanelPart line = root();
    // The record's place is not used here: the row's index counts from 0, so the first row shows
    // 1.
    showPlace(line, m_nIndex + 1);
    line.fitted("txt_name", league->name());
    line.visible("txt_name.node_1", false);
    line.plain("icon_honor.txt_num", std::to_string(league->powervalue()));
    line.plain("guild_human_number", engine::format("%d/%d", league->memberamount(), league->membertotalamount()));
    showLeagueFlag(line, "guild_flag", league->flag());
    line.image("img_flag", countryFlag(league->localetype()));
}

void RankWorshipItem::setData(const std::shared_ptr<msg::DRankLeagueMember>& member)
{
    const PanelPart line = root();
    showPlace(line, m_nIndex + 1);
    showPlayer(line, *member, "have_guild.txt_guildname");
    line.plain("txt_level", "1");
    line.plain("txt_4", std::to_string(member->glamour()));
    // This ranking shows no movement, so the arrow and its number are hidden. The 0 passed below
    // then picks the first frame of the table.
    showTrend(line, kStayed, 0);
    showFrame(line, 0);
}

} // namespace varn
