// A test that plays as a player would, through visit::Visitor, and fails with what the screen showed. It draws only
// for its pictures.
#pragma once

#include "engine/base/Director.h"
#include "engine/script/ScriptEngine.h"
#include "engine/widget/Controls.h"
#include "engine/widget/EditBox.h"
#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/net/MsgSchema.h"
#include "game/ui/ModuleManager.h"
#include "host/visit/Visitor.h"
#include "tests/support/GameTest.h"
#include "tests/support/Pictures.h"

#include <fstream>

namespace test {

// Turns the answers of visit::Visitor into test failures that list the words on the screen. The
// launching helpers switch drawing off, and snapshot switches it on for one step. An ASSERT in a
// helper leaves only that helper: the test itself goes on unless it checks for fatal failures.
class Visitor : public GameTest {
protected:
    using Eyes = visit::Visitor;
    static constexpr double kFrame = Eyes::kFrame;
    using GameTest::GameTest;

    void launchWithSettingsAt(const std::string& url, const std::string& type = "http")
    {
        setSettingsAddress(url, type);
        ASSERT_TRUE(launch());
        draw(false);
    }
    // Ends on the screen with "Start", before any login; logInAs and takeName lead on from there,
    // as in settle.
    void arrive(const engine::Size& window = {})
    {
        ASSERT_TRUE(launchOnline(window));
        draw(false);
        ASSERT_TRUE(sees("Start"));
    }

    bool waitFor(const std::function<bool()>& condition, double seconds = 10) { return visitor.waitFor(condition, seconds); }

    // ---- Looking

    static std::vector<engine::Node*> shown(engine::Node* below = Eyes::scene()) { return Eyes::shown(below); }
    static std::string wordsOf(engine::Node* node) { return Eyes::wordsOf(node); }
    static engine::Node* find(const std::string& what, engine::Node* below = Eyes::scene()) { return Eyes::find(what, below); }
    static std::string screen(engine::Node* below = Eyes::scene()) { return Eyes::screen(below); }
    // Answers a result instead of asserting, so that the caller chooses between EXPECT and ASSERT
    // and still gets the list of what was on the screen.
    testing::AssertionResult sees(const std::string& what, double seconds = 10)
    {
        if (visitor.sees(what, seconds)) return testing::AssertionSuccess();
        return testing::AssertionFailure() << '"' << what << "\" is not among: " << screen();
    }
    static varn::BaseUIModule* module(int type) { return varn::ModuleManager::Instance()->getModule(type); }
    // After the notices have gone, unless they are what it is about. Kept when GALLERY names a folder.
    void picture(const std::string& name, bool withNotices = false)
    {
        step(2, withNotices ? 0.2 : 2);
        snapshot(name);
    }
    // Of this very moment.
    void snapshot(const std::string& name)
    {
        // Without this there would be no fresh frame to keep. The step has to come between
        // switching drawing on and saving, because it is what produces the frame.
        draw(true);
        step(1, 0);
        saveToGallery(name);
        draw(false);
    }

    // ---- Doing; drag() and pinch() are the visitor's

    void tapAt(const engine::Vec2& point) { visitor.tapAt(point); }
    void tap(engine::Node* node) { ASSERT_TRUE(visitor.tap(node)) << screen(); }
    void tap(const std::string& what) { ASSERT_TRUE(visitor.tap(what)) << '"' << what << "\" is not among: " << screen(); }
    void tapNear(const std::string& what, const std::string& other)
    {
        // The wait tells only whether the node came, so it is looked up again below. On failure
        // this returns first, and no null node reaches tap.
        ASSERT_TRUE(waitFor([&] { return Eyes::findNear(what, other); })) << what << " near " << other << " is not among: " << screen();
        tap(Eyes::findNear(what, other));
    }
    void type(size_t input, const std::string& text) { ASSERT_TRUE(visitor.type(input, text)) << screen(); }
    // A battle's two taps, which are no double tap.
    void retreat()
    {
        tap("Retreat");
        visitor.wait(0.5);
        tap("Confirm");
    }
    static void press(engine::Key key) { Eyes::press(key); }
    static void run(const std::string& script) { engine::ScriptEngine::current()->execute(script); }

    void logInAs(const std::string& name, const std::string& password) { ASSERT_TRUE(visitor.logInAs(name, password)) << screen(); }
    void takeName(const std::string& name) { ASSERT_TRUE(visitor.takeName(name)) << screen(); }
    // From the city back to the enter-game screen; a log-out forgets the password too.
    void switchServer()
    {
        run("varn.Game:Instance():reqDisconnect(1)");
        ASSERT_TRUE(sees("Start"));
    }
    void logOut()
    {
        run("varn.ModuleManager:cleanDatas()");
        ASSERT_TRUE(sees("Start"));
    }
    // A new account, up to its city.
    void settle(const std::string& name = "Anna")
    {
        // The server has to know the account before the login. Account and password are fixed and
        // only the role's name varies; TearDown searches the log for this very password.
        server.addAccount("anna", "secret");
        arrive();
        logInAs("anna", "secret");
        takeName(name);
        // Both must hold: the panel for making a role is closed, and the new name can be found on
        // the screen.
        ASSERT_TRUE(waitFor([&name] { return !module(varn::ModuleId::CreateRole) && find(name); }));
    }

    // ---- What the server got

    template <class M>
    std::vector<M> received() const
    {
        std::vector<M> messages;
        for (const Request& request : requests)
            if (request.id == varn::idOfMessage(M::default_instance())) messages.emplace_back().ParseFromString(request.body);
        return messages;
    }
    template <class M>
    M last() const
    {
        const std::vector<M> all = received<M>();
        // EXPECT, because ASSERT cannot be used in a function that returns a value. An empty
        // message is answered then, since back() of an empty vector is undefined.
        EXPECT_FALSE(all.empty()) << M::default_instance().GetTypeName() << " has not come";
        return all.empty() ? M() : all.back();
    }
    size_t timesLogged(const std::string& text) const
    {
        // Counts lines, not occurrences: a line that holds the text twice counts once.
        return static_cast<size_t>(
            std::count_if(log.begin(), log.end(), [&text](const std::string& line) { return line.find(text) != std::string::npos; }));
    }

    void TearDown() override
    {
        // Holds for every test of this class, whatever it is about: a script error anywhere in the
        // log fails it. A test that overrides TearDown has to call this one to keep both checks.
        // They come before the base class takes the game down, so what is logged during that is
        // not looked at.
        EXPECT_FALSE(logged("script error"));
        EXPECT_FALSE(logged("secret")) << "a password is in the log";
        GameTest::TearDown();
    }

    // Members are built after the base classes, so the GameTest part handed over here is already
    // complete.
    visit::Visitor visitor{*this};
};

} // namespace test
