#include "game/model/PlayerModel.h"

#include "engine/base/Log.h"
#include "game/core/config/GameConfig.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ChatModel.h"
#include "game/model/MailModel.h"
#include "game/model/ModelEvents.h"

#include <account.pb.h>
#include <shared.pb.h>

namespace varn {

PlayerModel::PlayerModel() : m_human(std::make_unique<msg::DHuman>()), m_stage(std::make_unique<msg::DInitDataStage>()) {}
PlayerModel::~PlayerModel() = default;

void PlayerModel::reset()
{
    m_ready = false;
    m_roles.clear();
    m_EnterScene = false;
    m_paymentLock = false;
}

void PlayerModel::setHuman(const msg::DHuman& human)
{
    if (m_human->id() != 0 && m_human->id() != human.id()) {
        ChatModel::Instance()->forgetPlayer();
        MailModel::Instance()->forgetPlayer();
    }
    *m_human = human;
    m_ready = true;
    GameConfig* config = GameConfig::Instance();
    config->setDataSDKRoleid(std::to_string(human.id()));
    config->setDataSDKRolename(human.name());
    config->setDataSDKLevel(std::to_string(human.level()));
}

void PlayerModel::setInitDataStage(const msg::DInitDataStage& stage) { *m_stage = stage; }

void PlayerModel::saveRoleList(const msg::SCQueryCharactersResult& message)
{
    m_roles.clear();
    for (const msg::DCharacter& role : message.characters()) m_roles.push_back(std::make_shared<msg::DCharacter>(role));
}

void PlayerModel::setPaymentLock(bool locked)
{
    engine::log("[PlayerModel::setPaymentLock] %d", locked ? 1 : 0);
    m_paymentLock = locked;
}

void PlayerModel::saveBuyHeadImg(const msg::SCHumanRecord& message)
{
    m_headImages = {message.imageids().begin(), message.imageids().end()};
    ResponderManager::dispatch(Event::BoughtHeadImagesChanged);
}

bool PlayerModel::doJob1AndJob2(GuildJob role) const
{
    const GuildJob job = role < 0 ? m_human->unionrole() : role;
    return job >= 1 && job <= 3;
}

const PlayerModel::TipsMoudle* PlayerModel::getGameDatas(int32_t module) const
{
    const auto it = m_tips.find(module);
    return it == m_tips.end() ? nullptr : &it->second;
}

void PlayerModel::process(float) {}
std::string PlayerModel::getCountryFlag(const std::string&) { return {}; }
int32_t PlayerModel::getGameTips(int32_t, int32_t) { return {}; }
void PlayerModel::setGameTips(int32_t, int32_t, int32_t) {}
int32_t PlayerModel::getGameModuleTip(int32_t) { return {}; }
int32_t PlayerModel::getResByType(int32_t) const { return {}; }
bool PlayerModel::isCurrencyEnough(int32_t, int64_t) const { return {}; }
ResPair PlayerModel::getCurrencyLackAmount(int32_t, int64_t) const { return {}; }
ResPair PlayerModel::getCurrencyLackAmountAll(int32_t, int64_t) const { return {}; }
bool PlayerModel::checkBuildingResEnough(const ConfBuilding*, int32_t) const { return {}; }
bool PlayerModel::checkShopResEnough(const ConfShopItem*, int32_t) const { return {}; }
bool PlayerModel::isBuildingResourceEnough(const ConfBuilding*) const { return {}; }
bool PlayerModel::isTechResourceEnough(const ConfTech*) const { return {}; }
bool PlayerModel::isShopResourceEnough(const ConfShopItem*) const { return {}; }
bool PlayerModel::isRemoveResourceEnough(const ConfSceneObject*) const { return {}; }
bool PlayerModel::isBuildActorResEnough(const ConfActor*, int32_t, const ConfActor*, int32_t) const { return {}; }
int32_t PlayerModel::getNotEnoughResType(const ConfBuilding*) const { return {}; }
std::vector<ResPair> PlayerModel::getNotEnoughRes(const ConfBuilding*, int32_t) const { return {}; }
std::vector<ResPair> PlayerModel::getNotEnoughRes(const ConfTech*) const { return {}; }
std::vector<ResPair> PlayerModel::getNotEnoughRes(const ConfShopItem*) const { return {}; }
std::vector<ResPair> PlayerModel::getNotEnoughRes(const ConfSceneObject*) const { return {}; }
std::vector<ResPair> PlayerModel::getNotEnoughRes(const ConfActor*, int32_t, const ConfActor*, int32_t) const { return {}; }
std::vector<ResPair> PlayerModel::getResPair(const ConfBuilding*, int32_t) const { return {}; }
std::vector<ResPair> PlayerModel::getResPair(const ConfShopItem*) const { return {}; }
std::vector<ResPair> PlayerModel::getResPair(const ConfTech*) const { return {}; }
std::vector<ResPair> PlayerModel::getResPair(const ConfActor*) const { return {}; }
std::vector<ResPair> PlayerModel::getResPair(const ConfSceneObject*) const { return {}; }
bool PlayerModel::isNotEnoughSpace(const std::vector<ResPair>&) const { return {}; }
bool PlayerModel::notEnoughSpace(const std::vector<ResPair>&) const { return {}; }

} // namespace varn
