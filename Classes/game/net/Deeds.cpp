#include "game/net/Deeds.h"

#include "engine/base/Clock.h"
#include "game/config/PaidFunction.h"
#include "game/core/event/MessageAge.h"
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

// Milliseconds of a line that speaks, after which no answer is awaited any more: the word was lost. They begin anew after a
// silence of kAway, which may have held it up.
constexpr int64_t kLongest = 10'000;
constexpr int64_t kAway = 6000;
// Of any line, and until a promised battle.
constexpr int64_t kForgotten = 30'000;
// So long what costs something rests while nothing but the time has come: some tell that before the server has answered.
constexpr int64_t kUnanswered = 3000;
// What is asked twice in one breath is answered so, by the server's own clock.
constexpr int64_t kBreath = 250;
// Some servers tell whole seconds.
constexpr int64_t kSecond = 1000;
// A fast line answers between the two taps of a hasty finger.
constexpr int64_t kShortest = 500;

// Free: it costs nothing, and the player may change his mind at once. Soon: it costs something, but the next time comes as soon
// as the answer. All others are not to be repeated by a hasty finger.
enum Use { Paid, Soon, Free };

// What somebody waits for in any case. Others need no row, unless several count as one.
struct Row {
    int request;
    Use use = Paid;
    int function = 0; // under which the server takes diamonds for what is missing
    int countsAs = request;
};
namespace Pay = PaidFunction;
// clang-format off
constexpr Row kRows[] = {
    {MsgId::CSBuyBuilding,                 Paid, Pay::BuyBuilding},
    {MsgId::CSUpgradeBuilding,             Paid, Pay::UpgradeBuilding},
    {MsgId::CSCompleteUpgradeBuilding,     Paid, 0,                    MsgId::CSUpgradeBuilding},
    {MsgId::CSUpgradeWalls,                Paid, Pay::UpgradeWalls,    MsgId::CSUpgradeBuilding},
    {MsgId::CSCompleteUpgradeWalls,        Paid, 0,                    MsgId::CSUpgradeBuilding},
    {MsgId::CSCompleteBuildingWorker,      Paid, 0,                    MsgId::CSUpgradeBuilding},
    {MsgId::CSFreeCompleteBuilding,        Paid, 0,                    MsgId::CSUpgradeBuilding},
    {MsgId::CSRemoveBuilding,              Paid, Pay::ClearObstacle,   MsgId::CSUpgradeBuilding},
    {MsgId::CSAwakenBuildingWorker,        Paid, 0,                    MsgId::CSBuyBuildingQueue},
    {MsgId::CSBuildActors,                 Paid, Pay::Train},
    {MsgId::CSChangeActor,                 Paid, Pay::ChangeTroops,    MsgId::CSBuildActors},
    {MsgId::CSCancelBuildActors,           Paid, 0,                    MsgId::CSBuildActors},
    {MsgId::CSBuildAllActors,              Paid, Pay::TrainAll,        MsgId::CSBuildActors},
    {MsgId::CSCompleteAllBuildingActors,   Paid, 0,                    MsgId::CSCompleteBuildingActors},
    {MsgId::CSBuildingPowerStrengthen,     Paid, Pay::PowerUpTower},
    {MsgId::CSPowerStrengthenSkill,        Paid, Pay::PowerUpSkill},
    {MsgId::CSUpgradeTech,                 Paid, Pay::Research},
    {MsgId::CSCompleteUpgradeTech,         Paid, 0,                    MsgId::CSUpgradeTech},
    {MsgId::CSFinishUpgradeTech,           Paid, 0,                    MsgId::CSUpgradeTech},
    {MsgId::CSAddMilitaryExp,              Soon},
    {MsgId::CSAutoAddMilitaryExp,          Soon, 0,                    MsgId::CSAddMilitaryExp},
    {MsgId::CSItemBagSell,                 Paid, 0,                    MsgId::CSItemUse},
    {MsgId::CSBuyShopItem},
    {MsgId::CSBuyArenaShopItem,            Paid, Pay::ArenaGoods},
    {MsgId::CSBuyVipGift,                  Soon},
    {MsgId::CSChangeImageId,               Soon, Pay::HeadPicture},
    {MsgId::CSChangeNameAndPhoto,          Soon},
    {MsgId::CSReceiveDaliyRankReward,      Soon},
    {MsgId::CSReceiveLiveness,             Soon},
    {MsgId::CSReceiveLivenessReward,       Soon},
    {MsgId::CSCompleteMonument,            Paid, 0,                    MsgId::CSBuyMonument},
    {MsgId::CSOpenedCloud,                 Paid, Pay::OpenCloud},
    {MsgId::CSInvadeFortress,              Paid, Pay::Invade,          MsgId::CSChangeFortressPlayer},
    {MsgId::CSSweepElite,                  Paid, Pay::Sweep},
    {MsgId::CSShorternMatchTimeByDiamond,  Paid, 0,                    MsgId::CSShorternMatchTime},
    {MsgId::CSRefuseApply,                 Paid, 0,                    MsgId::CSAgreeApply},
    {MsgId::CSAgreeInvite,                 Paid, 0,                    MsgId::CSAgreeApply},
    {MsgId::CSRefuseInvite,                Paid, 0,                    MsgId::CSAgreeApply},
    {MsgId::CSHelpSpeedUpAll,              Paid, 0,                    MsgId::CSHelpSpeedUp},
    {MsgId::CSHelpSpeedUpAllBuilding,      Paid, 0,                    MsgId::CSHelpSpeedUp},
    // There is one battle at a time, whoever it is fought with.
    {MsgId::CSAttackFortress,              Paid, Pay::Attack},
    {MsgId::CSAbandonFortress,             Paid, Pay::Attack,          MsgId::CSAttackFortress},
    {MsgId::CSBattleReportRevenge,         Paid, Pay::Revenge,         MsgId::CSAttackFortress},
    {MsgId::CSArenaMatchPlayer,            Paid, 0,                    MsgId::CSAttackFortress},
    {MsgId::CSNArenaChallenge,             Paid, 0,                    MsgId::CSAttackFortress},
    {MsgId::CSAttackElite,                 Paid, Pay::Mission,         MsgId::CSAttackFortress},
    {MsgId::CSBattleInfo,                  Paid, 0,                    MsgId::CSAttackFortress},
    {MsgId::CSSelfBattle,                  Paid, 0,                    MsgId::CSAttackFortress},
    {MsgId::CSDefenseEnterChallenge,       Paid, 0,                    MsgId::CSAttackFortress},
    {MsgId::CSDefenseNextOrRetry,          Paid, 0,                    MsgId::CSAttackFortress},
    {MsgId::CSEnterManualBossBattle,       Paid, 0,                    MsgId::CSAttackFortress},
    {MsgId::CSSeaStartBattle,              Paid, 0,                    MsgId::CSAttackFortress},
    // Changes that may follow each other before the first one is answered.
    {MsgId::CSMoveBuilding,                Free},
    {MsgId::CSMoveBuildings,               Free, 0,                    MsgId::CSMoveBuilding},
    {MsgId::CSChangeDeploymentMode,        Free},
    {MsgId::CSChangeActorState,            Free},
    {MsgId::CSSetHumanGuide,               Free},
    {MsgId::CSServerTime,                  Free},
};

