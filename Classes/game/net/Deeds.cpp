#include "game/net/Deeds.h"

#include "engine/base/Clock.h"
#include "game/net/MsgManager.h"
#include "game/net/MsgSchema.h"

#include <msgCpp.fwd.h>
#include <msgCpp.pb.h>

#include <algorithm>
#include <climits>

namespace varn {

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using Numbers = std::vector<int64_t>;

constexpr int64_t kLongest = 30'000;
// A fast line answers between the two taps of a hasty finger.
constexpr int64_t kShortest = 500;
// In place of a message: any that brings the record of a building; each type has its own.
constexpr int kBuildingRecord = -1;
// The server keeps it and says nothing: what it tells within half a minute may be older.
constexpr int kNever = 0;

// Once: it costs something, and is not asked for again meanwhile. Soon: the next time as soon as it is answered.
enum Again { Once, Soon, AnyTime };
// Whether an answer names the thing that was asked about, and others of that kind can be under way beside it.
enum About { Thing, Nothing };

// What can be under way. A kind is the request whose name it goes by; a function is the number under which the server takes
// diamonds for what is missing.
struct Row {
    int request, kind, function;
    Again again;
    About about;
    int answers[2];
    const char* change = nullptr; // the answer is the player's record, with this field
};
// clang-format off
constexpr Row kRows[] = {
    // request                        counts as                     function  again    about    answered by
    {MsgId::CSBuyBuilding,            MsgId::CSBuyBuilding,            1,     Once,    Nothing, {MsgId::SCBuyBuildingResult}},
    {MsgId::CSUpgradeBuilding,        MsgId::CSUpgradeBuilding,        2,     Once,    Thing,   {kBuildingRecord, MsgId::SCBuildingWorker}},
    {MsgId::CSCompleteUpgradeBuilding, MsgId::CSUpgradeBuilding,       0,     Once,    Thing,   {kBuildingRecord}},
    {MsgId::CSUpgradeWalls,           MsgId::CSUpgradeBuilding,        3,     Once,    Thing,   {kBuildingRecord}},
    {MsgId::CSCompleteUpgradeWalls,   MsgId::CSUpgradeBuilding,        0,     Once,    Thing,   {kBuildingRecord}},
    {MsgId::CSCompleteBuildingWorker, MsgId::CSUpgradeBuilding,        0,     Once,    Thing,   {kBuildingRecord, MsgId::SCRemoveBuilding}},
    {MsgId::CSFreeCompleteBuilding,   MsgId::CSUpgradeBuilding,        0,     Once,    Thing,   {kBuildingRecord}},
    {MsgId::CSRemoveBuilding,         MsgId::CSUpgradeBuilding,        4,     Once,    Thing,   {kBuildingRecord, MsgId::SCRemoveBuilding}},
    {MsgId::CSBuyBuildingQueue,       MsgId::CSBuyBuildingQueue,       0,     Once,    Nothing, {MsgId::SCBuildingWorker}},
    {MsgId::CSAwakenBuildingWorker,   MsgId::CSBuyBuildingQueue,       0,     Once,    Nothing, {MsgId::SCBuildingWorker}},
    {MsgId::CSCompleteBuildingActors, MsgId::CSCompleteBuildingActors, 0,     Once,    Thing,   {kBuildingRecord, MsgId::SCAddActor}},
    {MsgId::CSBuildAllActors,         MsgId::CSBuildAllActors,         6,     Once,    Nothing, {kBuildingRecord, MsgId::SCBuildingTimer}},
    {MsgId::CSCompleteAllBuildingActors, MsgId::CSCompleteAllBuildingActors, 0, Once,  Nothing, {kBuildingRecord, MsgId::SCAddActor}},
    {MsgId::CSBuildingPowerStrengthen, MsgId::CSBuildingPowerStrengthen, 15,  Once,    Thing,   {MsgId::SCBuildingStrengthenUpdate}},
    {MsgId::CSPowerStrengthenSkill,   MsgId::CSPowerStrengthenSkill,   16,    Once,    Thing,   {MsgId::SCPowerStrengthenSkillChange}},
    {MsgId::CSUpgradeTech,            MsgId::CSUpgradeTech,            5,     Once,    Thing,   {MsgId::SCUpgradeTechResult}},
    {MsgId::CSCompleteUpgradeTech,    MsgId::CSUpgradeTech,            0,     Once,    Thing,   {MsgId::SCUpgradeTechCompleteResult}},
    {MsgId::CSBuyResearchQueue,       MsgId::CSBuyResearchQueue,       0,     Once,    Nothing, {MsgId::SCResearchWorker}},
    {MsgId::CSSoldierStarUpgrade,     MsgId::CSSoldierStarUpgrade,     0,     Once,    Thing,   {MsgId::SCSoldierStarUpgrade}},
    {MsgId::CSTechBuildingUpStar,     MsgId::CSTechBuildingUpStar,     0,     Once,    Thing,   {MsgId::SCTechBuildingUpStar}},
    {MsgId::CSSoldierActive,          MsgId::CSSoldierActive,          0,     Once,    Nothing, {MsgId::SCSoldierActive}},
    {MsgId::CSAddMilitaryExp,         MsgId::CSAddMilitaryExp,         0,     Soon,    Nothing, {MsgId::SCMilitaryUpdateNew, MsgId::SCMilitaryUpdate}},
    {MsgId::CSAutoAddMilitaryExp,     MsgId::CSAddMilitaryExp,         0,     Soon,    Nothing, {MsgId::SCMilitaryUpdateNew, MsgId::SCMilitaryUpdate}},
    {MsgId::CSItemUse,                MsgId::CSItemUse,                0,     Once,    Thing,   {MsgId::SCItemChange}},
    {MsgId::CSItemBagSell,            MsgId::CSItemUse,                0,     Once,    Thing,   {MsgId::SCItemChange}},
    {MsgId::CSBuyShopItem,            MsgId::CSBuyShopItem,            0,     Once,    Thing,   {MsgId::SCBuyShopItem}},
    {MsgId::CSBuyArenaShopItem,       MsgId::CSBuyArenaShopItem,       23,    Once,    Thing,   {MsgId::SCBuyArenaShopItem}},
    {MsgId::CSRefreshShop,            MsgId::CSRefreshShop,            0,     Once,    Nothing, {MsgId::SCRefreshShop}},
    {MsgId::CSRefreshArenaShop,       MsgId::CSRefreshArenaShop,       0,     Once,    Nothing, {MsgId::SCRefreshArenaShop}},
    {MsgId::CSBuyVipGrade,            MsgId::CSBuyVipGrade,            0,     Once,    Thing,   {MsgId::SCHumanInfoChange}, "vipGrade"},
    {MsgId::CSBuyVipCard,             MsgId::CSBuyVipCard,             0,     Once,    Thing,   {MsgId::SCHumanInfoChange}, "timeVipOverdue"},
    {MsgId::CSBuyVipGift,             MsgId::CSBuyVipGift,             0,     Soon,    Nothing, {MsgId::SCItemChange}},
    {MsgId::CSChangeImageId,          MsgId::CSChangeImageId,          24,    Soon,    Nothing, {MsgId::SCHumanInfoChange}, "imageId"},
    {MsgId::CSChangeNameAndPhoto,     MsgId::CSChangeNameAndPhoto,     0,     Soon,    Nothing, {MsgId::SCChangeNameAndPhoto}},
    {MsgId::CSBuyChallengeTimes,      MsgId::CSBuyChallengeTimes,      0,     Once,    Nothing, {MsgId::SCBuyChallengeTimes}},
    {MsgId::CSClearChallengeCd,       MsgId::CSClearChallengeCd,       0,     Once,    Nothing, {MsgId::SCClearChallengeCd}},
    {MsgId::CSBuyNArenaChallenge,     MsgId::CSBuyNArenaChallenge,     0,     Once,    Nothing, {MsgId::SCUpdateNArenaChallenge}},
    {MsgId::CSGetBoxReward,           MsgId::CSGetBoxReward,           0,     Soon,    Nothing, {MsgId::SCOpenArenaPanel}},
    {MsgId::CSReceiveDaliyRankReward, MsgId::CSReceiveDaliyRankReward, 0,     Soon,    Nothing, {MsgId::SCUpdateNArenaMatches}},
    {MsgId::CSReceiveLiveness,        MsgId::CSReceiveLiveness,        0,     Soon,    Thing,   {MsgId::SCLiveness}},
    {MsgId::CSReceiveLivenessReward,  MsgId::CSReceiveLivenessReward,  0,     Soon,    Thing,   {MsgId::SCReceiveLivenessReward}},
    {MsgId::CSBuyMonument,            MsgId::CSBuyMonument,            0,     Once,    Nothing, {MsgId::SCBuildingTitaniumFactory}},
    {MsgId::CSCompleteMonument,       MsgId::CSBuyMonument,            0,     Once,    Nothing, {MsgId::SCBuildingTitaniumFactory}},
    {MsgId::CSPlaceMonument,          MsgId::CSPlaceMonument,          0,     Once,    Nothing, {MsgId::SCPlaceMonumentResult}},
    {MsgId::CSStrengthenMonument,     MsgId::CSStrengthenMonument,     0,     Once,    Thing,   {MsgId::SCBuildingDecoStrengthen}},
    // A battle: there is one at a time, whoever it is fought with.
    {MsgId::CSAttackFortress,         MsgId::CSAttackFortress,         8,     Once,    Nothing, {MsgId::SCBattleInfo, MsgId::SCStartWorldBattleResult}},
    {MsgId::CSAbandonFortress,        MsgId::CSAttackFortress,         0,     Once,    Nothing, {MsgId::SCBattleInfo, MsgId::SCFortress}},
    {MsgId::CSBattleReportRevenge,    MsgId::CSAttackFortress,         9,     Once,    Nothing, {MsgId::SCBattleInfo, MsgId::SCStartWorldBattleResult}},
    {MsgId::CSArenaMatchPlayer,       MsgId::CSAttackFortress,         0,     Once,    Nothing, {MsgId::SCBattleInfo}},
    {MsgId::CSNArenaChallenge,        MsgId::CSAttackFortress,         0,     Once,    Nothing, {MsgId::SCBattleInfo}},
    {MsgId::CSAttackElite,            MsgId::CSAttackFortress,         25,    Once,    Nothing, {MsgId::SCBattleInfo}},
    {MsgId::CSSweepElite,             MsgId::CSSweepElite,             26,    Once,    Nothing, {MsgId::SCSweepResult}},
    {MsgId::CSOpenedCloud,            MsgId::CSOpenedCloud,            12,    Once,    Thing,   {MsgId::SCOpenedClouds}},
    {MsgId::CSInvadeFortress,         MsgId::CSInvadeFortress,         17,    Once,    Thing,   {MsgId::SCInvadeSuccess}},
    {MsgId::CSShorternMatchTime,      MsgId::CSShorternMatchTime,      0,     Once,    Thing,   {MsgId::SCFortress}},
    {MsgId::CSShorternMatchTimeByDiamond, MsgId::CSShorternMatchTime,  0,     Once,    Thing,   {MsgId::SCFortress}},
    {MsgId::CSFinishFortressTime,     MsgId::CSFinishFortressTime,     0,     Once,    Thing,   {MsgId::SCFortress}},
    {MsgId::CSResetFortressRefreshCount, MsgId::CSResetFortressRefreshCount, 0, Once,  Thing,   {MsgId::SCFortress}},
    {MsgId::CSChangeFortressPlayer,   MsgId::CSChangeFortressPlayer,   0,     Once,    Thing,   {MsgId::SCFortress}},
    {MsgId::CSOpenBox,                MsgId::CSOpenBox,                0,     Once,    Nothing, {MsgId::SCBoxInfoChange, MsgId::SCBoxInfo}},
    {MsgId::CSCreateLeague,           MsgId::CSCreateLeague,           0,     Once,    Nothing, {MsgId::SCInitLeagueInfo}},
    {MsgId::CSAdvertiseLeague,        MsgId::CSAdvertiseLeague,        0,     Once,    Nothing, {MsgId::SCAdvertiseLeague}},
    {MsgId::CSSendPresent,            MsgId::CSSendPresent,            0,     Once,    Nothing, {MsgId::SCSendPresent}},
    {MsgId::CSObtainPresent,          MsgId::CSObtainPresent,          0,     Once,    Thing,   {MsgId::SCPresentInfoChange, MsgId::SCPresentInfo}},
    {MsgId::CSPublishCommand,         MsgId::CSPublishCommand,         0,     Once,    Nothing, {MsgId::SCCommandUpdate}},
    {MsgId::CSExcuteCommand,          MsgId::CSExcuteCommand,          0,     Once,    Thing,   {MsgId::SCCommandUpdate}},
    {MsgId::CSObtainResource,         MsgId::CSObtainResource,         0,     Once,    Thing,   {MsgId::SCCommandUpdate}},
    {MsgId::CSCollectWorldResource,   MsgId::CSCollectWorldResource,   0,     Once,    Thing,   {MsgId::SCRemoveWorldResourceCollector}},
    // Diamonds for any other function.
    {MsgId::CSExchangeFunc,           MsgId::CSExchangeFunc,           0,     AnyTime, Nothing, {MsgId::SCHumanInfoChange}},
    // What the player has changed, or looks at.
    {MsgId::CSMoveBuilding,           MsgId::CSMoveBuilding,           0,     AnyTime, Thing,   {MsgId::SCMoveBuildingResult}},
    {MsgId::CSMoveBuildings,          MsgId::CSMoveBuilding,           0,     AnyTime, Nothing, {MsgId::SCMoveBuildingsResult}},
    {MsgId::CSChangeActorState,       MsgId::CSChangeActorState,       0,     AnyTime, Thing,   {kNever}},
    {MsgId::CSChangeDeploymentMode,   MsgId::CSChangeDeploymentMode,   0,     AnyTime, Nothing, {kNever}},
    {MsgId::CSViewFortress,           MsgId::CSViewFortress,           0,     AnyTime, Nothing, {MsgId::SCViewFortress, MsgId::SCStartWorldBattleResult}},
    {MsgId::CSViewPlayer,             MsgId::CSViewFortress,           0,     AnyTime, Nothing, {MsgId::SCViewFortress}},
};
// clang-format on

const Row* rowOf(int request)
{
    const auto* row = std::ranges::find(kRows, request, &Row::request);
    return row == std::end(kRows) ? nullptr : row;
}

// All numbers of a message in their order, with those of its records.
void collect(const Message& message, Numbers& numbers, int fields = INT_MAX)
{
    const google::protobuf::Reflection& values = *message.GetReflection();
    for (int f = 0; f < std::min(fields, message.GetDescriptor()->field_count()); ++f) {
        const FieldDescriptor* field = message.GetDescriptor()->field(f);
        const bool listed = field->is_repeated();
        const int count = listed ? values.FieldSize(message, field) : values.HasField(message, field);
        for (int i = 0; i < count; ++i) {
            if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT32)
                numbers.push_back(listed ? values.GetRepeatedInt32(message, field, i) : values.GetInt32(message, field));
            else if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT64)
                numbers.push_back(listed ? values.GetRepeatedInt64(message, field, i) : values.GetInt64(message, field));
            else if (field->cpp_type() == FieldDescriptor::CPPTYPE_BOOL && !listed) numbers.push_back(values.GetBool(message, field));
            else if (field->cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE)
                collect(listed ? values.GetRepeatedMessage(message, field, i) : values.GetMessage(message, field), numbers);
        }
    }
}

