// Somebody who plays: reads what the screen shows, touches what it offers, types, and waits. The game finds its
// settings at the local server's HTTP service, as ./play has it.
#pragma once

#include "engine/base/Director.h"
#include "engine/script/ScriptEngine.h"
#include "engine/widget/Controls.h"
#include "engine/widget/EditBox.h"
#include "game/core/base/StringUtil.h"
#include "game/net/MsgSchema.h"
#include "game/ui/ModuleManager.h"
#include "tests/support/GameTest.h"
#include "tests/support/Pictures.h"

#include <account.pb.h>

#include <fstream>

namespace test {

// Adds a player's eyes and hands to the game under test. Looking walks the visible nodes of the
// running scene and compares names and texts. Doing turns into touches and keys sent through the
// engine's event dispatcher, with frames in between so that the game can react. Tests first
// deliver settings and launch, mostly through arrive(), and then tap, type and wait; what reached
// the server is read back from the recorded requests.
class Visitor : public GameTest {
protected:
    static constexpr double kFrame = 0.1;
    using GameTest::GameTest;

    // A file as an update leaves it: it hides the packaged one.
    void deliver(const std::string& name, const std::string& text) const
    {
        // The version in the path has to match the one the game runs as, or the file would not be
        // looked at. An existing file is replaced.
        const std::filesystem::path path = folder / "saved/1.0.0/res" / name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path) << text;
    }
    void launchWithSettingsAt(const std::string& url, const std::string& type = "http")
    {
        // Written before the launch, which reads it. The address goes into the attribute as it
        // stands, so it must not contain a quote or an ampersand.
        deliver("GameConfig.xml",
                R"(<config><serverXmlUrl value=")" + url + R"(" type=")" + type + R"("/><firstView value="2"/></config>)");
        ASSERT_TRUE(launch());
    }
    void arrive()
    {
        launchWithSettingsAt("http://127.0.0.1:" + std::to_string(server.httpPort()) + "/settings.xml");
        ASSERT_TRUE(sees("Start"));
    }

    // Advances the game in frames of a tenth of a second, so the default of 10 seconds is about a
    // hundred frames.
    bool waitFor(const std::function<bool()>& condition, double seconds = 10) { return stepUntil(condition, seconds, kFrame); }

    // ---- Looking

    // In the order of drawing.
    static void collectShown(engine::Node* node, std::vector<engine::Node*>& nodes)
    {
        // A hidden node hides all below it, even children that are visible in themselves.
        if (!node || !node->isVisible()) return;
        nodes.push_back(node);
        for (engine::Node* child : node->children()) collectShown(child, nodes);
    }
    static std::vector<engine::Node*> shown(engine::Node* below = engine::Director::instance().runningScene())
    {
        std::vector<engine::Node*> nodes;
        collectShown(below, nodes);
        return nodes;
    }
    static std::string wordsOf(engine::Node* node)
    {
        // A null node passes both casts as null and gives an empty text, so the result of find()
        // can be handed in directly.
        if (auto* button = dynamic_cast<engine::Button*>(node)) return button->title();
        auto* label = dynamic_cast<engine::Label*>(node);
        return label ? label->text() : std::string();
    }
    // The uppermost that says so or has that name.
    static engine::Node* find(const std::string& what, engine::Node* below = engine::Director::instance().runningScene())
    {
        // Searched from the end, so what was drawn last wins: a dialog's button comes before one
        // of the same title beneath it. Names and texts must match as a whole.
        const std::vector<engine::Node*> nodes = shown(below);
        const auto it = std::find_if(nodes.rbegin(), nodes.rend(), [&what](engine::Node* node) {
            return node->name() == what || wordsOf(node) == what;
        });
        return it == nodes.rend() ? nullptr : *it;
    }
    static std::string screen(engine::Node* below = engine::Director::instance().runningScene())
    {
        std::string text;
        for (engine::Node* node : shown(below))
            if (const std::string words = wordsOf(node); !words.empty()) text += words + " | ";
        return text;
    }
    testing::AssertionResult sees(const std::string& what, double seconds = 10)
    {
        if (waitFor([&what] { return find(what); }, seconds)) return testing::AssertionSuccess();
        return testing::AssertionFailure() << '"' << what << "\" is not among: " << screen();
    }
    static varn::BaseUIModule* module(int type) { return varn::ModuleManager::Instance()->getModule(type); }
    // After the notices have gone, unless they are what it is about.
    void picture(const std::string& name, bool withNotices = false)
    {
        // Two long frames, four seconds in all, let notices run out. With notices it is 0.4
        // seconds, so they are still there.
        step(1, withNotices ? 0.2 : 2);
        step(1, withNotices ? 0.2 : 2);
        saveToGallery(name);
    }

