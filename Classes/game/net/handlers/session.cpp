/*
 * Keeps the player's own record in line with the server and shows the server's notices, prompts
 * and questions. SCInitData replaces the whole record; SCHumanInfoChange brings parts of it, which
 * are filtered by kChanging, bounded and handed to PlayerModel. Both note the league before they
 * write, because the clean-up afterwards compares it with the new one. The models are written
 * first and the events follow, with a mask that tells the panels which parts have changed.
 */
#include "game/config/ModuleId.h"
#include "game/net/handlers/MsgHelper.h"

#include "game/core/layer/Screens.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/platform/DeviceTools.h"
#include "game/core/script/LuaExRunner.h"
#include "game/model/Bounds.h"
#include "game/model/BlackListModel.h"
#include "game/model/ChatModel.h"
#include "game/model/GuideModel.h"
#include "game/model/GuildModel.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ItemModel.h"
#include "game/model/PlayerModel.h"
#include "game/net/Deeds.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/InformCSHelper.h"
#include "game/net/requests/LeagueCSHelper.h"

#include <msgCpp.pb.h>

#include <map>

namespace varn {

namespace {

// The first is compared with the type of an SCPrompt, the second with the code of an SCHumanKick.
constexpr int kArenaPrompt = 13, kAccountRefused = 100;
constexpr engine::Color3B kWhite{255, 255, 255}, kRed{255, 0, 0};

// The fields of the player's record that change while the game runs, and the bit by which the panels know each.
const std::map<std::string, int32_t> kChanging{
    {"level", PlayerPart::Level},
    {"expCur", PlayerPart::Experience},
    {"power", PlayerPart::Power},
    {"chargeDiamond", PlayerPart::Diamonds},
    {"diamond", PlayerPart::Diamonds},
    {"gold", PlayerPart::Gold},
    {"oil", PlayerPart::Oil},
    {"vipLevel", PlayerPart::VipLevel},
    {"crystal", PlayerPart::Crystal},
    {"itemBagNumBase", PlayerPart::BagPlaces},
    {"itemBagNumMax", PlayerPart::BagMostPlaces},
    {"steel", PlayerPart::Steel},
    {"propJson", PlayerPart::Properties},
    {"unionPoint", PlayerPart::LeaguePoints},
    {"load", PlayerPart::Load},
    {"loadMax", PlayerPart::MostLoad},
    {"imageId", PlayerPart::Image},
    {"flag", PlayerPart::Flag},
    {"medals", PlayerPart::Medals},
    {"combatPower", PlayerPart::CombatPower},
    {"vipGrade", PlayerPart::VipPoints},
    {"timeVipOverdue", PlayerPart::VipTime},
    {"unionId", PlayerPart::League},
    {"unionRole", PlayerPart::LeagueRole},
    {"medalRank", PlayerPart::MedalRank},
    {"nextCrystalCollectTime", PlayerPart::CrystalTime},
    {"zhanji", PlayerPart::TechPoints},
    {"challenge", PlayerPart::ArenaCoins},
    {"leagueCurrency", PlayerPart::LeagueCoins},
    {"id", 0},
    {"name", 0},
    {"seaGold", 0},
    {"seaOil", 0},
    {"firstPay", 0},
    {"attackWinAmount", 0},
    {"defenceWinAmount", 0},
    {"conqueredAmount", 0},
    {"threeStarAmount", 0},
    {"maxMedal", 0},
    {"unionName", 0},
    {"localeType", 0},
    {"titleSn", 0},
    {"titleTimesTamp", 0},
    {"cloginDays", 0},
};

// Drops what may not change and tells which bits the rest has.
int32_t keepChanging(msg::DHuman& human)
{
    // ListFields gives the fields that are set, so what the server left out stays untouched. They
    // are gathered before the loop, which can then clear fields without disturbing its own walk.
    const google::protobuf::Reflection& fields = *human.GetReflection();
    std::vector<const google::protobuf::FieldDescriptor*> present;
    fields.ListFields(human, &present);
    int32_t mask = 0;
    for (const google::protobuf::FieldDescriptor* field : present) {
        const auto known = kChanging.find(field->name());
        // A change with gold, name and a field that is not in the table loses the last one and
        // returns the Gold bit alone: name is kept, but its 0 adds nothing. The keys must match
        // the names in the proto file exactly, or a field is dropped here.
        if (known == kChanging.end()) fields.ClearField(&human, field);
        else mask |= known->second;
    }
    // Fields that the schema does not know are missing from ListFields, so the loop can't drop
    // them.
    human.DiscardUnknownFields();
    return mask;
}

// All that is 64 bits wide, but for the ids, is a stock or a time.
void boundAmounts(msg::DHuman& human)
{
    using google::protobuf::FieldDescriptor;
    // Only fields that are set get bounded. Writing to the others would make them present, and a
    // change would then seem to carry amounts that the server never sent.
    const google::protobuf::Reflection& fields = *human.GetReflection();
    std::vector<const FieldDescriptor*> present;
    fields.ListFields(human, &present);
    for (const FieldDescriptor* field : present) {
        // The player's id and the league's are kept exact, since a bounded id would name somebody
        // else. Repeated fields must be left out because GetInt64 works on single fields only.
        const bool isId = field->number() == msg::DHuman::kIdFieldNumber || field->number() == msg::DHuman::kUnionIdFieldNumber;
        if (!isId && !field->is_repeated() && field->type() == FieldDescriptor::TYPE_INT64)
            fields.SetInt64(&human, field, boundedAmount(fields.GetInt64(human, field)));
    }
}

std::string text(const char* key) { return LangManager::Instance()->getStr(key); }

} // namespace

#define LIST "game/net/handlers/session.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCLuaRunner& message) { LuaExRunner::create()->setMsg(message.message(), message.name()); }

static void handle(msg::SCHumanGuide& message)
{
    // A server may confirm each step, and the player has made the next one meanwhile.
    if (!isAskedAgain(MsgId::CSSetHumanGuide)) GuideModel::Instance()->loadData(message.guideids());
    // Goes out also when the list was left alone, so whoever waits for the progress is not kept
    // waiting.
    ResponderManager::dispatch(Event::GuideProgressLoaded);
}

// With a league go its talk and the panels that are its members'. Nobody tells who has left that its calls for help have ended.
static void forgetFormerLeague(int64_t former)
{
    constexpr ModuleType kPanels[] = {
        ModuleId::GuildSign,     ModuleId::GuildSendNotice, ModuleId::GuildRecommend, ModuleId::GuildSendGiftPlayer,
        ModuleId::GuildSendGift, ModuleId::GuildBattleInfo, ModuleId::GuildSelectIcon};
    // Read from the model, so the new record must be stored before this function is called; the
    // caller passes the league from before. Going from league 7 to 9 closes the panels and keeps
    // the calls, going from 7 to 0 does both, and staying at 0 only forgets the calls.
    const int64_t own = PlayerModel::Instance()->getHuman().unionid();
    if (own != former) {
        for (const ModuleType panel : kPanels) Screens::get().removeModule(panel);
        // The chat is told only if lines were really dropped.
        if (ChatModel::Instance()->dropLinesOfOtherLeagues()) ResponderManager::dispatch(Event::ChatReceived);
    }
    // Stands outside the comparison, so it also runs for a player who had no league before.
    if (own <= 0) GuildModel::Instance()->forgetCalls();
}

static void handle(msg::SCInitData& message)
{
    // Bounded in the message itself before anything is stored, so the models and the listeners of
    // SCInitData get the same amounts.
    boundAmounts(*message.mutable_human());
    PlayerModel::Instance()->setInitDataStage(message.stage());
    // Has to be read before setHuman replaces the record.
    const int64_t formerLeague = PlayerModel::Instance()->getHuman().unionid();
    PlayerModel::Instance()->setHuman(message.human());
    forgetFormerLeague(formerLeague);
    ItemModel::Instance()->saveItems(message.itembag());
    GuildWarModel::Instance()->saveStone(message.human().nextcrystalcollecttime());
    BlackListModel::Instance()->init(true);
    ChatModel::Instance()->recallSeen();
    ResponderManager::dispatch(Event::SCInitData, &message);
    ResponderManager::dispatch(Event::PlayerRecordChanged); // the city may stand already
}

static void handle(msg::SCHumanInfoChange& message)
{
    if (message.has_human()) {
        msg::DHuman& change = *message.mutable_human();
        PlayerModel* player = PlayerModel::Instance();
        // What may not change is cleared first, so the has_ tests below can't find it, and the
        // bounding has less to do.
        const int32_t mask = keepChanging(change);
        boundAmounts(change);
        // The message brings the new total, so the gain needs the old one and must be taken before
        // changeHuman: 120 held and 150 in the message give 30.
        if (change.has_expcur()) player->setExpGain(change.expcur() - player->getHuman().expcur());
        const int64_t formerLeague = player->getHuman().unionid();
        player->changeHuman(change);
        const int64_t league = player->getHuman().unionid();
        if (league != formerLeague) {
            // The war model is emptied before the crystal time is saved below, so a time that
            // comes in the same message as a new league is written last.
            GuildWarModel::Instance()->reset();
            forgetFormerLeague(formerLeague);
            // An id of 0 or less means no league, and then there is nothing to ask for.
            if (league > 0) { // what its members have said and asked for before
                InformCSHelper::CSInformLeagueAllBuff();
                LeagueCSHelper::CSGetLeagueEvent();
            }
        }
        if (change.has_nextcrystalcollecttime()) GuildWarModel::Instance()->saveStone(change.nextcrystalcollecttime());
        // The mask is 0 if only fields without a bit have changed, such as the name. The event
        // goes out all the same.
        ResponderManager::dispatch(Event::PlayerDataChanged, mask);
    }
    // Also sent when the message has no human at all.
    ResponderManager::dispatch(Event::PlayerRecordChanged);
}

static void handle(msg::SCErrorNotice& message)
{
    // Type 1 stays until the player confirms it; the others are shown as a white notice.
    if (message.type() == 1) Screens::get().showTipInfoModule(text("tip_title"), message.content(), text("confirm"), {});
    else Screens::get().showNotice(message.content(), kWhite);
}

static void handle(msg::SCPrompt& message)
{
    const bool arena = message.type() == kArenaPrompt;
    // The count is stored in either case. The event for the main face is sent only while that is
    // shown, whereas an arena prompt is always announced.
    PlayerModel::Instance()->setGameDatas(arena ? ModuleId::Arena : ModuleId::MainFace, message.type(), message.count());
    if (arena || Screens::get().isModuleShown(ModuleId::MainFace))
        ResponderManager::dispatch(Event::ModulePrompted, message.type(), message.count());
}

static void handle(msg::SCOpenUrl& message)
{
    // The address is copied into the callback, because the player may answer long after the
    // message is gone. With an empty one the button opens nothing.
    const auto open = [url = message.url()] {
        if (!url.empty()) SDKBridge::openUrl(url);
    };
    // When forced, the player gets a dialog with ok alone; otherwise he may cancel, which does
    // nothing.
    if (message.force()) Screens::get().showTipInfoModule({}, message.title(), text("ok"), open);
    else Screens::get().showTipAskModule({}, message.title(), {}, text("ok"), text("cancel"), open, {});
}

static void handle(msg::SCServerTime& message) { TimeUtil::resetServerTime(message.time()); }

static void handle(msg::SCHumanKick& message)
{
    // A refused account is left to the listeners of LoginRefused and its reason is not shown here;
    // other kicks show theirs in red.
    if (message.code() == kAccountRefused) ResponderManager::dispatch(Event::LoginRefused);
    else Screens::get().showNotice(message.reason(), kRed);
}

static void handle(msg::SCHumanRole& message) { ResponderManager::dispatch(Event::GameMasterRole, message.role()); }

static void handle(msg::SCStageEnterEnd&) { PlayerModel::Instance()->setEnterScene(true); }

} // namespace varn
