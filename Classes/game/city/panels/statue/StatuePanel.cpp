#include "game/city/panels/statue/StatuePanel.h"

#include "engine/base/Log.h"
#include "game/animation/ActorAnimation.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfItem.h"
#include "game/config/ConfSparAttribute.h"
#include "game/config/ConfSparEffect.h"
#include "game/config/ConfSparItemDraworder.h"
#include "game/core/audio/AudioManager.h"
#include "game/model/BufferModel.h"
#include "game/model/ItemModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelPictures.h"

#include <city.pb.h>

namespace varn {

bool SparResTipModule::init() { return loadLayout("SparResTipModule", "csd/panel/statue_build_res_tips.csb"); }

void SparResTipModule::show()
{
    AudioManager::playPanelOpen();
    TouchPopup::show();
}

void SparResTipModule::updateView(const engine::Vec2& entry, int32_t itemSn)
{
    constexpr float kAbove = 20, kLeftmost = 50, kRightmost = 850;
    const PanelPart tip = content();
    if (const engine::Node* ground = tip.node("bg"))
        tip.node()->setPosition(std::clamp(entry.x - ground->contentSize().width / 2, kLeftmost, kRightmost), entry.y + kAbove);
    const auto* item = rowOf<ConfItem>(itemSn);
    if (!item) return;
    tip.plain("txt_name", item->name);
    tip.fitted("txt_tips", item->itemDesc);
}

namespace Statues {

namespace {

void onResTip(engine::Node& entry, int32_t itemSn, const char* owner)
{
    auto* tip = engine::make<SparResTipModule>();
    if (!tip) return engine::log("[%s] create SparResTipModule node of failed!!!", owner);
    entry.parent()->addChild(tip);
    tip->show();
    tip->updateView(entry.position(), itemSn);
}

} // namespace

TitaniumData* factory() { return dynamic_cast<TitaniumData*>(MainCityModel::Instance()->getBuildingDataByType(BuildingType::Titanium)); }

const ConfDeco* inFactory() { return factory() ? rowOf<ConfDeco>(factory()->monumentId) : nullptr; }

int32_t limit()
{
    const BuildingData* building = MainCityModel::Instance()->getBuildingDataByType(BuildingType::Titanium);
    const auto* row = building ? rowOf<ConfBuilding>(building->confid) : nullptr;
    const int32_t bonus = BufferModel::Instance()->getBuffInfoByType(BuffClass::Player, BuffEffect::StatuePlaces).addvalue();
    return saturated(int64_t{row ? static_cast<int32_t>(row->statueMaxNum) : 0} + std::max(bonus, 0));
}

void showMetals(const PanelPart& content, const char* owner)
{
    DisplayUtil::SetAllChildrenVisible(content.node("node_res"), false);
    std::vector<const ConfSparItemDraworder*> metals;
    for (const auto& [sn, row] : ConfSparItemDraworder::m_rows) metals.push_back(&row);
    std::ranges::stable_sort(metals, {}, &ConfSparItemDraworder::draworder);
    for (size_t i = 0; i < metals.size(); ++i) {
        const PanelPart entry = content.part(engine::format("node_res.node_%d", i + 1));
        if (!entry.node()) return;
        entry.node()->setVisible(true);
        const int32_t sn = metals[i]->sn;
        if (!rowOf<ConfItem>(sn)) continue;
        DisplayUtil::PauseNodeAnimation(entry.node(), 0);
        entry.image("img_res", itemIcon(sn));
        entry.fitted("txt_res", std::to_string(ItemModel::Instance()->getItemNumBySnId(sn, false)));
        entry.click("btn_1", [node = engine::WeakPtr(entry.node()), sn, owner] {
            if (node && node->parent()) onResTip(*node, sn, owner);
        });
    }
}

void showCount(const PanelPart& content)
{
    content.format("txt_count", "statue_place_info", MainCityModel::Instance()->getDecoNum(), limit());
}

engine::Node* placeStatue(const PanelPart& card, const ConfDeco& statue, const Placing& placing)
{
    ActorAnimation* picture = placeActor(card.node("img_photo"), statue.buildingCsdImage, placing);
    if (picture) picture->setName("spar_node");
    return picture;
}

void showLarge(const PanelPart& content, const ConfDeco& statue)
{
    constexpr float kScaleOfKind[] = {0.85f, 1, 1, 0.75f};
    Placing placing;
    if (const size_t kind = static_cast<size_t>(statue.buildingType2) - 1; kind < std::size(kScaleOfKind))
        placing.scale = {kScaleOfKind[kind], kScaleOfKind[kind]};
    content.plain("txt_name", statue.name);
    if (!placeStatue(content, statue, placing)) return;
    for (const char* path : {"statue_light_1", "statue_light_2", "statue_light_3"}) DisplayUtil::setToTop(content.node(path));
}

void showEffects(const ConfDeco* statue)
{
    if (!statue) return;
    const LangManager& texts = *LangManager::Instance();
    std::string text;
    int effects = 0;
    for (const auto& [sn, attribute] : ConfSparAttribute::m_rows) {
        if (attribute.miracleID != statue->sn) continue;
        const auto* effect = firstRow<ConfSparEffect>([id = attribute.effectId](const ConfSparEffect& row) { return row.effectId == id; });
        if (!effect) continue;
        text += effect->desc + "\n";
        ++effects;
    }
    if (effects > 1) text += texts.getStr("statue_help_msg");
    ModuleManager::Instance()->showTipInfoModule(statue->name, text, texts.getStr("ok"), nullptr);
}

} // namespace Statues

} // namespace varn
