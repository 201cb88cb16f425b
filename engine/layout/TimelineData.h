// What a layout file says about its timeline. Shared by all timelines of the file.
#pragma once

#include "engine/base/Easing.h"
#include "engine/base/Geometry.h"

#include <rapidjson/document.h>

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class Node;

struct TimelineData {
    struct Property {
        const char* name;
        bool glides;                                   // towards the next key; others jump
        void (*set)(Node&, const Vec3&, const std::string&);
    };
    struct Key { int frame; Vec3 value; std::string text; Ease ease; };
    struct Track { std::string node; const Property* property; std::vector<Key> keys; };
    struct Part { int start, end; };

    int length = 0;
    std::vector<Track> tracks;
    std::map<std::string, Part> animations;

    // `layout` names the file in the log.
    static std::shared_ptr<const TimelineData> read(const rapidjson::Value& json, const std::string& layout);
};

} // namespace engine
