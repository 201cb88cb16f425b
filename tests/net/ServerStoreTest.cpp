// What the local server has confirmed it keeps, what is damaged it puts aside, and what it cannot pass on it refuses.
#include "host/NewFolder.h"
#include "server/Players.h"
#include "server/SharedFolder.h"
#include "tests/support/Peer.h"

#include <account.pb.h>
#include <build_paths.h>
#include <profile.pb.h>
#include <session.pb.h>

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <future>

namespace {

namespace fs = std::filesystem;
namespace msg = varn::msg;

// Each test runs on a fixture of its own and thus in its own new folder. Servers started with the
// same name in options share a subfolder, which is how a test looks at what an earlier server has
// left.
class ServerStoreTest : public testing::Test {
protected:
    server::Options options(const std::string& name) const { return {.folder = folder / name, .content = CONTENT_FOLDER}; }
    // Starts a server on the folder, logs in and returns the name from the player's data. "Nobody"
    // is a name that no test expects, so it can't pass for a kept one.
    static std::string nameOfAnna(const server::Options& options)
    {
        server::Server server(options);
        test::Peer anna(server);
        anna.enter("anna", "secret", "Nobody");
        return anna.await<msg::SCInitData>().human().name();
    }

    const fs::path folder = newFolder();
};

// A copy of its folder at the moment of the answer is what a kill would leave.
TEST_F(ServerStoreTest, AnAnswerIsGivenOnlyForWhatIsKept)
{
    server::Server server(options("live"));
    server.addAccount("anna", "secret");
    test::Peer anna(server);
    anna.enter("anna", "secret", "Anna");
    anna.say<msg::CSChangeName>("name: 'Annabel'");
    ASSERT_TRUE(anna.await<msg::SCChangeNameResult>().result());
    // The first server is still running here, so nothing it might write on shutting down can help
    // the copy.
    fs::copy(folder / "live", folder / "killed");
    EXPECT_EQ(nameOfAnna(options("killed")), "Annabel");
}

// Also when there was no room from the beginning.
TEST_F(ServerStoreTest, WhatCannotBeWrittenIsToldAndTriedAgain)
{
    fs::create_directories(folder);
    // SQLite keeps its rollback journal under this name beside the database. A directory there
    // stops it from creating the file, and so from writing.
    const fs::path inTheWay = folder / "players.db-journal";
    fs::create_directory(inTheWay);
    server::Players players(folder);
    // The first round has no earlier successful save, the second finds a database with anna in it.
    for (const char* name : {"anna", "ben"}) {
        ASSERT_TRUE(players.addAccount(name, "secret"));
        testing::internal::CaptureStderr();
        EXPECT_FALSE(players.save());
        EXPECT_NE(testing::internal::GetCapturedStderr().find("cannot be written"), std::string::npos);
        fs::remove(inTheWay);
        // The same object saves without a second addAccount: a failed save must not forget what is
        // still to be written.
        EXPECT_TRUE(players.save());
        // A second Players reads the folder afresh, so this checks the file and not the memory of
        // the first.
        EXPECT_TRUE(server::Players(folder).hasAccount(name));
        fs::create_directory(inTheWay);
    }
}

TEST_F(ServerStoreTest, WhatCannotBeReadIsNotEmpty)
{
    fs::create_directories(folder);
    {
        server::Players players(folder);
        ASSERT_TRUE(players.addAccount("anna", "secret") && players.save());
    }
    // Another process holds the database exclusively for 0.3 seconds. It prints its line only once
    // it has the lock, and flushes it, as output to a pipe would otherwise wait in a buffer until
    // the lock is gone.
    const std::string holdsIt = "python3 -c \"import sqlite3, time; held = sqlite3.connect('" + (folder / "players.db").string() +
                                "'); held.execute('BEGIN EXCLUSIVE'); print(flush=True); time.sleep(0.3)\"";
    FILE* other = ::popen(holdsIt.c_str(), "r");
    ASSERT_EQ(std::fgetc(other), '\n');
    EXPECT_TRUE(server::Players(folder).hasAccount("anna")) << "it was held for a moment";
    ::pclose(other);

    // A directory in place of the database can't be opened at all. Starting with an empty world
    // instead would look as if all players were lost, so the constructor has to throw.
    fs::create_directories(folder / "unreadable/players.db");
    EXPECT_THROW(server::Players(folder / "unreadable"), std::runtime_error);
}

// Two servers would each write what they know over what the other one has confirmed.
TEST_F(ServerStoreTest, AFolderHasOneServer)
{
    const auto come = [this] { return std::make_unique<server::SharedFolder>(folder); };
    std::unique_ptr<server::SharedFolder> keeper = come();
    ASSERT_EQ(keeper->told(), "");
    EXPECT_FALSE(keeper->hasGuests("here"));
    // The newcomer's constructor waits until the keeper answers through hasGuests, so it needs its
    // own thread. Without the async policy it might be deferred until get, and the loop below
    // would never end.
    auto coming = std::async(std::launch::async, come);
    while (!keeper->hasGuests("here")) std::this_thread::yield();
    std::unique_ptr<server::SharedFolder> guest = coming.get();
    EXPECT_EQ(guest->told(), "here");
    EXPECT_TRUE(guest->isKept() && keeper->hasGuests("here"));
    guest.reset();
    EXPECT_FALSE(keeper->hasGuests("here"));

    // The newcomer may meet the keeper before, during or after its end. In each case it must
    // become the keeper itself, which an empty told shows.
    coming = std::async(std::launch::async, come); // just when the keeper ends
    keeper.reset();
    EXPECT_EQ(coming.get()->told(), "");
}

TEST_F(ServerStoreTest, EveryCutFileIsToldOfAndKept)
{
    fs::create_directories(folder);
    constexpr int kCuts = 12;
    for (int cut = 0; cut < kCuts; ++cut) {
        {
            server::Players players(folder);
            // Twenty texts of 500 characters make the file long enough for the cuts to fall in
            // different parts of it.
            for (int i = 0; i < 20; ++i) players.add("anna").set_guideids(std::string(500, 'x'));
            ASSERT_TRUE(players.save());
        }
        // Keeps cut twelfths of the file: nothing at 0, a quarter at 3, eleven twelfths at the
        // last. Even the empty file must be reported as damaged.
        fs::resize_file(folder / "players.db", fs::file_size(folder / "players.db") * cut / kCuts);
        testing::internal::CaptureStderr();
        EXPECT_EQ(server::Players(folder).world().players_size(), 0);
        EXPECT_NE(testing::internal::GetCapturedStderr().find("is damaged"), std::string::npos) << cut;
    }
    // Twelve cut files and one further entry make 13; fewer would mean that one put aside had
    // replaced another.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), kCuts + 1);
}

TEST_F(ServerStoreTest, NobodyTakesTheNameOfAnother)
{
    server::Server server(options("names"));
    server.addAccount("anna", "secret");
    server.addAccount("ben", "secret");
    test::Peer anna(server), ben(server);
    anna.enter("anna", "secret", "Anna Maria");
    ben.enter("ben", "secret", "Ben");
    const std::string kZeroWidth = "\u200b", kNoBreak = "\u00a0";
    // Names count as equal regardless of case, width of gaps and invisible characters. "High
    // Command" is refused though no player here bears it. The doubled backslash reaches the
    // message's text form as an escape, which becomes a line break in the name.
    const std::pair<std::string, std::string> names[] = {
        {"Anna Maria ", "This name is taken."},
        {"anna  maria", "This name is taken."},
        {"Anna" + kNoBreak + "Maria", "This name is taken."},
        {"Anna Maria" + kZeroWidth, "This name is taken."},
        {"High Command", "This name is taken."},
        {kZeroWidth, "Please enter a name."},
        {kNoBreak + " ", "Please enter a name."},
        {"Ben\\n", "A name is made of letters and digits."},
        {std::string(17, 'x'), "This name is too long."},
    };
    for (const auto& [name, refusal] : names) {
        ben.say<msg::CSChangeName>("name: '" + name + "'");
        EXPECT_FALSE(ben.await<msg::SCChangeNameResult>().result());
        // The rename answers only with a yes or no here; creating a character runs into the same
        // rule and also gives the reason.
        ben.say<msg::CSCharacterCreate>("name: '" + name + "'");
        EXPECT_EQ(ben.await<msg::SCCharacterCreateResult>().resultreason(), refusal) << name;
    }
    // Outer blanks go and the inner run of space, no-break space and space shrinks to one, leaving
    // "Bénédicte 2".
    ben.say<msg::CSChangeNameAndPhoto>("imageId: 1001 name: ' Bénédicte " + kNoBreak + " 2 '");
    EXPECT_EQ(ben.await<msg::SCChangeNameAndPhoto>().name(), "Bénédicte 2");
    // Ben has just taken this name, so the refusal shows that case is ignored for accented letters
    // too.
    anna.say<msg::CSCharacterCreate>("name: 'BÉNÉDICTE 2'");
    EXPECT_EQ(anna.await<msg::SCCharacterCreateResult>().resultreason(), "This name is taken.");
}

TEST_F(ServerStoreTest, HostileTextsAreRefusedAndLockNobodyOut)
{
    {
        server::Server server(options("live"));
        server.addAccount("anna", "secret");
        test::Peer anna(server);
        // A number with an extreme exponent and 15,000 nested brackets: both must end in an
        // ordinary refusal, and the same connection must still be able to log in afterwards.
        for (const std::string& login : {std::string(R"({"a":0.00000000000000000001e-2147483639})"), std::string(15'000, '[')}) {
            anna.say<msg::CSLogin>("loginStr: '" + login + "'");
            EXPECT_EQ(anna.await<msg::SCLoginResult>().resultcode(), 0);
        }
        anna.enter("anna", "secret", "Anna");
        msg::CSChangeName rename;
        // The byte 80 only continues a character in UTF-8, so forty of them after an A are no
        // valid text.
        rename.set_name("A" + std::string(40, '\x80'));
        anna.send(rename);
        EXPECT_EQ(anna.await<msg::SCErrorNotice>().content(), "This request is too long or broken.");
        anna.say<msg::CSSetHumanGuide>("guideIds: '" + std::string(100'000, 'x') + "'");
        EXPECT_EQ(anna.await<msg::SCErrorNotice>().content(), "This request is too long or broken.");
    }
    // The block above has ended its server, so this one reads the folder anew: neither refused
    // request may have spoiled what is stored.
    EXPECT_EQ(nameOfAnna(options("live")), "Anna");
}

} // namespace
