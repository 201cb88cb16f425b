// What the phone's Java side offers: facts about the device, the crash-report service, the browser.
// A missing method gives an empty text or does nothing.
#pragma once

#include <string>

// The plain calls.
class DeviceToolsEx {
public:
    static std::string getInfoFromDevice(const std::string& key);
    static void logForBugly(const std::string& tag, const std::string& text);
    static void setReportInfo(const std::string& category, const std::string& key, const std::string& value);
};

namespace varn {

class DeviceTools {
public:
    // "game_clientver", "tovaxin_site", "tovaxin_key"; the launcher asks for the "device_..." values too.
    static std::string getInfoFromDevice(const std::string& key);
    static std::string getTovaxinSite();
    static std::string getTovaxinKey();
    // A line in the crash report's log, and a named value that is attached to reports.
    static void logForBugly(const std::string& tag, const std::string& text);
    static void setInfo(const std::string& category, const std::string& key, const std::string& value);
};

class SDKBridge {
public:
    static void openUrl(const std::string& url);
    static std::string getAppId();
    static int getPlatfromId();
};

} // namespace varn
