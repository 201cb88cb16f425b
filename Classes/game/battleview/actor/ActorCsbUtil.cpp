/*
 * Sorts the rows of ConfUnitCsb into a common list and a map by kind and sn of the owner, then
 * joins the parts that concern one actor. Both Init methods must have run before GetCsbList, which
 * reads only what they filled.
 */
#include "game/battleview/actor/ActorCsbUtil.h"

#include "game/config/ConfUnitCsb.h"

#include <map>

namespace varn {

namespace {

std::vector<int32_t> s_common;
std::map<std::pair<ActorCsbUtil::Owner, int32_t>, std::vector<int32_t>> s_special;

} // namespace

void ActorCsbUtil::InitCommonList()
{
    // Emptied first, so that loading again does not double the entries.
    s_common.clear();
    for (const auto& [sn, row] : ConfUnitCsb::m_rows)
        if (Owner{row.ownerType} == Owner::All) s_common.push_back(row.csbSn);
}

void ActorCsbUtil::InitSpecialMap()
{
    s_special.clear();
    for (const auto& [sn, row] : ConfUnitCsb::m_rows)
        if (Owner{row.ownerType} != Owner::All) s_special[{Owner{row.ownerType}, row.ownerSn}].push_back(row.csbSn);
}

std::vector<int32_t> ActorCsbUtil::GetCsbList(Owner owner, int32_t ownerSn, int32_t skinSn)
{
    // A copy, since the owner's rows are appended to it and the common list must stay as it is.
    std::vector<int32_t> list = s_common;
    const auto add = [&](Owner kind, int32_t sn) {
        if (const auto it = s_special.find({kind, sn}); it != s_special.end())
            list.insert(list.end(), it->second.begin(), it->second.end());
    };
    if (owner == Owner::Actor) add(owner, ownerSn);
    // The rows of a skin are added to those of the owner and do not replace them.
    if (skinSn > 0) add(Owner::Skin, skinSn);
    if (owner == Owner::Building) add(owner, ownerSn);
    return list;
}

} // namespace varn
