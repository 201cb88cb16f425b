/*
 * Looks up a player's marks in the config tables by id and either sets them on a layout part or
 * returns their picture name or text. Where a row is missing, the setters for head and flag do
 * nothing, while headImage() works through a chain of substitutes.
 */
#include "game/ui/PlayerMarks.h"

#include "game/config/ConfHeadImg.h"
#include "game/config/ConfPlayerTitle.h"
#include "game/config/ConfUnionFlag.h"
#include "game/core/base/StringUtil.h"
#include "game/model/PlayerModel.h"
#include "game/ui/PanelPart.h"

namespace varn {

void showHead(const PanelPart& part, const std::string& path, int32_t imageId)
{
    if (const auto* row = rowOf<ConfHeadImg>(imageId)) part.image(path, row->HeadImg);
}

std::string headImage(int32_t imageId, const char* pattern)
{
    constexpr int32_t kFirstHead = 1001;
    // So 0 with the default pattern asks for "mainui_head_1001.png" first.
    if (imageId == 0) imageId = kFirstHead;
    std::string named = engine::format(pattern, imageId);
    if (DisplayUtil::IsImageExist(named)) return named;
    for (const int32_t id : {imageId, kFirstHead})
        if (const auto* row = rowOf<ConfHeadImg>(id)) return row->HeadImg;
    // With neither row there, the caller gets the patterned name although no such image was found.
    return named;
}

std::string countryFlag(const std::string& locale)
{
    const std::vector<std::string> pieces = StringUtil::Split(locale, "_");
    return PlayerModel::Instance()->getCountryFlag(pieces.size() >= 2 ? pieces[1] : locale);
}

void showLeagueFlag(const PanelPart& part, const std::string& path, int32_t flag)
{
    if (const auto* row = rowOf<ConfUnionFlag>(flag)) part.image(path, row->flagIcon);
}

// Level 10 is still "VIP10"; 11 becomes "SVIP1".
std::string vipName(int32_t level) { return engine::format(isSuperVip(level) ? "SVIP%d" : "VIP%d", vipNumber(level)); }
std::string vipShortName(int32_t level) { return engine::format(isSuperVip(level) ? "SV%d" : "V%d", vipNumber(level)); }

void showPlayerTitle(const PanelPart& part, int32_t titleSn)
{
    // Both holders are emptied and hidden first, so a part used again for another player keeps no
    // former title if a step below finds nothing.
    for (const char* path : {"node_title", "node_military"}) {
        if (engine::Node* holder = part.node(path)) holder->removeAllChildren();
        part.visible(path, false);
    }
    const auto* row = rowOf<ConfPlayerTitle>(titleSn);
    engine::Node* holder = row ? part.node("node_title") : nullptr;
    engine::Node* title = holder ? DisplayUtil::CsbnodeByName("csd/dress/title/" + row->titleRCsd) : nullptr;
    if (!title) return;
    holder->addChild(title);
    holder->setVisible(true);
}

} // namespace varn
