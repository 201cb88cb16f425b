/*
 * Turns the JSON of a layout into a flat list of items, each with a function that makes the node
 * and the settings to apply to it. Tables of keys say, for each kind of node, what it takes, how
 * the value is read and which setter gets it. Reading walks the tree from the root, checks every
 * value against the type of its key and stores it together with the setter, so building needs
 * neither the JSON nor the tables. Bad values and unknown kinds are logged and passed over; only
 * broken JSON or a missing root gives no plan at all.
 */
#include "engine/layout/LayoutPlan.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/layout/Layout.h"
#include "engine/layout/TimelineData.h"
#include "engine/node/Particles.h"
#include "engine/widget/Controls.h"
#include "engine/widget/ScrollView.h"

#include <rapidjson/error/en.h>

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

using Json = rapidjson::Value;
using Value = LayoutPlan::Value;

// The root has depth 0, so a node at depth 64 is still read and one at 65 is dropped with all
// below it. This bounds the recursion of readNode.
constexpr int kMaxDepth = 64;
// Every number read is clamped to this either way, which keeps the later conversions to float and
// int within range.
constexpr double kMaxNumber = 1e7;

// ---- The keys. Those of a node are applied in the order of these tables, whatever the order in the file.

enum class Type { Number, Pair, Flag, Color, Text, Slice };

// The setter is a plain function pointer, so the lambdas in the tables must capture nothing. In
// return a key can be copied freely, and a setting needs no table once it has been read.
struct Key {
    const char* name;
    Type type;
    void (*apply)(Node&, const Value&);
    const char* second = nullptr; // of a pair
};

// NaN marks the missing half of a pair: {"w": 120} without "h" arrives as 120 and NaN, and the
// setter puts its own default in place of the NaN.
float either(float value, float otherwise) { return std::isnan(value) ? otherwise : value; }
// Clamps before the cast, since converting a float outside the range of the byte is undefined: 300
// becomes 255, -5 becomes 0, and 127.9 is cut to 127.
uint8_t byteOf(float value) { return static_cast<uint8_t>(std::clamp(value, 0.0f, 255.0f)); }
// Cuts towards zero, so 2.9 becomes 2. The clamp in numberOf guarantees that the value fits an
// int.
int wholeOf(float value) { return static_cast<int>(value); }

// A missing width or height keeps what the node has by then, which may come from a key of its kind
// applied earlier. A missing coordinate becomes 0 and a missing scale 1. The alpha of a colour is
// dropped here, as opacity is a key of its own.
const std::vector<Key> kEveryNode = {
    {"w", Type::Pair,
     [](Node& n, const Value& v) {
         n.setContentSize({either(v.numbers[0], n.contentSize().width), either(v.numbers[1], n.contentSize().height)});
     },
     "h"},
    {"ax", Type::Pair,
     [](Node& n, const Value& v) { n.setAnchor({either(v.numbers[0], n.anchor().x), either(v.numbers[1], n.anchor().y)}); }, "ay"},
    {"x", Type::Pair, [](Node& n, const Value& v) { n.setPosition(either(v.numbers[0], 0), either(v.numbers[1], 0)); }, "y"},
    {"sx", Type::Pair, [](Node& n, const Value& v) { n.setScale(either(v.numbers[0], 1), either(v.numbers[1], 1)); }, "sy"},
    {"rotation", Type::Number, [](Node& n, const Value& v) { n.setRotation(v.numbers[0]); }},
    {"skewx", Type::Number, [](Node& n, const Value& v) { n.setSkewX(v.numbers[0]); }},
    {"skewy", Type::Number, [](Node& n, const Value& v) { n.setSkewY(v.numbers[0]); }},
    {"opacity", Type::Number, [](Node& n, const Value& v) { n.setOpacity(byteOf(v.numbers[0])); }},
    {"color", Type::Color, [](Node& n, const Value& v) { n.setColor({v.color().r, v.color().g, v.color().b}); }},
    {"visible", Type::Flag, [](Node& n, const Value& v) { n.setVisible(v.flag); }},
};

// An unchecked cast: a table may only be joined to kinds whose make function returns a T or
// something derived from it. That is why sprite and text go without the widget keys, and why a
// nested layout, whose root may be of any type, gets only those of every node.
template <class T>
T& as(Node& node)
{
    return static_cast<T&>(node);
}

