#include "game/city/panels/bag/BagDeeds.h"

#include "game/config/ConfGiftResource.h"
#include "game/config/ConfItem.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/ItemCSHelper.h"
#include "game/panels/ItemUtil.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

constexpr int32_t kGivesResources = 1; // "func" of an item's row

// Both are 0 for what is not kept in stores.
struct Store {
    int64_t capacity = 0;
    int64_t held = 0;
    bool takes(int64_t gain) const { return held + gain <= capacity; }
};

Store storeOf(int32_t resourceKind)
{
    const int32_t currency = ItemUtil::currencyOf(resourceKind);
    const bool atSea = currency != resourceKind;
    if (!atSea && (currency < CurrencyType::Gold || currency > CurrencyType::Power)) return {};
    return {MainCityModel::Instance()->getResMax(currency), PlayerModel::Instance()->getStock(currency).value_or(0)};
}

void askToWaste(std::function<void()> yes)
{
    const LangManager& texts = *LangManager::Instance();
    askYesNo(texts.getStr("bag_tip_use_title"), texts.getStr("bag_tip_use_content"), std::move(yes));
}

} // namespace

void useFromBag(int64_t stack, int32_t sn, int32_t count, std::function<void()> sent)
{
    const auto* item = rowOf<ConfItem>(sn);
    if (!item) return;
    const auto use = [stack, count, sent = std::move(sent)] {
        ItemCSHelper::CSItemUse(stack, count, 0, "");
        if (sent) sent();
    };
    if (item->func != kGivesResources) return use();
    const auto* gift = rowOf<ConfGiftResource>(sn);
    if (!gift) return;
    const Store store = storeOf(gift->resourceType);
    if (store.capacity == 0 || store.takes(int64_t{gift->count} * count)) use();
    else if (store.held < store.capacity) askToWaste(use);
    else notify("bag_tip_cannot_use");
}

void sellFromBag(int64_t stack, int32_t sn)
{
    const auto* item = rowOf<ConfItem>(sn);
    if (!item) return;
    const auto sell = [stack] { ItemCSHelper::CSItemBagSell(stack, 1); };
    if (storeOf(item->resourceType).takes(item->amount)) sell();
    else askToWaste(sell);
}

} // namespace varn