    // ---- Doing

    void tapAt(const engine::Vec2& point)
    {
        // A frame after each phase lets the game handle the press before the release.
        for (const auto phase : {engine::EventDispatcher::Phase::Began, engine::EventDispatcher::Phase::Ended}) {
            engine::Director::instance().events().touch(phase, {{0, point}});
            step();
        }
    }
    void tap(engine::Node* node)
    {
        ASSERT_NE(node, nullptr) << screen();
        tapAt(node->toWorld({node->contentSize().width / 2, node->contentSize().height / 2}));
    }
    void tap(const std::string& what)
    {
        // Waits for it to appear and then looks it up afresh. A failed ASSERT leaves only this
        // method; the test itself goes on.
        ASSERT_TRUE(sees(what));
        tap(find(what));
    }
    // Into the input with that number among the shown ones, in place of what it held.
    void type(size_t input, const std::string& text)
    {
        // Counts the inputs of the whole scene in drawing order, so number 0 is the lowest one,
        // even if a dialog lies above it.
        std::vector<engine::Node*> inputs = shown();
        std::erase_if(inputs, [](engine::Node* node) { return !dynamic_cast<engine::EditBox*>(node); });
        ASSERT_LT(input, inputs.size());
        tap(inputs[input]);
        ASSERT_NE(engine::EditBox::inputOwner(), nullptr);
        // Empties the field from its end. Thirty are enough for what the tests type; a longer text
        // would keep its beginning.
        for (int i = 0; i < 30; ++i) press(engine::Key::Backspace);
        engine::EditBox::type(text);
        press(engine::Key::Enter);
        step();
    }
    static void press(engine::Key key)
    {
        for (const bool down : {true, false}) engine::Director::instance().events().key(key, down);
    }
    static void run(const std::string& script) { engine::ScriptEngine::current()->execute(script); }

    // Works from the start screen. The first "Log in" chooses the form, the second sends it.
    void logInAs(const std::string& name, const std::string& password)
    {
        tap("Change account");
        tap("Log in");
        type(0, name);
        type(1, password);
        tap("Log in");
    }
    void takeName(const std::string& name)
    {
        ASSERT_TRUE(sees("Name and picture"));
        type(0, name);
        tap("Confirm");
    }
    // A new account, up to its city.
    void settle(const std::string& name = "Anna")
    {
        // The account is always anna; the parameter names only the commander.
        server.addAccount("anna", "secret");
        arrive();
        logInAs("anna", "secret");
        takeName(name);
        ASSERT_TRUE(waitFor([&name] { return !module(varn::ModuleId::CreateRole) && find(name); }));
    }

    // ---- What the server got

    template <class M>
    std::vector<M> received() const
    {
        std::vector<M> messages;
        // Parsed anew from the recorded bytes on each call, in order of arrival. After
        // requests.clear() earlier messages no longer count.
        for (const Request& request : requests)
            if (request.id == varn::idOfMessage(M::default_instance())) messages.emplace_back().ParseFromString(request.body);
        return messages;
    }
    template <class M>
    M last() const
    {
        const std::vector<M> all = received<M>();
        // The failure is noted, and an empty message is returned so that the caller can go on
        // without a check of its own.
        EXPECT_FALSE(all.empty()) << M::default_instance().GetTypeName() << " has not come";
        return all.empty() ? M() : all.back();
    }
    size_t timesLogged(const std::string& text) const
    {
        // Counts lines, not places: a line that contains the text twice counts once.
        return static_cast<size_t>(
            std::count_if(log.begin(), log.end(), [&text](const std::string& line) { return line.find(text) != std::string::npos; }));
    }

    void TearDown() override
    {
        // Runs after each test, and before the base class takes things down. The accounts'
        // passwords contain "secret" so that this one word can find them in the log.
        EXPECT_FALSE(logged("script error"));
        EXPECT_FALSE(logged("secret")) << "a password is in the log";
        GameTest::TearDown();
    }
};

} // namespace test
