#include "game/net/Deeds.h"

#include "engine/base/Clock.h"
#include "game/net/MsgManager.h"
#include "game/net/MsgSchema.h"

#include <msgCpp.fwd.h>
#include <msgCpp.pb.h>

#include <algorithm>

namespace varn {

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using Numbers = std::vector<int64_t>;

// For a server that does not tell its time, or breaks its promise.
constexpr int64_t kLongest = 30'000;
// A fast line answers between the two taps of a hasty finger.
constexpr int64_t kShortest = 500;
// Milliseconds between two words of the server's time that were asked for together. A busy server may answer the second one
// in its next turn; by itself it tells its time less often.
constexpr int64_t kAtOnce = 500;

// One: what costs something, or a battle, is not asked for again meanwhile. Each: not for the same thing. Soon: it costs
// something too, but the next time comes as soon as the answer. View: it shows something.
enum Use { Free, One, Each, Soon, View };

// What is more than a plain question. A function is the number under which the server takes diamonds for what is missing.
struct Row {
    int request;
    Use use;
    int function = 0;
    int countsAs = request;
};
// clang-format off
constexpr Row kRows[] = {
    {MsgId::CSBuyBuilding,                One,  1},
    {MsgId::CSUpgradeBuilding,            Each, 2},
    {MsgId::CSCompleteUpgradeBuilding,    Each, 0, MsgId::CSUpgradeBuilding},
    {MsgId::CSUpgradeWalls,               Each, 3, MsgId::CSUpgradeBuilding},
    {MsgId::CSCompleteUpgradeWalls,       Each, 0, MsgId::CSUpgradeBuilding},
    {MsgId::CSCompleteBuildingWorker,     Each, 0, MsgId::CSUpgradeBuilding},
    {MsgId::CSFreeCompleteBuilding,       Each, 0, MsgId::CSUpgradeBuilding},
    {MsgId::CSRemoveBuilding,             Each, 4, MsgId::CSUpgradeBuilding},
    {MsgId::CSMoveBuildings,              Free, 0, MsgId::CSMoveBuilding},
    {MsgId::CSBuyBuildingQueue,           One},
    {MsgId::CSAwakenBuildingWorker,       One,  0, MsgId::CSBuyBuildingQueue},
    {MsgId::CSBuildActors,                Each, 7},
    {MsgId::CSChangeActor,                Each, 18, MsgId::CSBuildActors},
    {MsgId::CSCancelBuildActors,          Each, 0, MsgId::CSBuildActors},
    {MsgId::CSBuildAllActors,             One,  6, MsgId::CSBuildActors},
    {MsgId::CSCompleteBuildingActors,     Each},
    {MsgId::CSCompleteAllBuildingActors,  One,  0, MsgId::CSCompleteBuildingActors},
    {MsgId::CSBuildingPowerStrengthen,    Each, 15},
    {MsgId::CSPowerStrengthenSkill,       Each, 16},
    {MsgId::CSUpgradeTech,                Each, 5},
    {MsgId::CSCompleteUpgradeTech,        Each, 0, MsgId::CSUpgradeTech},
    {MsgId::CSFinishUpgradeTech,          Each, 0, MsgId::CSUpgradeTech},
    {MsgId::CSBuyResearchQueue,           One},
    {MsgId::CSSoldierStarUpgrade,         Each},
    {MsgId::CSTechBuildingUpStar,         Each},
    {MsgId::CSSoldierActive,              One},
    {MsgId::CSAddMilitaryExp,             Soon},
    {MsgId::CSAutoAddMilitaryExp,         Soon, 0, MsgId::CSAddMilitaryExp},
    {MsgId::CSItemUse,                    Each},
    {MsgId::CSItemBagSell,                Each, 0, MsgId::CSItemUse},
    {MsgId::CSBuyShopItem,                Each},
    {MsgId::CSBuyArenaShopItem,           Each, 23},
    {MsgId::CSRefreshShop,                One},
    {MsgId::CSRefreshArenaShop,           One},
    {MsgId::CSBuyVipGrade,                Each},
    {MsgId::CSBuyVipCard,                 Each},
    {MsgId::CSBuyVipGift,                 Soon},
    {MsgId::CSChangeImageId,              Soon, 24},
    {MsgId::CSChangeNameAndPhoto,         Soon},
    {MsgId::CSBuyChallengeTimes,          One},
    {MsgId::CSClearChallengeCd,           One},
    {MsgId::CSBuyNArenaChallenge,         One},
    {MsgId::CSGetBoxReward,               Soon},
    {MsgId::CSReceiveDaliyRankReward,     Soon},
    {MsgId::CSReceiveLiveness,            Soon},
    {MsgId::CSReceiveLivenessReward,      Soon},
    {MsgId::CSBuyMonument,                One},
    {MsgId::CSCompleteMonument,           One,  0, MsgId::CSBuyMonument},
    {MsgId::CSPlaceMonument,              One},
    {MsgId::CSStrengthenMonument,         Each},
    {MsgId::CSSweepElite,                 One,  26},
    {MsgId::CSOpenedCloud,                Each, 12},
    {MsgId::CSInvadeFortress,             Each, 17},
    {MsgId::CSShorternMatchTime,          Each},
    {MsgId::CSShorternMatchTimeByDiamond, Each, 0, MsgId::CSShorternMatchTime},
    {MsgId::CSFinishFortressTime,         Each},
    {MsgId::CSResetFortressRefreshCount,  Each},
    {MsgId::CSChangeFortressPlayer,       Each},
    {MsgId::CSOpenBox,                    One},
    {MsgId::CSCreateLeague,               One},
    {MsgId::CSAdvertiseLeague,            One},
    {MsgId::CSSendPresent,                One},
    {MsgId::CSObtainPresent,              Each},
    {MsgId::CSPublishCommand,             One},
    {MsgId::CSExcuteCommand,              Each},
    {MsgId::CSObtainResource,             Each},
    {MsgId::CSCollectWorldResource,       Each},
    // There is one battle at a time, whoever it is fought with.
    {MsgId::CSAttackFortress,             One,  8},
    {MsgId::CSAbandonFortress,            One,  0, MsgId::CSAttackFortress},
    {MsgId::CSBattleReportRevenge,        One,  9, MsgId::CSAttackFortress},
    {MsgId::CSArenaMatchPlayer,           One,  0, MsgId::CSAttackFortress},
    {MsgId::CSNArenaChallenge,            One,  0, MsgId::CSAttackFortress},
    {MsgId::CSAttackElite,                One, 25, MsgId::CSAttackFortress},
    {MsgId::CSBattleInfo,                 One,  0, MsgId::CSAttackFortress},
    {MsgId::CSSelfBattle,                 One,  0, MsgId::CSAttackFortress},
    {MsgId::CSDefenseEnterChallenge,      One,  0, MsgId::CSAttackFortress},
    {MsgId::CSEnterManualBossBattle,      One,  0, MsgId::CSAttackFortress},
    {MsgId::CSSeaStartBattle,             One,  0, MsgId::CSAttackFortress},
    {MsgId::CSViewFortress,               View},
    {MsgId::CSViewPlayer,                 View},
    {MsgId::CSBattleReportRevengeView,    View},
    {MsgId::CSViewNArenaChallengeHuman,   View},
    {MsgId::CSEnterContestedFortress,     View},
    {MsgId::CSGetBattleReportView,        View},
    {MsgId::CSGetLastBattleReportView,    View},
};
// clang-format on

Row rowOf(int request)
{
    const auto* row = std::ranges::find(kRows, request, &Row::request);
    return row == std::end(kRows) ? Row{request, Free} : *row;
}

// All numbers of a message in their order, with those of its records; or of its first field.
void collect(const Message& message, Numbers& numbers, bool onlyFirst = false)
{
    const google::protobuf::Reflection& values = *message.GetReflection();
    const int fields = message.GetDescriptor()->field_count();
    for (int f = 0; f < (onlyFirst ? std::min(1, fields) : fields); ++f) {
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

Deed describe(const Message& request)
{
    Deed deed{.request = idOfMessage(request), .since = engine::now()};
    if (deed.request != MsgId::CSExchangeFunc) {
        deed.function = rowOf(deed.request).function;
        collect(request, deed.numbers);
        collect(request, deed.things, true);
        return deed;
    }
    const auto& exchange = static_cast<const msg::CSExchangeFunc&>(request);
    deed.function = exchange.functype();
    deed.numbers = deed.things = {exchange.params().begin(), exchange.params().end()};
    const auto* row = std::ranges::find(kRows, deed.function, &Row::function);
    if (deed.function == 0 || row == std::end(kRows)) return deed;
    deed.request = row->request;
    const auto& fields = *messageOfId(deed.request)->GetDescriptor();
    const bool isAboutMany = fields.field_count() > 0 && fields.field(0)->is_repeated();
    if (!isAboutMany) deed.things.resize(std::min<size_t>(1, deed.things.size()));
    return deed;
}

// The oldest one that the server has not dealt with.
auto turnOf(auto& deeds) { return std::ranges::find(deeds, false, &Deed::isDealtWith); }

int64_t ageOf(const Deed& deed) { return engine::now() - deed.since; }

bool isOpen(const Deed& deed)
{
    if ((!deed.isDealtWith || deed.isPromised) && ageOf(deed) < kLongest) return true;
    const Use use = rowOf(deed.request).use;
    return (use == One || use == Each) && ageOf(deed) < kShortest;
}

} // namespace

// Who logs in is not asked for more than he says: a server may not know yet whose connection it is.
std::string Deeds::questionAfter(int request)
{
    static const std::string question{
        0, 0, 0, MsgManager::kHeaderSize, 0, 0, char(MsgId::CSServerTime >> 8), char(MsgId::CSServerTime & 255)};
    if (request <= MsgId::CSInitData) return {};
    return request == MsgId::CSServerTime ? question : question + question;
}

void Deeds::sent(int id, std::string_view body)
{
    if (id <= MsgId::CSInitData) return;
    // Whoever has been silent for so long will not answer any of it.
    if (!m_deeds.empty() && ageOf(m_deeds.back()) >= kLongest) m_deeds.clear();
    std::erase_if(m_deeds, [](const Deed& deed) { return deed.isDealtWith && !isOpen(deed); });
    const Message* prototype = messageOfId(id);
    Deed deed = prototype ? describe(*readMessage(*prototype, body)) : Deed{.request = id, .since = engine::now()};
    if (rowOf(id).use == View) {
        deed.view = awaitView();
        deed.isPromised = true;
    }
    m_deeds.push_back(std::move(deed));
}

void Deeds::received(int id, std::string_view body)
{
    if (id != MsgId::SCServerTime) return;
    msg::SCServerTime word;
    word.ParsePartialFromArray(body.data(), static_cast<int>(body.size()));
    const int64_t time = std::clamp<int64_t>(word.time(), 0, INT64_MAX);
    Deed* deed = current(); // without one the server speaks by itself
    const bool isSecond = deed && m_word && std::abs(time - *m_word) < kAtOnce;
    m_word = isSecond || !deed ? std::nullopt : std::optional(time);
    if (isSecond) deed->isDealtWith = true;
}

void Deeds::clear()
{
    m_deeds.clear();
    m_word.reset();
    m_awaited = 0;
}

std::string Deeds::complete(std::string_view alert) const
{
    msg::SCAlertNotEnoughCurrencys message;
    message.ParsePartialFromArray(alert.data(), static_cast<int>(alert.size()));
    const Deed* refused = answered();
    if (refused && message.params().empty() && refused->function == message.type())
        message.mutable_params()->Add(refused->numbers.begin(), refused->numbers.end());
    return message.SerializePartialAsString();
}

Deed* Deeds::current()
{
    const auto deed = turnOf(m_deeds);
    return deed == m_deeds.end() ? nullptr : &*deed;
}

const Deed* Deeds::answered() const { return const_cast<Deeds*>(this)->current(); }

bool Deeds::isRepeated(const Message& request) const
{
    const Use use = rowOf(idOfMessage(request)).use;
    if (use == One) return isUnderWay(idOfMessage(request), {});
    const Deed deed = describe(request);
    return use == Each && std::ranges::any_of(deed.things, [&](int64_t thing) { return isUnderWay(deed.request, thing); });
}

bool Deeds::isUnderWay(std::vector<Deed>::const_iterator from, int request, std::optional<int64_t> thing) const
{
    // One that names nothing is about them all.
    const auto concerns = [&](const Deed& deed) { return !thing || deed.things.empty() || std::ranges::count(deed.things, *thing) > 0; };
    return std::any_of(from, m_deeds.end(), [&, kind = rowOf(request).countsAs](const Deed& deed) {
        return rowOf(deed.request).countsAs == kind && concerns(deed) && isOpen(deed);
    });
}

bool Deeds::isUnderWay(int request, std::optional<int64_t> thing) const { return isUnderWay(m_deeds.begin(), request, thing); }

bool Deeds::isAskedAgain(int request, std::optional<int64_t> thing) const
{
    const auto turn = turnOf(m_deeds);
    return turn != m_deeds.end() && isUnderWay(turn + 1, request, thing);
}

bool Deeds::isPaying() const
{
    return std::ranges::any_of(m_deeds, [](const Deed& deed) {
        const Use use = rowOf(deed.request).use;
        return (use == One || use == Each || use == Soon) && !deed.isDealtWith && isOpen(deed);
    });
}

void Deeds::promise(int request)
{
    Deed* deed = current();
    if (!deed || rowOf(deed->request).countsAs != request) return;
    deed->isPromised = true;
    deed->since = engine::now();
}

void Deeds::settle(int request)
{
    for (Deed& deed : m_deeds)
        if (rowOf(deed.request).countsAs == request) deed.isPromised = false;
}

// The one that is being answered, or one whose base took its time. Without any word of the time it is the last of all.
const Deed* Deeds::bringer(const std::function<bool(const Deed&)>& fits)
{
    const auto brings = [](const Deed& deed) { return deed.view && (!deed.isDealtWith || (deed.isPromised && isOpen(deed))); };
    const auto turn = turnOf(m_deeds);
    const auto heard = std::make_reverse_iterator(turn == m_deeds.end() ? turn : turn + 1);
    auto deed = std::find_if(heard, m_deeds.rend(), [&](const Deed& each) { return brings(each) && fits(each); });
    if (deed == m_deeds.rend()) deed = std::find_if(heard, m_deeds.rend(), brings);
    if (deed == m_deeds.rend()) deed = std::find_if(m_deeds.rbegin(), m_deeds.rend(), brings);
    if (deed == m_deeds.rend()) return nullptr;
    deed->isPromised = false;
    return &*deed;
}

void Deeds::turnAway(std::optional<int> request)
{
    const auto awaited = std::ranges::find(m_deeds, m_awaited, &Deed::view);
    if (!request || (awaited != m_deeds.end() && awaited->request == *request)) m_awaited = 0;
}

// Models are tested without a connection.
static Deeds* deeds() { return MsgManager::Instance() ? &MsgManager::Instance()->deeds() : nullptr; }

bool isUnderWay(int request, std::optional<int64_t> thing) { return deeds() && deeds()->isUnderWay(request, thing); }
bool isAskedAgain(int request, std::optional<int64_t> thing) { return deeds() && deeds()->isAskedAgain(request, thing); }
void turnAway(std::optional<int> request)
{
    if (deeds()) deeds()->turnAway(request);
}

} // namespace varn
