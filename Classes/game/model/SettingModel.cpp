/*
 * Reads and writes the player's switches in the settings store. Two of them are also held in
 * members, loaded once by the constructor and changed together with the store; the others are read
 * from it at each call.
 */
#include "game/model/SettingModel.h"

#include "engine/base/Format.h"
#include "engine/files/Settings.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"

namespace varn {

namespace {

// These names are the keys of values already stored on devices; a renamed key would lose the
// player's choice.
constexpr const char *kConsumeConfirm = "consumeConfirm", *kPlayer = "consumeConfirmPlayer";
constexpr const char* kBattleEff = "isbattleeff";
constexpr const char* kBuildingLevels = "buildingInfoVolume";

std::string chatKey(int box) { return engine::format("chatSeting_%d", box); }

void store(const std::string& key, bool value)
{
    engine::settings::setBool(key, value);
    engine::settings::flush();
}

} // namespace

SettingModel::SettingModel()
    : m_consumeConfirm(engine::settings::getBool(kConsumeConfirm, true)), m_battleEff(engine::settings::getBool(kBattleEff, true))
{}

void SettingModel::setPlayer(int64_t id)
{
    const std::string player = std::to_string(id);
    // The same player logging in again keeps the choices.
    if (engine::settings::getText(kPlayer) == player) return;
    engine::settings::setText(kPlayer, player);
    // Boxes count from 1 to kChatBoxes, as in the keys that chatKey builds.
    for (int box = 1; box <= kChatBoxes; ++box) keepOffChatBar(box, false);
    setConsumeConfirm(true);
}

void SettingModel::setConsumeConfirm(bool on)
{
    // Past this check the values differ, so switching once gives the wanted one.
    if (on == m_consumeConfirm) return;
    switchConsumeConfirm();
    ResponderManager::dispatch(Event::ConsumeConfirmChanged);
}

bool SettingModel::switchConsumeConfirm()
{
    // Flips the member and stores the result in one step. It sends no event; setConsumeConfirm
    // does that itself.
    store(kConsumeConfirm, m_consumeConfirm = !m_consumeConfirm);
    return m_consumeConfirm;
}

bool SettingModel::isOffChatBar(int box) { return engine::settings::getBool(chatKey(box)); }
void SettingModel::keepOffChatBar(int box, bool off) { store(chatKey(box), off); }

bool SettingModel::switchBattleEff()
{
    store(kBattleEff, m_battleEff = !m_battleEff);
    return m_battleEff;
}

bool SettingModel::showsBuildingLevels() { return engine::settings::getBool(kBuildingLevels, true); }
void SettingModel::storeBuildingLevels(bool on) { store(kBuildingLevels, on); }

} // namespace varn