// A view that the player waits for, and the message that has it.
constexpr std::pair<int, int> kViews[] = {
    {MsgId::CSViewFortress,                MsgId::SCViewFortress},
    {MsgId::CSViewPlayer,                  MsgId::SCViewFortress},
    {MsgId::CSBattleReportRevengeView,     MsgId::SCViewFortress},
    {MsgId::CSViewNArenaChallengeHuman,    MsgId::SCViewFortress},
    {MsgId::CSEnterContestedFortress,      MsgId::SCEnterContestedFortress},
    {MsgId::CSGetBattleReportView,         MsgId::SCBattleReport},
    {MsgId::CSGetLastBattleReportView,     MsgId::SCBattleReportId},
};
// clang-format on

// By its request or its function; null without one.
const Row* findRow(int Row::* field, int value)
{
    const auto* row = std::ranges::find(kRows, value, field);
    return value == 0 || row == std::end(kRows) ? nullptr : row;
}

Row rowOf(int request)
{
    const Row* row = findRow(&Row::request, request);
    return row ? *row : Row{request};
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

bool isAboutMany(const google::protobuf::Descriptor& request) { return request.field_count() > 0 && request.field(0)->is_repeated(); }

// How a row of walls is to be raised is no wall.
Deed describe(const Message& request)
{
    Deed deed{.request = idOfMessage(request), .since = engine::now()};
    if (deed.request != MsgId::CSExchangeFunc) {
        collect(request, deed.numbers, isAboutMany(*request.GetDescriptor()));
        collect(request, deed.things, true);
        return deed;
    }
    const auto& exchange = static_cast<const msg::CSExchangeFunc&>(request);
    deed.function = exchange.functype();
    deed.numbers = deed.things = {exchange.params().begin(), exchange.params().end()};
    const Row* row = findRow(&Row::function, deed.function);
    if (!row) return deed;
    deed.request = row->request;
    if (!isAboutMany(*messageOfId(deed.request)->GetDescriptor())) deed.things.resize(std::min<size_t>(1, deed.things.size()));
    return deed;
}

} // namespace

