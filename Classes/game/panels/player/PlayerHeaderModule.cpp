/*
 * Shows the head images as tiles and puts the confirmed one into the player's record. Tiles
 * announce a pick with an event, which changes the preview here and nothing in the record. The
 * confirm button takes the choice from the player model, sends it and tells the other panels.
 */
#include "game/panels/player/PlayerHeaderModule.h"

#include "engine/base/Log.h"
#include "game/config/ModuleId.h"
#include "game/login/LoginEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/NameCSHelper.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <profile.fwd.h>
#include <shared.pb.h>

namespace varn {

MODULE(PlayerHeaderModule, ModuleId::PlayerHeader)
PANEL(PlayerHeaderModule, "csd/panel/player_head_view.csb")
{
    constexpr int kColumns = 6;
    constexpr float kGap = 20, kMargin = 50;
    if (auto* scroll = content.find<engine::ScrollView>("scroll")) {
        m_tiles = makeFlowGrid<PlayerHeaderItem::Grid>(scroll, kColumns, {kGap, 0});
        m_tiles->m_fStartX = kMargin;
        engine::log("[PlayerHeaderModule]m_pCSBNode added!");
    }
    setTitle(LangManager::Instance()->getStr("playerheader_title"));
    bindCloseButtons();
    content.click("btn_yes", &PlayerHeaderModule::onOkBtn, MsgId::CSChangeImageId);
    // Some layouts come with a preview of a picture, for which this panel has no use.
    DisplayUtil::PauseNodeAnimation(content.node("node_photo_item"), 0);
    for (const char* path : {"node_photo_item", "panel_close_self"}) content.visible(path, false);
    listen(Event::HeadImagePicked, [this](int32_t image) { showHead(this->content(), "img_head", image); });
    // The number is a set of bits. Without the image bit nothing may be redrawn, since updateView
    // also drops the choice the player has just made.
    listen(Event::PlayerDataChanged, [this](int32_t changed) {
        if (changed & PlayerPart::Image) updateView();
    });
    onShown(&PlayerHeaderModule::updateView);
}

// An earlier choice ends here, or confirming would take off an image that was bought after it.
void PlayerHeaderModule::updateView()
{
    PlayerModel& player = *PlayerModel::Instance();
    player.setSelectedHeadImg(0);
    std::vector<ConfHeadImg> images;
    for (const auto& [sn, row] : ConfHeadImg::m_rows) images.push_back(row);
    // Stable, so images with equal sort values keep the order of the table.
    std::ranges::stable_sort(images, {}, &ConfHeadImg::sort);
    if (m_tiles) m_tiles->setDatas(images);
    content().plain("txt_level", engine::format("LV.%d", player.getHuman().level()));
    showHead(content(), "img_head", player.getHuman().imageid());
}

// A choice of 0 means that nothing was picked, and the panel closes without a request. Otherwise
// the record takes the image at once, without waiting for the answer, and the event makes an open
// card of the player's own redraw. After close() this uses the model and the net, but no member of
// the panel.
void PlayerHeaderModule::onOkBtn()
{
    PlayerModel& player = *PlayerModel::Instance();
    const int32_t chosen = player.getSelectedHeadImg();
    close();
    if (chosen == 0) return;
    NameCSHelper::CSChangeImageId(chosen);
    player.getMutableHuman().set_imageid(chosen);
    ResponderManager::dispatch(Event::PlayerRecordChanged);
}

} // namespace varn
