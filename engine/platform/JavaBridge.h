// Calls to the app's Java side. The app loads this library by System.loadLibrary and offers the class com.zel.lib.ApiBridge with
// the static methods below; what it leaves out gives an empty text or does nothing. Without a Java machine a stand-in for the
// desktop answers.
#pragma once

#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class JavaBridge {
public:
    // Its arguments are texts, and so is its result, if it has one.
    struct Method {
        const char* name;
        const char* signature;
        constexpr bool answers() const { return !std::string_view(signature).ends_with(")V"); }
    };
    // All that are called, each from the thread of the frames.
    //
    // A fact about the device or the app, such as "game_clientver", "tovaxin_site", "tovaxin_key" and, for the sample's launcher,
    // "device_notch": "1" where the screen has one.
    static constexpr Method kGetInfoFromDevice{"getInfoFromDevice", "(Ljava/lang/String;)Ljava/lang/String;"};
    // A line for the crash report's log: its tag and text.
    static constexpr Method kLogForBugly{"logForBugly", "(Ljava/lang/String;Ljava/lang/String;)V"};
    // What is attached to crash reports: category, key and value.
    static constexpr Method kSetReportInfo{"setReportInfo", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V"};
    // The login in the platform's protected storage, which only this app can read: the entry "username" or "password"; and both, in
    // this order, to be written at once. An empty text stands for none, an exception for a refusal.
    static constexpr Method kGetSavedLogin{"getSavedLogin", "(Ljava/lang/String;)Ljava/lang/String;"};
    static constexpr Method kSetSavedLogin{"setSavedLogin", "(Ljava/lang/String;Ljava/lang/String;)V"};

    struct Call {
        Method method;
        std::vector<std::string> texts;
    };

    // That of the machine which loaded this library, else the desktop's.
    static JavaBridge& instance();
    static bool hasMachine();
    virtual ~JavaBridge() = default;
    // The answer; "" for null and for methods without one. Nothing when there is no such method, or it has failed.
    virtual std::optional<std::string> call(const Call& call) = 0;
};

// Gives the texts of the packaged "device.plist", each under the first argument of the call that asks for it.
// Calls without an answer go to the log.
class DesktopBridge : public JavaBridge {
public:
    static DesktopBridge& instance();
    std::optional<std::string> call(const Call& call) override;
    // The latest calls, oldest first.
    const std::deque<Call>& calls() const { return m_calls; }

private:
    std::deque<Call> m_calls;
};

} // namespace engine
