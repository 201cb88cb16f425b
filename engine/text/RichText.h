// Text in several styles, wrapped together. Elements are collected; they are formatted when the size is
// asked for, the node is drawn, or formatNow() is called.
#pragma once

#include "engine/widget/Widget.h"

#include <string>
#include <vector>

namespace engine {

class Label;

struct RichElement {
    enum class Kind { Text, Image, NewLine };
    Kind kind = Kind::Text;
    int tag = 0;
    Color3B color;
    uint8_t opacity = 255;
    std::string text; // or the picture's frame name
    std::string font;
    float size = 20;

    static RichElement makeText(int tag, const Color3B& color, uint8_t opacity, const std::string& text, const std::string& font,
                                float size)
    {
        return {Kind::Text, tag, color, opacity, text, font, size};
    }
};

class RichText : public Widget {
public:
    ENGINE_CREATE(RichText)
    void push(const RichElement& element);
    void insert(const RichElement& element, size_t index);
    void clearElements();

    // Fitted to the content, or wrapped in the given size.
    void setFitsContent(bool fits);
    void setContentSize(const Size& size) override;
    void setVerticalSpace(float space);
    void formatNow() { contentSize(); }
    // The labels that the elements became, in reading order; each may get an outline.
    const std::vector<Label*>& runs();
    // Places the runs by their present sizes; formatting does it too.
    void adaptRenderers();
    void visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags) override;

protected:
    Node* newInstance() const override { return new RichText(); }
    void copyFrom(const Node& other) override;
    void measure() override;

private:
    std::vector<RichElement> m_elements;
    std::vector<std::vector<Node*>> m_lines;
    std::vector<Label*> m_runs;
    Size m_fixedSize;
    float m_verticalSpace = 0;
    bool m_fits = true;
};

} // namespace engine
