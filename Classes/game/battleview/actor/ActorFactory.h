// The class of actor for each unit type. A class enters itself, in its own file:
//
//     ACTOR(RegularShipActor, UnitType::Ship, UnitType::PhantomThird)
#pragma once

#include <cstdint>
#include <initializer_list>

namespace varn::msg {
class DFightUnit;
} // namespace varn::msg

namespace varn {

class FightActor;

class ActorFactory {
public:
    using Maker = FightActor* (*)(const msg::DFightUnit&);

    static bool add(Maker maker, std::initializer_list<int32_t> unitTypes);
    // Null for a type without a class, and when the class refuses.
    static FightActor* create(const msg::DFightUnit& unit);
};

#define ACTOR(Class, ...)                 \
    static const bool Class##Registered = \
        ::varn::ActorFactory::add([](const msg::DFightUnit& unit) -> FightActor* { return Class::create(unit); }, {__VA_ARGS__});

} // namespace varn
