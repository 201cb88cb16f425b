// Downloads from servers that answer well and badly, and archives, as a script sees them.
#include "engine/base/Director.h"
#include "engine/files/Files.h"
#include "engine/node/Layer.h"
#include "engine/script/Binder.h"
#include "game/core/update/Updater.h"
#include "tests/support/LocalServer.h"
#include "tests/support/Refusals.h"
#include "tests/support/ServiceTest.h"

#include <minizip/zip.h>

using namespace varn;
using engine::Director;

// Gives each test a script updater whose handler appends every message and a line break to the Lua
// global messages. Tests run script text, step the Director so that messages arrive, and compare
// what heard() makes of that global.
class UpdaterTest : public test::ServiceTest {
protected:
    void SetUp() override
    {
        ServiceTest::SetUp();
        scripts = engine::ScriptEngine::instance();
        engine::ScriptEngine::setCurrent(scripts);
        // Must come before the script text below, which already names varn.Updater.
        for (const char* module : {"engine", "varnupdate"}) engine::registerScriptModule(scripts->state(), module);
        engine::Scene* scene = engine::Scene::create();
        Director::instance().replaceScene(scene);
        scripts->stack()->pushObject(scene);
        lua_setglobal(scripts->state(), "scene");
        scripts->execute("messages = '' updater = varn.Updater:new(scene) "
                         "updater:registerScriptHandler(function(text) messages = messages .. text .. '\\n' end)");
    }

    void TearDown() override
    {
        // Ends things in the reverse order of SetUp: the Director with its scene, then the script
        // engine, then the base fixture.
        Director::instance().shutDown();
        engine::ScriptEngine::destroy();
        ServiceTest::TearDown();
    }

    // What the script has heard, without the repeated marks of the JSON texts.
    std::string heard() const
    {
        // The text is copied before the pop, because Lua keeps the pointer valid only while the
        // value is on the stack.
        lua_getglobal(scripts->state(), "messages");
        std::string text = lua_tostring(scripts->state(), -1);
        lua_pop(scripts->state(), 1);
        // Marks whose second character is a comma part two values and become a space, the others
        // vanish. So {"state":"downloadDone","obj":""} turns into "downloadDone " with a space at
        // its end, which is why the expected texts below have one. The inner loop ends because no
        // replacement contains its mark.
        for (const std::string mark : {"{\"state\":\"", "{\"error\":\"", "\",\"obj\":\"", "\", \"obj\":\"error", "\"}"})
            for (size_t at; (at = text.find(mark)) != std::string::npos;) text.replace(at, mark.size(), mark[1] == ',' ? " " : "");
        return text;
    }
    // Steps the Director before each look, since messages come with its frames. Only the end of
    // the text is compared, so a script has to clear messages first, or an old line could satisfy
    // the wait.
    bool hears(const std::string& end)
    {
        return waitUntil([&] {
            Director::instance().step(1 / 60.0f);
            return heard().ends_with(end);
        });
    }
    // Writes the entries in the given order and takes their paths as they are, so a test can also
    // make archives with paths that leave the folder. A path that ends in a slash, with no bytes,
    // is a folder entry.
    void zip(const std::string& name, const std::vector<std::pair<std::string, std::string>>& entries)
    {
        zipFile file = zipOpen((folder + name).c_str(), APPEND_STATUS_CREATE);
        for (const auto& [path, bytes] : entries) {
            zipOpenNewFileInZip(file, path.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, Z_DEFAULT_COMPRESSION);
            zipWriteInFileInZip(file, bytes.data(), static_cast<unsigned>(bytes.size()));
            zipCloseFileInZip(file);
        }
        // Writes the central directory, without which a reader finds no entries.
        zipClose(file, nullptr);
    }

    // Borrowed from ScriptEngine::instance(); it dangles once TearDown has destroyed the engine.
    engine::ScriptEngine* scripts = nullptr;
};

