// Archives of scripts and who may bring them, and the scripts' own byte packing.
#include "engine/base/Xxtea.h"
#include "engine/files/Files.h"
#include "engine/script/StringPack.h"
#include "host/NewFolder.h"
#include "tests/support/Scripts.h"

#include <build_paths.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

using namespace engine;

// Builds small script archives with shell commands in a new folder, loads them into a script stack
// and asks the scripts which archive answers. The archives hold the same module with different
// texts, so the text tells which load took effect and that a refused one changed nothing. The byte
// packing is tested through Lua expressions whose results come back as text. After each test the
// Lua stack must be empty, so a load or call that leaves values behind fails there.
class ScriptEngineTest : public testing::Test {
protected:
    void SetUp() override
    {
        folder = newFolder();
        for (const char* name : {"packaged", "updates"}) std::filesystem::create_directories(folder / name);
        files::setPackagedRoot(folder / "packaged");
        registerStringPack(scripts.state());
    }
    void TearDown() override { EXPECT_EQ(lua_gettop(scripts.state()), 0); }
    void shell(const std::string& command) const
    {
        // Runs inside the folder, so commands can use relative paths. A failed assertion leaves
        // only this function; the calling test goes on.
        ASSERT_EQ(std::system(("cd " + folder.string() + " && " + command).c_str()), 0) << command;
    }
    // An archive with one module "parts.answer" that answers the text.
    std::string archive(const std::string& name, const std::string& text) const
    {
        // The text ends up inside Lua's double quotes and the shell's single ones, so it may
        // contain neither. Only the archive is replaced, not what lies beside it.
        shell("rm -f '" + name + "' && mkdir -p parts && echo 'return \"" + text +
              "\"' > parts/answer.lua && zip -q - parts/answer.lua > '" + name + "'");
        return folder / name;
    }
    // Forgetting the loaded module makes require look it up again; otherwise the first answer
    // would come back whatever was loaded since. The function around it turns two statements into
    // one expression.
    std::string answer() { return scripts.eval("(function() package.loaded['parts.answer'] = nil  return require('parts.answer') end)()"); }

    test::Scripts scripts;
    std::filesystem::path folder;
};

TEST_F(ScriptEngineTest, ArchivesFromOutsideNeedASignature)
{
    ScriptStack* stack = scripts.engine->stack();
    const std::string sign = std::string("'" SOURCE_FOLDER "/tools/sign' ");
    shell(sign + "secret/key.pem --public packaged/scripts.pub");
    // Packaged archives load without having been signed.
    EXPECT_TRUE(stack->loadArchive(archive("packaged/main.data", "packaged")));
    EXPECT_EQ(answer(), "packaged");

    const std::string update = archive("updates/main.data", "update");
    EXPECT_FALSE(stack->loadArchive(update));
    EXPECT_NE(scripts.log.find("no valid signature"), std::string::npos);
    // The path begins with the packaged folder but leads out of it, so it has to count as an
    // update.
    EXPECT_FALSE(stack->loadArchive(folder / "packaged/../updates/main.data"));
    EXPECT_EQ(answer(), "packaged");

    shell(sign + "secret/key.pem updates/main.data");
    EXPECT_TRUE(stack->loadArchive(update));
    EXPECT_EQ(answer(), "update");

    // Another archive behind the old signature, and a signature by somebody else.
    EXPECT_FALSE(stack->loadArchive(archive("updates/main.data", "forged")));
    shell(sign + "secret/other.pem updates/main.data");
    EXPECT_FALSE(stack->loadArchive(update));
    // Without the packaged public key not even the right signature is enough.
    shell("rm packaged/scripts.pub && " + sign + "secret/key.pem updates/main.data");
    EXPECT_FALSE(stack->loadArchive(update));
    // The file on disk has been replaced by now, yet the module still comes from the archive that
    // was accepted.
    EXPECT_EQ(answer(), "update");
}

TEST_F(ScriptEngineTest, CipheredAndBrokenArchives)
{
    ScriptStack* stack = scripts.engine->stack();
    const std::string plain = files::read(archive("packaged/main.data", "deciphered"));
    const std::string path = folder / "packaged/secret.data";
    // The sign stands unciphered in front, and this is how a ciphered archive is told from a plain
    // one.
    files::write(path, "SIGN" + encryptXxtea(plain, "key"));
    EXPECT_FALSE(stack->loadArchive(path));
    stack->setArchiveKey("key", "SIGN");
    EXPECT_TRUE(stack->loadArchive(path));
    EXPECT_EQ(answer(), "deciphered");
    EXPECT_TRUE(stack->loadArchive(folder / "packaged/main.data")); // without the sign: as it is
    // The sign still matches, but what the wrong key yields is no archive and must be refused.
    stack->setArchiveKey("wrong", "SIGN");
    EXPECT_FALSE(stack->loadArchive(path));
    stack->setArchiveKey("", "");

    // A zip keeps its directory at the end, so the first half has lost it.
    files::write(folder / "packaged/cut.data", std::string_view(plain).substr(0, plain.size() / 2));
    EXPECT_FALSE(stack->loadArchive(folder / "packaged/cut.data"));
    EXPECT_FALSE(stack->loadArchive(folder / "packaged/none.data"));
    EXPECT_EQ(answer(), "deciphered");
}

TEST_F(ScriptEngineTest, PacksValuesAsBytes)
{
    const struct {
        const char* expression;
        const char* result;
    } cases[] = {
        {"string.pack('>I', 258) == '\\0\\0\\1\\2'", "true"},
        {"string.pack('<H2', 1, 2) == '\\1\\0\\2\\0'", "true"},
        {"string.pack('b', -1) == string.pack('b', 255)", "true"},
        {"string.pack('>PAz', 'ab', 'cd', 'e') == '\\0\\2abcde\\0'", "true"},
        {"table.concat({string.unpack('\\0\\2abcde\\0', '>PA2z')}, ' ')", "9 ab cd e"},
        {"table.concat({string.unpack(string.pack('>ilfd', -5, 2^40, 0.5, 0.1), '>ilfd')}, ' ')", "25 -5 1099511627776 0.5 0.1"},
        {"table.concat({string.unpack('\\1\\2\\3', 'b', 3)}, ' ')", "4 3"},
        {"table.concat({string.unpack('\\1\\2\\3', 'H2')}, ' ')", "3 513"}, // ends with the data
        {"table.concat({string.unpack('\\255\\255\\255\\255x', 'a')}, ' ')", "1"},
    };
    // The letters run as follows: unpack answers the next position first, then the values. '>ilfd'
    // takes 4 + 8 + 4 + 8 = 24 bytes, hence 25. 'H2' on three bytes reads 1 + 2 * 256 = 513 and
    // stops at 3, without a second value. 'a' reads a length far beyond the data and answers only
    // the position, still 1.
    for (const auto& [expression, result] : cases) EXPECT_EQ(scripts.eval(expression), result) << expression;
    // 'p' writes the length in a single byte, so 255 is the longest it can take.
    EXPECT_NE(scripts.eval("string.pack('p', ('x'):rep(256))").find("too long"), std::string::npos);
    EXPECT_NE(scripts.eval("string.pack('q', 1)").find("unknown letter"), std::string::npos);
}