// Of a request that has a row.
Deed describe(const Message& request)
{
    Deed deed{idOfMessage(request), 0, {}, {}, engine::now(), false};
    if (deed.request != MsgId::CSExchangeFunc) {
        deed.function = rowOf(deed.request)->function;
        collect(request, deed.numbers);
        collect(request, deed.things, 1);
        return deed;
    }
    const auto& exchange = static_cast<const msg::CSExchangeFunc&>(request);
    deed.function = exchange.functype();
    deed.numbers = deed.things = {exchange.params().begin(), exchange.params().end()};
    const auto* row = std::ranges::find(kRows, deed.function, &Row::function);
    if (deed.function == 0 || row == std::end(kRows)) return deed;
    deed.request = row->request;
    const bool isAboutMany = messageOfId(deed.request)->GetDescriptor()->field(0)->is_repeated();
    if (!isAboutMany) deed.things.resize(std::min<size_t>(1, deed.things.size()));
    return deed;
}

bool share(const Numbers& some, const Numbers& others)
{
    return std::ranges::any_of(some, [&](int64_t number) { return std::ranges::count(others, number) > 0; });
}

// The record of that name that the message holds, if it is of that type.
template <class Record>
const Record* recordIn(const Message& message, const char* name)
{
    const FieldDescriptor* field = message.GetDescriptor()->FindFieldByName(name);
    const bool fits = field && !field->is_repeated() && field->message_type() == Record::descriptor();
    return fits ? &static_cast<const Record&>(message.GetReflection()->GetMessage(message, field)) : nullptr;
}

