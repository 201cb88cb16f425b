// A player on a server that leads through the tutorial.
#pragma once

#include "game/guide/GuideManager.h"
#include "game/guide/NGuideModule.h"
#include "server/Reply.h"
#include "tests/support/MapVisitor.h"

namespace test {

class GuidedTest : public MapVisitor {
protected:
    using MapVisitor::MapVisitor;
    void SetUp() override
    {
        // The option is switched on before enter, so the tutorial is already on when this player
        // arrives.
        server.world().options.tutorial = true;
        enter(window());
    }
    virtual engine::Size window() const { return {}; }

    static varn::GuideManager& guide() { return *varn::GuideManager::Instance(); }
    static varn::GuideModel& progress() { return *varn::GuideModel::Instance(); }
    // Null while no guide is running. The tests take a null overlay as the sign that a guide is
    // over, so check it before reading target() or isPassed().
    static varn::NGuideModule* overlay() { return guide().getNGuideModule(); }
    // 0 without one.
    static int32_t shownStep() { return varn::Tutorial::step() ? int32_t{varn::Tutorial::step()->sn} : 0; }

    // On failure the message carries the step and the screen, since a bare false would not tell
    // where the hand got stuck.
    testing::AssertionResult follows(const std::function<bool()>& until)
    {
        if (visitor.followHand(until)) return testing::AssertionSuccess();
        return testing::AssertionFailure() << "stuck in step " << shownStep() << ": " << screen();
    }
    testing::AssertionResult followsToTheEnd()
    {
        return follows([] { return !overlay(); });
    }

    // One who has been through the main chain.
    static Base veteran(Base base)
    {
        // The leading space keeps this entry apart from what base.more already holds.
        base.more += R"( guideIds: '{"ids":[17002],"tfgf":true}')";
        return base;
    }
};

} // namespace test
