#include "server/Habits.h"

#include "server/Builders.h"
#include "server/battle/Battles.h"
#include "server/world/Conquests.h"
#include "server/world/Fights.h"

#include <battle.pb.h>
#include <city.pb.h>
#include <session.pb.h>
#include <shop.pb.h>

#include <algorithm>

namespace server {

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

// Without these nobody gets into the game, and tests sync and provide with them. Only gateways lose a word of the time.
constexpr const char* kSpared[] = {"CSStageEnter", "CSDebugCommand", "CSServerTime"};

// "CSMoveBuilding" fails with "SCMoveBuildingResult", "CSCreateLeague" with "SCCreateLeague", all whose flags are false. Null
// when there is no such message, or when it has more to say.
std::unique_ptr<Message> failureOf(const std::string& request)
{
    const auto& pool = *google::protobuf::DescriptorPool::generated_pool();
    const bool isAttack = request.find("Fortress") != request.npos || request.find("Revenge") != request.npos;
    const std::string name = "varn.msg.SC" + (isAttack ? "StartWorldBattle" : request.substr(2));
    const auto* type = pool.FindMessageTypeByName(name + "Result");
    if (!type) type = pool.FindMessageTypeByName(name);
    if (!type) return nullptr;
    std::unique_ptr<Message> failure(google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
    for (int i = 0; i < type->field_count(); ++i)
        if (const FieldDescriptor* field = type->field(i); field->is_required() && field->cpp_type() == FieldDescriptor::CPPTYPE_BOOL)
            failure->GetReflection()->SetBool(failure.get(), field, false);
    return failure->IsInitialized() && failure->ByteSizeLong() > 0 ? std::move(failure) : nullptr;
}

// What the game may have changed before it asked.
void tellBuildingsOf(Client& client, saved::Player& player, const Message& request)
{
    const google::protobuf::Reflection& values = *request.GetReflection();
    std::vector<const FieldDescriptor*> fields;
    values.ListFields(request, &fields);
    for (const FieldDescriptor* field : fields)
        for (int i = 0; i < (field->is_repeated() ? values.FieldSize(request, field) : 1); ++i) {
            const bool listed = field->is_repeated();
            if (field->cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE)
                tellBuildingsOf(client, player, listed ? values.GetRepeatedMessage(request, field, i) : values.GetMessage(request, field));
            else if (field->cpp_type() != FieldDescriptor::CPPTYPE_INT64) continue;
            else if (const auto* building =
                         findBuilding(player, listed ? values.GetRepeatedInt64(request, field, i) : values.GetInt64(request, field)))
                sendBuilding(client, *building);
        }
}

// Flags that are false for who does not hear of them; what else is optional changes what is told.
void leaveOutFlags(Message& message)
{
    std::vector<const FieldDescriptor*> fields;
    message.GetReflection()->ListFields(message, &fields);
    for (const FieldDescriptor* field : fields)
        if (field->is_optional() && field->cpp_type() == FieldDescriptor::CPPTYPE_BOOL)
            message.GetReflection()->ClearField(&message, field);
}

template <class M>
bool is(const Message& message)
{
    return message.GetDescriptor() == M::descriptor();
}

} // namespace

int Habits::below(int count) { return static_cast<int>(m_client.world.chance() % static_cast<unsigned>(count)); }

void Habits::answer(const Message& request, const std::function<void()>& grant)
{
    if (std::ranges::count(kSpared, request.GetDescriptor()->name()) > 0) return grant();
    if (happens(12)) return refuse(request);
    m_isAnswering = true;
    grant();
    m_isAnswering = false;
    say(std::exchange(m_words, {}));
}

bool Habits::keep(const Message& message)
{
    if (!m_isAnswering) return false;
    m_words.emplace_back(message.New())->CopyFrom(message);
    return true;
}

// In silence, in one word or in two.
void Habits::refuse(const Message& request)
{
    tellBuildingsOf(m_client, *m_client.player(), request);
    const int words = below(4);
    if (words & 1) m_client.refuse("Not now.");
    if (const auto failure = words & 2 ? failureOf(request.GetDescriptor()->name()) : nullptr) m_client.send(*failure);
}

void Habits::say(Words words)
{
    for (const auto& message : words) {
        if (happens(3)) leaveOutFlags(*message);
        if (!is<msg::SCAlertNotEnoughCurrencys>(*message)) continue;
        if (happens(2)) static_cast<msg::SCAlertNotEnoughCurrencys&>(*message).clear_params();
        if (happens(2)) m_client.refuse("You can't pay that.");
    }
    // One kind of them comes first.
    if (!words.empty() && happens(2))
        std::ranges::stable_partition(words, [kind = words[static_cast<size_t>(below(std::ssize(words)))]->GetDescriptor()](
                                                 const auto& message) { return message->GetDescriptor() == kind; });
    if (happens(8)) m_client.notify("A fleet has been sighted in the north.");
    for (auto& message : words)
        if (!isPutOff(message)) m_client.send(*message);
}

bool Habits::isPutOff(std::unique_ptr<Message>& message)
{
    const bool isBattle = is<msg::SCBattleInfo>(*message);
    if (!isBattle && !is<msg::SCViewFortress>(*message)) return false;
    // It has taken the place of the one before.
    if (isBattle) std::erase_if(m_later, [](const Later& later) { return is<msg::SCBattleInfo>(*later.message); });
    if (isBattle && happens(10)) {
        m_client.battle.reset();
        return true;
    }
    if (m_later.empty() && happens(2)) return false;
    m_later.push_back({m_client.world.now() + below(8000), std::move(message)});
    return true;
}

void Habits::tick()
{
    const int64_t now = m_client.world.now();
    const bool hasHabits = m_client.world.options.behaviour.habits != 0; // else nothing is put off any longer
    for (; !m_later.empty() && (m_later.front().due <= now || !hasHabits); m_later.pop_front()) m_client.send(*m_later.front().message);
    if (!hasHabits || !m_client.player() || now < m_speaksAt) return;
    // A test's clock leaps, and what is said within a leap has no time.
    if (constexpr int64_t kLeap = 2000; now - m_speaksAt < kLeap) speakUnasked(*m_client.player());
    m_speaksAt = now + 500 + below(8000);
}

void Habits::speakUnasked(saved::Player& player)
{
    World& world = m_client.world;
    const auto anyOf = [this](auto& list) -> auto& { return list[below(static_cast<int>(std::size(list)))]; };
    switch (below(9)) {
    case 0: return m_client.notify("Received: 1000 gold");
    case 1: {
        msg::SCErrorNotice dialog;
        dialog.set_content("Maintenance at noon.");
        dialog.set_type(1);
        return m_client.send(dialog);
    }
    case 2: {
        msg::SCHumanInfoChange purse;
        *purse.mutable_human() = player.human();
        purse.mutable_human()->clear_unionid(); // which tells of another league
        return m_client.send(purse);
    }
    case 3: return sendBuilding(m_client, anyOf(*player.mutable_buildings()));
    case 4: return sendWorker(m_client, anyOf(*player.mutable_workers()));
    case 5: return sendLine(m_client, anyOf(*player.mutable_lines()));
    case 6: return anyOf(AtLogin::all())(m_client, player);
    // Somebody raids him, or moves into a place on his map.
    case 7: raid(world, player, world.now()); return;
    default: {
        if (!m_client.hasMap) return;
        Place& place = anyOf(placesOf(world, player));
        if (place.type() != CityPlace || place.relation() != Stranger || place.invadestatus() != NoInvasion) return;
        resettle(world, player, place);
        return tellPlace(m_client, place);
    }
    }
}

} // namespace server
