// One text with one style. Its size is right at once after a change, on stage or off.
#pragma once

#include "engine/node/Node.h"
#include "engine/render/Renderer.h"

#include <memory>
#include <string>

namespace engine {

class ReadingOrder;

enum class TextAlign { Left, Center, Right };
enum class VerticalAlign { Top, Center, Bottom };

class Label : public Node {
public:
    enum class Kind { Text, BitmapFont, Atlas };
    static constexpr float kDefaultFontSize = 20;

    ENGINE_CREATE(Label)
    Label();
    ~Label() override;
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
    void setContentSize(const Size& size) override { setDimensions(size); }
    void setAlignment(TextAlign horizontal, VerticalAlign vertical = VerticalAlign::Top);
    TextAlign horizontalAlignment() const { return m_align; }
    VerticalAlign verticalAlignment() const { return m_verticalAlign; }

    // For words of any length in a fixed size: the letters get smaller, down to half, until all of them are seen.
    void setShrinks(bool shrinks);
    // Of the letters that are seen.
    float letterSize() const;

    static constexpr int kDefaultOutline = 1;
    void enableOutline(const Color4B& color, int width = kDefaultOutline);
    void enableShadow(const Color4B& color = {0, 0, 0, 255}, const Size& offset = {2, -2}, int blur = 0);
    void setShadowOffset(const Size& offset);
    void setShadowBlur(int blur);
    void enableGlow(const Color4B& color);
    void disableEffects();
    int outlineWidth() const { return m_outline; }
    const Color4B& outlineColor() const { return m_outlineColor; }

    int lineCount() const;
    // Where the character of this index begins, at the foot of its line; the end of the text for a larger one.
    Vec2 characterPosition(size_t index) const;
    void draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags) override;

protected:
    Node* newInstance() const override { return new Label(); }
    void copyFrom(const Node& other) override;
    void onLookChanged() override { m_picturesStale = true; }
    void measure() override;

private:
    struct Line {
        size_t begin, end;
        float width;
    }; // characters
    struct Picture {
        Texture* texture;
        Vertex corners[4];
    };
    static constexpr int kFullSize = 10, kSmallest = 5;
    void changed();
    Vec2 lineStart(size_t line) const;
    size_t characterAt(size_t place) const;
    void collectPictures(const Rect& window);

    Kind m_kind = Kind::Text;
    std::string m_text;
    std::string m_fontName;
    float m_fontSize = kDefaultFontSize;
    Color4B m_textColor;
    Size m_dimensions;
    TextAlign m_align = TextAlign::Left;
    VerticalAlign m_verticalAlign = VerticalAlign::Top;
    bool m_shrinks = false;
    int m_tenths = kFullSize; // of the font size
    int m_outline = 0;
    Color4B m_outlineColor{0, 0, 0, 255};
    bool m_shadow = false;
    Color4B m_shadowColor{0, 0, 0, 255};
    Size m_shadowOffset;
    int m_shadowBlur = 0;
    bool m_glow = false;
    Color4B m_glowColor;

    class Font* m_font = nullptr;
    std::u32string m_characters;
    std::unique_ptr<ReadingOrder> m_order; // null when it runs from left to right
    std::vector<Line> m_lines;
    std::vector<Picture> m_pictures; // in the label's own space
    unsigned m_picturesOf = 0;       // the font pictures' generation
    bool m_picturesStale = true;
    Rect m_reach;         // pictures are of the letters in here, ...
    bool m_isCut = false; // ... and there are others
};

} // namespace engine
