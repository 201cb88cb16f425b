// Files, settings, the saved login and archives, with real files in a folder of the test's own.
#include "engine/files/Archive.h"
#include "engine/files/CredentialStore.h"
#include "engine/files/Files.h"
#include "engine/files/Plist.h"
#include "engine/files/Settings.h"
#include "tests/support/Damage.h"
#include "tests/support/Refusals.h"
#include "tests/support/ServiceTest.h"

#include <minizip/zip.h>

using namespace engine;
using FilesTest = test::ServiceTest;

TEST_F(FilesTest, EarlierFoldersHideLaterOnesAtOnce)
{
    save("old/a.txt", "old");
    save("res/settings.xml", "beside");
    // The folder "new" does not exist yet, so a.txt is found in "old". The paths are given without
    // a slash at the end and come back with one.
    files::setSearchPaths({folder + "new", folder + "old"});
    EXPECT_EQ(files::searchPaths().front(), folder + "new/");
    EXPECT_EQ(files::read("a.txt"), "old");

    // Appears after a.txt was already found in "old", so a remembered path would give the old
    // text. The length is passed because the literal would otherwise end at its zero byte.
    save("new/a.txt", std::string("n\0w", 3));
    EXPECT_EQ(files::read("a.txt"), std::string("n\0w", 3));
    EXPECT_EQ(files::fullPath("a.txt"), folder + "new/a.txt");
    EXPECT_EQ(files::read("../res/settings.xml"), "beside");
    EXPECT_EQ(files::fullPath(folder + "old/a.txt"), folder + "old/a.txt");
    EXPECT_EQ(files::fullPath("b.txt"), "");
    EXPECT_TRUE(files::isFolder(folder + "old") && !files::isFolder("a.txt"));
    // A folder reads as an empty text.
    EXPECT_EQ(files::read(folder), "");

    // The dictionary leads from the asked name to the real one, so b.txt is found as a.txt.
    save("new/cfs.plist", "<plist><dict><key>filenames</key><dict><key>b.txt</key><string>a.txt</string></dict></dict></plist>");
    files::loadNameDictionary("cfs.plist");
    EXPECT_EQ(files::fullPath("b.txt"), folder + "new/a.txt");
    // Loading replaces the former names even when the file is missing, so b.txt leads nowhere
    // again.
    files::loadNameDictionary("missing.plist");
    EXPECT_EQ(files::fullPath("b.txt"), "");
}

TEST_F(FilesTest, RemovesFoldersButNotWhatLinksLeadTo)
{
    save("kept/a.txt", "a");
    save("gone/deep/b.txt", "b");
    std::filesystem::create_directory_symlink(folder + "kept", folder + "gone/link");
    // This link is itself what is to be removed, and is named with a slash at the end, which makes
    // the system follow a link. The link must go and the folder behind it stay.
    std::filesystem::create_directory_symlink(folder + "kept", folder + "link");
    EXPECT_TRUE(files::removeAll(folder + "gone/"));
    EXPECT_TRUE(files::removeAll(folder + "link/"));
    // Nothing to remove counts as success.
    EXPECT_TRUE(files::removeAll(folder + "never"));
    EXPECT_EQ(filesIn(folder), std::vector<std::string>{"kept"});
    EXPECT_EQ(saved("kept/a.txt"), "a");
}

TEST_F(FilesTest, SettingsKeepTheirKindFromStartToStart)
{
    settings::setBool("on", true);
    settings::setInt("count", -7);
    settings::setFloat("volume", 0.2f);
    settings::setFloat("whole", 1);
    // The quotes, the line break and the control character need escaping in JSON, and the ö takes
    // two bytes.
    settings::setText("name", "J\xc3\xb6rg \"x\"\n\x01");
    settings::flush();
    // Set after the flush, so the reload must bring back -7.
    settings::setInt("count", 8);
    settings::reload();

    EXPECT_TRUE(settings::getBool("on"));
    EXPECT_EQ(settings::getInt("count"), -7);
    EXPECT_EQ(settings::getFloat("volume"), 0.2f);
    EXPECT_EQ(settings::getFloat("whole"), 1);
    EXPECT_EQ(settings::getText("name"), "J\xc3\xb6rg \"x\"\n\x01");
    // Absent, or of another kind.
    EXPECT_EQ(settings::getInt("nothing", 5), 5);
    // Kinds are not converted into each other: even the whole number 1, stored as a float, gives
    // the default when asked for as an int.
    EXPECT_EQ(settings::getInt("volume", 5), 5);
    EXPECT_EQ(settings::getInt("whole", 5), 5);
    EXPECT_EQ(settings::getFloat("count", 0.5f), 0.5f);
    EXPECT_EQ(settings::getText("on", "no text"), "no text");

    // A damaged number goes alone.
    save("settings.json", R"({"count": 3, "volume": 5e39})");
    settings::reload();
    EXPECT_EQ(settings::getFloat("volume", 0.5f), 0.5f);
    settings::flush();
    settings::reload();
    EXPECT_EQ(settings::getInt("count"), 3);

    // Without its closing brace the file is refused as a whole, and the log names it.
    save("settings.json", "{\"count\": 3");
    settings::reload();
    EXPECT_EQ(settings::getInt("count", 5), 5);
    EXPECT_TRUE(logged("settings.json"));
}

