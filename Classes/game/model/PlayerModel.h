// The logged-in player: the record that the server keeps current, and what the player can pay.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/event/RunningTime.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>

namespace varn::msg {
class DCharacter;
class DHuman;
class DInitDataStage;
class SCHumanRecord;
class SCQueryCharactersResult;
} // namespace varn::msg

namespace varn {

class ConfActor;
class ConfBuilding;
class ConfSceneObject;
class ConfShopItem;
class ConfTech;

class PlayerModel : public Singleton<PlayerModel>, public IProcess {
public:
    // Tips and counters of one module. A tip of 1 is still to be shown.
    struct TipsMoudle {
        bool state = true;
        std::map<int32_t, int32_t> m_mapTips;
        std::map<int32_t, int32_t> m_mapDatas;
    };

    PlayerModel();
    ~PlayerModel() override;
    // Before another login; the record stays until the next one comes.
    void reset();

    // ---- The record
    const msg::DHuman& getHuman() const { return *m_human; }
    msg::DHuman& getMutableHuman() { return *m_human; }
    // After a login. Another player than before finds no chat, no mails and no marked items of the last one.
    void setHuman(const msg::DHuman& human);
    void changeHuman(const msg::DHuman& change);
    bool isHumanDataReady() const { return m_ready; }
    void setInitDataStage(const msg::DInitDataStage& stage);
    msg::DInitDataStage& getMutableInitDataStage() { return *m_stage; }
    void saveRoleList(const msg::SCQueryCharactersResult& message);
    std::vector<std::shared_ptr<msg::DCharacter>>& getRoles() { return m_roles; }
    // The record says what is left of the paid VIP time.
    void process(float dt) override;

    PROPERTY(bool, EnterScene, false)
    bool getPaymentLock() const { return m_paymentLock; }
    void setPaymentLock(bool locked);
    PROPERTY(std::string, ContactUs, {})
    PROPERTY(int32_t, MyArenaRank, 0)
    // Chosen in the panel of head images and not confirmed yet; 0 = none.
    PROPERTY(int32_t, SelectedHeadImg, 0)
    // What the last change of the player brought and nobody has shown yet.
    PROPERTY(int64_t, ExpGain, 0)

    // ---- Heads, flags, offices
    void saveBuyHeadImg(const msg::SCHumanRecord& message);
    // True when it still has to be bought.
    bool isBuyHeadImg(int32_t id) const { return !m_headImages.contains(id); }
    std::string getCountryFlag(const std::string& code);
    // Whether the league office may manage the league; below 0 stands for the player's own.
    bool doJob1AndJob2(GuildJob role) const;

    // ---- Tips and counters of modules. Key -1 stands for the module as a whole.
    int32_t getGameTips(int32_t module, int32_t key = -1);
    void setGameTips(int32_t module, int32_t key, int32_t tip);
    void setGameTips(int32_t module, const TipsMoudle& record) { m_tips.try_emplace(module, record); }
    int32_t getGameModuleTip(int32_t module);
    void setGameDatas(int32_t module, int32_t key, int32_t value) { m_tips[module].m_mapDatas[key] = value; }
    const TipsMoudle* getGameDatas(int32_t module) const;
    void clearGameTips() { m_tips.clear(); }

    // ---- What the player can pay. Amounts below 1 and kinds without a stock always can be.
    // Nothing for a kind without a stock; of load what is free.
    std::optional<int64_t> getStock(int32_t currency) const;
    // Within 32 bits. Challenge points count as none.
    int32_t getResByType(int32_t currency) const;
    bool isCurrencyEnough(int32_t currency, int64_t amount) const;
    ResPair getCurrencyLackAmount(int32_t currency, int64_t amount) const;
    ResPair getCurrencyLackAmountAll(int32_t currency, int64_t amount) const;
    bool checkBuildingResEnough(const ConfBuilding* row, int32_t currency) const;
    bool checkShopResEnough(const ConfShopItem* row, int32_t currency) const;
    bool isBuildingResourceEnough(const ConfBuilding* row) const;
    bool isTechResourceEnough(const ConfTech* row) const;
    bool isShopResourceEnough(const ConfShopItem* row) const;
    bool isRemoveResourceEnough(const ConfSceneObject* row) const;
    // With `replaced`, units of another type give their cost back.
    bool isBuildActorResEnough(const ConfActor* unit, int32_t count, const ConfActor* replaced, int32_t replacedCount) const;
    bool isResEnoughForAllActor() const { return true; }
    ResPair getAllActorRes() const { return {0, 0}; }
    // The first resource that is missing, or -1.
    int32_t getNotEnoughResType(const ConfBuilding* row) const;

    // What is missing.
    std::vector<ResPair> getNotEnoughRes(const ConfBuilding* row, int32_t count) const;
    std::vector<ResPair> getNotEnoughRes(const ConfTech* row) const;
    std::vector<ResPair> getNotEnoughRes(const ConfShopItem* row) const;
    std::vector<ResPair> getNotEnoughRes(const ConfSceneObject* row) const;
    std::vector<ResPair> getNotEnoughRes(const ConfActor* unit, int32_t count, const ConfActor* replaced, int32_t replacedCount) const;

    // What it costs.
    std::vector<ResPair> getResPair(const ConfBuilding* row, int32_t count = 1) const;
    std::vector<ResPair> getResPair(const ConfShopItem* row) const;
    std::vector<ResPair> getResPair(const ConfTech* row) const;
    std::vector<ResPair> getResPair(const ConfActor* row) const;
    // Only when the player can pay it.
    std::vector<ResPair> getResPair(const ConfSceneObject* row) const;

    // Whether half of it, which a cancelled upgrade gives back, overflows a storage.
    bool isNotEnoughSpace(const std::vector<ResPair>& pairs) const;
    // Whether the first of them is more than its storage holds at all.
    bool notEnoughSpace(const std::vector<ResPair>& pairs) const;

private:
    std::unique_ptr<msg::DHuman> m_human;
    std::unique_ptr<msg::DInitDataStage> m_stage;
    std::vector<std::shared_ptr<msg::DCharacter>> m_roles;
    std::unordered_set<int32_t> m_headImages;
    std::unordered_map<std::string, std::string> m_flags;
    std::map<int32_t, TipsMoudle> m_tips;
    RunningTime m_vipTime;
    bool m_ready = false;
    bool m_paymentLock = false;
};

} // namespace varn
