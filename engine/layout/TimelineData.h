// What a layout or a skeleton says about its timeline. Shared by all timelines of the file.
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
        bool glides; // towards the next key; others jump
        void (*set)(Node&, const Vec3&, const std::string&);
    };
    struct Key {
        int frame;
        Vec3 value;
        std::string text;
        Ease ease;
    };
    struct Track {
        std::string node;
        const Property* property;
        std::vector<Key> keys; // at least one, by their frames
        // The last one up to this frame, or the first.
        const Key& keyAt(float frame) const;
        void apply(Node& target, float frame) const;
    };
    struct Part {
        int start, end;
    };

    int length = 0;
    std::vector<Track> tracks;
    std::map<std::string, Part> animations;

    // `file` is named in the log.
    static std::shared_ptr<const TimelineData> read(const rapidjson::Value& json, const std::string& file);
    // The members of an object that are properties, each as a track of one key.
    static std::vector<Track> readPose(const rapidjson::Value& json);
    // A member of an object; "" when it is no text.
    static std::string textOf(const rapidjson::Value& json, const char* name);
};

} // namespace engine
