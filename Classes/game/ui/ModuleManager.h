// The one registry of the modules on screen: shows, layers, hides and removes them by type.
//
// ModuleFactory.h has the kinds of modules; scripts push those of their own. They make the modules too: showModule() asks them
// for one that is not there yet. While a full-screen view is up, everything behind it is hidden; when it goes, what it hid
// comes back.
#pragma once

#include "engine/base/Color.h"
#include "game/core/base/Singleton.h"
#include "game/ui/BaseUIModule.h"

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace varn::msg {
class DBoxStore;
} // namespace varn::msg

namespace varn {

class BuildingInfoModule;
class SpecialTipsPanelInfoModule;
class TechItem;
class TipsPanelAskModule;
class TipsPanelAskModule2;
class TipsPanelInfoModule;
class TipsNoticeModule;
class TipsPanelTradeModule;
class TipsPanelTradeResModule;
class TipsPanelTradeWorldbox;
class TipsPanelWorldboxBagOpen;
struct ItemPair;
struct ResPair;
struct WorldBox;

enum class ModuleBelongType : int32_t { Scene = 0, Special = 1, Normal = 2, NotRemoved = 3, View = 4, Kept = 5 };

class ModuleManager : public Singleton<ModuleManager> {
public:
    using Callback = std::function<void()>;
    using Text = const std::string&;
    using ItemPairs = std::vector<ItemPair>;

    enum Face { NoFace = 0, CityFace = 1, WorldFace = 2 };

    ModuleManager();

    // ---- Registry
    void pushModuleType(ModuleType type, ModuleBelongType belong);
    ModuleBelongType getModuleTypeBelong(ModuleType type) const;
    BaseUIModule* getModule(ModuleType type) const;
    // The module as its class, or null.
    template <class T>
    T* get(ModuleType type) const
    {
        return dynamic_cast<T*>(getModule(type));
    }
    bool isModuleShow(ModuleType type) const;
    bool isHaveModuleShowOnMainFace() const;
    BaseUIModule* getSceneModule() const { return m_scene; }
    ModuleType getCurrentModule() const { return m_current; }
    ModuleType getPreModule() const { return m_previous; }
    int getFaceName() const { return m_face; }
    void exitGame() { m_exiting = true; }
    bool isExiting() const { return m_exiting; }

    // ---- Making; see ModuleFactory.h
    BaseUIModule* creatLogicModule(ModuleType type);
    BaseUIModule* createSceneModule(ModuleType type);
    BaseUIModule* createNORemoveModule(ModuleType type);

    // ---- Showing
    BaseUIModule* showModule(ModuleType type);
    // Only after the answer to a request has come.
    BaseUIModule* showModule(ModuleType type, Callback request, int id, float delay, float timeout);
    // Without a layer it comes to that of its kind.
    void addLogicModule(BaseUIModule* module, ModuleType type, engine::Layer* layer);
    void addSceneModule(BaseUIModule* module, ModuleType type, engine::Layer* layer);
    void showNORemoveModule(ModuleType type);
    void enterScene();

    // ---- Removing
    void removeModule(ModuleType type);
    void removeModuleIndex(ModuleType type);
    // All, or all but one.
    void removeNormalModules(std::optional<ModuleType> kept = {});
    void destorySpecialModule();
    void destoryNOTRemoveModule();
    void removeAllModules();
    // A module is dying: no slot may keep it.
    void forget(const BaseUIModule* module);
    // A module has left the stage and dies with this frame.
    void noteLeaving(BaseUIModule* module) { m_leaving.emplace_back(module); }

    // What lies uppermost takes one step back, whatever that means to it. False when there is nothing to go back from.
    bool goBack();

    // ---- What lies behind a view
    void hideBackModule();
    void showBackModule();
    void setNormalModulesVisible(bool visible);
    void removeViewModules();
    void updateWorldMainVisible(bool cityOnly);
    void onViewModuleRemove();

