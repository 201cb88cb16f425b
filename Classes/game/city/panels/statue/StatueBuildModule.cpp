#include "game/city/panels/statue/StatueBuildModule.h"

#include "game/city/building/BuildingUnit.h"
#include "game/city/mainface/BuildingItem.h"
#include "game/city/scene/City.h"
#include "game/config/ConfBuyDeco.h"
#include "game/config/ConfDeco.h"
#include "game/config/ModuleId.h"
#include "game/model/ItemModel.h"
#include "game/net/requests/MonumentCSHelper.h"
#include "game/panels/ItemUtil.h"
#include "game/ui/PanelPictures.h"

#include <monument.fwd.h>

namespace varn {

namespace {

constexpr size_t kSlots = 3;

// A kind's number is that of its tab.
struct Kind {
    const char* label;
    float scale;
};
constexpr Kind kKinds[] = {
    {"statue_defense_tab", 0.62f}, {"statue_attack_tab", 0.93f}, {"statue_resource_tab", 0.75f}, {"statue_tactic_tab", 0.52f}};

std::vector<const ConfBuyDeco*> getStatuesByType(int kind)
{
    std::vector<const ConfBuyDeco*> offers;
    for (const auto& [sn, row] : ConfBuyDeco::m_rows)
        if (row.buildingType2 == kind && offers.size() < kSlots) offers.push_back(&row);
    return offers;
}

bool isAffordable(const ConfBuyDeco* offer)
{
    return ItemModel::Instance()->getItemNumBySnId(offer->buyItemID, false) >= offer->buyItemNum;
}

int getCanBuildTab()
{
    for (int kind = 1; kind <= std::ssize(kKinds); ++kind)
        if (std::ranges::any_of(getStatuesByType(kind), isAffordable)) return kind;
    return 1;
}

Placing placingOf(const ConfDeco& statue)
{
    const size_t kind = static_cast<size_t>(statue.buildingType2) - 1;
    if (kind >= std::size(kKinds)) return {};
    Placing placing(statue);
    placing.scale = placing.scale * kKinds[kind].scale;
    return placing;
}

std::string timeText(int32_t seconds)
{
    return seconds > 0 ? BuildingItem::buildTimeText(seconds) : LangManager::Instance()->getFormatStr("time_format_second", 0);
}

void showPrice(const PanelPart& price, const ConfBuyDeco& offer, bool enough)
{
    price.image("icon_res", ItemUtil::getItemIcon(offer.buyItemID));
    price.plain("txt_1", std::to_string(offer.buyItemNum));
    price.color("txt_1", amountColor(enough));
    DisplayUtil::SetTextOutline(price.node(), "txt_1", enough ? engine::Color4B(0, 152, 184, 255) : engine::Color4B(143, 55, 55, 255), 1);
}

} // namespace

MODULE(StatueBuildModule, ModuleId::StatueBuild)
PANEL(StatueBuildModule, "csd/panel/statue_build.csb")
{
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr("statue_title"));
    for (int tab = 1; const Kind& kind : kKinds) {
        tabButton(tab).text("txt", kind.label);
        tabButton(tab++).visible("icon_notice", false);
    }
    content.text("txt_msg", "statue_place_info2");
    for (size_t slot = 1; slot <= kSlots; ++slot) DisplayUtil::PauseNodeAnimation(content.node(engine::format("node_%d", slot)), 0);
}

void StatueBuildModule::show()
{
    if (m_nTabIndex == 0) showTab(getCanBuildTab());
    TabsPanelModule::show();
}

void StatueBuildModule::updateView()
{
    updateRes();
    Statues::showCount(content());
    const std::vector<const ConfBuyDeco*> offers = getStatuesByType(m_nTabIndex);
    for (size_t i = 0; i < kSlots; ++i) {
        const std::string path = engine::format("node_%d", i + 1);
        const bool offered = i < offers.size() && rowOf<ConfDeco>(offers[i]->sn);
        content().visible(path, offered);
        if (offered) showStatueItem(content().part(path), *offers[i]);
    }
}

void StatueBuildModule::showStatueItem(const PanelPart& slot, const ConfBuyDeco& offer)
{
    const int32_t sn = offer.sn;
    const ConfDeco& statue = *rowOf<ConfDeco>(sn);
    const bool enough = isAffordable(&offer);
    const PanelPart card = slot.part("node_content");
    content().plain("txt_title", statue.infoDesc);
    card.plain("txt_name", statue.name);
    card.plain("txt_time", timeText(offer.upgradeTime));
    showPrice(card.part("node_res"), offer, enough);
    Statues::placeStatue(card, statue, placingOf(statue));
    const auto buy = [this, node = engine::WeakPtr(slot.node()), sn, enough] { onBuyStatue(node, sn, enough); };
    card.click("btn_1", buy, MsgId::CSBuyMonument);
    card.click("btn_desc", [sn] { Statues::showEffects(rowOf<ConfDeco>(sn)); });
    card.visible("bg_cover", !enough);
    if (!enough) DisplayUtil::setToTop(card.node("bg_cover"));
}

// Also without the metal: the server says what is missing.
void StatueBuildModule::onBuyStatue(engine::Node* slot, int32_t sn, bool enough)
{
    DisplayUtil::PlayNodeAnimationByName(slot, "click", false);
    MonumentCSHelper::CSBuyMonument(sn);
    if (!enough) return;
    City* city = City::shown();
    if (const BuildingUnit* factory = city ? city->getBuildingByType(BuildingType::Titanium) : nullptr)
        city->moveToPos(factory->getMapPosition());
    remove();
}

} // namespace varn