const std::vector<Key> kEveryWidget = {
    {"touch", Type::Flag, [](Node& n, const Value& v) { as<Widget>(n).setTouchEnabled(v.flag); }},
    {"swallow", Type::Flag, [](Node& n, const Value& v) { as<Widget>(n).setSwallowTouches(v.flag); }},
    {"enabled", Type::Flag,
     [](Node& n, const Value& v) {
         as<Widget>(n).setEnabled(v.flag);
         as<Widget>(n).setBright(v.flag);
     }},
};

// The way from a node to its label is a template argument because a lambda that captured it could
// no longer become the function pointer that Key wants. One table thus serves labels, button
// titles and fields.
template <Label& (*label)(Node&)>
std::vector<Key> fontKeys()
{
    // Order matters: outlinecolor comes before outline, which passes the colour the label has by
    // then together with the new width. With the two swapped, the width would be set along with
    // the old colour. The alignments work alike, each handing back the other axis unchanged; an
    // unknown word means left or top.
    return {
        {"font", Type::Text, [](Node& n, const Value& v) { label(n).setFontName(v.text); }},
        {"fontsize", Type::Number, [](Node& n, const Value& v) { label(n).setFontSize(v.numbers[0]); }},
        {"textcolor", Type::Color, [](Node& n, const Value& v) { label(n).setTextColor(v.color()); }},
        {"outlinecolor", Type::Color, [](Node& n, const Value& v) { label(n).enableOutline(v.color()); }},
        {"outline", Type::Number, [](Node& n, const Value& v) { label(n).enableOutline(label(n).outlineColor(), wholeOf(v.numbers[0])); }},
        {"shadow", Type::Color, [](Node& n, const Value& v) { label(n).enableShadow(v.color()); }},
        {"shadowx", Type::Pair,
         [](Node& n, const Value& v) { label(n).setShadowOffset({either(v.numbers[0], 0), either(v.numbers[1], 0)}); }, "shadowy"},
        {"shadowblur", Type::Number, [](Node& n, const Value& v) { label(n).setShadowBlur(wholeOf(v.numbers[0])); }},
        {"glow", Type::Color, [](Node& n, const Value& v) { label(n).enableGlow(v.color()); }},
        {"align", Type::Text,
         [](Node& n, const Value& v) {
             label(n).setAlignment(v.text == "center"  ? TextAlign::Center
                                   : v.text == "right" ? TextAlign::Right
                                                       : TextAlign::Left,
                                   label(n).verticalAlignment());
         }},
        {"valign", Type::Text,
         [](Node& n, const Value& v) {
             label(n).setAlignment(label(n).horizontalAlignment(), v.text == "center"   ? VerticalAlign::Center
                                                                   : v.text == "bottom" ? VerticalAlign::Bottom
                                                                                        : VerticalAlign::Top);
         }},
    };
}

Label& itself(Node& node) { return as<Label>(node); }
Label& titleOf(Node& node) { return *as<Button>(node).titleLabel(); }
Label& fieldOf(Node& node) { return *as<TextField>(node).label(); }

// For a label "w" and "h" are the dimensions of its text, not a content size, and a missing one is
// 0. The common "w" is left out by join because this one stands before it.
const std::vector<Key> kText = {
    {"text", Type::Text, [](Node& n, const Value& v) { as<Label>(n).setText(v.text); }},
    {"w", Type::Pair, [](Node& n, const Value& v) { as<Label>(n).setDimensions({either(v.numbers[0], 0), either(v.numbers[1], 0)}); }, "h"},
};

// The name is tried as a sprite frame first and as a texture file only if the sprite has no
// texture after that. The test works because the sprite is fresh; one that already had a texture
// would never reach the second try.
void setPicture(Node& node, const Value& value)
{
    auto& sprite = as<Sprite>(node);
    sprite.setSpriteFrame(value.text);
    if (!sprite.texture()) sprite.setTexture(value.text);
}

const std::vector<Key> kSprite = {{"image", Type::Text, setPicture}};

