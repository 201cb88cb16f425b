// What a member of the league is to get: a resource, and a share of what may still be given him today. The sender pays a tax
// on top. And the panel that confirms it.
#pragma once

#include "game/ui/PanelModule.h"

#include <map>

namespace varn::msg {
class DLeagueMember;
class SCGetPresentLimit;
class SCSendPresent;
} // namespace varn::msg

namespace varn {

class GuildSendGiftModule : public PanelModule {
    PANEL_CLASS
public:
    struct Gift {
        int64_t amount = 0, tax = 0;
    };
    // As much of that share as the stock pays for, with its tax.
    static Gift giftOf(int32_t resourceType, int64_t limit, int percent, int64_t stock);

    // The amounts stay empty until the server tells his limits.
    void setData(const msg::DLeagueMember& member);

private:
    void onLimits(const msg::SCGetPresentLimit* limits);
    void onBtnSelectResource(size_t index);
    void onBtnSelectResourceNum1(int percent);
    void onBtn1();

    int64_t m_receiver = 0;
    std::map<int32_t, int32_t> m_limits; // by resource
    size_t m_resource = 0;
    int m_percent = 0; // none is chosen
    Gift m_gift;
};

class GuildSendGiftOverModule : public PanelModule {
    PANEL_CLASS
public:
    void setData(const msg::SCSendPresent* reply);
};

} // namespace varn
