// The trail that goes with a crash report. Each action text is sent once and each user value when it changes,
// so that a hot path may call this in every frame.
#pragma once

#include <string>
#include <unordered_map>
#include <unordered_set>

namespace varn {

class GameLog {
public:
    static GameLog* GetInstance();
    virtual ~GameLog() = default;

    // Type -1 sends always; type 1 forgets first what was sent.
    virtual void log(int type, const std::string& text);
    virtual void setUserVal(const std::string& key, const std::string& value);

private:
    std::unordered_set<std::string> m_logged;
    std::unordered_map<std::string, std::string> m_values;
};

} // namespace varn
