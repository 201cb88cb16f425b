// Constants of the game by name, as text in their table; a name that no row has gives the caller's default.
#pragma once

#include "engine/base/Geometry.h"
#include "game/core/base/Singleton.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace varn {

// The number in a row of the table that is known by its key.
int32_t constantOf(int32_t sn, int32_t without = 0);

class ConstantsModel : public Singleton<ConstantsModel> {
public:
    // Takes a changed row over; a name that was asked for before keeps its value until then.
    void initConstant(int32_t sn);
    // Leaves `value` alone when there is no such constant.
    void getConstantStr(const std::string& name, std::string& value);
    bool getConstantBool(const std::string& name, bool def);
    int32_t getConstantInt(const std::string& name, int32_t def);
    float geConstantFloat(const std::string& name, float def);
    // Leave `out` alone when the constant lists nothing.
    void getConstantVecInt(const std::string& name, std::vector<int32_t>& out);
    void getConstantVecFloat(const std::string& name, std::vector<float>& out);

    // Grid of the client's city <-> grid of the server's.
    void offset2ServerPos(engine::Vec2& position);
    void offset2ClientPos(engine::Vec2& position);
    template <class Number>
    void offset2ServerPos(Number& x, Number& y)
    {
        convert(&ConstantsModel::offset2ServerPos, x, y);
    }
    template <class Number>
    void offset2ClientPos(Number& x, Number& y)
    {
        convert(&ConstantsModel::offset2ClientPos, x, y);
    }

private:
    template <class Number>
    void convert(void (ConstantsModel::*to)(engine::Vec2&), Number& x, Number& y)
    {
        engine::Vec2 position(static_cast<float>(x), static_cast<float>(y));
        (this->*to)(position);
        // Far outside every grid, and within every type.
        constexpr float kFarthest = 1e9f;
        x = static_cast<Number>(std::clamp(position.x, -kFarthest, kFarthest));
        y = static_cast<Number>(std::clamp(position.y, -kFarthest, kFarthest));
    }
    engine::Vec2 cityOffset();

    std::unordered_map<std::string, std::string> m_known;
};

} // namespace varn
