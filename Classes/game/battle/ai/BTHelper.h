// The eleven behaviour trees of the battle's units. Each is built once, from its outline in BTOutlines.cpp.
#pragma once

#include "game/battle/ai/BehaviorTree.h"

#include <string_view>

namespace varn::ai {

class BTHelper {
public:
    // The type is an AiType; null for any other. The time is in seconds.
    static std::unique_ptr<BehaviorTree> getBehaviorTree(int32_t treeType, float targetChangeTime);

    // The nodes of an outline, not yet numbered. Outlines are part of the program: a faulty one ends it.
    static std::unique_ptr<BTNode> build(std::string_view outline, bool forCarrier);
    // Empty for a type that has no tree.
    static std::string_view outlineOf(int32_t treeType);
};

} // namespace varn::ai