const std::vector<Key> kImage = {
    {"image", Type::Text, [](Node& n, const Value& v) { as<ImageView>(n).loadTexture(v.text); }},
    {"slice", Type::Slice, [](Node& n, const Value& v) { as<ImageView>(n).setSliced(v.flag, v.rect()); }},
};

const std::vector<Key> kButton = {
    {"image", Type::Text, [](Node& n, const Value& v) { as<Button>(n).loadTextureNormal(v.text); }},
    {"pressed", Type::Text, [](Node& n, const Value& v) { as<Button>(n).loadTexturePressed(v.text); }},
    {"disabled", Type::Text, [](Node& n, const Value& v) { as<Button>(n).loadTextureDisabled(v.text); }},
    {"slice", Type::Slice, [](Node& n, const Value& v) { as<Button>(n).setSliced(v.flag, v.rect()); }},
    {"zoom", Type::Flag, [](Node& n, const Value& v) { as<Button>(n).setZoomOnPress(v.flag); }},
    {"text", Type::Text, [](Node& n, const Value& v) { as<Button>(n).setTitle(v.text); }},
};

// Also joined to scroll, list and pages, so those classes have to stay derived from Panel.
const std::vector<Key> kPanel = {{"clip", Type::Flag, [](Node& n, const Value& v) { as<Panel>(n).setClipping(v.flag); }}};

const std::vector<Key> kField = {
    {"maxlength", Type::Number, [](Node& n, const Value& v) { as<TextField>(n).setMaxLength(wholeOf(v.numbers[0])); }},
    {"password", Type::Flag, [](Node& n, const Value& v) { as<TextField>(n).setPassword(v.flag); }},
    {"placeholder", Type::Text, [](Node& n, const Value& v) { as<TextField>(n).setPlaceholder(v.text); }},
    {"text", Type::Text, [](Node& n, const Value& v) { as<TextField>(n).setText(v.text); }},
};

const std::vector<Key> kCheck = {
    {"image", Type::Text, [](Node& n, const Value& v) { as<CheckBox>(n).loadBackground(v.text); }},
    {"cross", Type::Text, [](Node& n, const Value& v) { as<CheckBox>(n).loadCross(v.text); }},
    {"selected", Type::Flag, [](Node& n, const Value& v) { as<CheckBox>(n).setSelected(v.flag); }},
};

const std::vector<Key> kSlider = {
    {"image", Type::Text, [](Node& n, const Value& v) { as<Slider>(n).loadBar(v.text); }},
    {"progress", Type::Text, [](Node& n, const Value& v) { as<Slider>(n).loadProgress(v.text); }},
    {"ball", Type::Text, [](Node& n, const Value& v) { as<Slider>(n).loadBall(v.text); }},
    {"percent", Type::Number, [](Node& n, const Value& v) { as<Slider>(n).setPercent(wholeOf(v.numbers[0])); }},
};

const std::vector<Key> kBar = {
    {"slice", Type::Slice, [](Node& n, const Value& v) { as<LoadingBar>(n).setSliced(v.flag, v.rect()); }},
    {"image", Type::Text, [](Node& n, const Value& v) { as<LoadingBar>(n).loadTexture(v.text); }},
    {"direction", Type::Text,
     [](Node& n, const Value& v) {
         as<LoadingBar>(n).setDirection(v.text == "right" ? LoadingBar::Direction::Right : LoadingBar::Direction::Left);
     }},
    {"percent", Type::Number, [](Node& n, const Value& v) { as<LoadingBar>(n).setPercent(v.numbers[0]); }},
};

// The inner size has to come before "w", whose setter fills the gaps in it. The table goes to
// lists and pages too, so both must be scroll views.
const std::vector<Key> kScroll = {
    {"direction", Type::Text,
     [](Node& n, const Value& v) {
         using D = ScrollView::Direction;
         as<ScrollView>(n).setDirection(
             v.text == "horizontal" ? D::Horizontal
             : v.text == "both"     ? D::Both
             : v.text == "none"     ? D::None
                                    : D::Vertical);
     }},
    {"innerw", Type::Pair,
     [](Node& n, const Value& v) { as<ScrollView>(n).setInnerSize({either(v.numbers[0], 0), either(v.numbers[1], 0)}); }, "innerh"},
    // Without an inner size of its own the view holds no more than it shows.
    {"w", Type::Pair,
     [](Node& n, const Value& v) {
         auto& view = as<ScrollView>(n);
         view.setContentSize({either(v.numbers[0], 0), either(v.numbers[1], 0)});
         // Each side that is not above 0 is taken from the view: with an inner size of 0 by 900
         // and a view of 300 by 200 the result is 300 by 900.
         const Size& inner = view.innerSize();
         view.setInnerSize(
             {inner.width > 0 ? inner.width : view.contentSize().width, inner.height > 0 ? inner.height : view.contentSize().height});
     },
     "h"},
};

