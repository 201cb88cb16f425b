#include "engine/node/Skeleton.h"

#include "engine/files/Files.h"

#include <rapidjson/document.h>

#include <algorithm>

namespace engine {

bool Skeleton::init(const std::string& path) { return init(path + ".json", path + ".atlas"); }

bool Skeleton::init(const std::string& jsonPath, const std::string&, float scale)
{
    setScale(scale);
    rapidjson::Document document;
    const std::string text = files::read(jsonPath);
    document.Parse(text.c_str(), text.size());
    if (document.HasParseError() || !document.IsObject()) return true;
    if (const auto it = document.FindMember("animations"); it != document.MemberEnd() && it->value.IsObject())
        for (const auto& animation : it->value.GetObject()) m_animations.emplace_back(animation.name.GetString());
    return true;
}

bool Skeleton::hasAnimation(const std::string& name) const { return std::find(m_animations.begin(), m_animations.end(), name) != m_animations.end(); }

bool Skeleton::setAnimation(int, const std::string& name, bool)
{
    if (!hasAnimation(name)) return false;
    m_animation = name;
    return true;
}

void Skeleton::update(float) {}

} // namespace engine
