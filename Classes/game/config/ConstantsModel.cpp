/*
 * Looks constants up by name and turns their text into numbers, lists and a grid offset. All the
 * named getters go through getConstantStr, which searches the table once per name and then answers
 * from m_known. A changed row therefore shows only after initConstant has copied it there.
 * constantOf goes by key and reads the table directly.
 */
#include "game/config/ConstantsModel.h"

#include "game/config/ConfConstants.h"
#include "game/core/base/StringUtil.h"

namespace varn {

using engine::Vec2;

int32_t constantOf(int32_t sn, int32_t without)
{
    const auto* row = rowOf<ConfConstants>(sn);
    return row ? StringUtil::ParseInt(row->value) : without;
}

void ConstantsModel::initConstant(int32_t sn)
{
    if (const auto* row = rowOf<ConfConstants>(sn)) m_known[row->field] = row->value;
}

void ConstantsModel::getConstantStr(const std::string& name, std::string& value)
{
    auto known = m_known.find(name);
    if (known == m_known.end()) {
        // A name that no row has is not remembered, so each request for it walks the whole table
        // again.
        const auto* row = firstRow<ConfConstants>([&](const ConfConstants& r) { return r.field == name; });
        if (!row) return;
        known = m_known.emplace(name, row->value).first;
    }
    value = known->second;
}

bool ConstantsModel::getConstantBool(const std::string& name, bool def)
{
    std::string value = def ? "1" : "0";
    getConstantStr(name, value);
    return StringUtil::ParseInt(value, 0) != 0;
}

int32_t ConstantsModel::getConstantInt(const std::string& name, int32_t def)
{
    std::string value = std::to_string(def);
    getConstantStr(name, value);
    return StringUtil::ParseInt(value, def);
}

float ConstantsModel::geConstantFloat(const std::string& name, float def)
{
    // The default goes to ParseFloat as a number. Sent as text, as in getConstantInt, it would be
    // cut to six decimals.
    std::string value;
    getConstantStr(name, value);
    return StringUtil::ParseFloat(value, def);
}

void ConstantsModel::getConstantVecInt(const std::string& name, std::vector<int32_t>& out)
{
    std::string value;
    getConstantStr(name, value);
    const std::vector<std::string> pieces = StringUtil::Split(value, ",");
    // The list is cleared only when there are pieces to put in, so what the caller filled in
    // beforehand serves as the default.
    if (pieces.empty()) return;
    out.clear();
    for (const std::string& piece : pieces) out.push_back(StringUtil::ParseInt(piece));
}

void ConstantsModel::getConstantVecFloat(const std::string& name, std::vector<float>& out)
{
    std::string value;
    getConstantStr(name, value);
    const std::vector<std::string> pieces = StringUtil::Split(value, ",");
    if (pieces.empty()) return;
    out.clear();
    for (const std::string& piece : pieces) out.push_back(StringUtil::ParseFloat(piece));
}

Vec2 ConstantsModel::cityOffset()
{
    std::string value = "0, 24";
    getConstantStr("GROUND_CITY_OFFSET", value);
    const std::vector<std::string> pieces = StringUtil::Split(value, ", ");
    if (pieces.size() < 2) return {};
    return Vec2(static_cast<float>(StringUtil::ParseInt(pieces[0])), static_cast<float>(StringUtil::ParseInt(pieces[1])));
}

// With an offset of (0, 24), the client's (10, 30) is the server's (10, 6), and offset2ClientPos
// leads back.
void ConstantsModel::offset2ServerPos(Vec2& position) { position = position - cityOffset(); }
void ConstantsModel::offset2ClientPos(Vec2& position) { position = position + cityOffset(); }

} // namespace varn