bool isAnswered(const Deed& deed, int id, const Message& message)
{
    const Row& row = *rowOf(deed.request);
    const bool bringsBuilding = recordIn<msg::DCommonBuilding>(message, "building") != nullptr;
    if (std::ranges::none_of(row.answers, [&](int answer) { return answer == id || (answer == kBuildingRecord && bringsBuilding); }))
        return false;
    if (row.change) {
        const auto* human = recordIn<msg::DHuman>(message, "human");
        return human && human->GetReflection()->HasField(*human, human->GetDescriptor()->FindFieldByName(row.change));
    }
    if (row.about == Nothing) return true;
    Numbers named;
    collect(message, named);
    return share(deed.things, named);
}

// Whether the server still has to say something about it.
bool isOpen(const Deed& deed) { return !deed.answered && rowOf(deed.request)->answers[0] != kNever; }

bool isOver(const Deed& deed)
{
    const int64_t age = engine::now() - deed.since;
    return age >= kLongest || (deed.answered && (age >= kShortest || rowOf(deed.request)->again != Once));
}

} // namespace

void Deeds::sent(int id, std::string_view body)
{
    if (!rowOf(id)) return;
    std::erase_if(m_deeds, isOver);
    m_deeds.push_back(describe(*readMessage(*messageOfId(id), body)));
}

