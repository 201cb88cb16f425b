#include "engine/layout/Layout.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/layout/LayoutNodes.h"
#include "engine/node/Particles.h"
#include "engine/widget/Controls.h"
#include "engine/widget/ScrollView.h"

#include <rapidjson/document.h>

#include <algorithm>
#include <map>

namespace engine {

using Json = rapidjson::Value;

// ---- Timelines

struct Timeline::Data {
    struct Key { int frame; float value; Ease ease; std::string text; };
    struct Track { std::string node; std::string property; std::vector<Key> keys; };
    struct Part { int start, end; };
    int length = 0;
    std::vector<Track> tracks;
    std::map<std::string, Part> animations;
};

namespace {

struct Property { const char* name; void (*set)(Node&, float); };
constexpr Property kProperties[] = {
    {"x", [](Node& n, float v) { n.setPositionX(v); }},
    {"y", [](Node& n, float v) { n.setPositionY(v); }},
    {"scalex", [](Node& n, float v) { n.setScaleX(v); }},
    {"scaley", [](Node& n, float v) { n.setScaleY(v); }},
    {"scale", [](Node& n, float v) { n.setScale(v); }},
    {"rotation", [](Node& n, float v) { n.setRotation(v); }},
    {"skewx", [](Node& n, float v) { n.setSkewX(v); }},
    {"skewy", [](Node& n, float v) { n.setSkewY(v); }},
    {"opacity", [](Node& n, float v) { n.setOpacity(static_cast<uint8_t>(std::clamp(v, 0.0f, 255.0f))); }},
    {"visible", [](Node& n, float v) { n.setVisible(v != 0); }},
};

void setPicture(Node& node, const std::string& name)
{
    if (auto* image = dynamic_cast<ImageView*>(&node)) image->loadTexture(name);
    else if (auto* sprite = dynamic_cast<Sprite*>(&node)) sprite->setSpriteFrame(name);
}

} // namespace

Timeline::Timeline(std::shared_ptr<const Data> data) : m_data(std::move(data)), m_end(m_data->length) {}

int Timeline::duration() const { return m_data->length; }

void Timeline::play(int startFrame, bool loop) { play(startFrame, m_data->length, loop); }

void Timeline::play(int startFrame, int endFrame, bool loop)
{
    m_start = startFrame;
    m_end = endFrame;
    m_frame = static_cast<float>(startFrame);
    m_loop = loop;
    m_playing = true;
    apply();
}

bool Timeline::play(const std::string& animation, bool loop)
{
    const auto it = m_data->animations.find(animation);
    if (it == m_data->animations.end()) return false;
    play(it->second.start, it->second.end, loop);
    return true;
}

bool Timeline::hasAnimation(const std::string& animation) const { return m_data->animations.contains(animation); }

void Timeline::pauseAt(int frame)
{
    m_start = m_end = frame;
    m_frame = static_cast<float>(frame);
    m_playing = false;
    apply();
}

void Timeline::start(Node* node)
{
    Action::start(node);
    if (!node) return;
    setTag(node->tag());
    LayoutNodes::takeOver(*node, this);
    m_targets.clear();
    const LayoutNodes* nodes = LayoutNodes::below(*node);
    for (const Data::Track& track : m_data->tracks) m_targets.emplace_back(nodes ? nodes->find(track.node) : nullptr);
}

void Timeline::step(float dt)
{
    if (!m_playing) return;
    m_frame += dt * kFramesPerSecond * m_speed;
    if (m_frame < static_cast<float>(m_end)) {
        apply();
        return;
    }
    m_frame = static_cast<float>(m_end);
    apply();
    if (m_loop) m_frame = static_cast<float>(m_start);
    else m_playing = false;
    const auto callback = m_lastFrame;
    const RefPtr<Object> held = this;
    if (callback) callback();
}

void Timeline::apply()
{
    for (size_t i = 0; i < m_data->tracks.size() && i < m_targets.size(); ++i) {
        Node* node = m_targets[i];
        const Data::Track& track = m_data->tracks[i];
        if (!node || track.keys.empty()) continue;
        auto next = std::upper_bound(track.keys.begin(), track.keys.end(), m_frame, [](float frame, const Data::Key& key) { return frame < static_cast<float>(key.frame); });
        const Data::Key& before = next == track.keys.begin() ? *next : *(next - 1);
        if (track.property == "image") {
            setPicture(*node, before.text);
            continue;
        }
        float value = before.value;
        // Switches jump, everything else glides to the next key.
        if (next != track.keys.end() && next != track.keys.begin() && track.property != "visible") {
            const float t = (m_frame - static_cast<float>(before.frame)) / static_cast<float>(next->frame - before.frame);
            value += (next->value - before.value) * ease(before.ease, t);
        }
        for (const Property& property : kProperties)
            if (track.property == property.name) property.set(*node, value);
    }
}

Action* Timeline::clone() const
{
    auto* copy = new Timeline(m_data);
    copy->autorelease();
    return copy;
}

// ---- Layouts

namespace {

constexpr int kMaxNesting = 16;

std::function<void(const std::string&, Node*)>& createdCallback()
{
    static auto* callback = new std::function<void(const std::string&, Node*)>();
    return *callback;
}

int nesting = 0;

// Reads members of one node, each with a default.
struct Fields {
    const Json& json;