// Runs one download per case against a server with prepared answers, then checks messages, file
// content, existence, number of requests and the range that was asked for.
TEST_F(UpdaterTest, AFileIsCompletedOrReplacedButNeverSpoilt)
{
    const std::string whole = "0123456789";
    // Answers with everything from an offset on: rest(4) sends "456789" as bytes 4-9/10.
    const auto rest = [&](size_t from) {
        return test::httpAnswer("206 Partial Content", whole.substr(from), "Content-Range: bytes " + std::to_string(from) + "-9/10\r\n");
    };
    const auto page = [](const std::string& status) { return test::httpAnswer(status, "<html>an error page</html>"); };
    struct Case {
        const char* what;
        // Content of the file when the update starts; its length is the offset where a download
        // can go on.
        std::string before;
        // Sent one for each request, in this order. The number of requests must match too, so an
        // unexpected retry fails the case.
        std::vector<std::string> answers;
        // Given to the script as text, so that it can also be something that is no number.
        std::string size;
        std::string after;
        std::string messages;
    };
    const std::string done = "downloadStart \ndownloadDone \n", failed = "downloadStart \nerrorNetwork \n";
    // An answer may extend the file only if its range starts at the file's length and its total is
    // the expected size; a whole body of the right size replaces the file. Anything else leaves
    // the old bytes alone. A part that fits but ends early is kept: "0123" and "456" leave
    // "0123456", although the download counts as failed.
    const Case cases[] = {
        {"new", "", {rest(0)}, "10", whole, done},
        {"resumed", "0123", {rest(4)}, "10", whole, done},
        {"complete already", whole, {}, "10", whole, "downloadDone \n"},
        {"no size", "", {}, "ten", "", "downloadDone \n"},
        {"server without ranges", "0123", {test::httpAnswer("200 OK", whole)}, "10", whole, done},
        {"a page in its place", "0123", {page("200 OK")}, "10", "0123", failed},
        {"a page without a length", "", {"HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n<html>"}, "10", "", failed},
        {"a page beyond the length", "", {"HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n<html></html>"}, "10", "", failed},
        {"whole without a length", "", {"HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" + whole}, "10", whole, done},
        {"now empty", "0123", {test::httpAnswer("200 OK", "")}, "10", "0123", failed},
        {"of another file",
         "0123",
         {test::httpAnswer("206 Partial Content", "45", "Content-Range: bytes 4-5/6\r\n")},
         "10",
         "0123",
         failed},
        {"another range", "0123", {rest(2)}, "10", "0123", failed},
        {"error page", "0123", {page("404 Not Found")}, "10", "0123", failed},
        {"range beyond the end", "0123", {page("416 Range Not Satisfiable"), test::httpAnswer("200 OK", whole)}, "10", whole, done},
        {"only ever beyond the end", "0123", {page("416 Range Not Satisfiable"), page("416 Range Not Satisfiable")}, "10", "0123", failed},
        {"too long", "0123456789abc", {test::httpAnswer("200 OK", whole)}, "10", whole, done},
        {"too long, answered as a range", "0123456789abc", {rest(0)}, "10", whole, done},
        {"less than the rest",
         "0123",
         {test::httpAnswer("206 Partial Content", "456", "Content-Range: bytes 4-6/10\r\n")},
         "10",
         "0123456",
         failed},
        {"cut",
         "0123",
         {"HTTP/1.1 206 Partial Content\r\nContent-Length: 6\r\nContent-Range: bytes 4-9/10\r\n\r\n45"},
         "10",
         "012345",
         failed},
    };
    {
        // Lives only in this block, because the cases after it need their downloads to run.
        const test::NoMoreThreads refused;
        save("file", whole); // complete, so that nothing else can fail
        scripts->execute("updater:update('', '" + folder + "file', '10')");
        EXPECT_TRUE(hears("errorNetwork \n"));
    }
    // With this value the cases expect no progress lines, whose number would depend on timing; the
    // exact comparison of messages relies on that. The next test sets 0 to get them.
    scripts->execute("updater:setSendPercentSpeed(1000000)");
    for (const Case& c : cases) {
        // Declared before the server, whose handler refers to it, so that it outlives the server.
        size_t answered = 0;
        test::LocalServer server([&](const std::string&) {
            return answered < c.answers.size() ? c.answers[answered++] : page("500 Once too often");
        });
        save("file", c.before);
        scripts->execute("messages = '' updater:update('" + server.url() + "', '" + folder + "file', '" + c.size + "')");
        // Takes the last expected line. The search starts before the final line break, so
        // "downloadStart \ndownloadDone \n" gives "downloadDone \n". With a single line rfind
        // finds nothing, and npos + 1 is 0, which gives the whole text.
        const std::string last = c.messages.substr(c.messages.rfind('\n', c.messages.size() - 2) + 1);
        EXPECT_TRUE(hears(last)) << c.what;
        EXPECT_EQ(heard(), c.messages) << c.what;
        EXPECT_EQ(saved("file"), c.after) << c.what;
        // A failure that leaves no bytes must leave no file either, while a success leaves one
        // even if it is empty, as in "no size".
        EXPECT_EQ(engine::files::exists(folder + "file"), !c.after.empty() || c.messages.ends_with("Done \n")) << c.what;
        EXPECT_EQ(server.requests().size(), c.answers.size()) << c.what;
        // A complete file or an unusable size causes no request, so there is no first one to look
        // at.
        if (server.requests().empty()) continue;
        // A new file asks for "bytes=0-" and one with four bytes for "bytes=4-". The file of 13
        // bytes is longer than the whole, so its length must not be asked for as an offset.
        const std::string range = "Range: bytes=" + std::to_string(c.before.size()) + "-\r\n";
        EXPECT_EQ(server.requests()[0].find(range) != std::string::npos, c.before.size() < whole.size()) << c.what;
    }
    scripts->execute("messages = '' updater:update('http://127.0.0.1:1/', '" + folder + "no/such/folder/file', '10')");
    EXPECT_TRUE(hears("errorCreateFile \n"));
}