// Who logs in is not asked for more than he says: a server may not know yet whose connection it is.
std::string Deeds::sent(int id, std::string_view body)
{
    if (id <= MsgId::CSInitData) return {};
    std::erase_if(m_deeds, [](const Deed& deed) { return engine::now() - deed.since >= kForgotten; });
    const Message* prototype = messageOfId(id);
    Deed& deed = m_deeds.emplace_back(prototype ? describe(*readMessage(*prototype, body)) : Deed{.request = id, .since = engine::now()});
    if (id == MsgId::CSServerTime) {
        ++m_line.asked;
        return ask().substr(MsgManager::kHeaderSize); // the first of its questions is that itself
    }
    const Row* row = findRow(&Row::request, deed.request);
    if (row && row->function) deed.function = row->function;
    if (row && row->countsAs == MsgId::CSAttackFortress) deed.brings = MsgId::SCBattleInfo;
    const auto* view = std::ranges::find(kViews, id, &std::pair<int, int>::first);
    if (view == std::end(kViews)) return row ? ask() : std::string();
    deed.brings = view->second;
    deed.view = views.await();
    return ask();
}

// Where the server also tells its time unasked it is asked twice: what it says by itself, it says once.
std::string Deeds::ask()
{
    static const std::string question{
        0, 0, 0, MsgManager::kHeaderSize, 0, 0, char(MsgId::CSServerTime >> 8), char(MsgId::CSServerTime & 255)};
    m_line.isWordWanted = false;
    m_deeds.back().isWordDue = true;
    return m_tellsItself ? question + question : question;
}

std::string Deeds::askIfWanted() { return m_line.isWordWanted && !m_deeds.empty() ? ask() : std::string(); }

bool Deeds::received(int id, std::string_view body)
{
    const int64_t now = engine::now();
    if (now - m_line.heardAt > kAway) m_line.speaksSince = now;
    m_line.heardAt = now - MessageAge::current();
    if (id == MsgId::SCServerTime) return hearTime(body);
    for (Deed& deed : m_deeds) deed.isAnswered |= !deed.isDealtWith && id != MsgId::SCPing && id != MsgId::SCInformMsg;
    return true;
}

bool Deeds::hearTime(std::string_view word)
{
    const bool isAskedFor = m_line.asked > 0 && m_line.asked-- > 0;
    const Iterator deed = turn();
    if (deed == m_deeds.end() || deed->since > m_line.heardAt + kSecond) { // nobody had asked by then
        m_tellsItself |= !isAskedFor;
        return true;
    }
    if (isAnswer(word)) dealWith(deed + 1);
    return isAskedFor;
}

// What the server tells by itself it tells once: there it takes a second word in the same breath.
bool Deeds::isAnswer(std::string_view word)
{
    msg::SCServerTime told;
    told.ParsePartialFromArray(word.data(), static_cast<int>(word.size()));
    const bool answers = !m_tellsItself || std::abs(told.time() - m_line.toldTime) <= kBreath;
    m_line.toldTime = answers ? 0 : told.time();
    return answers;
}

// The next connection is to the same kind of server.
void Deeds::clear()
{
    m_deeds.clear();
    m_line = {};
    views.turnAway();
}

const Deed* Deeds::whose(const Fits& fits)
{
    Deed* deed = match(fits);
    if (deed) deed->isDealtWith = true;
    return deed;
}

Deed* Deeds::match(const Fits& fits)
{
    const auto open = std::ranges::find_if(m_deeds, [&](const Deed& deed) { return !deed.isDealtWith && !isWordLost(deed) && fits(deed); });
    if (open != m_deeds.end()) return &*open;
    const auto last = std::find_if(m_deeds.rbegin(), m_deeds.rend(), fits);
    return last == m_deeds.rend() ? nullptr : &*last;
}

