#include "game/league/guild/GuildFormTabs.h"

#include "engine/text/Label.h"
#include "game/config/ConfCreateGuild.h"
#include "game/config/ConfUnionFlag.h"
#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/league/LeagueEvents.h"
#include "game/league/guild/GuildModule.h"
#include "game/league/guild/GuildUtil.h"
#include "game/model/GuildModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/CutText.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <league.fwd.h>
#include <league.pb.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr const char *kName = "txt_content_1", *kDescription = "txt_content_2", *kMedals = "txt_content_3", *kLevel = "txt_content_4";
constexpr const char *kOpen = "checkbox_1", *kByApplication = "checkbox_2";
constexpr int32_t kOpenRule = 0, kApplicationRule = 1, kFirstFlag = 1, kPriceRow = 1;
constexpr float kFontSize = 24;

void typeNumberInto(const PanelPart& form, const char* path, GuildConstant first, int digits)
{
    form.plain(path, std::to_string(GuildUtil::constant(first)));
    placeInputOver(form.find<engine::Label>(path),
                   {.maxLength = digits, .fontSize = kFontSize, .mode = engine::EditBox::Mode::Numeric, .leastSize = {100, 50}});
}

// Ten digits may be more than the request holds.
int32_t numberOf(const PanelPart& form, const char* path)
{
    return static_cast<int32_t>(std::clamp<int64_t>(StringUtil::ParseI64(GuildUtil::textOf(form, path)), 0, INT32_MAX));
}

int32_t chosenFlag()
{
    for (const auto& [sn, row] : ConfUnionFlag::m_rows)
        if (row.flagIcon == GuildModel::Instance()->getSelectedFlagIcon()) return sn;
    return kFirstFlag;
}

} // namespace

void GuildFormTab::buildForm()
{
    constexpr int kMedalDigits = 10, kLevelDigits = 2;
    const PanelPart form = content();
    GuildUtil::typeInto(form, kDescription, GuildConstant::DescriptionLength, {.fontSize = kFontSize, .leastSize = {240, 75}});
    typeNumberInto(form, kMedals, GuildConstant::NeedMedal, kMedalDigits);
    typeNumberInto(form, kLevel, GuildConstant::NeedLevel, kLevelDigits);
    form.onCheck(kOpen, [this](bool) { chooseJoinRule(true); });
    form.onCheck(kByApplication, [this](bool) { chooseJoinRule(false); });
    chooseJoinRule(true);
    form.click("btn_flag", [] { ModuleManager::Instance()->showModule(ModuleId::GuildSelectIcon); });
    chooseFlag("Un_flag_01.png");
    listen(Event::FlagConfirmed, &GuildFormTab::chooseFlag);
}

void GuildFormTab::chooseJoinRule(bool open)
{
    content().checked(kOpen, open);
    content().checked(kByApplication, !open);
}

void GuildFormTab::chooseFlag(const std::string& icon)
{
    if (icon.empty()) return;
    GuildModel::Instance()->setSelectedFlagIcon(icon);
    content().image("guild_flag", icon);
}

GuildFormTab::Form GuildFormTab::readForm()
{
    const PanelPart form = content();
    return {.name = GuildUtil::textOf(form, kName),
            .description = GuildUtil::textOf(form, kDescription),
            .joinType = form.isChecked(kOpen) ? kOpenRule : kApplicationRule,
            .needMedal = numberOf(form, kMedals),
            .needLevel = numberOf(form, kLevel),
            .flag = chosenFlag()};
}

// ---- Founding

PANEL(GuildCreateTab, "csd/guild/guild_creat.csb")
{
    GuildUtil::typeInto(content, kName, GuildConstant::NameLength, {.fontSize = kFontSize});
    buildForm();
    content.click("btn_creat", &GuildCreateTab::onCreate, MsgId::CSCreateLeague);
    if (const auto* price = rowOf<ConfCreateGuild>(kPriceRow)) content.plain("btn_creat.txt_prize", std::to_string(price->resourceNum));
}

void GuildCreateTab::onCreate()
{
    const Form form = readForm();
    const auto* row = rowOf<ConfCreateGuild>(kPriceRow);
    if (!row || !checkGuildName(form.name)) return;
    const auto found = [form, currency = row->resourceType, price = row->resourceNum] {
        if (!PlayerModel::Instance()->isCurrencyEnough(currency, price)) return offerCharge();
        LeagueCSHelper::CSCreateLeague(form.name, form.description, form.joinType, form.needMedal, form.needLevel, form.flag);
    };
    const LangManager& texts = *LangManager::Instance();
    ModuleManager::Instance()->showTipsTradeModule(
        texts.getStr("tips_complete"),
        texts.getFormatStr("create_guild_content", row->resourceNum, MainCityModel::getResName(row->resourceType)),
        std::to_string(row->resourceNum), found, nullptr);
}

// ---- Changing

PANEL(GuildEditTab, "csd/guild/guild_edit.csb")
{
    buildForm();
    content.click("btn_creat", &GuildEditTab::onSave, MsgId::CSEditLeague);
}

void GuildEditTab::updateView()
{
    const msg::DLeague* league = GuildModel::Instance()->getMyGuildInfo();
    if (!league) return;
    const PanelPart form = content();
    showCut(form, kName, league->name());
    form.plain(kDescription, oneLine(league->description()));
    form.plain(kMedals, std::to_string(league->needmedal()));
    form.plain(kLevel, std::to_string(league->needlevel()));
    if (const auto* flag = rowOf<ConfUnionFlag>(league->flag())) chooseFlag(flag->flagIcon);
    chooseJoinRule(league->jointype() == kOpenRule);
    m_shown = readForm();
}

// What he leaves alone stays as another officer may have changed it meanwhile.
void GuildEditTab::onSave()
{
    const msg::DLeague* league = GuildModel::Instance()->getMyGuildInfo();
    if (!league) return;
    const Form form = readForm();
    const auto chosen = [&](auto Form::* field, const auto& now) { return form.*field == m_shown.*field ? now : form.*field; };
    LeagueCSHelper::CSEditLeague(
        chosen(&Form::description, league->description()), chosen(&Form::joinType, league->jointype()),
        chosen(&Form::needMedal, league->needmedal()), chosen(&Form::needLevel, league->needlevel()), chosen(&Form::flag, league->flag()));
    GuildModule::turnTo(GuildModule::Home);
}

} // namespace varn