    const Json* find(const char* key) const
    {
        const auto it = json.FindMember(key);
        return it == json.MemberEnd() ? nullptr : &it->value;
    }
    float number(const char* key, float otherwise) const { const Json* v = find(key); return v && v->IsNumber() ? v->GetFloat() : otherwise; }
    bool flag(const char* key, bool otherwise) const { const Json* v = find(key); return v && v->IsBool() ? v->GetBool() : otherwise; }
    std::string text(const char* key) const { const Json* v = find(key); return v && v->IsString() ? std::string(v->GetString(), v->GetStringLength()) : std::string(); }
    bool has(const char* key) const { return find(key) != nullptr; }
    Color4B color(const char* key, const Color4B& otherwise) const
    {
        const Json* v = find(key);
        if (!v || !v->IsArray() || v->Size() < 3) return otherwise;
        const auto part = [&](unsigned i) { return i < v->Size() && (*v)[i].IsNumber() ? static_cast<uint8_t>((*v)[i].GetDouble()) : uint8_t{255}; };
        return {part(0), part(1), part(2), part(3)};
    }
    Rect insets() const
    {
        const Json* v = find("insets");
        if (!v || !v->IsArray() || v->Size() != 4) return {};
        return {(*v)[0].GetFloat(), (*v)[1].GetFloat(), (*v)[2].GetFloat(), (*v)[3].GetFloat()};
    }
};

void readFont(Label& label, const Fields& f)
{
    label.setFontName(f.text("font"));
    label.setFontSize(f.number("fontsize", Label::kDefaultFontSize));
    label.setTextColor(f.color("textcolor", Color4B()));
    if (f.has("outline")) label.enableOutline(f.color("outlinecolor", {0, 0, 0, 255}), static_cast<int>(f.number("outline", 1)));
    if (f.has("shadow")) label.enableShadow(f.color("shadow", {0, 0, 0, 255}));
    const std::string align = f.text("align");
    const std::string vertical = f.text("valign");
    label.setAlignment(align == "center" ? TextAlign::Center : align == "right" ? TextAlign::Right : TextAlign::Left,
                       vertical == "center" ? VerticalAlign::Center : vertical == "bottom" ? VerticalAlign::Bottom : VerticalAlign::Top);
}

Node* makeButton(const Fields& f)
{
    auto* button = Button::create(f.text("image"), f.text("pressed"), f.text("disabled"));
    if (f.has("text")) {
        readFont(*button->titleLabel(), f);
        button->setTitle(f.text("text"));
    }
    button->setSliced(f.flag("slice", true), f.insets());
    button->setZoomOnPress(f.flag("zoom", true));
    return button;
}

Node* makeImage(const Fields& f)
{
    auto* image = ImageView::create(f.text("image"));
    if (f.flag("slice", false)) image->setSliced(true, f.insets());
    return image;
}

Node* makeText(const Fields& f)
{
    auto* label = Label::create();
    readFont(*label, f);
    label->setText(f.text("text"));
    if (f.has("w") || f.has("h")) label->setDimensions({f.number("w", 0), f.number("h", 0)});
    return label;
}

Node* makeSprite(const Fields& f)
{
    auto* sprite = Sprite::create();
    if (f.has("image")) setPicture(*sprite, f.text("image"));
    return sprite;
}

template <class View>
Node* makeScroll(const Fields& f)
{
    auto* view = View::create();
    view->setClipping(f.flag("clip", true));
    const std::string direction = f.text("direction");
    using D = ScrollView::Direction;
    if (!direction.empty()) view->setDirection(direction == "horizontal" ? D::Horizontal : direction == "both" ? D::Both : direction == "none" ? D::None : D::Vertical);
    view->setContentSize({f.number("w", 0), f.number("h", 0)});
    view->setInnerSize({f.number("innerw", f.number("w", 0)), f.number("innerh", f.number("h", 0))});
    return view;
}

struct Kind { const char* name; Node* (*make)(const Fields&); };
const Kind kKinds[] = {
    {"node", [](const Fields&) -> Node* { return Node::create(); }},
    {"sprite", makeSprite},
    {"image", makeImage},
    {"text", makeText},
    {"bitmaptext", [](const Fields& f) -> Node* { auto* label = static_cast<Label*>(makeText(f)); label->setKind(Label::Kind::BitmapFont); return label; }},
    {"button", makeButton},
    {"panel", [](const Fields& f) -> Node* { auto* panel = Panel::create(); panel->setClipping(f.flag("clip", false)); return panel; }},
    {"widget", [](const Fields&) -> Node* { return Widget::create(); }},
    {"field", [](const Fields& f) -> Node* {
         auto* field = TextField::create();
         readFont(*field->label(), f);
         field->setMaxLength(static_cast<int>(f.number("maxlength", 0)));
         field->setPassword(f.flag("password", false));
         field->setPlaceholder(f.text("placeholder"));
         field->setText(f.text("text"));
         return field;
     }},
    {"check", [](const Fields& f) -> Node* {
         auto* box = CheckBox::create();
         box->loadTextures(f.text("image"), f.text("cross"));
         box->setSelected(f.flag("selected", false));
         return box;
     }},
    {"slider", [](const Fields& f) -> Node* {
         auto* slider = Slider::create();
         slider->loadTextures(f.text("image"), f.text("progress"), f.text("ball"));
         slider->setPercent(static_cast<int>(f.number("percent", 0)));
         return slider;
     }},
    {"bar", [](const Fields& f) -> Node* {
         auto* bar = LoadingBar::create();
         bar->setSliced(f.flag("slice", false), f.insets());
         bar->loadTexture(f.text("image"));
         bar->setDirection(f.text("direction") == "right" ? LoadingBar::Direction::Right : LoadingBar::Direction::Left);
         bar->setPercent(f.number("percent", 100));
         return bar;
     }},
    {"scroll", makeScroll<ScrollView>},
    {"list", makeScroll<ListView>},
    {"pages", makeScroll<PageView>},
    {"particles", [](const Fields& f) -> Node* { return ParticleSystem::create(f.text("file")); }},
    {"layout", [](const Fields& f) -> Node* { return LayoutLoader::load(f.text("file")); }},
};

LayoutData layoutDataOf(const Json& json)
{
    const Fields f{json};
    LayoutData data;
    data.leftEdge = f.has("left"); data.left = f.number("left", 0);
    data.rightEdge = f.has("right"); data.right = f.number("right", 0);
    data.topEdge = f.has("top"); data.top = f.number("top", 0);
    data.bottomEdge = f.has("bottom"); data.bottom = f.number("bottom", 0);
    data.percentPositionX = f.has("px"); data.percentPositionY = f.has("py");
    data.percentPosition = {f.number("px", 0), f.number("py", 0)};
    data.percentWidth = f.has("pw"); data.percentHeight = f.has("ph");
    data.percentSize = {f.number("pw", 0), f.number("ph", 0)};
    data.stretchWidth = f.flag("stretchw", false);
    data.stretchHeight = f.flag("stretchh", false);
    return data;
}

Node* build(const Json& json, const std::string& path, LayoutNodes& nodes, const std::string& nodePath)
{
    if (!json.IsObject()) return nullptr;
    const Fields f{json};
    const std::string kindName = f.text("kind");
    Node* node = nullptr;
    for (const Kind& kind : kKinds)
        if (kindName == kind.name) node = kind.make(f);
    if (!node) {
        // Its children stay reachable, whatever is missing here.
        if (kindName != "layout" && kindName != "particles") log("layout %s: no node of kind %s", path, kindName);
        node = Node::create();
    }
    node->setName(f.text("name"));
    node->setTag(static_cast<int>(f.number("tag", Node::kNoTag)));
    node->setPassOpacityOn(true);
    if (f.has("w") || f.has("h"))
        if (!dynamic_cast<Label*>(node)) node->setContentSize({f.number("w", node->contentSize().width), f.number("h", node->contentSize().height)});
    if (f.has("ax") || f.has("ay")) node->setAnchor({f.number("ax", node->anchor().x), f.number("ay", node->anchor().y)});
    if (f.has("x") || f.has("y")) node->setPosition(f.number("x", 0), f.number("y", 0));
    if (f.has("sx") || f.has("sy")) node->setScale(f.number("sx", 1), f.number("sy", 1));
    if (f.has("rotation")) node->setRotation(f.number("rotation", 0));
    if (f.has("opacity")) node->setOpacity(static_cast<uint8_t>(std::clamp(f.number("opacity", 255), 0.0f, 255.0f)));
    if (f.has("color")) { const Color4B c = f.color("color", {}); node->setColor({c.r, c.g, c.b}); }
    if (f.has("visible")) node->setVisible(f.flag("visible", true));
    if (auto* widget = dynamic_cast<Widget*>(node)) {
        if (f.has("touch")) widget->setTouchEnabled(f.flag("touch", false));
        if (f.has("swallow")) widget->setSwallowTouches(f.flag("swallow", true));
        if (f.has("enabled")) widget->setEnabled(f.flag("enabled", true));
    }
    if (const Json* data = f.find("place"); data && data->IsObject()) nodes.setPlace(node, layoutDataOf(*data));

    nodes.add(nodePath, node);
    if (const Json* children = f.find("children"); children && children->IsArray())
        for (const Json& child : children->GetArray()) {
            const std::string name = child.IsObject() ? Fields{child}.text("name") : std::string();
            Node* made = build(child, path, nodes, nodePath.empty() ? name : nodePath + "." + name);
            if (made) node->addChild(made, child.IsObject() ? static_cast<int>(Fields{child}.number("z", 0)) : 0);
        }
    return node;
}

std::shared_ptr<const Timeline::Data> timelineData(const Json& json)
{
    const auto it = json.FindMember("timeline");
    if (it == json.MemberEnd() || !it->value.IsObject()) return nullptr;
    auto data = std::make_shared<Timeline::Data>();
    const Fields f{it->value};
    data->length = static_cast<int>(f.number("length", 0));
    if (const Json* animations = f.find("animations"); animations && animations->IsObject())
        for (const auto& a : animations->GetObject())
            if (a.value.IsArray() && a.value.Size() == 2 && a.value[0].IsInt() && a.value[1].IsInt())
                data->animations[a.name.GetString()] = {a.value[0].GetInt(), a.value[1].GetInt()};
    if (const Json* tracks = f.find("tracks"); tracks && tracks->IsArray())
        for (const Json& entry : tracks->GetArray()) {
            if (!entry.IsObject()) continue;
            const Fields t{entry};
            Timeline::Data::Track track{t.text("node"), t.text("property"), {}};
            if (const Json* keys = t.find("keys"); keys && keys->IsArray())
                for (const Json& key : keys->GetArray()) {
                    if (!key.IsArray() || key.Size() < 2 || !key[0].IsInt()) continue;
                    const auto curve = key.Size() > 2 && key[2].IsInt() ? static_cast<Ease>(key[2].GetInt()) : Ease::Linear;
                    track.keys.push_back({key[0].GetInt(), key[1].IsNumber() ? key[1].GetFloat() : 0, curve, key[1].IsString() ? key[1].GetString() : ""});
                }
            data->tracks.push_back(std::move(track));
        }
    return data;
}

bool parse(rapidjson::Document& document, std::string_view bytes, const std::string& path)
{
    document.Parse(bytes.data(), bytes.size());
    if (!document.HasParseError() && document.IsObject()) return true;
    log("layout %s is broken", path);
    return false;
}

} // namespace

Node* LayoutLoader::load(const std::string& path)
{
    const std::string bytes = files::read(path);
    return bytes.empty() ? nullptr : loadBytes(bytes, path);
}

Node* LayoutLoader::loadBytes(std::string_view bytes, const std::string& path)
{
    rapidjson::Document document;
    if (nesting >= kMaxNesting || !parse(document, bytes, path)) return nullptr;
    if (const auto sheets = document.FindMember("sheets"); sheets != document.MemberEnd() && sheets->value.IsArray())
        for (const Json& sheet : sheets->value.GetArray())
            if (sheet.IsString()) FrameCache::instance().addList(sheet.GetString());
    const auto root = document.FindMember("root");
    if (root == document.MemberEnd()) return nullptr;

    ++nesting;
    const auto nodes = RefPtr<LayoutNodes>::adopt(new LayoutNodes());
    Node* node = build(root->value, path, *nodes, "");
    --nesting;
    if (!node) return nullptr;
    LayoutNodes::attach(*node, nodes);
    if (const auto data = timelineData(document)) {
        auto* silent = new Timeline(data);
        silent->autorelease();
        node->runAction(silent);
    }
    const auto created = createdCallback();
    if (created) created(path, node);
    return node;
}

Timeline* LayoutLoader::timeline(const std::string& path)
{
    const std::string bytes = files::read(path);
    return bytes.empty() ? nullptr : timelineFromBytes(bytes, path);
}

Timeline* LayoutLoader::timelineFromBytes(std::string_view bytes, const std::string& path)
{
    rapidjson::Document document;
    if (!parse(document, bytes, path)) return nullptr;
    const auto data = timelineData(document);
    if (!data) return nullptr;
    auto* timeline = new Timeline(data);
    timeline->autorelease();
    return timeline;
}

Timeline* LayoutLoader::runningTimeline(Node* node) { return node ? LayoutNodes::running(*node) : nullptr; }
void LayoutLoader::setCreatedCallback(std::function<void(const std::string&, Node*)> callback) { createdCallback() = std::move(callback); }
void LayoutLoader::clearCache() {}

void LayoutLoader::layOutAgain(Node* root)
{
    if (!root) return;
    if (LayoutNodes* nodes = LayoutNodes::below(*root)) nodes->place(*root);
}

} // namespace engine