TEST_F(UpdaterTest, ProgressIsToldNowAndThen)
{
    struct Case {
        int64_t done, total, speed;
        const char* text;
    };
    // The percentage and the speed are cut, not rounded: 1 of 3 gives 33, and 1536 / 1024 gives
    // 1kB. Exactly 1024 still counts as bytes, and a total of 0 gives 0 instead of a division by
    // zero.
    for (const Case& c :
         {Case{3000, 5000, 500, "60;500B"},
          {57, 100, 1536, "57;1kB"},
          {1, 3, 2097152, "33;2M"},
          {5, 0, 1024, "0;1024B"},
          {9, 9, 3LL << 30, "100;3G"}})
        EXPECT_EQ(Updater::progressText(c.done, c.total, c.speed), c.text);

    test::LocalServer server([](const std::string&) { return test::httpAnswer("200 OK", std::string(1'000'000, 'x')); });
    scripts->execute("updater:setSendPercentSpeed(0) updater:update('" + server.url() + "', '" + folder + "file', '1000000')");
    EXPECT_TRUE(hears("downloadDone \n"));
    // Only the last percentage is looked for, as the number of progress messages before it depends
    // on timing.
    EXPECT_NE(heard().find("kDownProgress 100;"), std::string::npos) << heard();
}

TEST_F(UpdaterTest, UpdatersOnOneNodeAreIndependent)
{
    test::LocalServer server([](const std::string& request) -> std::optional<std::string> {
        if (request.starts_with("GET /silent")) return std::nullopt;
        return test::httpAnswer("200 OK", request.starts_with("GET /endless") ? std::string(17 << 20, 'x') : "1.2.3");
    });
    scripts->execute("other = varn.Updater:new(scene) other:update('" + server.url("/silent") + "', '" + folder + "a', '10')");
    // The first updater has to be in the middle of its download when it is dropped, so its request
    // must have arrived.
    ASSERT_TRUE(waitUntil([&] { return server.requests().size() == 1; }));
    // Twice, because the first run finalizes the unreachable object and a later one frees its
    // memory.
    scripts->execute("other = nil collectgarbage() collectgarbage()");
    scripts->execute("updater:update('" + server.url("/file") + "', '" + folder + "b', '5')");
    EXPECT_TRUE(hears("downloadDone \n"));
    EXPECT_EQ(saved("b"), "1.2.3");

    // Both failing calls return an empty text, so info holds the version alone, and their errors
    // arrive as messages afterwards. The endless answer has 17 MiB, more than is accepted here.
    scripts->execute("messages = '' info = updater:getUpdateInfo('" + server.url("/version") + "') .. updater:getUpdateInfo('" +
                     server.url("/endless") + "') .. updater:getUpdateInfo('http://127.0.0.1:1/')");
    lua_getglobal(scripts->state(), "info");
    EXPECT_STREQ(lua_tostring(scripts->state(), -1), "1.2.3");
    EXPECT_TRUE(hears("errorNetwork \nerrorNetwork \n"));

    // The file already has its 5 bytes, so this would be told as downloadDone if the handler were
    // still there.
    scripts->execute("updater:unregisterScriptHandler() messages = '' updater:update('', '" + folder + "b', '5')");
    Director::instance().step(1);
    EXPECT_EQ(heard(), "");
}

