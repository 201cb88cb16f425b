// Where each kind of step finds the node that it points at. A screen that is not there yet is no fault: the overlay
// asks again. Some kinds also prepare their screen, or open it.
#pragma once

#include "game/guide/StepTarget.h"

#include <functional>
#include <map>

namespace engine {
class Node;
}

namespace varn {

class NGuideModule;

struct FoundTarget {
    // Ready as soon as it is there.
    FoundTarget(engine::Node* target = nullptr) : node(target), ready(target != nullptr) {}
    FoundTarget(engine::Node* target, bool isReady) : node(target), ready(isReady) {}
    static FoundTarget nothingNeeded() { return {nullptr, true}; }

    engine::Node* node;
    bool ready;
};

using TargetFinder = std::function<FoundTarget(NGuideModule& overlay)>;
using TargetFinders = std::map<StepKind, TargetFinder>;

// A kind that is not among them needs no target.
TargetFinders targetFinders();

} // namespace varn
