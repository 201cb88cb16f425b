#include "game/city/mainface/MainFightExtend.h"

#include "game/battleview/BattleViewEvents.h"
#include "game/config/ModuleId.h"
#include "game/model/GameFunction.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/FightCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/panels/FightChecks.h"

namespace varn {

namespace {

enum Number : int32_t { Missions = 1, ClassicArena, Arena, Drill };

struct Card {
    ModuleType opens;
    int32_t function; // that it waits for; 0 = none
};
// By number. The drill opens nothing: it is a fight against the player's own base.
constexpr Card kCards[] = {
    {ModuleId::Missions, 0},
    {ModuleId::ClassicArena, GameFunction::ClassicArena},
    {ModuleId::Arena, GameFunction::Arena},
    {BaseUIModule::kNoType, 0},
};

} // namespace

MODULE(MainFightExtend, ModuleId::WarRoom)
PANEL(MainFightExtend, "csd/mainface/battle_room_view.csb")
{
    bindCloseButtons();
    m_cards = makeFlowGrid<DataGrid<MainFightExtendItem, int32_t>>(content.find<engine::ScrollView>("scroll"), std::ssize(kCards));
    listen(Event::BattleBegins, &MainFightExtend::remove); // the drill, which takes its time
}

void MainFightExtend::show()
{
    PanelModule::show();
    if (m_cards) m_cards->setDatas({Missions, ClassicArena, Arena, Drill});
}

void MainFightExtendItem::setData(const int32_t& number)
{
    m_data = number;
    m_fWidth = 255;
    m_fHeight = 358;
    const int32_t level = GameFunction::levelOf(kCards[number - 1].function);
    const bool locked = MainCityModel::Instance()->getHeadquartersLevel() < level;
    if (!loadLayout(locked ? "csd/mainface/battle_room_item_red.csb" : "csd/mainface/battle_room_item.csb", {})) return;
    const PanelPart card = root().part("node_content");
    if (locked) card.format("node_unlock.txt", "battle_room_unlock", level);
    else card.tap("btn_1", &MainFightExtendItem::onBtn, [this] { return m_data == Drill && isFightPrepared(); });
    card.image("img_title", engine::format("txt_warroom_%d.png", number));
    card.image("img_photo", engine::format("warroom_photo_%d.png", number));
    card.text("txt_info", engine::format("battle_room_content%d", number));
    showReward();
}

void MainFightExtendItem::showReward()
{
    const bool hasGoods = m_data == Missions || m_data == Arena;
    root().visible("txt_1", m_data != Drill);
    root().visible("txt_1.txt_2", hasGoods);
    root().visible("node_content.node_1", hasGoods);
    if (m_data == ClassicArena) root().text("txt_1", "battle_room_content_goods_name02");
    if (!hasGoods) return;
    root().text("txt_1.txt_2", engine::format("battle_room_content_goods_name%d", m_data));
    root().image("node_content.node_1", engine::format("img_restype_%d.png", m_data));
}

void MainFightExtendItem::onBtn()
{
    if (m_data != Drill) {
        ModuleManager::Instance()->showModule(kCards[m_data - 1].opens);
        ModuleManager::Instance()->removeModule(ModuleId::WarRoom);
    } else if (checkArmy()) {
        WorldModel::Instance()->journey().callOff();
        WorldModel::Instance()->journey().forget();
        FightCSHelper::CSSelfBattle();
    }
}

} // namespace varn
