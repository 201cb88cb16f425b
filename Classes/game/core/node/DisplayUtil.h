// What screens do to the nodes of their layouts: find one by its path, and act on it when it is of the right
// kind. A path is a list of child names, "node_content.btn_close". A root, a node or a picture that is not there
// changes nothing, and is told to who watches for such gaps: see Missing.h.
#pragma once

#include "engine/base/Events.h"
#include "engine/widget/ScrollView.h"

#include <functional>
#include <string>
#include <string_view>

namespace engine {
class RichText;
class Timeline;
}

namespace varn {

class DisplayUtil {
public:
    using Node = engine::Node;
    using Path = std::string_view;
    using Text = const std::string&;
    using Callback = std::function<void()>;
    using SliderCallback = std::function<void(engine::Slider*, int event)>;
    using CheckBoxCallback = std::function<void(engine::CheckBox*, int event)>;

    // Notes every path that is looked up for the crash report.
    inline static bool S_LOG_OPEN = false;

    static Node* GetChildByName(Node* root, Path path);
    // For a node that a layout may have or not: its lack is no gap.
    static Node* findOptional(Node* root, Path path);
    // Null also when the node is of another kind.
    template <class T>
    static T* find(Node* root, Path path)
    {
        Node* node = GetChildByName(root, path);
        T* found = dynamic_cast<T*>(node);
        if (node && !found) noteWrongKind(*node);
        return found;
    }

    // ---- Tree
    // Above all that were raised before it, among its siblings.
    static void setToTop(Node* node);
    static void AddChild(Node* parent, Node* child);
    static void AddChild(Node* parent, Node* child, int z);
    static void AddChildToNode(Node* root, Path path, Node* child);
    // An empty path means the root itself.
    static void AddUIToNode(Node* root, Path path, Node* module);
    static void RemoveAllChildren(Node* node);
    static void SetAllChildrenVisible(Node* node, bool visible);
    static void SetNodeVisible(Node* root, Path path, bool visible);
    static void SetZOrder(Node* root, Path path, int z);
    // Behind the other node, counting from its position and its right edge both.
    static void SetNodePosXByWidget(Node* root, Path path, Path reference, float gap);

    // ---- Touch. The points are tested against the node's own rectangle.
    static bool CheckTouchOnNode(engine::Touch* touch, Node* node);
    static bool CheckWorldPointOnNode(const engine::Vec2& point, Node* node);
    static bool CheckLocalPointOnNode(const engine::Vec2& point, Node* node);
    static bool CheckWorldPointOnNodeRect(const engine::Vec2& point, Node* node, const engine::Rect& rect);
    // Whether the widget's last touch was a tap and no drag.
    static constexpr float kLongestTap = 8;
    static bool ClickCheck(Node* sender, float maxDistance = kLongestTap);

    // Binding again replaces the earlier listener.
    static void AddClickEventListener(Node* root, Path path, engine::Widget::ClickCallback listener);
    static void AddTouchEventListener(Node* root, Path path, engine::Widget::TouchCallback listener);
    static void AddSliderEventListener(Node* root, Path path, SliderCallback listener);
    // The event is 0 for selected, 1 for not.
    static void AddCheckBoxEventListener(Node* root, Path path, CheckBoxCallback listener);
    static void setSwallowTouches(Node* root, Path path, bool swallow);
    static void setWidgetTouchEnable(Node* root, Path path, bool enabled);

    // ---- Layouts
    // A small red layer stands in for a missing file.
    static Node* GetCSNode(const std::string& path);
    // From memory from the second time on.
    static Node* CsbnodeByName(const std::string& path);
    // Puts the texts of the player's language into a fresh layout.
    static void CSBCreateCallback(const std::string& path, Node* node);

    // ---- Texts
    static void SetTextString(Node* node, Text text);
    static void SetTextString(Node* root, Path path, Text text);
    static void SetTextColor(Node* root, Path path, const engine::Color3B& color);
    static void SetTextOutline(Node* root, Path path, const engine::Color4B& color, int width);
    static void SetTextShadow(Node* root, Path path, const engine::Color4B& color, const engine::Size& offset, int blur);
    static void SetTextGlow(Node* root, Path path, const engine::Color4B& color);
    // Leaves `out` alone when there is no text.
    static void getTextFieldText(Node* root, Path path, std::string& out);
    // So many times, then white with the final text.
    static void SetTextColorBlink(engine::Label* text, Text finalText, const engine::Color3B& color, float interval, int times);
    static void SetTextColorBlink(Node* root, Path path, Text finalText, const engine::Color3B& color, float interval, int times);
    // "[FF0000]" colours the text before it, or what follows when there is none; so does "[-]" in white.
    static void ParseRichText(engine::RichText* richText, Text text, Text fontName, float fontSize);
    enum class Symbol { None, Color, Close };
    // Whether a tag starts at `pos`, which is then moved to its "]".
    static Symbol ParseSymbol(Text text, size_t& pos, engine::Color3B& color);

