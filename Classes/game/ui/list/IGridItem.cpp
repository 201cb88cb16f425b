#include "game/ui/list/IGridItem.h"

namespace varn {

bool GridItem::loadLayout(const std::string& path, std::initializer_list<const char*> sizeNodes)
{
    engine::Node* layout = DisplayUtil::CsbnodeByName(path);
    if (!layout) return false;
    if (m_pCSBNode) m_pCSBNode->removeFromParent();
    m_pCSBNode = layout;
    addChild(layout);
    for (const char* name : sizeNodes) {
        engine::Node* size = DisplayUtil::findOptional(layout, name);
        if (!size) continue;
        m_fWidth = size->contentSize().width;
        m_fHeight = size->contentSize().height;
        // The list is dragged by it too.
        if (auto* area = dynamic_cast<engine::Widget*>(size)) area->setSwallowTouches(false);
        break;
    }
    return true;
}

} // namespace varn
