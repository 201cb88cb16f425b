/*
 * Answers the questions several league panels share, about the player's membership, rank and the
 * configured limits, and fills their common rows and inputs. The functions keep no state; they
 * read the player and language singletons and the constants table at each call.
 */
#include "game/league/guild/GuildUtil.h"

#include "engine/text/Label.h"
#include "game/config/ConstantsModel.h"
#include "game/core/base/StringUtil.h"
#include "game/model/PlayerModel.h"
#include "game/ui/CutText.h"
#include "game/ui/PanelPart.h"
#include "game/ui/PlayerMarks.h"

#include <shared.pb.h>

namespace varn::GuildUtil {

int32_t constant(GuildConstant row) { return constantOf(static_cast<int32_t>(row)); }

bool isInLeague() { return PlayerModel::Instance()->getHuman().unionid() > 0; }

// Outside a league the answer is false without asking for the job.
bool isOfficer()
{
    constexpr GuildJob kOwnJob = -1;
    return isInLeague() && PlayerModel::Instance()->doJob1AndJob2(kOwnJob);
}

// A role of 2 gives the text under guild_job2; 0 and below have no name.
std::string roleName(GuildJob role) { return role > 0 ? LangManager::Instance()->getStr(engine::format("guild_job%d", role)) : ""; }

void showPlayer(const PanelPart& row, const std::string& locale, int32_t imageId, const std::string& name, int32_t level)
{
    row.image("img_flag", countryFlag(locale));
    row.image("img_player", headImage(imageId));
    showCut(row, "txt_name", name);
    row.plain("txt_level", std::to_string(level));
}

// The configured length replaces any maxLength the caller put into the style.
void typeInto(const PanelPart& part, const std::string& path, GuildConstant length, InputStyle style)
{
    part.plain(path, {});
    style.maxLength = constant(length);
    placeInputOver(part.find<engine::Label>(path), std::move(style));
}

std::string textOf(const PanelPart& part, const std::string& path)
{
    std::string text;
    DisplayUtil::getTextFieldText(part.node(), path, text);
    return StringUtil::trimmed(std::move(text));
}

} // namespace varn::GuildUtil