void Deeds::received(int id, std::string_view body)
{
    m_answered.reset();
    const Message* prototype = std::ranges::any_of(m_deeds, isOpen) ? messageOfId(id) : nullptr;
    if (!prototype) return;
    const std::unique_ptr<Message> message = readMessage(*prototype, body);
    const auto oldest = [this](auto fits) {
        return std::ranges::find_if(m_deeds, [&](const Deed& deed) { return isOpen(deed) && fits(deed); });
    };
    auto deed = oldest([&](const Deed& each) { return isAnswered(each, id, *message); });
    if (id == MsgId::SCAlertNotEnoughCurrencys) {
        const int function = static_cast<const msg::SCAlertNotEnoughCurrencys&>(*message).type();
        deed = oldest([&](const Deed& each) { return each.function == function; });
    }
    // Else a refusal is that of the oldest: all before it have been answered.
    const bool isRefusal = id == MsgId::SCAlertNotEnoughCurrencys || id == MsgId::SCErrorNotice;
    if (isRefusal && deed == m_deeds.end()) deed = oldest([](const Deed&) { return true; });
    if (deed == m_deeds.end()) return;
    deed->answered = true;
    m_answered = *deed;
}

void Deeds::clear()
{
    m_deeds.clear();
    m_answered.reset();
}

bool Deeds::isRepeated(const Message& request) const
{
    if (!rowOf(idOfMessage(request))) return false;
    const Deed deed = describe(request);
    const Row& row = *rowOf(deed.request);
    if (row.again != Once) return false;
    if (row.about == Nothing) return isUnderWay(deed.request, {});
    return std::ranges::any_of(deed.things, [&](int64_t thing) { return isUnderWay(deed.request, thing); });
}

bool Deeds::isUnderWay(int request, std::optional<int64_t> thing) const
{
    const Row* row = rowOf(request);
    return row && std::ranges::any_of(m_deeds, [&](const Deed& deed) {
               const bool isSame = rowOf(deed.request)->kind == row->kind && (!thing || std::ranges::count(deed.things, *thing) > 0);
               return isSame && !isOver(deed);
           });
}

bool isUnderWay(int request, std::optional<int64_t> thing)
{
    const MsgManager* connection = MsgManager::Instance();
    return connection && connection->deeds().isUnderWay(request, thing);
}

} // namespace varn
