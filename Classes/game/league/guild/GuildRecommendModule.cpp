#include "game/league/guild/GuildRecommendModule.h"

#include "engine/text/Label.h"
#include "game/config/ModuleId.h"
#include "game/league/guild/GuildUtil.h"
#include "game/model/GuildModel.h"
#include "game/model/ModelEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <league.fwd.h>
#include <league.pb.h>

namespace varn {

MODULE(GuildRecommendModule, ModuleId::GuildRecommend)

PANEL(GuildRecommendModule, "csd/guild/guild_search_recommend.csb")
{
    bg.text("node_content.txt_title", "guild_recommend_title");
    bindCloseButtons();
    content.click("btn_send", &GuildRecommendModule::onBtn1, MsgId::CSAdvertiseLeague);
    content.click("btn_change_notice", &GuildRecommendModule::onBtn2, MsgId::CSEditAdvertiseLeague);
    content.plain("btn_send.txt_prize", std::to_string(GuildUtil::constant(GuildConstant::AdvertisementPrice)));
    placeInputOver(content.find<engine::Label>("txt_content"), {.maxLength = GuildUtil::constant(GuildConstant::AdvertisementLength)});
    listen(Event::LeagueListChanged, &GuildRecommendModule::showOffer);
    listen(Event::SCAdvertiseLeague, [this](const msg::SCAdvertiseLeague* answer) {
        onAnswer(answer->result(), answer->closeui(), answer->result() ? "guild_recommend_buy_result1" : "guild_recommend_buy_result2");
    });
    listen(Event::SCEditAdvertiseLeague, [this](const msg::SCEditAdvertiseLeague* answer) {
        onAnswer(answer->result(), answer->closeui(), answer->result() ? "guild_recommend_buy_edit" : nullptr);
    });
}

void GuildRecommendModule::show()
{
    PanelModule::show();
    if (const msg::DLeagueAdvetisement* running = GuildModel::Instance()->getMyGuildRecommoned())
        content().plain("txt_content", oneLine(running->content()));
    showOffer();
    schedule([this](float) { showTimeLeft(); }, "time left", 1);
}

// What is being typed stays.
void GuildRecommendModule::showOffer()
{
    const msg::DLeagueAdvetisement* running = GuildModel::Instance()->getMyGuildRecommoned();
    content().visible("btn_change_notice", running != nullptr);
    content().visible("btn_send", !running);
    content().plain("time.txt_day", "0");
    showTimeLeft();
}

void GuildRecommendModule::showTimeLeft()
{
    const GuildModel& league = *GuildModel::Instance();
    if (!league.getMyGuildRecommoned()) return;
    content().plain("time.txt_day", timeInWords(league.getMyGuildRecommonedTime()));
}

void GuildRecommendModule::onBtn1()
{
    const int32_t price = GuildUtil::constant(GuildConstant::AdvertisementPrice);
    const LangManager& texts = *LangManager::Instance();
    const auto buy = [price, words = GuildUtil::textOf(content(), "txt_content")] {
        payDiamonds(price, [words] { LeagueCSHelper::CSAdvertiseLeague(words); });
    };
    ModuleManager::Instance()->showTipsTradeModule(
        {}, texts.getFormatStr("guild_recommend_buyask", price), texts.getStr("ok"), buy, nullptr);
}

void GuildRecommendModule::onBtn2() { LeagueCSHelper::CSEditAdvertiseLeague(GuildUtil::textOf(content(), "txt_content")); }

void GuildRecommendModule::onAnswer(bool good, bool closes, const char* noticeKey)
{
    if (good) LeagueCSHelper::CSPushLeague();
    if (noticeKey) notify(noticeKey);
    if (closes) remove();
}

} // namespace varn