    // ---- Dialogs; each answers null when the dialog is not shown. Those that ask before something is spent do not
    // while the player has turned such questions off: then they confirm at once.
    void showNotice(Text text, const engine::Color3B& color);
    TipsPanelAskModule* showTipAskModule(Text title, Text text, Text extra, Text yesLabel, Text noLabel, Callback yes, Callback no,
                                         engine::Node* node = nullptr);
    TipsPanelAskModule2* showTipAskModule2(Text title, Text text, Text extra, Text yesLabel, Text noLabel, Callback yes, Callback no,
                                           engine::Node* node = nullptr);
    TipsPanelInfoModule* showTipInfoModule(Text title, Text text, Text buttonLabel, Callback callback);
    SpecialTipsPanelInfoModule* showSpecialTipInfoModule(Text title, Text text, Text buttonLabel, Callback callback);
    TipsNoticeModule* showNoticeModule(Text title, Text text, Text buttonLabel, Callback callback);
    TipsPanelTradeModule* showTipsTradeModule(Text title, Text tips, Text cost, Callback confirm, Callback cancel);
    TipsPanelTradeResModule* showTipsTradeResModule(const std::vector<ResPair>& resources, Callback confirm, Callback cancel,
                                                    bool exchange);
    TipsPanelTradeResModule* showTipsTradeResModule(const ItemPairs& items, Callback confirm, Callback cancel);
    TipsPanelTradeResModule* showTipsResModule(const ItemPairs& items, Text title, Callback confirm, Callback cancel);
    TipsPanelTradeWorldbox* showTipsTradeWorldBox(const std::shared_ptr<const WorldBox>& box, Callback confirm, Callback open);
    TipsPanelWorldboxBagOpen* showTipsWorldBoxBagOpen(const msg::DBoxStore& box, Callback confirm, Callback open);
    TipsPanelTradeModule* getTipsPanelTradeModule() const;
    void setTipsPanelTradeModule(TipsPanelTradeModule* module);

    // ---- Waiting for the server, and shortcuts to panels of other rooms
    void showWaitModule(int id, Callback callback, float delay, float timeout);
    void showWaitModuleByNetFunc(Callback request, int id, float delay, float timeout, bool unused = false);
    void showDeepReleaseLoading(Callback front, Callback tail, int fromType, int toType);
    static void cleanDatas();
    void showTechUpgradeModule(int techSn);
    void showArmyProduce(int64_t buildingId);
    void showArmyProduceChange(int64_t buildingId, bool full); // full or not, it looks the same
    BaseUIModule* getBuildingInfoModule();
    void showBuildingBuildMenu();
    void showBuildingInfoModule(bool shown);
    engine::Node* createTechItem(int techSn);
    void playBattleReport(Text reportId, Text url);

private:
    using Slot = engine::WeakPtr<BaseUIModule>;
    using Modules = std::map<ModuleType, Slot>;

    static BaseUIModule* find(const Modules& modules, ModuleType type);
    static void setShown(BaseUIModule* module, bool shown);
    template <class Dialog>
    Dialog* open(ModuleType type);
    engine::Layer* layerFor(ModuleType type, engine::Layer* chosen) const;
    void closeNormalModules(bool alsoViews, std::optional<ModuleType> kept = {});
    void removeSpecialModules();
    void announceLeavers();

    std::set<std::pair<ModuleType, ModuleBelongType>> m_belongs;
    Modules m_normal;
    Modules m_special;
    std::vector<ModuleType> m_hidden; // normal modules that the first view hid
    std::vector<Slot> m_leaving;
    Slot m_scene, m_world, m_worldUi, m_mainFace;
    Slot m_tradeDialog;
    ModuleType m_current = 0;
    ModuleType m_previous = 0;
    int m_face = NoFace;
    ModuleType m_view = 0; // that is up
    bool m_exiting = false;
};

} // namespace varn
