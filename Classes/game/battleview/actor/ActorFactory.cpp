/*
 * Maps unit types to maker functions in one table, filled by static registrations and read by
 * create.
 */
#include "game/battleview/actor/ActorFactory.h"

#include <battle_events.pb.h>

#include <map>

namespace varn {

namespace {

// Static inside the function, so the table exists even when another file's static initialiser
// registers first.
std::map<int32_t, ActorFactory::Maker>& makers()
{
    static std::map<int32_t, ActorFactory::Maker> all;
    return all;
}

} // namespace

bool ActorFactory::add(Maker maker, std::initializer_list<int32_t> unitTypes)
{
    for (const int32_t type : unitTypes) makers()[type] = maker;
    return true;
}

FightActor* ActorFactory::create(const msg::DFightUnit& unit)
{
    const auto it = makers().find(unit.type());
    return it == makers().end() ? nullptr : it->second(unit);
}

} // namespace varn