    // ---- Pictures. An atlas is loaded when one of its frames is first asked for.
    static engine::SpriteFrame* GetSpriteFrameByName(Text name);
    static bool IsImageExist(Text name) { return GetSpriteFrameByName(name) != nullptr; }
    // "default.png" stands in for a missing frame.
    static void SetSpriteImg(engine::Sprite* sprite, Text name);
    static void SetImageViewImg(engine::ImageView* view, Text name);
    static void SetImg(Node* root, Path path, Text name);
    static void SetSpriteImg(Node* root, Path path, Text name);
    static void SetImageSize(Node* root, Path path, float width, float height);

    // ---- Grey or not
    static void SetNodeShaderGray(Node* node);
    static void SetNodeShaderNormal(Node* node);
    static void SetSpriteShaderGray(Node* root, Path path);
    static void SetSpriteShaderNormal(Node* root, Path path);

    // ---- Buttons. A disabled one is dark by its own look, or grey by the shader.
    static void SetButtonShader(engine::Button* button, bool normal);
    static void SetButtonEnabled(engine::Button* button, bool enabled, bool byBrightness = false, bool force = false);
    static void SetButtonEnabled(Node* root, Path path, bool enabled, bool byBrightness = false, bool force = false);
    static void SetButtonVisible(Node* root, Path path, bool visible);
    static void SetButtonState(Node* root, Path path, bool enabled, bool byBrightness, float zoom);
    static void SetButtonImgs(Node* root, Path path, Text normal, Text pressed, Text disabled);
    static void SetButtonTxt(Node* root, Path path, Text title);
    static void SetButtonShaderGray(Node* root, Path path);
    static void SetButtonShaderNormal(Node* root, Path path);

    // ---- Other controls, in percent
    static void SetSliderValue(Node* root, Path path, int percent);
    static void SetCheckBoxValue(Node* root, Path path, bool selected);
    static void SetLoadingBarValue(Node* node, float percent);
    static void SetLoadingBarValue(Node* root, Path path, float percent);
    static void SetLoadingBarValueAnim(Node* root, Path path, float percent, float duration);
    // The point lies in the inner container, counted from its lower left.
    static void ScrollToPos(Node* root, Path path, const engine::Vec2& point, float time, bool attenuated);
    // Brings the point to the middle of the view.
    static void SetScrollViewPos(Node* root, Path path, const engine::Vec2& point, bool clamp);

    // ---- Timelines: the one that runs on the node itself. An empty callback keeps the earlier one.
    static void PlayNodeAnimation(Node* node, bool loop);
    static void PauseNodeAnimation(Node* node, int frame);
    static void PlayNodeAnimationByName(Node* node, Text name, bool loop);
    static void PlayNodeAnimationWithCallback(Node* node, bool loop, Callback callback);
    static void PlayNodeAnimationByNameWithCallback(Node* node, bool loop, Callback callback)
    {
        PlayNodeAnimationWithCallback(node, loop, std::move(callback));
    }
    static void PlayNodeAnimationByNameWithCallback(Node* node, Text name, bool loop, Callback callback);
    // Once; what follows comes at once when the node has no such animation.
    static void playThen(Node* node, Text name, Callback next);
    static void PlayNodeAnimation(Node* root, Path path, bool loop) { PlayNodeAnimation(GetChildByName(root, path), loop); }
    static void PlayNodeAnimationByName(Node* root, Path path, Text name, bool loop)
    {
        PlayNodeAnimationByName(GetChildByName(root, path), name, loop);
    }
    static void PlayNodeAnimationWithCallback(Node* root, Path path, bool loop, Callback callback)
    {
        PlayNodeAnimationWithCallback(GetChildByName(root, path), loop, std::move(callback));
    }
    static void PlayNodeAnimationByNameWithCallback(Node* root, Path path, Text name, bool loop, Callback callback)
    {
        PlayNodeAnimationByNameWithCallback(GetChildByName(root, path), name, loop, std::move(callback));
    }

private:
    static void noteWrongKind(Node& node);
};

} // namespace varn
