/*
 * Fills a small layout with one squad's picture, amount, yard number and remaining time. setData()
 * can be called again on the same item: the red of an empty squad is then taken back, and
 * m_timeTold keeps an unchanged time from restarting the countdown. Without a viewed fortress or a
 * loaded layout it changes nothing.
 */
#include "game/world/views/ScoutTroopItem.h"

#include "engine/layout/Layout.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfHardstandNum.h"
#include "game/model/SkinModel.h"
#include "game/model/WorldModel.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelPart.h"

#include <world.pb.h>

namespace varn {

namespace {

constexpr const char* CSBScoutTroopItem = "csd/battle/battle_army_item.csb";

std::string imageOf(int32_t sn, const msg::SCViewFortress& city)
{
    const SkinModel& skins = *SkinModel::Instance();
    const auto* unit = rowOf<ConfActor>(sn);
    const auto& worn = city.selfskininfos();
    // Skins are matched by the unit's category, not by its sn. An unknown unit, a category without
    // a skin and a skin without an icon all fall back to the unit's plain icon.
    const auto skin = unit ? std::ranges::find(worn, unit->category, &msg::DBattleSkin::actortype) : worn.end();
    const std::string image = skin == worn.end() ? "" : skins.getIconImageForLogicId(skin->skinsn());
    return image.empty() ? skins.getIconImage(sn) : image;
}

void showAmount(const PanelPart& photo, int32_t amount)
{
    constexpr engine::Color3B kNone{255, 30, 30}, kSome{255, 255, 255};
    // A negative amount is shown as zero: -3 gives a red "X0" under the shadow, 12 gives "X12"
    // without it.
    photo.plain("txt_num", engine::format("X%d", std::max(amount, 0)));
    photo.visible("panel_shadow", amount < 1);
    if (amount < 1) {
        photo.color("txt_num", kNone);
        DisplayUtil::SetTextOutline(photo.node(), "txt_num", {0, 0, 0, 255}, 1);
    } else if (const engine::Node* count = photo.node("txt_num"); count && count->color() == kNone) {
        photo.color("txt_num", kSome); // refilled
    }
}

} // namespace

bool ScoutTroopItem::init()
{
    if (!Layer::init()) return false;
    m_root = engine::LayoutLoader::load(CSBScoutTroopItem);
    if (m_root) addChild(m_root);
    return true;
}

void ScoutTroopItem::setData(const msg::DBattleTroopViewInfo& squad, int32_t controlGroup)
{
    const msg::SCViewFortress* city = WorldModel::Instance()->getViewFortress();
    if (!city || !m_root) return;
    const PanelPart item(*this, m_root), photo = item.part("panel_shear.node_ArmyPhotoSmall");
    // The layout is the battle's, and has marks that only a battle sets.
    for (const char* path : {"node_selected", "panel_shear.img_hero", "img_clique_type", "node_buff"})
        if (engine::Node* mark = item.optional(path)) mark->setVisible(false);
    showAmount(photo, squad.amount());
    if (const auto* yard = rowOf<ConfHardstandNum>(squad.serialnumber())) photo.plain("troop_number.txt", yard->romanNum);
    if (const std::string image = imageOf(squad.sn(), *city); !image.empty()) photo.image("img_army", image);
    photo.visible("txt_time", squad.needremaintime());
    // The city tells the time as it was scouted. Its yard counts whole seconds.
    if (squad.needremaintime() && std::exchange(m_timeTold, squad.remaintime()) != squad.remaintime())
        countDown(photo.node("txt_time"), squad.remaintime() / 1000 * 1000);
    // The control group picks the normal image, so 2 gives fight_btn_normal_2.png; the other two
    // images are shared by all groups.
    DisplayUtil::SetButtonImgs(
        m_root, "btn_1", engine::format("fight_btn_normal_%d.png", controlGroup), "fight_btn_down.png", "fight_btn_gray.png");
}

} // namespace varn
