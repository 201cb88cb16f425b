#include "game/config/TemplateTransformUtil.h"

#include "game/config/ConfTransform.h"
#include "game/config/ConfTransformItem.h"

#include <tuple>

namespace varn {

namespace {

using State = std::tuple<int32_t, int32_t, int32_t>; // kind, object, state
std::map<State, std::vector<int32_t>> steps;         // rows of ConfTransformItem

} // namespace

void TemplateTransformUtil::Init()
{
    for (const auto& [sn, row] : ConfTransform::m_rows) steps.try_emplace({row.type, row.objType, row.fromStatus}, row.toStatus);
}

const ConfTransformItem* TemplateTransformUtil::GetTransformItem(int32_t type, int32_t objType, int32_t fromStatus, int32_t position)
{
    if (steps.empty()) Init();
    const auto found = steps.find({type, objType, fromStatus});
    if (found == steps.end() || position < 0 || static_cast<size_t>(position) >= found->second.size()) return nullptr;
    return rowOf<ConfTransformItem>(found->second[static_cast<size_t>(position)]);
}

} // namespace varn
