// The leaves that outlines may name. Each registers itself where it is written, under its class's name.
#pragma once

#include "game/battle/ai/BTNode.h"

#include <string_view>

namespace varn::ai {

// What an outline says about a leaf besides its name.
struct LeafOptions {
    bool negate = false;
    std::string_view argument;
};

using LeafMaker = std::unique_ptr<BTNode> (*)(const LeafOptions&);
bool registerLeaf(std::string_view name, LeafMaker maker);

#define BT_LEAF(Class)                                                                                                       \
    const bool Class##Registered =                                                                                           \
        ::varn::ai::registerLeaf(#Class, [](const ::varn::ai::LeafOptions& options) -> std::unique_ptr<::varn::ai::BTNode> { \
            return std::make_unique<Class>(options);                                                                         \
        });

} // namespace varn::ai