// ---- The kinds

struct Kind {
    const char* name;
    Node* (*make)(const std::string& file);
    std::vector<Key> keys;
};

// Joins the lists in the order given, which is also the order of applying. Only the first name of
// a pair is compared, so two entries for the same pair must both start with the same one, as "w"
// does with "h" as its second.
std::vector<Key> join(std::initializer_list<std::vector<Key>> lists)
{
    std::vector<Key> all;
    for (const auto& list : lists)
        for (const Key& key : list)
            // A kind's own way with a key goes before the common one.
            if (std::none_of(all.begin(), all.end(), [&](const Key& k) { return std::string_view(k.name) == key.name; }))
                all.push_back(key);
    return all;
}

// Takes a file name it has no use for, so that it fits the signature of Kind's make function.
template <class T>
Node* plain(const std::string&)
{
    return T::create();
}

// The first call copies the tables above, so it must not happen before they are constructed, for
// instance from a static initialiser elsewhere. The list is never deleted, which keeps it usable
// while the program shuts down.
const std::vector<Kind>& kinds()
{
    // Node must stay first, because readNode falls back to the front of the list for an unknown
    // kind. The last entry, layout, can make null when its file is missing or broken, so whoever
    // calls make has to expect that.
    static const auto* list = new std::vector<Kind>{
        {"node", plain<Node>, kEveryNode},
        {"sprite", plain<Sprite>, join({kSprite, kEveryNode})},
        {"image", plain<ImageView>, join({kImage, kEveryNode, kEveryWidget})},
        {"text", plain<Label>, join({fontKeys<itself>(), kText, kEveryNode})},
        {"bitmaptext",
         [](const std::string&) -> Node* {
             // The kind is set while the label is made, so it is already a bitmap one when its
             // font name is applied.
             auto* label = Label::create();
             label->setKind(Label::Kind::BitmapFont);
             return label;
         },
         join({fontKeys<itself>(), kText, kEveryNode})},
        {"button", plain<Button>, join({kButton, fontKeys<titleOf>(), kEveryNode, kEveryWidget})},
        {"panel", plain<Panel>, join({kPanel, kEveryNode, kEveryWidget})},
        {"widget", plain<Widget>, join({kEveryNode, kEveryWidget})},
        {"field", plain<TextField>, join({fontKeys<fieldOf>(), kField, kEveryNode, kEveryWidget})},
        {"check", plain<CheckBox>, join({kCheck, kEveryNode, kEveryWidget})},
        {"slider", plain<Slider>, join({kSlider, kEveryNode, kEveryWidget})},
        {"bar", plain<LoadingBar>, join({kBar, kEveryNode, kEveryWidget})},
        {"scroll", plain<ScrollView>, join({kPanel, kScroll, kEveryNode, kEveryWidget})},
        {"list", plain<ListView>, join({kPanel, kScroll, kEveryNode, kEveryWidget})},
        {"pages", plain<PageView>, join({kPanel, kScroll, kEveryNode, kEveryWidget})},
        {"particles", [](const std::string& file) -> Node* { return ParticleSystem::create(file); }, kEveryNode},
        {"layout", [](const std::string& file) { return LayoutLoader::load(file); }, kEveryNode},
    };
    return *list;
}

// ---- Reading

const Json* memberOf(const Json& json, const char* name)
{
    const auto it = json.FindMember(name);
    return it == json.MemberEnd() ? nullptr : &it->value;
}

