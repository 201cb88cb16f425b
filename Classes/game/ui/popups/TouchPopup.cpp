#include "game/ui/popups/TouchPopup.h"

#include "engine/base/Log.h"

namespace varn {

bool TouchPopup::loadLayout(const char* name, const std::string& path)
{
    engine::Node* layout = GameLayer::init() ? DisplayUtil::CsbnodeByName(path) : nullptr;
    if (!layout) {
        engine::log("[%s] create csd node of %s failed!!!", name, path);
        return false;
    }
    m_root = layout;
    addChild(layout);
    return true;
}

} // namespace varn
