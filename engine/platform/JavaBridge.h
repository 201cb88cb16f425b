// Calls to static methods of the app's Java side. Without a Java machine a stand-in for the desktop answers.
#pragma once

#include <deque>
#include <optional>
#include <string>
#include <vector>

namespace engine {

class JavaBridge {
public:
    struct Call {
        std::string className; // "com/zel/lib/ApiBridge"
        std::string method;
        std::string signature; // texts only: "(Ljava/lang/String;)V", or with a text as its result
        std::vector<std::string> texts;
    };

    // That of the machine which loaded this library, else the desktop's.
    static JavaBridge& instance();
    virtual ~JavaBridge() = default;
    // The answer; "" for null and for methods without one. Nothing when there is no such method.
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
