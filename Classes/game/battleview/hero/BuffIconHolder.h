// A button of the heads-up display that shows the buffs which heroes give to its troop or super weapon.
#pragma once

#include <string>
#include <vector>

namespace varn {

// Who implements it is a node too: the hero-skill manager holds it weakly.
class BuffIconHolder {
public:
    // Up to four pictures.
    virtual void updateBuffList(const std::vector<std::string>& images) = 0;

protected:
    ~BuffIconHolder() = default;
};

} // namespace varn
