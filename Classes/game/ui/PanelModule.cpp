/*
 * Carries a panel from loading to removal. init() loads the layout, settles the frame and
 * background nodes and lets build() wire them; show() joins the event bus and fills the panel;
 * remove() clears its events and fades it out. Handlers wait in m_listeners, from which
 * listResponder() makes the list of ids and handleResponder() picks the one to call. The tabbed
 * kind adds a button and an optional page for each tab, and reads m_nTabIndex to know which is
 * open.
 */
#include "game/ui/PanelModule.h"

#include "engine/base/Format.h"

namespace varn {

template <class Base>
bool PanelOn<Base>::init()
{
    if (!GameLayer::init() || !this->loadLayout(layoutPath())) return false;
    if (frame() == Frame::Standard) {
        this->doNormalPanelInit();
    } else {
        this->m_pBgNode = root().optional("node_bg");
        this->m_pContentNode = root().optional("node_content");
        if (frame() == Frame::Centred) this->setAdapt();
    }
    // Comes last, because bg() and content() read the members set above. Outside the standard
    // frame either may hold null.
    build(root(), bg(), content());
    return true;
}

template <class Base>
void PanelOn<Base>::swapImage(const std::string& path, bool on, const std::string& picture)
{
    engine::Node* node = content().node(path);
    auto* image = dynamic_cast<engine::ImageView*>(node);
    auto* sprite = image ? image->sprite() : dynamic_cast<engine::Sprite*>(node);
    // The layout's own picture is noted before the first swap, whether `on` or not. try_emplace()
    // keeps that first note, so a later call doesn't record the swapped picture as the original.
    if (sprite && sprite->spriteFrame()) {
        const std::string& frame = sprite->spriteFrame()->name(); // none where the picture is a file of its own
        m_ownPictures.try_emplace(path, frame.empty() ? sprite->texture()->path() : frame);
    }
    const auto own = m_ownPictures.find(path);
    if (on) content().image(path, picture);
    else if (own == m_ownPictures.end()) return;
    else if (image) image->loadTexture(own->second);
    else if (const auto* copy = engine::Sprite::createWithFrame(own->second)) sprite->setSpriteFrame(copy->spriteFrame());
}

template <class Base>
void PanelOn<Base>::bindCloseButtons()
{
    const auto bind = [](const PanelPart& part, std::initializer_list<const char*> paths) {
        for (const char* path : paths)
            if (part.optional(path)) part.click(path, &Base::onBtnClose);
    };
    bind(bg(), {"panel_close_self", "node_content.btn_close", "node_content.btn_back", "node_content.node_title.btn_close"});
    bind(content(), {"btn_close", "btn_back"});
}

template <class Base>
void PanelOn<Base>::joinBus()
{
    this->appear();
    listResponder();
    ResponderManager::add(this);
}

template <class Base>
void PanelOn<Base>::show()
{
    joinBus();
    if (engine::Node* node = content().node()) node->setVisible(true);
    this->playNormaPanelFadeInAni();
    if (m_fill) m_fill();
}

template <class Base>
void PanelOn<Base>::remove()
{
    this->unscheduleUpdate();
    this->clearEvent();
    if (engine::Node* node = content().node()) node->setVisible(false);
    this->playNormaPanelFadeOutAni(true);
}

template <class Base>
void PanelOn<Base>::fadeAway(engine::Node* node)
{
    if (!this->leave()) return;
    this->announceEnd();
    // The qualified call passes by a derived remove(), which may be the very one that called
    // fadeAway(); a virtual call would land there again.
    DisplayUtil::playThen(node, "fade_out", [this] { PanelOn::remove(); });
}

template <class Base>
void PanelOn<Base>::addListener(int event, Listener listener)
{
    // `second` is true only for a new event. A replaced handler leaves the list of ids as it was,
    // so the bus need not be joined again.
    const bool isNew = m_listeners.insert_or_assign(event, std::move(listener)).second;
    if (isNew && this->isShowing()) joinBus();
}

template <class Base>
void PanelOn<Base>::listResponder()
{
    // joinBus() can run several times for one panel, and without this the ids would pile up.
    this->m_ids.clear();
    for (const auto& [id, handler] : m_listeners) this->m_ids.push_back(id);
}

template <class Base>
void PanelOn<Base>::handleResponder(int id, const EventArgs& args)
{
    const auto it = m_listeners.find(id);
    // An event listed only for the scripts has an empty handler and ends here.
    if (it == m_listeners.end() || !it->second || this->hasLeft()) return;
    // A copy, since the handler may call listen() for its own event and so replace the function
    // that is running.
    const auto handler = it->second;
    // Keeps the panel alive until the handler returns, even if the handler closes it.
    const engine::RefPtr<engine::Object> held = this;
    handler(args);
}

template class PanelOn<BaseUIModule>;
template class PanelOn<BaseTabsUIModule>;

bool TabsPanelModule::init()
{
    if (!PanelOn::init()) return false;
    initTabs();
    for (int tab = m_nFirstTab; tab <= m_nLastTab; ++tab) {
        // A tab already chosen during build() keeps its state.
        if (tab == m_nTabIndex) continue;
        setTabSelected(tab, false);
        if (engine::Node* page = getTabView(tab)) page->setVisible(false);
    }
    return true;
}

void TabsPanelModule::initTabs()
{
    for (int tab = m_nFirstTab; tab <= m_nLastTab; ++tab)
        root().click(engine::format(m_sTabPath, tab), [this, tab](engine::Widget* button) { onTab(tab, button); });
}

void TabsPanelModule::onTab(int tab, engine::Widget* button)
{
    switch (tab) {
    case 1: onTab1(button); break;
    case 2: onTab2(button); break;
    case 3: onTab3(button); break;
    case 4: onTab4(button); break;
    default: pressTab(tab);
    }
}

PanelPart TabsPanelModule::tabButton(int tab) { return root().part(engine::format(m_sTabPath, tab)); }

void TabsPanelModule::show()
{
    PanelOn::show();
    // An index of 0 means that no tab was chosen yet. A panel shown again on tab 2 stays there and
    // is only filled anew.
    if (m_nTabIndex == 0) showTab(m_nFirstTab);
    else updateView();
}

// A list that several tabs fill begins at its top with each.
void TabsPanelModule::showTab(int tab)
{
    // Only direct children of the content are rewound. Pressing the open tab again keeps its
    // scroll position.
    if (tab != m_nTabIndex && m_pContentNode)
        for (engine::Node* part : m_pContentNode->children())
            if (auto* list = dynamic_cast<engine::ScrollView*>(part)) list->jumpToTop();
    PanelOn::showTab(tab);
}

engine::Node* TabsPanelModule::getTabView(int tab) { return content().optional(engine::format("page_%d", tab)); }

} // namespace varn
