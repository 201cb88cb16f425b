#include "game/panels/GmMenuModule.h"

#include "game/battleview/control/BattleManager.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/model/PlayerModel.h"
#include "game/net/requests/CommonCSHelper.h"

#include <shared.pb.h>

namespace varn {

namespace {

constexpr const char *kCommandField = "scroll.TextField_1", *kItemField = "scroll.TextField_1_0";
constexpr std::string_view kReplay = "!report";

struct Command {
    const char* button;
    const char* text;
};
// clang-format off
constexpr Command kCommands[] = {
    {"scroll.btn_diamond",     "!givemoney 2 10000"},
    {"scroll.btn_gold",        "!givemoney 3 10000"},
    {"scroll.btn_oil",         "!givemoney 4 10000"},
    {"scroll.btn_food",        "!givemoney 5 10000"},
    {"scroll.btn_varn",        "!givemoney 7 10000"},
    {"scroll.btn_tech",        "!building upgrade 1"},
    {"scroll.btn_building",    "!building upgrade all"},
    {"scroll.btn_build_all",   "!building build all"},
    {"scroll.btn_attack_self", "!battle attack"},
    {"scroll.btn_tech_all",    "!tech"},
};
// clang-format on

bool isPlainFileName(const std::string& name)
{
    return name.find_first_of("/\\") == std::string::npos && name.find("..") == std::string::npos;
}

void replayFile(const std::string& line)
{
    const std::vector<std::string> words = StringUtil::Split(line, " ");
    if (words.size() >= 2 && isPlainFileName(words[1]))
        BattleManager::Instance()->playLocalReport(engine::format("battle_report/%s.br", words[1]), 0);
}

} // namespace

MODULE(GmMenuModule, ModuleId::DeveloperMenu)
PANEL(GmMenuModule, "csd/common/GmMenu.csb")
{
    for (const Command& command : kCommands) root.click(command.button, [&command] { CommonCSHelper::CSDebugCommand(command.text); });
    root.click("scroll.btn_item", &GmMenuModule::onBtnGiveItem);
    root.click("scroll.btn_send", &GmMenuModule::onBtnSend);
    root.click("scroll.btn_battle_report", &GmMenuModule::onBtnBattleReport);
    root.click("btn_close", &GmMenuModule::onBtnClose);
    if (auto* field = root.find<engine::TextField>(kItemField)) field->setText(PlayerModel::Instance()->getHuman().name());
}

std::string GmMenuModule::typedIn(const char* field)
{
    std::string text;
    DisplayUtil::getTextFieldText(m_pCSBNode, field, text);
    return text;
}

void GmMenuModule::onBtnGiveItem() { CommonCSHelper::CSDebugCommand("!giveitem " + typedIn(kItemField)); }

void GmMenuModule::onBtnBattleReport()
{
    root().visible("scroll.txt_no_battle", !FightReportBuilder::Instance()->hasRecord());
    BattleManager::Instance()->playCacheReport();
}

void GmMenuModule::onBtnSend()
{
    const std::string line = StringUtil::trimmed(typedIn(kCommandField));
    if (line == kReplay) onBtnBattleReport();
    else if (line.starts_with(kReplay)) replayFile(line);
    else CommonCSHelper::CSDebugCommand(line);
}

} // namespace varn
