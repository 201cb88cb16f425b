/*
 * Lets game code and scripts change the nodes of a layout by a dotted path instead of holding
 * pointers to them. Many of the calls walk the path with GetChildByName, cast what they find to
 * the kind they need, and do nothing when the node is absent or of another kind. Absent nodes and
 * pictures are told to Missing::watcher while one is set. Layouts come from CsbCache or from their
 * files, grey looks come from the programs that CustomShaderManager shares, and timed effects run
 * on timers of the label or bar they change. The table at the end gives the scripts their names
 * for these calls.
 */
#include "game/core/node/DisplayUtil.h"

#include "engine/files/Files.h"
#include "engine/layout/Layout.h"
#include "engine/node/Layer.h"
#include "engine/render/Texture.h"
#include "engine/script/Binder.h"
#include "engine/text/RichText.h"
#include "game/core/base/Missing.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/LangManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/CsbCache.h"
#include "game/core/node/CustomShaderManager.h"
#include "game/core/platform/GameLog.h"

#include <algorithm>

namespace varn {

using namespace engine;

namespace {

constexpr Color3B kWhite{255, 255, 255};

// Runs for the node at the path when it is of that kind.
template <class T, class Act>
void on(Node* root, std::string_view path, Act&& act)
{
    // The cast gives null both for an absent node and for one of another kind, so act is skipped
    // in both cases. Only the absent one is reported, by GetChildByName.
    if (T* node = dynamic_cast<T*>(DisplayUtil::GetChildByName(root, path))) act(*node);
}

template <class Act>
void onLabel(Node* root, std::string_view path, Act&& act)
{
    on<Label>(root, path, [&](Label& label) {
        // Labels of other kinds are passed over without a report, so outline, glow, shadow and
        // blink have no effect on them.
        if (label.kind() == Label::Kind::Text) act(label);
    });
}

// The colour itself, whatever the layout gave the letters.
void setLabelColor(Label& label, const Color3B& color)
{
    // White letters show the node colour as it is, where a letter colour left by the layout would
    // tint it. The alpha of the letters is kept.
    label.setTextColor(Color4B(kWhite, label.textColor().a));
    label.setColor(color);
}

// The point has to be in the node's own space, where the content starts at (0, 0) whatever the
// node's position or anchor.
bool isInside(Node* node, const Vec2& local) { return Rect(Vec2(), node->contentSize()).contains(local); }

template <class Act>
void onTimeline(Node* node, Act&& act)
{
    if (Timeline* timeline = node ? LayoutLoader::runningTimeline(node) : nullptr) act(*timeline);
}

// Walks down one name at a time. For "panel.title" the first round cuts at 5, finds "panel" and
// drops six characters; the second finds no dot, takes "title" whole and leaves the path empty.
// Names are looked up among the direct children only as far as childByName does so, and the walk
// ends at the first one that is absent.
Node* descend(Node* node, std::string_view path, Missing::Watcher* watcher)
{
    if (DisplayUtil::S_LOG_OPEN) GameLog::GetInstance()->setUserVal("GetChildByName", std::string(path));
    bool moved = false;
    while (node && !path.empty()) {
        // Without a dot, find gives npos, and min turns that into the length of what is left, so
        // the last name needs no case of its own.
        const size_t dot = std::min(path.find('.'), path.size());
        if (dot > 0) {
            const std::string name(path.substr(0, dot));
            Node* child = node->childByName(name);
            // The watcher is told the parent at which the walk broke off and the one name that was
            // absent there, not the whole path.
            if (!child && watcher) watcher->noNode(*node, name);
            node = child;
            moved = true;
        }
        // An empty part, as in "a..b" or a leading dot, is stepped over without moving. The min
        // keeps the cut within the path after its last name.
        path.remove_prefix(std::min(dot + 1, path.size()));
    }
    // A path without a single name, such as "" or ".", gives null and not the root. AddUIToNode
    // handles the empty path itself for this reason.
    return moved ? node : nullptr;
}

// Reports an absent picture but puts nothing in its place; the callers decide. SetSpriteImg falls
// back to a default, SetImageViewImg leaves the view as it was.
SpriteFrame* frameToShow(const std::string& name)
{
    SpriteFrame* frame = DisplayUtil::GetSpriteFrameByName(name);
    if (!frame && Missing::watcher) Missing::watcher->noPicture(name);
    return frame;
}

} // namespace

// ---- Tree ----------------------------------------------------------------------------------------------

Node* DisplayUtil::GetChildByName(Node* root, Path path) { return descend(root, path, Missing::watcher); }
// The same walk with no watcher, for nodes that a layout may rightly lack.
Node* DisplayUtil::findOptional(Node* root, Path path) { return descend(root, path, nullptr); }

// Reports a node that is there but of an unsuitable kind in the same form as an absent one, by
// parent and name. A node without a parent cannot be described that way and is passed over.
void DisplayUtil::noteWrongKind(Node& node)
{
    if (Missing::watcher && node.parent()) Missing::watcher->noNode(*node.parent(), node.name());
}

void DisplayUtil::setToTop(Node* node)
{
    // One counter serves all parents and only grows, so the node raised last lies above the
    // siblings raised before it. A sibling that got a greater z by other means still covers it.
    static int top = 0;
    if (node) node->setLocalZ(++top);
}

void DisplayUtil::AddChild(Node* parent, Node* child)
{
    // A child that is already under this parent is left alone, z and all. Otherwise it moves over
    // with the z it has.
    if (parent && child && child->parent() != parent) AddChild(parent, child, child->localZ());
}

void DisplayUtil::AddChild(Node* parent, Node* child, int z)
{
    if (!parent || !child) return;
    if (child->parent() == parent) {
        child->setLocalZ(z);
        return;
    }
    // Leaving the old parent may drop the last reference to the child. This one keeps it alive
    // until the new parent has taken it.
    const RefPtr<Node> kept(child);
    child->removeFromParent();
    parent->addChild(child, z);
}

void DisplayUtil::AddChildToNode(Node* root, Path path, Node* child)
{
    // Unlike AddChild, this does not take the child out of an earlier parent first.
    on<Node>(root, path, [&](Node& node) {
        if (child) node.addChild(child);
    });
}

void DisplayUtil::AddUIToNode(Node* root, Path path, Node* module)
{
    // An empty path means the root itself here, which GetChildByName would answer with null.
    Node* parent = path.empty() ? root : GetChildByName(root, path);
    if (parent && module) parent->addChild(module);
}

void DisplayUtil::RemoveAllChildren(Node* node)
{
    if (node) node->removeAllChildren();
}

void DisplayUtil::SetAllChildrenVisible(Node* node, bool visible)
{
    if (!node) return;
    // The loop runs over a copy of the list, so a change to the children that setVisible may set
    // off cannot invalidate the iteration.
    for (Node* child : std::vector<Node*>(node->children())) child->setVisible(visible);
}

void DisplayUtil::SetNodeVisible(Node* root, Path path, bool visible)
{
    on<Node>(root, path, [&](Node& n) { n.setVisible(visible); });
}
void DisplayUtil::SetZOrder(Node* root, Path path, int z)
{
    on<Node>(root, path, [&](Node& n) { n.setLocalZ(z); });
}

void DisplayUtil::SetNodePosXByWidget(Node* root, Path path, Path reference, float gap)
{
    Node* other = GetChildByName(root, reference);
    on<Node>(root, path, [&](Node& n) {
        if (other) n.setPositionX(other->position().x + other->boundingBox().maxX() + gap);
    });
}

// ---- Touch ---------------------------------------------------------------------------------------------

bool DisplayUtil::CheckTouchOnNode(Touch* touch, Node* node) { return touch && CheckWorldPointOnNode(touch->location(), node); }
// The point is converted into the node's space first; CheckLocalPointOnNode takes one that is
// there already. Passing the wrong kind of point gives a wrong answer, not an error.
bool DisplayUtil::CheckWorldPointOnNode(const Vec2& point, Node* node) { return node && isInside(node, node->toNode(point)); }
bool DisplayUtil::CheckLocalPointOnNode(const Vec2& point, Node* node) { return node && isInside(node, point); }
// The rectangle is in the node's own coordinates and replaces its content size, so it can make the
// touch area larger or smaller than the node.
bool DisplayUtil::CheckWorldPointOnNodeRect(const Vec2& point, Node* node, const Rect& rect)
{
    return node && rect.contains(node->toNode(point));
}

// Tells a click from a drag by the straight distance between where the touch began and where it
// ended. From (10, 10) to (13, 14) is 5, which still counts as a click with a maxDistance of 5. A
// sender that is no widget never does.
bool DisplayUtil::ClickCheck(Node* sender, float maxDistance)
{
    const auto* widget = dynamic_cast<Widget*>(sender);
    return widget && widget->touchBeganPosition().distance(widget->touchEndedPosition()) <= maxDistance;
}

void DisplayUtil::AddClickEventListener(Node* root, Path path, Widget::ClickCallback listener)
{
    if (auto* widget = find<Widget>(root, path)) widget->onClick(std::move(listener));
}

void DisplayUtil::AddTouchEventListener(Node* root, Path path, Widget::TouchCallback listener)
{
    if (auto* widget = find<Widget>(root, path)) widget->onTouch(std::move(listener));
}

void DisplayUtil::AddSliderEventListener(Node* root, Path path, SliderCallback listener)
{
    // The listener expects an event number beside the slider, and this is the one value it gets
    // from here.
    constexpr int kPercentChanged = 0;
    on<Slider>(root, path, [&](Slider& s) {
        // The listener is captured by value because the slider keeps this callback after the call
        // has returned. An empty listener is allowed and simply not called.
        s.onChange([listener](Slider* slider) {
            if (listener) listener(slider, kPercentChanged);
        });
    });
}

void DisplayUtil::AddCheckBoxEventListener(Node* root, Path path, CheckBoxCallback listener)
{
    on<CheckBox>(root, path, [&](CheckBox& b) {
        b.onChange([listener](CheckBox* box, bool selected) {
            // The number is an event code and not a flag: 0 means that the box is now selected, 1
            // that it no longer is.
            if (listener) listener(box, selected ? 0 : 1);
        });
    });
}

void DisplayUtil::setSwallowTouches(Node* root, Path path, bool swallow)
{
    on<Widget>(root, path, [&](Widget& w) { w.setSwallowTouches(swallow); });
}
void DisplayUtil::setWidgetTouchEnable(Node* root, Path path, bool enabled)
{
    on<Widget>(root, path, [&](Widget& w) { w.setTouchEnabled(enabled); });
}

// ---- Layouts -------------------------------------------------------------------------------------------

Node* DisplayUtil::GetCSNode(const std::string& path)
{
    // This reads through the loader each time and leaves CsbCache alone, unlike CsbnodeByName.
    if (files::exists(path)) return LayoutLoader::load(path);
    // An absent file gives an opaque red block of 80 by 40, so callers get a node to work with and
    // the gap can be seen on screen.
    return ColorLayer::create(Color4B(255, 0, 0, 255), Size(80, 40));
}

Node* DisplayUtil::CsbnodeByName(const std::string& path)
{
    CsbCache* cache = CsbCache::Instance();
    // The view from getCsb points into the cache's own entry, so that entry must not be removed
    // while the loader reads from it.
    if (cache && cache->isCsbCached(path)) return LayoutLoader::loadBytes(cache->getCsb(path), path);
    // The bytes stored here serve the next call; this first build still goes by the path. When the
    // file cannot be cached, or there is no cache, the result is whatever the loader makes of the
    // path.
    if (cache) cache->addCsb(path);
    return LayoutLoader::load(path);
}

// Puts the texts of the current language into a layout that has just been built. LangManager
// holds, for each layout path, pairs of child path and text key; a layout without such pairs is
// left as it is.
void DisplayUtil::CSBCreateCallback(const std::string& path, Node* node)
{
    if (Missing::watcher && node) Missing::watcher->layoutLoaded(path, *node);
    const LangManager* lang = LangManager::Instance();
    const LangManager::Texts* keys = lang && node ? lang->getCSBLang(path) : nullptr;
    if (!keys) return;
    for (const auto& [child, key] : *keys) {
        // The pairs do not say what kind the child is, so both kinds are tried, and the cast in on
        // lets through the one that fits. Atlas labels keep the text from the layout.
        on<Label>(node, child, [&](Label& label) {
            if (label.kind() != Label::Kind::Atlas) label.setText(lang->getStr(key));
        });
        on<Button>(node, child, [&](Button& button) { button.setTitle(lang->getStr(key)); });
    }
}

// ---- Texts ---------------------------------------------------------------------------------------------

void DisplayUtil::SetTextString(Node* node, Text text)
{
    // Text goes to a label or an input field. Another kind of node is reported as if it were
    // absent, and null is ignored.
    if (auto* label = dynamic_cast<Label*>(node)) label->setText(text);
    else if (auto* field = dynamic_cast<TextField*>(node)) field->setText(text);
    else if (node) noteWrongKind(*node);
}

// An absent child has been reported by GetChildByName by now, and the null it gives passes through
// the other overload without a second report.
void DisplayUtil::SetTextString(Node* root, Path path, Text text) { SetTextString(GetChildByName(root, path), text); }

void DisplayUtil::SetTextColor(Node* root, Path path, const Color3B& color)
{
    on<Label>(root, path, [&](Label& label) {
        // This reaches more labels than onLabel does: each kind but Atlas, not Text alone.
        if (label.kind() != Label::Kind::Atlas) setLabelColor(label, color);
    });
}

void DisplayUtil::SetTextOutline(Node* root, Path path, const Color4B& color, int width)
{
    onLabel(root, path, [&](Label& l) { l.enableOutline(color, width); });
}
void DisplayUtil::SetTextGlow(Node* root, Path path, const Color4B& color)
{
    onLabel(root, path, [&](Label& l) { l.enableGlow(color); });
}

void DisplayUtil::SetTextShadow(Node* root, Path path, const Color4B& color, const Size& offset, int blur)
{
    onLabel(root, path, [&](Label& l) { l.enableShadow(color, offset, blur); });
}

// The string is written only when a label of kind Text or an input field is found. Otherwise it
// keeps what the caller put in, which can therefore serve as the default.
void DisplayUtil::getTextFieldText(Node* root, Path path, std::string& out)
{
    onLabel(root, path, [&](Label& l) { out = l.text(); });
    on<TextField>(root, path, [&](TextField& f) { out = f.text(); });
}

// Swaps the label between white and the given colour, then sets the final text. With times at 3
// there are 6 runs: colour, white, colour, white, colour, white, so it ends in white. With times
// below 1 there is a single run, which leaves the label in the given colour.
void DisplayUtil::SetTextColorBlink(Label* text, Text finalText, const Color3B& color, float interval, int times)
{
    if (!text) return;
    constexpr const char* kTimer = "color_blink";
    setLabelColor(*text, kWhite);
    const unsigned runs = times < 1 ? 1 : 2 * static_cast<unsigned>(times);
    // A blink that is still going is stopped first, or it would go on counting its own runs and
    // set its old text.
    text->unschedule(kTimer);
    text->schedule(
        [text, finalText, color, left = runs](float) mutable {
            text->setColor(text->color() == color ? kWhite : color);
            if (--left == 0) text->setText(finalText);
        },
        kTimer, interval, runs - 1);
}

void DisplayUtil::SetTextColorBlink(Node* root, Path path, Text finalText, const Color3B& color, float interval, int times)
{
    onLabel(root, path, [&](Label& l) { SetTextColorBlink(&l, finalText, color, interval, times); });
}

// Reads a mark that starts at pos: "[ff0000]" sets the colour, and any one character in brackets,
// such as "[-]", closes. After a mark pos stands on its "]", so that the caller's own step goes
// past it. With None, neither pos nor the colour has changed, and the character is plain text.
DisplayUtil::Symbol DisplayUtil::ParseSymbol(Text text, size_t& pos, Color3B& color)
{
    // The length is checked before the character is read, so a mark cut off at the end of the text
    // is not read past it.
    const auto closesAt = [&](size_t distance) { return pos + distance < text.size() && text[pos + distance] == ']'; };
    if (pos >= text.size() || text[pos] != '[') return Symbol::None;
    // For "[ff0000]" at pos 0 the closing bracket is at 7, with six digits at 1 to 6. Once a
    // bracket stands at that distance only hex digits will do, and the short form is no longer
    // tried.
    if (closesAt(7)) {
        if (!std::all_of(text.begin() + static_cast<ptrdiff_t>(pos) + 1, text.begin() + static_cast<ptrdiff_t>(pos) + 7, StringUtil::IsHex))
            return Symbol::None;
        StringUtil::ParseColor3B(text, pos + 1, color.r, color.g, color.b);
        pos += 7;
        return Symbol::Color;
    }
    if (!closesAt(2)) return Symbol::None;
    pos += 2;
    return Symbol::Close;
}

void DisplayUtil::ParseRichText(RichText* richText, Text text, Text fontName, float fontSize)
{
    if (!richText) return;
    // The old elements go first, so parsing again replaces the text and does not add to it.
    richText->clearElements();
    Color3B color = kWhite;
    std::string segment;
    int tag = 0;
    const auto push = [&] {
        if (segment.empty()) return;
        richText->push(RichElement::makeText(tag++, color, 255, segment, fontName, fontSize));
        segment.clear();
        color = kWhite;
    };
    for (size_t pos = 0; pos < text.size(); ++pos) {
        // ParseSymbol moves pos to the end of a mark by itself; the loop's step then takes it to
        // the character behind.
        if (ParseSymbol(text, pos, color) == Symbol::None) segment += text[pos];
        else push();
    }
    // The last stretch of text may have no mark after it to push it.
    push();
}

// ---- Pictures ------------------------------------------------------------------------------------------

SpriteFrame* DisplayUtil::GetSpriteFrameByName(Text name) { return FrameCache::instance().get(name); }

void DisplayUtil::SetSpriteImg(Sprite* sprite, Text name)
{
    if (!sprite) return;
    SpriteFrame* frame = frameToShow(name);
    // The default is looked up directly, so the watcher hears only of the picture that was asked
    // for. If the default is absent too, the sprite keeps its present frame.
    if (!frame) frame = GetSpriteFrameByName("default.png");
    if (frame) sprite->setSpriteFrame(frame);
}

void DisplayUtil::SetImageViewImg(ImageView* view, Text name)
{
    // The name must be that of a sprite frame in the cache. If it is not, the view keeps its
    // picture, with no default as sprites have.
    if (view && frameToShow(name)) view->loadTexture(name);
}

void DisplayUtil::SetImg(Node* root, Path path, Text name)
{
    // The caller need not know which kind the node is; both are tried and the cast picks the one
    // that fits.
    on<Sprite>(root, path, [&](Sprite& sprite) { SetSpriteImg(&sprite, name); });
    on<ImageView>(root, path, [&](ImageView& view) { SetImageViewImg(&view, name); });
}

void DisplayUtil::SetSpriteImg(Node* root, Path path, Text name) { SetSpriteImg(find<Sprite>(root, path), name); }
void DisplayUtil::SetImageSize(Node* root, Path path, float width, float height)
{
    on<ImageView>(root, path, [&](ImageView& v) { v.setContentSize({width, height}); });
}

// ---- Grey or not ---------------------------------------------------------------------------------------

void DisplayUtil::SetNodeShaderGray(Node* node)
{
    if (!node || !CustomShaderManager::Instance()) return;
    const auto* sprite = dynamic_cast<Sprite*>(node);
    // Only a sprite can tell that its texture is ETC, so other nodes get the plain grey program.
    const ECustomShader shader = sprite && sprite->isEtc() ? ECustomShader::GrayEtc : ECustomShader::Gray;
    // Before CustomShaderManager::init has run there is no state, and the node keeps its look. The
    // state is shared by the nodes that wear it, so a value set on it for one would show on the
    // others too.
    if (ProgramState* state = CustomShaderManager::Instance()->sharedState(shader)) node->setProgramState(state);
}

void DisplayUtil::SetNodeShaderNormal(Node* node)
{
    // Without a program of its own a node is drawn with the one that fits its texture.
    if (node) node->setProgramState(nullptr);
}

void DisplayUtil::SetSpriteShaderGray(Node* root, Path path) { SetNodeShaderGray(find<Sprite>(root, path)); }
void DisplayUtil::SetSpriteShaderNormal(Node* root, Path path) { SetNodeShaderNormal(find<Sprite>(root, path)); }

// ---- Buttons -------------------------------------------------------------------------------------------

void DisplayUtil::SetButtonShader(Button* button, bool normal)
{
    // The program goes on the sprite inside the button's renderer and not on the button. A button
    // without one gives null, which both helpers below accept.
    Node* picture = button && button->renderer() ? button->renderer()->innerSprite() : nullptr;
    if (normal) SetNodeShaderNormal(picture);
    else SetNodeShaderGray(picture);
}

void DisplayUtil::SetButtonEnabled(Button* button, bool enabled, bool byBrightness, bool force)
{
    // A button already in the wanted state is skipped unless force is set, which SetButtonImgs
    // needs to have the look applied again.
    if (!button || (button->isEnabled() == enabled && !force)) return;
    button->setEnabled(enabled);
    button->setHighlighted(false);
    // The two ways of showing the state do not undo each other. A button greyed by its shader
    // stays grey if it is enabled again by brightness, so use the same way for both.
    if (byBrightness) button->setBright(enabled);
    else SetButtonShader(button, enabled);
}

void DisplayUtil::SetButtonEnabled(Node* root, Path path, bool enabled, bool byBrightness, bool force)
{
    SetButtonEnabled(find<Button>(root, path), enabled, byBrightness, force);
}

void DisplayUtil::SetButtonVisible(Node* root, Path path, bool visible)
{
    on<Button>(root, path, [&](Button& b) { b.setVisible(visible); });
}

void DisplayUtil::SetButtonState(Node* root, Path path, bool enabled, bool byBrightness, float zoom)
{
    on<Button>(root, path, [&](Button& button) {
        SetButtonEnabled(&button, enabled, byBrightness);
        // The zoom is set even when SetButtonEnabled finds nothing to change. A disabled button
        // does not zoom when pressed.
        button.setZoomOnPress(enabled);
        button.setZoomScale(zoom);
    });
}

void DisplayUtil::SetButtonImgs(Node* root, Path path, Text normal, Text pressed, Text disabled)
{
    on<Button>(root, path, [&](Button& button) {
        button.loadTextures(normal, pressed, disabled);
        // The enabled state stays the same, so without force this would return early and the grey
        // would not be put on the new pictures.
        SetButtonEnabled(&button, button.isEnabled(), false, true);
    });
}

void DisplayUtil::SetButtonTxt(Node* root, Path path, Text title)
{
    on<Button>(root, path, [&](Button& b) { b.setTitle(title); });
}

// Changes the look alone; whether the button is enabled stays as it was. The shader comes last,
// because it goes on whichever sprite the renderer has at that moment.
void DisplayUtil::SetButtonShaderGray(Node* root, Path path)
{
    on<Button>(root, path, [](Button& button) {
        button.setHighlighted(false);
        button.setBright(false);
        SetButtonShader(&button, false);
    });
}

void DisplayUtil::SetButtonShaderNormal(Node* root, Path path)
{
    on<Button>(root, path, [](Button& button) {
        // The grey comes off while the button is still dull, the state in which
        // SetButtonShaderGray puts it on.
        SetButtonShader(&button, true);
        button.setHighlighted(true);
        button.setBright(true);
    });
}

// ---- Other controls ------------------------------------------------------------------------------------

void DisplayUtil::SetSliderValue(Node* root, Path path, int percent)
{
    on<Slider>(root, path, [&](Slider& s) { s.setPercent(percent); });
}
void DisplayUtil::SetCheckBoxValue(Node* root, Path path, bool selected)
{
    on<CheckBox>(root, path, [&](CheckBox& b) { b.setSelected(selected); });
}

void DisplayUtil::SetLoadingBarValue(Node* node, float percent)
{
    if (auto* bar = dynamic_cast<LoadingBar*>(node)) bar->setPercent(percent);
}

void DisplayUtil::SetLoadingBarValue(Node* root, Path path, float percent) { SetLoadingBarValue(GetChildByName(root, path), percent); }

// Moves the bar to its target in even steps. From 20 to 60 with a duration of 1 there are 40 steps
// of 1 each. The steps are counted in frames, so the real time depends on the frame rate.
void DisplayUtil::SetLoadingBarValueAnim(Node* root, Path path, float percent, float duration)
{
    auto* bar = find<LoadingBar>(root, path);
    if (!bar) return;
    constexpr const char* kTimer = "LoadingBar";
    // An earlier run is stopped even when the value is to be set at once, or its next step would
    // move the bar away again.
    bar->unschedule(kTimer);
    // This also keeps a duration of zero from giving no steps to divide by below.
    if (duration <= 0) return bar->setPercent(percent);
    constexpr float kStep = 0.025f;
    const float steps = duration / kStep;
    const float delta = (percent - bar->percent()) / steps;
    // A duration shorter than one step gives 0 here, and the first run then goes straight to the
    // target.
    const auto repeat = static_cast<unsigned>(steps);
    // One step a frame. The last run sets the target itself, which the steps may miss by their rounding.
    bar->schedule(
        [bar, percent, delta, left = repeat](float) mutable {
            const float now = bar->percent();
            // The direction decides which side of the target still counts as under way. If the bar
            // is already there, delta is 0 and the first run ends it.
            const bool onTheWay = delta > 0 ? percent > now : percent < now;
            if (onTheWay && left > 0) {
                --left;
                bar->setPercent(now + delta);
                return;
            }
            bar->setPercent(percent);
            // Taking the timer away may destroy this callback and what it captured, so nothing may
            // follow here.
            bar->unschedule(kTimer);
        },
        kTimer, 0.001f, repeat);
}

namespace {

// Where the view has to be scrolled for the point to lie at its lower left.
Vec2 scrollPercent(const ScrollView& view, const Vec2& point)
{
    // The spare size is how far the content can move. With an inner height of 1000 and a view of
    // 400 it is 600, and a point at y 150 gives 100 - 25 = 75: points count from the bottom,
    // percentages from the top. Without spare size the answer is 0, which avoids a division by
    // zero. Points too far out give less than 0 or more than 100.
    const float spareWidth = view.innerSize().width - view.contentSize().width;
    const float spareHeight = view.innerSize().height - view.contentSize().height;
    return {spareWidth == 0 ? 0 : point.x * 100 / spareWidth, spareHeight == 0 ? 0 : 100 - point.y * 100 / spareHeight};
}

} // namespace

void DisplayUtil::ScrollToPos(Node* root, Path path, const Vec2& point, float time, bool attenuated)
{
    on<ScrollView>(root, path, [&](ScrollView& view) {
        // The percentage goes on unclamped, unlike in SetScrollViewPos, and only the axes of the
        // view's direction are used.
        const Vec2 percent = scrollPercent(view, point);
        switch (view.direction()) {
        case ScrollView::Direction::Vertical: view.scrollToPercentVertical(percent.y, time, attenuated); break;
        case ScrollView::Direction::Horizontal: view.scrollToPercentHorizontal(percent.x, time, attenuated); break;
        case ScrollView::Direction::Both: view.scrollToPercentBoth(percent, time, attenuated); break;
        case ScrollView::Direction::None: break;
        }
    });
}

void DisplayUtil::SetScrollViewPos(Node* root, Path path, const Vec2& point, bool clamp)
{
    on<ScrollView>(root, path, [&](ScrollView& view) {
        const ViewSizeManager* size = ViewSizeManager::Instance();
        // Moving the point by half the design size puts it in the middle, and not at the lower
        // left, of a view as large as the design screen. ViewSizeManager has to exist by now.
        Vec2 percent = scrollPercent(view, point - Vec2(size->halfDesignWidth, size->halfDesignHeight));
        // Points near an edge fall outside the range. With a spare height of 600, a shifted y of
        // -220 gives about 137, which becomes 100.
        if (clamp) percent = {std::clamp(percent.x, 0.0f, 100.0f), std::clamp(percent.y, 0.0f, 100.0f)};
        switch (view.direction()) {
        case ScrollView::Direction::Vertical: view.jumpToPercentVertical(percent.y); break;
        case ScrollView::Direction::Horizontal: view.jumpToPercentHorizontal(percent.x); break;
        case ScrollView::Direction::Both: view.jumpToPercentBoth(percent); break;
        case ScrollView::Direction::None: break;
        }
    });
}

// ---- Timelines -----------------------------------------------------------------------------------------

void DisplayUtil::PlayNodeAnimation(Node* node, bool loop)
{
    onTimeline(node, [&](Timeline& t) { t.play(0, loop); });
}
void DisplayUtil::PauseNodeAnimation(Node* node, int frame)
{
    onTimeline(node, [&](Timeline& t) { t.pauseAt(frame); });
}
void DisplayUtil::PlayNodeAnimationByName(Node* node, Text name, bool loop)
{
    onTimeline(node, [&](Timeline& t) { t.play(name, loop); });
}

void DisplayUtil::PlayNodeAnimationWithCallback(Node* node, bool loop, Callback callback)
{
    onTimeline(node, [&](Timeline& timeline) {
        // An empty callback does not replace one that the timeline already has.
        if (callback) timeline.setLastFrameCallback(std::move(callback));
        timeline.play(0, loop);
    });
}

void DisplayUtil::PlayNodeAnimationByNameWithCallback(Node* node, Text name, bool loop, Callback callback)
{
    onTimeline(node, [&](Timeline& timeline) {
        if (callback) timeline.setLastFrameCallback(std::move(callback));
        timeline.play(name, loop);
    });
}

void DisplayUtil::playThen(Node* node, Text name, Callback next)
{
    Timeline* timeline = node ? LayoutLoader::runningTimeline(node) : nullptr;
    // Without a timeline, or an animation of that name, the next step runs at once, so a chain of
    // steps does not stall. It is called unchecked and must not be empty.
    if (!timeline || !timeline->hasAnimation(name)) return next();
    timeline->setLastFrameCallback(std::move(next));
    timeline->play(name, false);
}

using Path = DisplayUtil::Path;
using Text = DisplayUtil::Text;
using Callback = DisplayUtil::Callback;

// The strings are the names that scripts use, so renaming a C++ function must leave them alone.
// Where a name has several signatures, overload picks each one, since the address of the bare name
// would be ambiguous.
static const auto binding =
    ScriptClass<DisplayUtil>("varnutils", "varn.DisplayUtil")
        .fn<&DisplayUtil::GetChildByName>("GetChildByName")
        .fn<&DisplayUtil::setToTop>("setToTop")
        .fn<overload<Node*, Node*>(&DisplayUtil::AddChild), overload<Node*, Node*, int>(&DisplayUtil::AddChild)>("AddChild")
        .fn<&DisplayUtil::AddChildToNode>("AddChildToNode")
        .fn<&DisplayUtil::AddUIToNode>("AddUIToNode")
        .fn<&DisplayUtil::SetAllChildrenVisible>("SetAllChildrenVisible")
        .fn<&DisplayUtil::SetNodeVisible>("SetNodeVisible")
        .fn<&DisplayUtil::SetZOrder>("SetZOrder")
        .fn<&DisplayUtil::SetNodePosXByWidget>("SetNodePosXByWidget")
        .fn<&DisplayUtil::CheckTouchOnNode>("CheckTouchOnNode")
        .fn<&DisplayUtil::CheckWorldPointOnNode>("CheckWorldPointOnNode")
        .fn<&DisplayUtil::CheckLocalPointOnNode>("CheckLocalPointOnNode")
        .fn<&DisplayUtil::CheckWorldPointOnNodeRect>("CheckWorldPointOnNodeRect")
        .fn<&DisplayUtil::ClickCheck>("ClickCheck")
        .fn<&DisplayUtil::AddClickEventListener>("AddClickEventListener")
        .fn<&DisplayUtil::AddTouchEventListener>("AddTouchEventListener")
        .fn<&DisplayUtil::AddSliderEventListener>("AddSliderEventListener")
        .fn<&DisplayUtil::AddCheckBoxEventListener>("AddCheckBoxEventListener")
        .fn<&DisplayUtil::setSwallowTouches>("setSwallowTouches")
        .fn<&DisplayUtil::setWidgetTouchEnable>("setWidgetTouchEnable")
        .fn<&DisplayUtil::GetCSNode>("GetCSNode")
        .fn<&DisplayUtil::CsbnodeByName>("CsbnodeByName")
        .fn<&DisplayUtil::CSBCreateCallback>("CSBCreateCallback")
        .fn<overload<Node*, Text>(&DisplayUtil::SetTextString), overload<Node*, Path, Text>(&DisplayUtil::SetTextString)>("SetTextString")
        .fn<&DisplayUtil::SetTextColor>("SetTextColor")
        .fn<&DisplayUtil::SetTextOutline>("SetTextOutline")
        .fn<&DisplayUtil::SetTextShadow>("SetTextShadow")
        .fn<&DisplayUtil::SetTextGlow>("SetTextGlow")
        .fn<[](Node* root, Path path, std::optional<std::string> otherwise) {
            // The default goes in first because getTextFieldText leaves the string alone when it
            // finds nothing. A field that is found but empty gives an empty text, not the default.
            std::string text = otherwise.value_or("");
            DisplayUtil::getTextFieldText(root, path, text);
            return text;
        }>("getTextFieldText")
        .fn<overload<Label*, Text, const Color3B&, float, int>(&DisplayUtil::SetTextColorBlink),
            overload<Node*, Path, Text, const Color3B&, float, int>(&DisplayUtil::SetTextColorBlink)>("SetTextColorBlink")
        .fn<&DisplayUtil::ParseRichText>("ParseRichText")
        .fn<&DisplayUtil::GetSpriteFrameByName>("GetSpriteFrameByName")
        .fn<&DisplayUtil::IsImageExist>("IsImageExist")
        .fn<&DisplayUtil::SetImageViewImg>("SetImageViewImg")
        .fn<&DisplayUtil::SetNodeShaderGray>("SetNodeShaderGray")
        .fn<&DisplayUtil::SetNodeShaderNormal>("SetNodeShaderNormal")
        .fn<&DisplayUtil::SetButtonShader>("SetButtonShader")
        .fn<&DisplayUtil::SetButtonShaderGray>("SetButtonShaderGray")
        .fn<&DisplayUtil::SetButtonShaderNormal>("SetButtonShaderNormal")
        .fn<&DisplayUtil::SetSliderValue>("SetSliderValue")
        .fn<&DisplayUtil::SetCheckBoxValue>("SetCheckBoxValue")
        .fn<overload<Node*, float>(&DisplayUtil::SetLoadingBarValue), overload<Node*, Path, float>(&DisplayUtil::SetLoadingBarValue)>(
            "SetLoadingBarValue")
        .fn<&DisplayUtil::SetLoadingBarValueAnim>("SetLoadingBarValueAnim")
        .fn<&DisplayUtil::ScrollToPos>("ScrollToPos")
        .fn<&DisplayUtil::SetScrollViewPos>("SetScrollViewPos")
        .fn<overload<Node*, bool>(&DisplayUtil::PlayNodeAnimation), overload<Node*, Path, bool>(&DisplayUtil::PlayNodeAnimation)>(
            "PlayNodeAnimation")
        .fn<&DisplayUtil::PauseNodeAnimation>("PauseNodeAnimation")
        .fn<overload<Node*, Text, bool>(&DisplayUtil::PlayNodeAnimationByName),
            overload<Node*, Path, Text, bool>(&DisplayUtil::PlayNodeAnimationByName)>("PlayNodeAnimationByName")
        .fn<overload<Node*, bool, Callback>(&DisplayUtil::PlayNodeAnimationWithCallback),
            overload<Node*, Path, bool, Callback>(&DisplayUtil::PlayNodeAnimationWithCallback)>("PlayNodeAnimationWithCallback")
        .fn<overload<Node*, bool, Callback>(&DisplayUtil::PlayNodeAnimationByNameWithCallback),
            overload<Node*, Text, bool, Callback>(&DisplayUtil::PlayNodeAnimationByNameWithCallback),
            overload<Node*, Path, Text, bool, Callback>(&DisplayUtil::PlayNodeAnimationByNameWithCallback)>(
            "PlayNodeAnimationByNameWithCallback");

} // namespace varn
