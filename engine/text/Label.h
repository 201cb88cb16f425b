// One text with one style. Its size is right at once after a change, on stage or off.
#pragma once

#include "engine/node/Node.h"

#include <string>

namespace engine {

enum class TextAlign { Left, Center, Right };
enum class VerticalAlign { Top, Center, Bottom };

class Label : public Node {
public:
    enum class Kind { Text, BitmapFont, Atlas };
    static constexpr float kDefaultFontSize = 20;

    ENGINE_CREATE(Label)
    Label();
    bool init() override { return true; }
    // An unknown or empty font name is the default font.
    bool init(const std::string& text, const std::string& fontName, float fontSize);

    Kind kind() const { return m_kind; }
    void setKind(Kind kind) { m_kind = kind; }

    const std::string& text() const { return m_text; }
    void setText(const std::string& text);
    const std::string& fontName() const { return m_fontName; }
    void setFontName(const std::string& name);
    float fontSize() const { return m_fontSize; }
    void setFontSize(float size);
    const Color4B& textColor() const { return m_textColor; }
    void setTextColor(const Color4B& color);

    // A width of 0 in either direction grows with the text; a fixed width wraps.
    void setDimensions(const Size& size);
    const Size& dimensions() const { return m_dimensions; }
    void setAlignment(TextAlign horizontal, VerticalAlign vertical = VerticalAlign::Top);
    TextAlign horizontalAlignment() const { return m_align; }
    VerticalAlign verticalAlignment() const { return m_verticalAlign; }

    static constexpr int kDefaultOutline = 1;
    void enableOutline(const Color4B& color, int width = kDefaultOutline);
    void enableShadow(const Color4B& color = {0, 0, 0, 255}, const Size& offset = {2, -2}, int blur = 0);
    void enableGlow(const Color4B& color);
    void disableEffects();
    int outlineWidth() const { return m_outline; }
    const Color4B& outlineColor() const { return m_outlineColor; }

    int lineCount() const;
    void draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags) override;

protected:
    Node* newInstance() const override { return new Label(); }
    void copyFrom(const Node& other) override;
    void onLookChanged() override {}

private:
    struct Line { std::string text; float width; };
    void layOut();

    Kind m_kind = Kind::Text;
    std::string m_text;
    std::string m_fontName;
    float m_fontSize = kDefaultFontSize;
    Color4B m_textColor;
    Size m_dimensions;
    TextAlign m_align = TextAlign::Left;
    VerticalAlign m_verticalAlign = VerticalAlign::Top;
    int m_outline = 0;
    Color4B m_outlineColor{0, 0, 0, 255};
    bool m_shadow = false;
    Color4B m_shadowColor{0, 0, 0, 255};
    Size m_shadowOffset;
    bool m_glow = false;
    Color4B m_glowColor;
    std::vector<Line> m_lines;
};

} // namespace engine
