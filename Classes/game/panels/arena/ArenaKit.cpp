#include "game/panels/arena/ArenaKit.h"

#include "game/config/ConfArenaList.h"
#include "game/config/ConfConstants.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/panels/PanelEvents.h"
#include "game/panels/PickedLine.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <rank.pb.h>

namespace varn {

namespace {

// The last constant of that name, else the one of that number.
std::string hourOf(const char* name, int32_t sn)
{
    const ConfConstants* found = rowOf<ConfConstants>(sn);
    for (const auto& [key, row] : ConfConstants::m_rows)
        if (row.field == name) found = &row;
    return found ? found->value : std::string();
}

} // namespace

std::string arenaHours()
{
    constexpr int32_t kOpening = 112, kClosing = 113;
    return engine::format("%s:00-%s:00", hourOf("ARENA_START_TIME", kOpening), hourOf("ARENA_END_TIME", kClosing));
}

void showTier(const PanelPart& view, int32_t sn)
{
    constexpr int32_t kEndless = 99'999'999;
    view.plain("txt_active_time", arenaHours());
    for (const char* path : {"title_battlefield", "txt_cup_num"}) view.visible(path, sn > 0);
    const auto* tier = rowOf<ConfArenaList>(sn);
    if (!tier) return;
    view.image("title_battlefield", tier->arenaIcon);
    view.plain("txt_cup_num",
               tier->cupMax < kEndless ? engine::format("%d-%d", tier->cupMin, tier->cupMax) : engine::format("%d+", tier->cupMin));
}

void offerChallenge(int32_t price, std::function<void()> send, const std::function<int32_t()>& left)
{
    askOnlyWhile([left, asked = left()] { return left() == asked; },
                 askSpend("tips_buy_battle_num_title", "tips_buy_battle_num", price, std::move(send)));
}

void showArenaCoins(const PanelPart& view, int32_t changed)
{
    if (changed & PlayerPart::ArenaCoins) view.plain("txt_res_num", std::to_string(PlayerModel::Instance()->getHuman().challenge()));
}

bool ArenaTipModule::init()
{
    if (!loadLayout("ArenaTipModule", "csd/arena/arena_tips.csb")) return false;
    content().text("txt_tips", "sport_tip");
    return true;
}

void ArenaListModule::setUpList(const char* titleKey)
{
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr(titleKey));
    m_tip = RankInfoTipModule::create();
    if (!m_tip) return;
    m_tip->setVisible(false);
    addChild(m_tip);
    listen(Event::LineTapped, [this](const PickedLine* line, engine::Vec2 point) {
        if (!line || !line->rank || !m_tip) return;
        m_tip->setPosition(toNode(point));
        m_tip->show(*line->rank, RankInfoTipModule::InArena);
    });
}

engine::Size lineSizeOf(const char* layout)
{
    const engine::Node* size = DisplayUtil::findOptional(DisplayUtil::CsbnodeByName(layout), "size");
    return size && size->contentSize().height > 0 ? size->contentSize() : kArenaLine;
}

void askForPlayerTip(const engine::Node& line, int64_t playerId)
{
    const RankData entry{.player = std::make_shared<msg::DRankPlayer>()};
    entry.player->set_id(playerId);
    PickedLine picked{.rank = &entry};
    ResponderManager::dispatch(Event::LineTapped, &picked, line.toWorld({}));
}

void showFace(const PanelPart& line, int32_t icon, const std::string& locale)
{
    line.image("img_player", headImage(icon));
    line.image("img_flag", countryFlag(locale));
}

void placeBehind(const PanelPart& line, const std::string& text, float gap)
{
    engine::Node* mark = line.node(text + ".node_1");
    if (mark) mark->setPositionX(mark->parent()->contentSize().width + gap);
}

} // namespace varn