TEST_F(UpdaterTest, UnpacksIntoTheFolderAndNowhereElse)
{
    // Four entries make steps of 25 percent. The folder ui/deep has no entry of its own, so it has
    // to be made for its file.
    zip("good.zip", {{"a.txt", "a"}, {"ui/", ""}, {"ui/deep/b.txt", std::string(20'000, 'b')}, {"c.txt", ""}});
    save("out/old.txt", "old");
    scripts->execute("updater:unZipFile('" + folder + "good.zip', '" + folder + "out/', true)");
    // One message a frame.
    Director::instance().step(1);
    // Even a step of a whole second brings a single message, so two steps show exactly two.
    Director::instance().step(1);
    EXPECT_EQ(heard(), "uncompressStart \nkUncompressProgress 25\n");
    EXPECT_TRUE(hears("uncompressDone \n"));
    EXPECT_EQ(
        heard(),
        "uncompressStart \nkUncompressProgress 25\nkUncompressProgress 50\nkUncompressProgress 75\nkUncompressProgress 100\nuncompressDone \n");
    EXPECT_EQ(filesIn(folder + "out"), (std::vector<std::string>{"a.txt", "c.txt", "ui"}));
    EXPECT_EQ(saved("out/ui/deep/b.txt").size(), 20'000u);

    // From out/, the second path leads to escaped.txt beside that folder; the absolute path below
    // names the same file.
    zip("climbing.zip", {{"fine.txt", "x"}, {"ui/../../escaped.txt", "x"}});
    zip("absolute.zip", {{folder + "escaped.txt", "x"}});
    // A local zip header has 30 bytes and "a.txt" adds 5, so offset 35 is where the packed data of
    // the first entry starts.
    save("broken.zip", saved("good.zip").replace(35, 2, "??"));
    for (const char* name : {"climbing.zip", "absolute.zip", "broken.zip", "missing.zip"}) {
        scripts->execute("messages = '' updater:unZipFile('" + folder + name + "', '" + folder + "out/', false)");
        EXPECT_TRUE(hears("errorUncompress \n")) << name;
        EXPECT_FALSE(engine::files::exists(folder + "escaped.txt")) << name;
    }
    // Unpacked before the climbing entry stopped its archive, and left there by the later calls,
    // which pass false.
    EXPECT_EQ(saved("out/fine.txt"), "x");
}

TEST_F(UpdaterTest, FoldersAreMadeAndRemovedAfterTheCall)
{
    // The last statement copies answers in the same run, which shows that neither function was
    // called during the calls themselves.
    scripts->execute("answers = '' updater:createDirectory('" + folder +
                     "x/y/', function(good) answers = answers .. 'made ' .. good end) "
                     "updater:removeDirectory('" +
                     folder +
                     "x', function(good) answers = answers .. ' removed ' .. good end) "
                     "messages = answers");
    EXPECT_EQ(heard(), "");
    Director::instance().step(1);
    scripts->execute("messages = answers");
    EXPECT_EQ(heard(), "made true removed true");
    save("d/a.txt", "");
    save("d/e/b.txt", "");
    // The link leads back to a folder that contains d, so following it would never end; it must be
    // listed like a file.
    std::filesystem::create_directory_symlink(folder, folder + "d/link");
    // Sorted, since a file system gives its entries in no certain order.
    scripts->execute("local files = updater:dfsFolder('" + folder + "d') table.sort(files) messages = table.concat(files, ' ')");
    EXPECT_EQ(heard(), folder + "d/a.txt " + folder + "d/e/b.txt " + folder + "d/link");
    // The second argument is a list to go on with: what it holds stays in front of the new paths.
    scripts->execute("messages = table.concat(updater:dfsFolder('" + folder + "d/e', {'held'}), ' ')");
    EXPECT_EQ(heard(), "held " + folder + "d/e/b.txt");
    scripts->execute("updater:dfsFolder('/no/such/folder')");
    EXPECT_TRUE(logged("cannot open directory: /no/such/folder"));
}
