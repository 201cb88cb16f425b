#include "game/panels/ItemUtil.h"

#include "engine/script/Binder.h"
#include "game/config/ConfBuildingItemUse.h"
#include "game/config/ConfInvadeMatchItem.h"
#include "game/config/ConfItem.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/ItemModel.h"
#include "game/model/city/CityView.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/ItemCSHelper.h"
#include "game/ui/PanelKit.h"

#include <shared.pb.h>

namespace varn {

namespace {

// "buildingState" of a row of ConfBuildingItemUse.
int32_t stateOf(int32_t countdowns)
{
    constexpr int32_t kAtWork = 1, kIdle = 2, kResearching = 3, kThirdResearchLine = 0x100;
    if (countdowns & (CountdownType::Research | CountdownType::GoldenResearch | kThirdResearchLine)) return kResearching;
    return countdowns & CountdownType::Build ? kAtWork : kIdle;
}

bool heldOf(const std::vector<int32_t>& sns, ItemUtil::Items& out)
{
    out.clear();
    for (const auto& [id, stack] : ItemModel::Instance()->getItems())
        if (std::find(sns.begin(), sns.end(), stack->sn()) != sns.end()) out.push_back(*stack);
    return !sns.empty();
}

engine::ScriptValue usableItems(bool can, const ItemUtil::Items& stacks)
{
    engine::ScriptArray tables;
    for (const msg::DItem& stack : stacks)
        tables.emplace_back(engine::ScriptDict{
            {"sn", stack.sn()},
            {"num", stack.num()},
            {"bind", stack.bind()},
            {"type", stack.type()},
            {"position", stack.position()},
            {"combat", stack.combat()},
            {"param", stack.param()},
            {"itemId", std::to_string(stack.itemid())},
            {"unitID", std::to_string(stack.unitid())}});
    return engine::ScriptDict{{"isCan", can}, {"itemsData", tables}};
}

} // namespace

std::string ItemUtil::getResIcon(int32_t currency) { return currencyIcon(currency); }
std::string ItemUtil::getItemIcon(int32_t sn) { return itemIcon(sn); }

std::string ItemUtil::pictureOf(const ConfItem& item)
{
    return item.iconId + (DisplayUtil::IsImageExist(item.iconId + ".jpg") ? ".jpg" : ".png");
}

int32_t ItemUtil::currencyOf(int32_t resourceKind)
{
    constexpr int32_t kSeaGold = 119, kSeaOil = 120;
    if (resourceKind == kSeaGold) return CurrencyType::SeaGold;
    if (resourceKind == kSeaOil) return CurrencyType::SeaOil;
    return resourceKind;
}

std::pair<int32_t, int32_t> ItemUtil::placeInList(const msg::DItem& stack)
{
    const auto* row = rowOf<ConfItem>(stack.sn());
    return {row ? row->sequenceNumber : 0, stack.num()};
}

bool ItemUtil::getCanUseItems(int32_t buildingType, int32_t countdowns, Items& out)
{
    std::vector<int32_t> sns;
    for (const auto& [sn, row] : ConfBuildingItemUse::m_rows)
        if (row.buildingState == stateOf(countdowns) && std::count(row.buildingType.begin(), row.buildingType.end(), buildingType) > 0)
            sns.push_back(sn);
    return heldOf(sns, out);
}

bool ItemUtil::getCanUseItems(Items& out)
{
    const ShownBuilding selected = CityView::building(MainCityModel::Instance()->getCurrentSelectBuilding());
    return getCanUseItems(selected.type, selected.countdowns, out);
}

bool ItemUtil::getWorldSpeedUpItems(Items& out)
{
    std::vector<int32_t> sns;
    for (const auto& [sn, row] : ConfInvadeMatchItem::m_rows) sns.push_back(sn);
    return heldOf(sns, out);
}

void ItemUtil::useItem(int32_t id) { ItemCSHelper::CSItemUse(id, 1, 1, ""); }

static const auto binding =
    engine::ScriptClass<ItemUtil>("varnmanual", "varn.ItemUtil")
        .fn<&ItemUtil::getResIcon>("getResIcon")
        .fn<&ItemUtil::getItemIcon>("getItemIcon")
        .fn<[] {
            ItemUtil::Items stacks;
            return usableItems(ItemUtil::getCanUseItems(stacks), stacks);
        },
            [](int32_t buildingType, int32_t countdowns) {
                ItemUtil::Items stacks;
                return usableItems(ItemUtil::getCanUseItems(buildingType, countdowns, stacks), stacks);
            }>("getCanUseItems")
        .fn<&ItemUtil::useItem>("useItem");

} // namespace varn