TEST_F(FilesTest, SavedLoginIsSealedAndOnlyItsOwnersToRead)
{
    const auto loaded = [] {
        const SavedLogin login = loadLogin();
        return login.userName + '/' + login.password;
    };
    saveLogin({"Jane Doe", "open sesame"});
    EXPECT_EQ(loaded(), "Jane Doe/open sesame");
    for (const char* name : {"login.key", "login.sealed"}) {
        using std::filesystem::perms;
        EXPECT_EQ(std::filesystem::status(folder + name).permissions(), perms::owner_read | perms::owner_write) << name;
        EXPECT_EQ(saved(name).find("sesame"), std::string::npos);
    }
    saveLogin({"Jane Doe", ""});
    EXPECT_EQ(loaded(), "Jane Doe/");

    std::string changed = saved("login.sealed");
    // One changed bit in the last byte makes the whole login unreadable: name and password both
    // come back empty, not in part.
    changed.back() ^= 1;
    save("login.sealed", changed);
    EXPECT_EQ(loaded(), "/");
}

TEST_F(FilesTest, WhatCannotBeReadOrWrittenOnceIsNotLost)
{
    settings::setText("currentName", "Jane");
    settings::flush();
    settings::reload();
    EXPECT_EQ(settings::getText("currentName"), "Jane");
    // The file is read at the first access after a reload, which here falls into the time when no
    // file can be opened.
    settings::reload();
    {
        const test::NoMoreFiles refused;
        EXPECT_FALSE(settings::has("currentName"));
        settings::setText("currentName", "");
        settings::flush();
    }
    // Neither emptying, the one during the shortage or this one after it, may take the place of
    // the saved name.
    settings::setText("currentName", "");
    settings::flush();
    EXPECT_EQ(settings::getText("currentName"), "Jane");

    saveLogin({"Joan", "open"});
    {
        const test::NoMoreFiles refused;
        saveLogin({"Jane", "open sesame"});
    }
    EXPECT_TRUE(logged("the login cannot be saved"));
    // Still the bytes of the earlier login, as the new one could not be written. It is held in
    // memory, where loadLogin finds it, until the next settings::flush writes it too.
    const std::string before = saved("login.sealed");
    EXPECT_EQ(loadLogin().password, "open sesame");
    settings::flush();
    EXPECT_NE(saved("login.sealed"), before);
    EXPECT_EQ(loadLogin().password, "open sesame");
}

namespace {

// Packs the entries into a file at the path and also returns its bytes, so that tests can damage a
// copy. Names are stored just as given, even one such as "../a.lua".
std::string zipOf(const std::string& path, const std::vector<archive::Entry>& entries)
{
    zipFile zip = zipOpen(path.c_str(), APPEND_STATUS_CREATE);
    for (const archive::Entry& entry : entries) {
        zipOpenNewFileInZip(zip, entry.name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, Z_DEFAULT_COMPRESSION);
        zipWriteInFileInZip(zip, entry.bytes.data(), static_cast<unsigned>(entry.bytes.size()));
        zipCloseFileInZip(zip);
    }
    zipClose(zip, nullptr);
    return files::read(path);
}

} // namespace

