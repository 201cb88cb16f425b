#include "game/panels/vip/VipModule.h"

#include "game/config/ConfPayVIPLevel.h"
#include "game/config/ConfVIPHelp.h"
#include "game/config/ModuleId.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/node/RichTextEx.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/panels/PanelEvents.h"
#include "game/panels/vip/VipDeeds.h"
#include "game/panels/vip/VipViewItem.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <shared.pb.h>

#include <cmath>

namespace varn {

namespace {

const msg::DHuman& human() { return PlayerModel::Instance()->getHuman(); }

} // namespace

PANEL(VipHelpModule, "csd/vip/vip_help_tips.csb")
{
    root.click("panel_close_self", &VipHelpModule::close);
    if (!ConfVIPHelp::m_rows.empty()) content.plain("txt_tips", ConfVIPHelp::m_rows.begin()->second.desc);
}

MODULE(VipModule, ModuleId::Vip)
PANEL(VipModule, "csd/vip/vip_view.csb")
{
    constexpr float kDragThatTurns = 200;
    bindCloseButtons();
    content.click("btn_help", [this] {
        if (m_help) m_help->show();
    });
    content.click("btn_active", [] { ModuleManager::Instance()->showModule(ModuleId::VipCardBuy); });
    content.click("btn_grow", [] { ModuleManager::Instance()->showModule(ModuleId::VipGrowth); });
    content.click("btn_charge", [] { openChargePanel(); });
    content.click("btn_arrow_left", [this] { turn(-1); });
    content.click("btn_arrow_right", [this] { turn(1); });
    if ((m_pages = content.find<engine::PageView>("pageview"))) {
        m_pages->setTouchEnabled(true);
        m_pages->setTurnThreshold(kDragThatTurns);
        m_pages->onTurn([this](engine::PageView*) { pageViewEvent(); });
    }
    if ((m_help = engine::make<VipHelpModule>())) {
        addChild(m_help);
        m_help->remove();
    }
    m_today = placeRichText(content.node("title_get_today"), {450, 20});

    listen(Event::PlayerDataChanged, [this](int32_t changed) {
        if (changed & PlayerPart::VipTime) return updateView();
        if (changed & (PlayerPart::VipLevel | PlayerPart::VipPoints)) showLevels();
        if (changed & PlayerPart::VipLevel) fillPagesInSight();
    });
    listen(Event::ItemTipAsked, &VipModule::showItemTip);
    ProcessManager::add(this);
}

void VipModule::show()
{
    PanelModule::show();
    const int32_t level = std::max(human().viplevel(), 1);
    if (m_pages) {
        makePagesUpTo(level);
        m_pages->setCurrentPage(level - 1);
        pageViewEvent();
    }
    updateView();
}

void VipModule::updateView()
{
    bg().plain("node_content.txt_title", {});
    content().visible("node_privilege", false);
    showLevels();
    showActive();
    showTime();
    showHead(content(), "node_player_head_item.img_head", human().imageid());
    DisplayUtil::ParseRichText(m_today, LangManager::Instance()->getFormatStr("login_vip_grad", Vip::pointsOfToday()), "defaultFont", 20);
    fillPagesInSight();
}

// At the highest level the next one is the same.
void VipModule::showLevels()
{
    const PanelPart window = content();
    const int32_t level = human().viplevel(), points = human().vipgrade();
    const auto* now = rowOf<ConfPayVIPLevel>(level);
    const auto* above = now ? rowOf<ConfPayVIPLevel>(level + 1) : nullptr;
    const int32_t reached = now ? now->grade : 0, wanted = above ? above->grade : reached;
    window.plain("txt_vip_level", vipName(level));
    window.plain("txt_vip_level_now", vipShortName(level));
    window.plain("txt_vip_level_next", vipShortName(above ? level + 1 : level));
    window.plain("title_point_now", engine::format("(%d)", reached));
    window.plain("title_point_next", engine::format("(%d)", wanted));
    window.plain("txt_current", engine::format("%d/%d", points, wanted));
    window.bar("bar_vip", points, wanted);
    if (above) window.format("title_get_tips", "vip_level_up_need_money", int64_t{wanted} - points);
    else window.text("title_get_tips", "full_level");
}

void VipModule::showTime()
{
    const int32_t seconds = Vip::secondsLeft();
    if (std::exchange(m_secondsShown, seconds) == seconds) return;
    content().plain("node_active.title_active_countdown", TimeUtil::GetFormatStrOfSecondsChar(seconds));
    if (seconds == 0) showActive();
}

void VipModule::showActive()
{
    content().visible("node_active", Vip::secondsLeft() > 0);
    content().visible("node_not_active", Vip::secondsLeft() == 0);
}

// The first page is that of level 1.
void VipModule::makePagesUpTo(int32_t level)
{
    while (m_pages->pageCount() < level && rowOf<ConfPayVIPLevel>(m_pages->pageCount() + 1)) m_pages->addPage(engine::Panel::create());
}

// A page stays empty until it can come into sight.
void VipModule::fillPage(int32_t level)
{
    const auto* row = level >= 1 && level <= m_pages->pageCount() ? rowOf<ConfPayVIPLevel>(level) : nullptr;
    if (!row) return;
    engine::Node* page = m_pages->page(level - 1);
    if (page->children().empty()) DisplayUtil::AddChild(page, VipViewItem::create(*row));
    for (engine::Node* child : page->children())
        if (auto* item = dynamic_cast<VipViewItem*>(child)) item->updateData();
}

// There is always a page to turn to, until the levels end.
void VipModule::fillPagesInSight()
{
    if (!m_pages) return;
    const int level = m_pages->currentPage() + 1;
    makePagesUpTo(level + 1);
    for (const int near : {level - 1, level, level + 1}) fillPage(near);
}

void VipModule::pageViewEvent()
{
    fillPagesInSight();
    const int level = m_pages->currentPage() + 1;
    content().visible("btn_arrow_left", level > 1);
    content().visible("btn_arrow_right", level < m_pages->pageCount());
}

// A quick finger turns on before the last page has arrived.
void VipModule::turn(int by)
{
    if (!m_pages) return;
    const float turned = m_pages->percentHorizontal() / 100 * static_cast<float>(m_pages->pageCount() - 1);
    m_pages->setCurrentPage(static_cast<int>(std::lround(turned)));
    pageViewEvent();
    m_pages->scrollToPage(m_pages->currentPage() + by);
}

void VipModule::showItemTip(const ItemStruct* item)
{
    if (!m_itemTip && (m_itemTip = ItemTipsModule::create())) addChild(m_itemTip);
    if (!m_itemTip || !item) return;
    m_itemTip->show();
    m_itemTip->setData(*item);
}

} // namespace varn
