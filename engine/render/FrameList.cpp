/*
 * Turns a property list into sprite frames of a sheet, or into their names alone. readFrameList
 * parses the whole list, settles which sheet to use and then checks entry by entry that the frame
 * fits on it. readFrameNames first skims the raw text and falls back on the full parser when that
 * text has an unexpected shape.
 */
#include "engine/render/FrameList.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/files/Plist.h"

#include <array>
#include <cmath>
#include <cstdlib>

namespace engine {

namespace {

constexpr float kLargest = 1e5f;

// "{{1,2},{3,4}}" and shorter forms; what is missing or beyond reason is 0.
std::array<float, 4> numbersOf(const PlistValue& value)
{
    const std::string text = value.asText();
    std::array<float, 4> numbers{};
    size_t count = 0;
    // Where strtof finds no number, p moves on by one character, which passes over braces and
    // commas: "{{1,2},{3,4}}" gives 1, 2, 3, 4.
    for (const char* p = text.c_str(); *p && count < numbers.size();) {
        char* end = nullptr;
        const float number = std::strtof(p, &end);
        // A NaN fails the comparison too and becomes 0.
        if (end != p) numbers[count++] = std::fabs(number) < kLargest ? number : 0;
        p = end == p ? p + 1 : end;
    }
    return numbers;
}

// Null when it does not lie in the sheet.
SpriteFrame* frameOf(const PlistValue& entry, Texture* sheet)
{
    const auto rect = numbersOf(entry["frame"]), offset = numbersOf(entry["offset"]), size = numbersOf(entry["sourceSize"]);
    const bool rotated = entry["rotated"].asBool();
    const Rect area(rect[0], rect[1], rect[2], rect[3]), whole({}, sheet->contentSize());
    // The list gives width and height of the upright picture; {10,20} that is rotated covers 20 by
    // 10 in the sheet.
    const Vec2 extent = rotated ? Vec2(area.height, area.width) : Vec2(area.width, area.height);
    if (area.width < 0 || area.height < 0 || !whole.contains(area.origin()) || !whole.contains(area.origin() + extent)) return nullptr;
    // A source size counts when both its sides are positive, otherwise the frame's own size stands
    // in.
    return SpriteFrame::create(
        sheet, area, rotated, {offset[0], offset[1]}, size[0] > 0 && size[1] > 0 ? Size(size[0], size[1]) : area.size());
}

std::string sheetOf(const PlistValue& list, const std::string& path)
{
    const std::string named = list["metadata"]["textureFileName"].asText();
    // "ui/a.plist" gives "ui/a.png", or "ui/b.png" when the list names "b.png". Without a slash,
    // rfind yields npos, and npos + 1 is 0, so the name stands alone.
    return named.empty() ? path.substr(0, path.rfind('.')) + ".png" : path.substr(0, path.rfind('/') + 1) + named;
}

// Skips from entry to entry, of which none holds another dictionary. Nothing for a list that needs a real parser.
std::optional<std::vector<std::string>> skimNames(std::string_view xml)
{
    // Returns what stands before the tag and leaves xml just behind it.
    const auto through = [&xml](std::string_view tag) -> std::optional<std::string_view> {
        const size_t at = xml.find(tag);
        if (at == xml.npos) return std::nullopt;
        return std::exchange(xml, xml.substr(at + tag.size())).substr(0, at);
    };
    // Drops the text before the next '<' even when another tag follows and the answer is false.
    const auto skip = [&xml](std::string_view tag) {
        xml.remove_prefix(std::min(xml.find('<'), xml.size()));
        const bool isNext = xml.starts_with(tag);
        if (isNext) xml.remove_prefix(tag.size());
        return isNext;
    };
    // Entities and comments would make the raw text differ from what a parser reads, so such lists
    // are left to it.
    if (xml.find('&') != xml.npos || xml.find("!--") != xml.npos || !through("<key>frames</key>") || !skip("<dict>")) return std::nullopt;
    std::vector<std::string> names;
    while (skip("<key>")) {
        const auto name = through("</key>");
        if (!name || !skip("<dict>") || !through("</dict>")) return std::nullopt;
        names.emplace_back(*name);
    }
    if (!skip("</dict>")) return std::nullopt;
    return names;
}

} // namespace

std::vector<std::string> readFrameNames(const std::string& path)
{
    // The names are copies, so the text they were cut from may go at the end of this statement.
    if (auto names = skimNames(files::read(path))) return std::move(*names);
    PlistDict list = readPlist(path);
    std::vector<std::string> names;
    for (const auto& [name, entry] : list["frames"].asDict()) names.push_back(name);
    return names;
}

std::optional<FrameList> readFrameList(const std::string& path, Texture* sheet)
{
    const PlistValue list = PlistValue::dict(readPlist(path));
    if (list.asDict().empty()) return std::nullopt;
    if (list["frames"].kind() != PlistValue::Kind::Dict) {
        log("frame list %s is broken: it has no frames", path);
        return std::nullopt;
    }
    if (!sheet) sheet = TextureCache::instance().add(sheetOf(list, path));
    if (!sheet) {
        log("frame list %s cannot be used without its sheet %s", path, sheetOf(list, path));
        return std::nullopt;
    }
    FrameList frames;
    for (const auto& [name, entry] : list["frames"].asDict()) {
        if (SpriteFrame* frame = frameOf(entry, sheet)) frames[name] = frame;
        else log("frame %s of %s lies outside its sheet", name, path);
    }
    return frames;
}

} // namespace engine