std::optional<std::string> Deeds::complete(std::string_view alert)
{
    msg::SCAlertNotEnoughCurrencys message;
    message.ParsePartialFromArray(alert.data(), static_cast<int>(alert.size()));
    const Row* row = findRow(&Row::function, message.type());
    const bool isKnown = row && messageOfId(row->request)->GetDescriptor()->field_count() > 0;
    if (!message.params().empty() || !isKnown) return std::string(alert);
    const auto fits = [&](const Deed& deed) { return deed.function == message.type(); };
    const Deed* refused = match(fits);
    const auto isAnother = [&](const Deed& deed) { return fits(deed) && isOpen(deed) && deed.numbers != refused->numbers; };
    if (!refused || std::ranges::any_of(m_deeds, isAnother)) return std::nullopt;
    message.mutable_params()->Add(refused->numbers.begin(), refused->numbers.end());
    return message.SerializePartialAsString();
}

bool Deeds::isUnderWay(int request, std::optional<int64_t> thing)
{
    const Iterator deed = find(m_deeds.begin(), request, thing);
    if (deed == m_deeds.end()) return false;
    m_line.isWordWanted |= std::none_of(deed, m_deeds.end(), [](const Deed& each) { return each.isWordDue || each.isDealtWith; });
    return true;
}

bool Deeds::isAskedAgain(int request, std::optional<int64_t> thing)
{
    const Iterator first = turn();
    return first != m_deeds.end() && find(first + 1, request, thing) != m_deeds.end();
}

bool Deeds::isPaying() const
{
    return std::ranges::any_of(m_deeds, [this](const Deed& deed) {
        return deed.isWordDue && !isWordLost(deed) && rowOf(deed.request).use != Free;
    });
}

void Deeds::promise()
{
    if (Deed* deed = match([](const Deed& each) { return each.brings == MsgId::SCBattleInfo; })) deed->promised = engine::now();
}

void Deeds::settleBattles()
{
    for (Deed& deed : m_deeds)
        if (deed.brings == MsgId::SCBattleInfo) deed.brings = deed.promised = 0;
}

const Deed* Deeds::takeView(int message, const Fits& fits)
{
    const auto brings = [&](const Deed& deed) { return deed.brings == message; };
    Deed* deed = match([&](const Deed& each) { return brings(each) && fits(each); });
    if (!deed) deed = match(brings);
    if (deed) deed->brings = 0;
    return deed;
}

bool Deeds::isViewAwaited() const
{
    const auto brings = [this](const Deed& deed) { return deed.view && deed.brings && views.isAwaited(deed.view) && isOpen(deed); };
    return views.isOnItsWayElsewhere() || std::ranges::any_of(m_deeds, brings);
}

// Whom the next word of the time concerns.
Deeds::Iterator Deeds::turn()
{
    return std::ranges::find_if(m_deeds, [this](const Deed& deed) { return deed.isWordDue && !isWordLost(deed); });
}

// One that names nothing is about them all.
Deeds::Iterator Deeds::find(Iterator from, int request, std::optional<int64_t> thing)
{
    return std::find_if(from, m_deeds.end(), [&, kind = rowOf(request).countsAs](const Deed& deed) {
        const bool isAbout = !thing || deed.things.empty() || std::ranges::count(deed.things, *thing) > 0;
        return isAbout && rowOf(deed.request).countsAs == kind && isOpen(deed);
    });
}

// All before that one.
void Deeds::dealWith(Iterator end)
{
    for (auto deed = m_deeds.begin(); deed != end; ++deed) {
        deed->isDealtWith = true;
        deed->isWordDue = false;
    }
}

bool Deeds::isWordLost(const Deed& deed) const
{
    return m_line.heardAt - std::max(deed.since, m_line.speaksSince) >= kLongest || engine::now() - deed.since >= kForgotten;
}

bool Deeds::isOpen(const Deed& deed) const
{
    const int64_t now = engine::now();
    if (deed.promised) return now - deed.promised < kForgotten;
    if (!deed.isDealtWith) return !isWordLost(deed);
    const Use use = rowOf(deed.request).use;
    const int64_t atLeast = !deed.isAnswered ? kUnanswered : use == Paid ? kShortest : 0;
    return use != Free && now - deed.since < atLeast;
}

// Models are tested without a connection.
static Deeds* deeds() { return MsgManager::Instance() ? &MsgManager::Instance()->deeds() : nullptr; }

bool isUnderWay(int request, std::optional<int64_t> thing) { return deeds() && deeds()->isUnderWay(request, thing); }
bool isAskedAgain(int request, std::optional<int64_t> thing) { return deeds() && deeds()->isAskedAgain(request, thing); }
void turnAway()
{
    if (deeds()) deeds()->views.turnAway();
}

} // namespace varn
