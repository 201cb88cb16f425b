#include "game/city/mainface/PlayerBlock.h"

#include "game/config/ConfHeadImg.h"
#include "game/config/ModuleId.h"
#include "game/model/PlayerModel.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/ModuleManager.h"

#include <shared.pb.h>

namespace varn {

void PlayerBlock::show(const PanelPart& block, const char* superVipFormat)
{
    constexpr int32_t kLastPlainVip = 10;
    constexpr int64_t kLastSecond = 1000;
    const msg::DHuman& human = PlayerModel::Instance()->getHuman();
    const bool super = human.viplevel() > kLastPlainVip;
    const int32_t vip = human.viplevel() - (super ? kLastPlainVip : 0);
    block.plain("node_vip.txt_vip", engine::format(super ? superVipFormat : "VIP%d", vip));
    if (engine::Node* plate = block.optional("node_vip.img_bg"))
        human.timevipoverdue() > kLastSecond ? DisplayUtil::SetNodeShaderNormal(plate) : DisplayUtil::SetNodeShaderGray(plate);
    block.image("icon_vip", engine::format(super ? "svip_%d.png" : "vip_%d.png", vip));
    if (const auto* head = rowOf<ConfHeadImg>(human.imageid())) block.image("mainui_head_1", head->HeadImg);
    block.fitted("txt_playername", human.name());
    block.plain("txt_level", std::to_string(human.level()));
    block.plain("icon_honor.txt_num", std::to_string(human.medals()));
    block.plain("icon_power.txt_num", std::to_string(human.combatpower()));
    block.plain("icon_rank.txt_num", std::to_string(human.medalrank()));
}

void PlayerBlock::openOwnCard()
{
    if (ModuleManager::Instance()->showModule(ModuleId::PlayerInfo)) ResponderManager::dispatch(Event::OwnCardAsked);
}

} // namespace varn
