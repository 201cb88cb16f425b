/*
 * Runs a table of switches, in which each row knows how to read its state and how to change it. A
 * tap reads the state, asks for the opposite and then draws all the buttons again from the real
 * states, so picture and setting cannot drift apart. The two volumes double as switches: above 0
 * is on.
 */
#include "game/panels/player/PlayerSettingModule.h"

#include "engine/base/Log.h"
#include "game/config/ModuleId.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/platform/LocalStorage.h"
#include "game/model/PlayerModel.h"
#include "game/model/SettingModel.h"
#include "game/model/city/CityView.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/CommonCSHelper.h"

namespace varn {

namespace {

constexpr float kSoundVolume = 1, kMusicVolume = 0.2f;

// Saves the volumes as the audio manager now has them, so a change has to be made before this is
// called. The panel's destructor calls it as well, and both objects are checked first.
void store()
{
    const AudioManager* audio = AudioManager::Instance();
    if (audio && LocalStorage::Instance()) LocalStorage::Instance()->storeVolume(audio->getMusicVolume(), audio->getSoundVolume());
}

void turnSound(bool on)
{
    AudioManager::updateSoundVolume(on ? kSoundVolume : 0);
    store();
}

void turnMusic(bool on)
{
    AudioManager::updateMusicVolume(on ? kMusicVolume : 0);
    // Raising the volume is followed by a fresh start of the common music.
    if (on) AudioManager::playCommonBGMusic();
    store();
}

void turnLevels(bool on)
{
    // Stored first, so the choice is kept even when no city is on show to apply it to.
    SettingModel::storeBuildingLevels(on);
    if (CityView* city = CityView::shown()) city->showLevels(on);
    else engine::log("Can't get the city!");
}

// `turn` gets the wanted state. Rows that can merely flip their setting ignore it, which works
// because the caller passes the opposite of isOn().
struct Switch {
    const char* button;
    bool (*isOn)();
    void (*turn)(bool on);
};
// clang-format off
constexpr Switch kSwitches[] = {
    {"scroll.btn_audio",    [] { return AudioManager::Instance()->getSoundVolume() > 0; }, turnSound},
    {"scroll.btn_music",    [] { return AudioManager::Instance()->getMusicVolume() > 0; }, turnMusic},
    {"scroll.btn_effecton", [] { return SettingModel::Instance()->isBattleEff(); },      [](bool) { SettingModel::Instance()->switchBattleEff(); }},
    {"scroll.btn_consume",  [] { return SettingModel::Instance()->isConsumeConfirm(); }, [](bool) { SettingModel::Instance()->switchConsumeConfirm(); }},
    {"scroll.node_building_info.btn_building", SettingModel::showsBuildingLevels, turnLevels},
};
// clang-format on

} // namespace

MODULE(PlayerSettingModule, ModuleId::PlayerSetting)
PANEL(PlayerSettingModule, "csd/panel/player_setting_view.csb")
{
    bindCloseButtons();
    bg.text("node_content.txt_title", "playersetting_title");
    content.text("scroll.txt_eff", "effect_switch");
    content.text("scroll.node_building_info.txt_1", "building_info");
    // Holding `each` by reference is fine here: the table is static and outlives the panel.
    for (const Switch& each : kSwitches)
        content.click(each.button, [this, &each] {
            each.turn(!each.isOn());
            showSwitches();
        });
    SettingModel::storeBuildingLevels(SettingModel::showsBuildingLevels());
    showSwitches();
    listen(Event::ContactReceived, &PlayerSettingModule::showContact);
}

PlayerSettingModule::~PlayerSettingModule() { store(); }

void PlayerSettingModule::show()
{
    // The contact is requested only while the model has none. What the model holds is shown right
    // away, and ContactReceived shows it again when the answer comes.
    if (PlayerModel::Instance()->getContactUs().empty()) CommonCSHelper::CSContactUs();
    showContact();
    PanelModule::show();
}

void PlayerSettingModule::showSwitches()
{
    for (const Switch& each : kSwitches) {
        const char* image = each.isOn() ? "btn_switchon.png" : "btn_switchoff.png";
        DisplayUtil::SetButtonImgs(m_pContentNode, each.button, image, image, "");
    }
}

void PlayerSettingModule::showContact() { content().fitted("scroll.txt_contact", PlayerModel::Instance()->getContactUs()); }

} // namespace varn