// Empty for a missing value as well as for one that is no string. The length is passed along, so a
// zero character inside the text does not cut it short.
std::string textOf(const Json* json)
{
    return json && json->IsString() ? std::string(json->GetString(), json->GetStringLength()) : std::string();
}
bool isNumber(const Json* json) { return json && json->IsNumber(); }
float numberOf(const Json& json) { return static_cast<float>(std::clamp(json.GetDouble(), -kMaxNumber, kMaxNumber)); }

// Numbers from an array; false when it is none or too short.
bool numbersOf(const Json* json, unsigned least, float (&numbers)[4])
{
    if (!json || !json->IsArray() || json->Size() < least) return false;
    for (unsigned i = 0; i < std::min(json->Size(), 4u); ++i) {
        if (!(*json)[i].IsNumber()) return false;
        numbers[i] = numberOf((*json)[i]);
    }
    return true;
}

// False when the value is not what the key takes; nothing is read when the node has no such key.
bool readValue(const Json& node, const Key& key, std::optional<Value>& result)
{
    // For a slice the second member is "insets", which is not named in the table. Types without a
    // second member get past the next check only with a value, so their cases below may use the
    // pointer unchecked.
    const Json* json = memberOf(node, key.name);
    const Json* second = key.second ? memberOf(node, key.second) : key.type == Type::Slice ? memberOf(node, "insets") : nullptr;
    if (!json && !second) return true;
    Value value;
    bool fits = true;
    switch (key.type) {
    case Type::Number:
        if ((fits = isNumber(json))) value.numbers[0] = numberOf(*json);
        break;
    case Type::Pair:
        // One half of a pair is enough, but a half of the wrong type spoils both: {"x": 5, "y":
        // "a"} sets neither.
        fits = (!json || json->IsNumber()) && (!second || second->IsNumber());
        if (!fits) break;
        value.numbers[0] = json ? numberOf(*json) : NAN;
        value.numbers[1] = second ? numberOf(*second) : NAN;
        break;
    case Type::Flag:
        if ((fits = json->IsBool())) value.flag = json->GetBool();
        break;
    case Type::Color:
        // Opaque unless the file says otherwise: [255, 0, 0] keeps this 255 as its alpha, while a
        // fourth number replaces it.
        value.numbers[3] = 255;
        fits = numbersOf(json, 3, value.numbers);
        break;
    case Type::Text:
        if ((fits = json->IsString())) value.text = textOf(json);
        break;
    case Type::Slice:
        // Insets alone switch slicing on: "insets": [8, 8, 16, 16] gives true with that rectangle,
        // and adding "slice": false gives false. Insets need all four numbers; with fewer the
        // whole value is refused, the flag included.
        value.flag = json ? json->IsBool() && json->GetBool() : true;
        fits = !second || numbersOf(second, 4, value.numbers);
        break;
    }
    // A failed read may have filled part of the numbers already, so the value is handed out only
    // when all of it fits.
    if (fits) result = std::move(value);
    return fits;
}

// A member that is missing or no number stays unset, without a word in the log. Null means that
// the node is not placed by its parent's size at all.
std::unique_ptr<LayoutPlan::Place> placeOf(const Json* json)
{
    if (!json || !json->IsObject()) return nullptr;
    const auto part = [&](const char* name) -> std::optional<float> {
        const Json* value = memberOf(*json, name);
        return isNumber(value) ? std::optional(numberOf(*value)) : std::nullopt;
    };
    // Filled by position, so this order has to match the declaration of the fields in Place.
    return std::make_unique<LayoutPlan::Place>(
        LayoutPlan::Place{part("left"), part("right"), part("top"), part("bottom"), part("px"), part("py"), part("pw"), part("ph")});
}