TEST_F(FilesTest, ArchivesAndPackedBlocksComeBackWhole)
{
    const std::string text(100'000, 'x');
    // What is not gzip is passed through unchanged. A result one byte over the limit or a stream
    // that breaks off gives an empty text, not a part.
    EXPECT_EQ(archive::gunzip(archive::gzip(text)), text);
    EXPECT_EQ(archive::gunzip("plain"), "plain");
    EXPECT_EQ(archive::gunzip(archive::gzip(text), text.size() - 1), "");
    EXPECT_EQ(archive::gunzip(archive::gzip(text).substr(0, 50)), "");

    const std::string zip = zipOf(folder + "a.zip", {{"ui/a.lua", "return 1"}, {"ui/", ""}, {"b.lua", text}});
    std::vector<std::string> names;
    const auto entries = archive::readZip(zip, "a.zip");
    ASSERT_TRUE(entries);
    for (const archive::Entry& entry : *entries) names.push_back(entry.name + ' ' + std::to_string(entry.bytes.size()));
    // The entry "ui/" is a folder and is left out.
    EXPECT_EQ(names, (std::vector<std::string>{"ui/a.lua 8", "b.lua 100000"}));

    std::string changed = zip;
    // The name occurs first in the entry's own header, and the packed data follow its 8 characters
    // directly, as there is no extra field. Offset 11 is thus the fourth byte of the data.
    changed[zip.find("ui/a.lua") + 11] ^= 1;
    // The entries unpack to 100008 bytes together, more than the limit of 100000.
    EXPECT_FALSE(archive::readZip(zip, "large.zip", text.size()));
    // A zip without a comment ends in a record of 22 bytes that leads to the list of files, so
    // cutting off 30 takes that record away.
    EXPECT_FALSE(archive::readZip(zip.substr(0, zip.size() - 30), "cut.zip"));
    EXPECT_FALSE(archive::readZip(changed, "changed.zip"));
    zipOf(folder + "out.zip", {{"../a.lua", "return 1"}});
    EXPECT_FALSE(archive::unpackZip(folder + "out.zip", folder + "out/", [](int, int) {}));
    save("damaged.zip", changed);
    // A good file from before stands where the damaged entry would go, and it must still be there
    // after the refusal.
    save("out/ui/a.lua", "return 0");
    EXPECT_FALSE(archive::unpackZip(folder + "damaged.zip", folder + "out/", [](int, int) {}));
    EXPECT_EQ(files::read(folder + "out/ui/a.lua"), "return 0") << "half a file hides a good one";
    for (const char* line : {"large.zip is broken: b.lua is too large", "cut.zip is broken: its list of files",
                             "changed.zip is broken: ui/a.lua is damaged", "out.zip cannot be unpacked: ../a.lua leads out"})
        EXPECT_TRUE(logged(line)) << line;
}

// Whatever is read from outside may be damaged: refused or read in part, but never a crash (the sanitizers watch).
TEST_F(FilesTest, DamagedFilesDoNoHarm)
{
    const std::string zip = zipOf(folder + "a.zip", {{"ui/a.lua", "return 1"}, {"b.lua", std::string(3000, 'y')}});
    const std::string packed = archive::gzip(std::string(3000, 'y') + "end");
    const std::string plist =
        "<plist><dict><key>a</key><array><integer>1</integer><true/></array><key>b</key><dict><key>c</key><string>d</string></dict></dict></plist>";
    const std::string json = "{\"on\": true, \"list\": [1, {\"a\": null}], \"volume\": 0.5, \"name\": \"x\\u0041\"}";
    test::Damage damaged;
    // The limits of 1 << 20 keep a damaged length from asking for huge amounts of memory.
    for (int i = 0; i < 2000; ++i) {
        archive::readZip(damaged(zip), "damaged.zip", 1 << 20);
        archive::gunzip(damaged(packed), 1 << 20);
        parsePlist(damaged(plist), "damaged.plist");
        // One round in twenty goes on to the disk, 100 of the 2000, as files are slow.
        if (i % 20) continue;
        save("settings.json", damaged(json));
        settings::reload();
        // The reload just forgets; this access is what reads the damaged file.
        settings::getInt("on");
        save("b.zip", damaged(zip));
        archive::unpackZip(folder + "b.zip", folder + "out/", [](int, int) {});
    }
    // A damaged name must not lead out of "out", so nothing else may have appeared beside it.
    EXPECT_EQ(filesIn(folder), (std::vector<std::string>{"a.zip", "b.zip", "out", "settings.json"}));
}
