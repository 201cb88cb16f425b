// Makes a label count from the number that it shows to a new one, a step a frame. The steps grow with the distance, and
// a number falls faster than it rises.
#pragma once

#include "engine/node/Node.h"

#include <memory>

namespace varn {

class RunNumber {
public:
    // The key names its timer on the label. With `kFormat` numbers from 100000 on are written in thousands.
    RunNumber(std::string key, bool kFormat);

    // The first value of a label is written at once.
    void SetRunTextString(engine::Node* root, const std::string& path, int64_t value);
    std::string getStringFormat(int64_t value) const { return wordsOf(value, m_kFormat); }
    // Of a whole roll from one number to the other; it has the sign of its direction.
    static int64_t stepOf(int64_t from, int64_t to);

private:
    static std::string wordsOf(int64_t value, bool kFormat);

    std::string m_key;
    bool m_kFormat;
    engine::WeakPtr<engine::Node> m_label;
    std::shared_ptr<int64_t> m_shown = std::make_shared<int64_t>(); // shared with the timer, which may outlive this
};

} // namespace varn