// Adds the node and then, depth first, its children. A parent therefore always stands before its
// children in the list, which indexOf and the building of the tree may count on. A node that is
// refused takes its whole subtree with it, while its siblings are still read.
void readNode(const Json& json, int parent, int depth, LayoutPlan& plan, const std::string& path)
{
    if (!json.IsObject() || depth > kMaxDepth) {
        log("layout %s: %s", path, depth > kMaxDepth ? "its nodes lie too deep inside one another" : "a node is no object");
        return;
    }
    const std::string name = textOf(memberOf(json, "name"));
    const std::string kindName = textOf(memberOf(json, "kind"));
    const auto found = std::find_if(kinds().begin(), kinds().end(), [&](const Kind& k) { return kindName == k.name; });
    // Its children stay reachable, whatever it was meant to be.
    const Kind& kind = found == kinds().end() ? kinds().front() : *found;
    if (found == kinds().end()) log("layout %s: %s is of no known kind: %s", path, name, kindName);

    const Json* tag = memberOf(json, "tag");
    const Json* z = memberOf(json, "z");
    // Fields are filled in the order of their declaration. A tag or z that is not a whole number
    // in the range of an int counts as missing.
    LayoutPlan::Item item{
        kind.make,
        textOf(memberOf(json, "file")),
        name,
        tag && tag->IsInt() ? tag->GetInt() : Node::kNoTag,
        z && z->IsInt() ? z->GetInt() : 0,
        parent,
        {},
        placeOf(memberOf(json, "place"))};
    // Walking the table and not the JSON is what gives the fixed order of applying. A key of the
    // wrong form is logged and left out, so the node keeps its default; keys that no table knows
    // go unnoticed.
    for (const Key& key : kind.keys) {
        std::optional<Value> value;
        if (!readValue(json, key, value)) log("layout %s: %s of %s has the wrong form", path, key.name, name);
        if (value) item.settings.push_back({key.apply, std::move(*value)});
    }
    // Children get the index and not a reference, because adding them can move the items to new
    // memory.
    const auto index = static_cast<int>(plan.items.size());
    plan.items.push_back(std::move(item));
    if (const Json* children = memberOf(json, "children"); children && children->IsArray())
        for (const Json& child : children->GetArray()) readNode(child, index, depth + 1, plan, path);
}

} // namespace

Color4B LayoutPlan::Value::color() const { return {byteOf(numbers[0]), byteOf(numbers[1]), byteOf(numbers[2]), byteOf(numbers[3])}; }

std::shared_ptr<const LayoutPlan> LayoutPlan::read(std::string_view bytes, const std::string& path)
{
    rapidjson::Document document;
    // Without recursion: damaged files may open any number of brackets.
    document = parseJson(bytes);
    if (document.HasParseError()) {
        log("layout %s is broken at byte %d: %s", path, document.GetErrorOffset(), rapidjson::GetParseError_En(document.GetParseError()));
        return nullptr;
    }
    const Json* root = document.IsObject() ? memberOf(document, "root") : nullptr;
    auto plan = std::make_shared<LayoutPlan>();
    if (root) readNode(*root, -1, 0, *plan, path);
    // Also true when the root is there but is no object, since readNode then adds nothing. Damage
    // further down leaves the plan valid, only with fewer nodes.
    if (plan->items.empty()) {
        log("layout %s is broken: it has no root", path);
        return nullptr;
    }
    if (const Json* sheets = memberOf(document, "sheets"); sheets && sheets->IsArray())
        for (const Json& sheet : sheets->GetArray())
            if (sheet.IsString()) plan->sheets.push_back(textOf(&sheet));
    if (const Json* timeline = memberOf(document, "timeline"); timeline && timeline->IsObject())
        plan->timeline = TimelineData::read(*timeline, path);
    return plan;
}

// Builds the table of all paths at the first call, so the items must not change after that. The
// root is the empty path and its own name takes no part: a root holding "top", which holds
// "title", gives "", "top" and "top.title".
int LayoutPlan::indexOf(const std::string& path) const
{
    if (m_paths.empty()) {
        std::vector<std::string> paths{""};
        m_paths.emplace("", 0);
        for (size_t i = 1; i < items.size(); ++i) {
            // Safe to index, as the parent's path was added in an earlier round. The reference is
            // not to be used after the push_back below, which can move the strings.
            const std::string& above = paths[static_cast<size_t>(items[i].parent)];
            paths.push_back(above.empty() ? items[i].name : above + "." + items[i].name);
            // Does nothing when the path is there already, so the first of several nodes with the
            // same path is the one that is found.
            m_paths.try_emplace(paths.back(), static_cast<int>(i));
        }
    }
    const auto it = m_paths.find(path);
    return it == m_paths.end() ? -1 : it->second;
}

} // namespace engine
