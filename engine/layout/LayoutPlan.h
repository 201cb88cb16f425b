// A layout file, read once and built many times: a list of nodes with what is to be set on each.
#pragma once

#include "engine/base/Color.h"
#include "engine/base/Geometry.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

class Node;
struct TimelineData;

struct LayoutPlan {
    // The value of a key; of a pair of keys the one that is missing is NaN.
    struct Value {
        float numbers[4] = {};
        bool flag = false;
        std::string text;
        Rect rect() const { return {numbers[0], numbers[1], numbers[2], numbers[3]}; }
        Color4B color() const;
    };
    struct Setting {
        void (*apply)(Node&, const Value&);
        Value value;
    };

    // How a node keeps its place when its parent's size changes: distances in points, parts from 0 to 1.
    struct Place {
        std::optional<float> left, right, top, bottom, xPart, yPart, widthPart, heightPart;
    };

    struct Item {
        Node* (*make)(const std::string& file);
        std::string file; // of a nested layout or a particle system
        std::string name;
        int tag;
        int z;
        int parent; // in the list; parents come before their children
        std::vector<Setting> settings;
        std::unique_ptr<Place> place;
    };

    std::vector<std::string> sheets;
    std::vector<Item> items;
    std::shared_ptr<const TimelineData> timeline;

    // By the names on the way, with dots between them; the first of several. -1 = none.
    int indexOf(const std::string& path) const;

    // Null for a broken file, which is logged with its reason.
    static std::shared_ptr<const LayoutPlan> read(std::string_view bytes, const std::string& path);

private:
    mutable std::unordered_map<std::string, int> m_paths; // made when somebody asks first
};

} // namespace engine
