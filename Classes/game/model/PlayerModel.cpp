// The player's record, flags and tips; what the player can pay is in PlayerCosts.cpp.
#include "game/model/PlayerModel.h"

#include "engine/base/Log.h"
#include "game/config/ConfCountryFlag.h"
#include "game/config/DataManager.h"
#include "game/core/config/GameConfig.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/SettingModel.h"

#include <account.pb.h>
#include <profile.pb.h>
#include <session.pb.h>
#include <shared.pb.h>

#include <algorithm>

namespace varn {

// Both messages exist from the start, so the getters can dereference them before a login.
PlayerModel::PlayerModel() : m_human(std::make_unique<msg::DHuman>()), m_stage(std::make_unique<msg::DInitDataStage>()) {}
// Defined here because the header only declares the message classes, and unique_ptr needs the
// complete types to delete them.
PlayerModel::~PlayerModel() = default;

// The record keeps its id, by which setHuman() tells whether another player has logged in. Bought
// head images and the flag table stay too.
void PlayerModel::reset()
{
    m_ready = false;
    m_roles.clear();
    m_tips.clear();
    m_EnterScene = false;
    m_paymentLock = false;
    m_SelectedHeadImg = 0;
}

void PlayerModel::setHuman(const msg::DHuman& human)
{
    // Must run before the record is overwritten below, while the former id is still there. An id
    // of 0 means that no player was set yet.
    if (m_human->id() != 0 && m_human->id() != human.id()) DataManager::Instance()->forgetPlayer();
    SettingModel::Instance()->setPlayer(human.id());
    *m_human = human;
    m_ready = true;
    m_vipTime = RunningTime(human.timevipoverdue());
    ProcessManager::add(this);
    GameConfig* config = GameConfig::Instance();
    config->setDataSDKRoleid(std::to_string(human.id()));
    config->setDataSDKRolename(human.name());
    config->setDataSDKLevel(std::to_string(human.level()));
}

void PlayerModel::changeHuman(const msg::DHuman& change)
{
    // MergeFrom overwrites the fields that the change carries, keeps the others and appends to
    // repeated ones.
    m_human->MergeFrom(change);
    // Only a change that carries the VIP time restarts the countdown; otherwise the running one
    // goes on.
    if (change.has_timevipoverdue()) m_vipTime = RunningTime(change.timevipoverdue());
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

// Offices 1 to 3 pass; 0 and anything from 4 up do not.
bool PlayerModel::doJob1AndJob2(GuildJob role) const
{
    const GuildJob job = role < 0 ? m_human->unionrole() : role;
    return job >= 1 && job <= 3;
}

// Null for a module without an entry. The pointer leads into m_tips and ends with reset() or
// clearGameTips().
const PlayerModel::TipsMoudle* PlayerModel::getGameDatas(int32_t module) const
{
    const auto it = m_tips.find(module);
    return it == m_tips.end() ? nullptr : &it->second;
}

void PlayerModel::process(float) { m_human->set_timevipoverdue(m_vipTime.shown()); }

std::string PlayerModel::getCountryFlag(const std::string& code)
{
    // The table is filled on first use; if several rows share a locale, the first one met stays.
    if (m_flags.empty())
        for (const auto& [sn, row] : ConfCountryFlag::m_rows) m_flags.try_emplace(row.localeId, row.flagName);
    const auto flag = m_flags.find(code);
    return flag == m_flags.end() ? "flag_default.png" : flag->second;
}

// ---- Tips

int32_t PlayerModel::getGameTips(int32_t module, int32_t key)
{
    // Asking creates what is missing: a new module has state true and a new key gets tip 1, so
    // whatever was never set counts as still to be shown.
    const auto [it, fresh] = m_tips.try_emplace(module);
    if (key == -1) return it->second.state;
    return it->second.m_mapTips.try_emplace(key, 1).first->second;
}

void PlayerModel::setGameTips(int32_t module, int32_t key, int32_t tip) { m_tips[module].m_mapTips[key] = tip; }

// An unknown module counts as having something to show. When no tip is 1, the module's state is
// also cleared, so getGameTips() with key -1 then gives 0.
int32_t PlayerModel::getGameModuleTip(int32_t module)
{
    const auto it = m_tips.find(module);
    if (it == m_tips.end()) return 1;
    const auto& tips = it->second.m_mapTips;
    if (std::any_of(tips.begin(), tips.end(), [](const auto& tip) { return tip.second == 1; })) return 1;
    it->second.state = false;
    return 0;
}

} // namespace varn
