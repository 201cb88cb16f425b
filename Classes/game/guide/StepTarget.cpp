/*
 * Splits a step's target text into its kind and arguments, with missing parts read as empty or 0.
 */
#include "game/guide/StepTarget.h"

#include "game/config/ConfGuide.h"
#include "game/core/base/StringUtil.h"
#include "game/core/layer/ViewSizeManager.h"

namespace varn {

// m_items is declared before m_kind, so it is already filled when number(0) reads the kind from
// it.
StepTarget::StepTarget(const ConfGuide& step) : m_items(StringUtil::Split(step.target, ";")), m_kind(static_cast<StepKind>(number(0)))
{
    if (m_kind == StepKind::None && step.front != 0) m_kind = StepKind::Story;
}

int32_t StepTarget::number(size_t item) const { return StringUtil::ParseInt(text(item)); }

engine::Vec2 StepTarget::screenPoint(size_t item) const
{
    std::vector<std::string> percent = StringUtil::Split(text(item), ",");
    // Pads with empty text, so both entries can be read even from a short field.
    percent.resize(2);
    return ViewSizeManager::Instance()->getAbsoluteWorldPosition(StringUtil::ParseFloat(percent[0]), StringUtil::ParseFloat(percent[1]));
}

std::pair<int32_t, int32_t> twoNumbersOf(const std::string& text, const char* separator)
{
    std::vector<std::string> words = StringUtil::Split(text, separator);
    // "7" gives 7 and 0; a third number is dropped.
    words.resize(2);
    return {StringUtil::ParseInt(words[0]), StringUtil::ParseInt(words[1])};
}

} // namespace varn
