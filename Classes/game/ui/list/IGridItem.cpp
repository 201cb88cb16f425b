#include "game/ui/list/IGridItem.h"

namespace varn {

bool GridItem::loadLayout(const std::string& path)
{
    engine::Node* layout = DisplayUtil::CsbnodeByName(path);
    if (!layout) return false;
    m_pCSBNode = layout;
    addChild(layout);
    if (const engine::Node* size = DisplayUtil::GetChildByName(layout, "size")) {
        m_fWidth = size->contentSize().width;
        m_fHeight = size->contentSize().height;
    }
    return true;
}

} // namespace varn
