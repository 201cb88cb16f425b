// One-call openers of the module manager: dialogs, waiting for the server, loading screens, the way out of the
// game, and panels that want to be told what to show.
#include "engine/script/Binder.h"
#include "game/config/ConfActor.h"
#include "game/config/ModuleId.h"
#include "game/core/app/Game.h"
#include "game/ui/SavedPassword.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/StringUtil.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/script/FuncRef.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/SettingModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/CustomMsgHelper.h"
#include "game/ui/CityOverlay.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/WaitUIModule.h"
#include "game/ui/dialogs/TipsNoticeModule.h"
#include "game/ui/dialogs/TipsPanelAskModule.h"
#include "game/ui/dialogs/TipsPanelInfoModule.h"
#include "game/ui/dialogs/TipsPanelTradeResModule.h"
#include "game/ui/dialogs/TipsPanelTradeWorldbox.h"
#include "game/ui/dialogs/TipsPopupNotice.h"
#include "game/ui/dialogs/UnreadMessages.h"

namespace varn {

// ---- Dialogs

template <class Dialog>
Dialog* ModuleManager::open(ModuleType type)
{
    // The sound comes before the attempt, so it plays even if no dialog follows. The cast gives
    // null both when showModule() returns null and when the module is of another class than
    // `Dialog`, so callers must check.
    AudioManager::playPanelOpen();
    return dynamic_cast<Dialog*>(showModule(type));
}

// Shared last step of the dialogs: takes what open() returned, lets `fill` set the content, then
// hands over the two answers. `fill` runs before this returns, so the callers' lambdas may capture
// their parameters by reference.
template <class Dialog, class Fill>
static Dialog* filled(Dialog* dialog, std::function<void()> yes, std::function<void()> no, Fill fill)
{
    // Passing null on lets callers nest open() in the call without a check. Neither answer is run
    // then.
    if (!dialog) return nullptr;
    fill(*dialog);
    dialog->setCallbacks(std::move(yes), std::move(no));
    return dialog;
}

void ModuleManager::showNotice(Text text, const engine::Color3B& color) { TipsPopupNotice::ShowNotice(text, color); }

TipsPanelAskModule* ModuleManager::showTipAskModule(Text title, Text text, Text extra, Text yesLabel, Text noLabel, Callback yes,
                                                    Callback no, engine::Node*)
{
    return filled(open<TipsPanelAskModule>(ModuleId::AskDialog), std::move(yes), std::move(no),
                  [&](auto& dialog) { dialog.setContentText(title, text, extra, yesLabel, noLabel); });
}

// Differs from showTipAskModule() only in the dialog's class and its module id. The last parameter
// is ignored in both.
TipsPanelAskModule2* ModuleManager::showTipAskModule2(Text title, Text text, Text extra, Text yesLabel, Text noLabel, Callback yes,
                                                      Callback no, engine::Node*)
{
    return filled(open<TipsPanelAskModule2>(ModuleId::SecondAskDialog), std::move(yes), std::move(no),
                  [&](auto& dialog) { dialog.setContentText(title, text, extra, yesLabel, noLabel); });
}

TipsPanelInfoModule* ModuleManager::showTipInfoModule(Text title, Text text, Text buttonLabel, Callback callback)
{
    AudioManager::playPanelOpen();
    // The message goes to UnreadMessages and not through showModule(), so the result is whatever
    // add() gives back for it.
    return UnreadMessages::Instance()->add({title, text, buttonLabel, std::move(callback)});
}

SpecialTipsPanelInfoModule* ModuleManager::showSpecialTipInfoModule(Text title, Text text, Text buttonLabel, Callback callback)
{
    AudioManager::playPanelOpen();
    // Created here and put on the top layer by hand. showModule() has no part in it, so this
    // dialog has no ModuleId to be found or removed by.
    auto* dialog = SpecialTipsPanelInfoModule::create();
    if (!dialog) return nullptr;
    DisplayUtil::setToTop(dialog);
    DisplayUtil::AddChild(LayerManager::TopLayer(), dialog);
    dialog->setContentText(title, text, buttonLabel, std::move(callback));
    return dialog;
}

TipsNoticeModule* ModuleManager::showNoticeModule(Text title, Text text, Text buttonLabel, Callback callback)
{
    // `callback` is needed twice, as the yes answer and inside the fill, so it is copied. Moving
    // it into the first would leave the fill an empty one, because the fill runs later.
    return filled(open<TipsNoticeModule>(ModuleId::NoticeDialog), callback, nullptr,
                  [&](auto& dialog) { dialog.setContentText(title, text, buttonLabel, callback); });
}

TipsPanelTradeModule* ModuleManager::showTipsTradeModule(Text title, Text tips, Text cost, Callback confirm, Callback cancel)
{
    // With such questions turned off, the answer counts as yes: `confirm` runs before this returns
    // and no dialog opens. Null therefore doesn't mean that nothing was done. The remembered trade
    // dialog stays as it was.
    if (!SettingModel::Instance()->isConsumeConfirm()) {
        if (confirm) confirm();
        return nullptr;
    }
    auto* dialog = filled(open<TipsPanelTradeModule>(ModuleId::TradeDialog), std::move(confirm), std::move(cancel), [&](auto& opened) {
        opened.setContentText(title, tips, cost);
    });
    // Remembered for getTipsPanelTradeModule(), which the scripts also call. If the dialog didn't
    // open, this stores null and so forgets the one before.
    setTipsPanelTradeModule(dialog);
    return dialog;
}

TipsPanelTradeModule* ModuleManager::getTipsPanelTradeModule() const { return dynamic_cast<TipsPanelTradeModule*>(m_tradeDialog.get()); }
void ModuleManager::setTipsPanelTradeModule(TipsPanelTradeModule* module) { m_tradeDialog = module; }

TipsPanelTradeResModule* ModuleManager::showTipsTradeResModule(const std::vector<ResPair>& resources, Callback confirm, Callback cancel,
                                                               bool exchange)
{
    // Same shortcut as in showTipsTradeModule(): `confirm` may already have run when the caller
    // gets null.
    if (!SettingModel::Instance()->isConsumeConfirm()) {
        if (confirm) confirm();
        return nullptr;
    }
    return filled(open<TipsPanelTradeResModule>(ModuleId::TradeResDialog), std::move(confirm), std::move(cancel), [&](auto& dialog) {
        dialog.setExchange(exchange);
        dialog.setResData(resources);
    });
}

TipsPanelTradeResModule* ModuleManager::showTipsTradeResModule(const ItemPairs& items, Callback confirm, Callback cancel)
{
    // Unlike the overload for resources, this one doesn't look at isConsumeConfirm(), so the
    // player is asked about items even with such questions turned off. showTipsResModule() does
    // the same.
    return filled(open<TipsPanelTradeResModule>(ModuleId::TradeResDialog), std::move(confirm), std::move(cancel),
                  [&](auto& dialog) { dialog.setItemData(items); });
}

TipsPanelTradeResModule* ModuleManager::showTipsResModule(const ItemPairs& items, Text title, Callback confirm, Callback cancel)
{
    return filled(open<TipsPanelTradeResModule>(ModuleId::TradeResDialog), std::move(confirm), std::move(cancel), [&](auto& dialog) {
        dialog.setTitleAndItems(title, items);
        dialog.setYesLabel(LangManager::Instance()->getStr("ok"));
    });
}

TipsPanelTradeWorldbox* ModuleManager::showTipsTradeWorldBox(const std::shared_ptr<const WorldBox>& box, Callback confirm, Callback open)
{
    // The parameter `open` hides the member template of that name, hence `this->`. It is handed
    // over in the place of the no answer, so the second callback here is an action of its own and
    // not a refusal.
    return filled(this->open<TipsPanelTradeWorldbox>(ModuleId::WorldBoxDialog), std::move(confirm), std::move(open),
                  [&](auto& dialog) { dialog.setContentText(box); });
}

TipsPanelWorldboxBagOpen* ModuleManager::showTipsWorldBoxBagOpen(const msg::DBoxStore& box, Callback confirm, Callback open)
{
    return filled(this->open<TipsPanelWorldboxBagOpen>(ModuleId::StoredBoxDialog), std::move(confirm), std::move(open),
                  [&](auto& dialog) { dialog.setContentText(box); });
}

// ---- Waiting for the server

void ModuleManager::showWaitModule(int id, Callback callback, float delay, float timeout)
{
    // If the wait module can't be shown, `callback` is dropped without being run.
    if (auto* wait = dynamic_cast<WaitUIModule*>(showModule(ModuleId::Wait))) wait->setParam(id, std::move(callback), delay, timeout);
}

void ModuleManager::showWaitModuleByNetFunc(Callback request, int id, float delay, float timeout, bool)
{
    // Without a request there is nothing to wait for, so the wait module must not appear either.
    if (!request) return;
    // Shown before the request is made, so that it is already up if the answer comes while
    // request() is still running. The trailing bool parameter is ignored.
    showWaitModule(id, nullptr, delay, timeout);
    request();
}

BaseUIModule* ModuleManager::showModule(ModuleType type, Callback request, int id, float delay, float timeout)
{
    // Without a request the module opens at once and is returned. With one, the result is null
    // even when all goes well, because the module is opened later by the wait module's callback.
    if (!request) return showModule(type);
    // The callback holds only the type and asks Instance() again when it runs, so it doesn't
    // depend on `this`.
    showWaitModule(id, [type] { Instance()->showModule(type); }, delay, timeout);
    request();
    return nullptr;
}

void ModuleManager::showDeepReleaseLoading(Callback front, Callback tail, int fromType, int toType)
{
    // Nothing is shown from here: listeners to this event do the work. They get the two callbacks
    // wrapped by FuncRef and find each value by its name in the table, so the names must match on
    // both sides.
    ScriptEventManager::Instance()->dispatchEvent(
        "showDeepReleaseLoading",
        {{"frontFuncRef", FuncRef::value(std::move(front))},
         {"tailFuncRef", FuncRef::value(std::move(tail))},
         {"fromType", fromType},
         {"toType", toType}});
}

void ModuleManager::cleanDatas()
{
    constexpr float kLongest = 5;
    // The wait module goes up first and the disconnect comes last, after the player's tips, the
    // saved password and the guild war data have been cleared. The wait has no callback, starts
    // without delay and has a timeout of 5.
    Instance()->showWaitModule(0, nullptr, 0, kLongest);
    PlayerModel::Instance()->clearGameTips();
    clearSavedPassword();
    GuildWarModel::Instance()->reset();
    Game::Instance()->reqDisconnect(Game::DisconnectQuietly);
}

// ---- Panels that are told what to show

void ModuleManager::showArmyProduce(int64_t buildingId)
{
    // Opened first, because the panel can only hear the event once it exists. Both troop panels
    // are told through the same event, and the module id in it says which one is meant. If the
    // panel didn't open, nothing is sent.
    if (showModule(ModuleId::SoldierTraining)) ResponderManager::dispatch(Event::TroopPanelAsked, ModuleId::SoldierTraining, buildingId);
}

void ModuleManager::showArmyProduceChange(int64_t buildingId, bool)
{
    if (showModule(ModuleId::SoldierChange)) ResponderManager::dispatch(Event::TroopPanelAsked, ModuleId::SoldierChange, buildingId);
}

BaseUIModule* ModuleManager::getBuildingInfoModule()
{
    // Null both without a city overlay and when the overlay has no such module. The two methods
    // below likewise do nothing without an overlay.
    return CityOverlay::shown() ? CityOverlay::shown()->getBuildingInfoModule() : nullptr;
}

void ModuleManager::showBuildingBuildMenu()
{
    if (CityOverlay* overlay = CityOverlay::shown()) overlay->showBuildingBuildMenu();
}

void ModuleManager::showBuildingInfoModule(bool shown)
{
    if (CityOverlay* overlay = CityOverlay::shown()) overlay->showBuildingInfoModule(shown);
}

void ModuleManager::playBattleReport(Text reportId, Text url) { CustomMsgHelper::CSBattleReview(StringUtil::ParseI64(reportId, 0), url); }

// ---- For the scripts

namespace {

using MaybeCallback = std::optional<ModuleManager::Callback>;
using MaybeSeconds = std::optional<float>;

// For scripts that name no times.
constexpr float kWaitDelay = 0, kWaitTimeout = 5;

} // namespace

// Binds the methods for scripts when this object is built at program start. Methods whose
// arguments scripts must give in full are bound directly; the lambdas stand in where some may be
// left out.
static const auto shortcutBinding =
    engine::ScriptClass<ModuleManager>("varnui", "varn.ModuleManager")
        .fn<[](ModuleManager& self, ModuleType type, MaybeCallback request, std::optional<int> id, MaybeSeconds delay,
               MaybeSeconds timeout) {
            // A script that gives only the type passes a null request, so the module opens at once
            // and the other defaults go unused. With only a request added, the id is 0, the delay
            // 0 and the timeout 5.
            return self.showModule(
                type, request.value_or(nullptr), id.value_or(0), delay.value_or(kWaitDelay), timeout.value_or(kWaitTimeout));
        }>("showModule")
        .fn<&ModuleManager::showNotice>("showNotice")
        .fn<&ModuleManager::getTipsPanelTradeModule>("getTipsPanelTradeModule")
        .fn<&ModuleManager::setTipsPanelTradeModule>("setTipsPanelTradeModule")
        .fn<[](ModuleManager& self, int id, MaybeCallback callback, MaybeSeconds delay, MaybeSeconds timeout) {
            self.showWaitModule(id, callback.value_or(nullptr), delay.value_or(kWaitDelay), timeout.value_or(kWaitTimeout));
        }>("showWaitModule")
        .fn<[](ModuleManager& self, ModuleManager::Callback request, std::optional<int> id, MaybeSeconds delay, MaybeSeconds timeout,
               std::optional<bool>) {
            // The last argument is accepted from scripts but not passed on.
            self.showWaitModuleByNetFunc(std::move(request), id.value_or(0), delay.value_or(kWaitDelay), timeout.value_or(kWaitTimeout));
        }>("showWaitModuleByNetFunc")
        .fn<&ModuleManager::showDeepReleaseLoading>("showDeepReleaseLoading")
        .fn<&ModuleManager::cleanDatas>("cleanDatas")
        .fn<&ModuleManager::showTechUpgradeModule>("showTechUpgradeModule")
        .fn<&ModuleManager::showArmyProduce>("showArmyProduce")
        .fn<&ModuleManager::showArmyProduceChange>("showArmyProduceChange")
        .fn<&ModuleManager::getBuildingInfoModule>("getBuildingInfoModule")
        .fn<&ModuleManager::showBuildingBuildMenu>("showBuildingBuildMenu")
        .fn<&ModuleManager::showBuildingInfoModule>("showBuildingInfoModule")
        .fn<&ModuleManager::createTechItem>("createTechItem")
        .fn<&ModuleManager::playBattleReport>("playBattleReport");

} // namespace varn
