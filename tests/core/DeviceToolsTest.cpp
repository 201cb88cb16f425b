// The calls to the phone's Java side as the desktop's stand-in sees them.
#include "engine/platform/JavaBridge.h"
#include "game/core/platform/DeviceTools.h"
#include "game/core/platform/GameLog.h"
#include "tests/support/ServiceTest.h"

using namespace varn;
using DeviceToolsTest = test::ServiceTest;

TEST_F(DeviceToolsTest, DesktopAnswersFromItsFile)
{
    save("device.plist",
         "<plist><dict><key>game_clientver</key><string>1.2.3</string><key>tovaxin_site</key><string>zel</string></dict></plist>");
    EXPECT_EQ(DeviceTools::getInfoFromDevice("game_clientver"), "1.2.3");
    EXPECT_EQ(DeviceTools::getTovaxinSite(), "zel");
    EXPECT_EQ(DeviceTools::getTovaxinKey(), "");
}

TEST_F(DeviceToolsTest, CrashReportGetsEachTextOnceAndEachValueWhenItChanges)
{
    const size_t before = engine::DesktopBridge::instance().calls().size();
    GameLog& trail = *GameLog::GetInstance();
    trail.log(5, "a");
    trail.log(5, "a");
    trail.log(6, "a");
    trail.log(1, "a");
    trail.log(-1, "a");
    trail.log(-1, "a");
    trail.log(1, "a");
    trail.log(1000, "b");
    trail.log(1001, "c");
    for (const char* path : {"bg.btn", "bg.btn", "bg.txt"}) trail.setUserVal("GetChildByName", path);
    trail.setUserVal("other", "bg.txt");

    std::vector<std::string> sent;
    const auto& calls = engine::DesktopBridge::instance().calls();
    for (size_t i = before; i < calls.size(); ++i) {
        std::string line = calls[i].method.name;
        for (const std::string& text : calls[i].texts) line += ' ' + text;
        sent.push_back(line);
    }
    EXPECT_EQ(sent, (std::vector<std::string>{"logForBugly action[5] a", "logForBugly action[1] a", "logForBugly action[-1] a",
                                              "logForBugly action[-1] a", "logForBugly action[1] a", "logForBugly action[1000] b",
                                              "logForBugly unknown c", "setReportInfo user_data GetChildByName bg.btn",
                                              "setReportInfo user_data GetChildByName bg.txt", "setReportInfo user_data other bg.txt"}));
}
