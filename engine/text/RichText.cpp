#include "engine/text/RichText.h"

#include "engine/node/Sprite.h"
#include "engine/text/Font.h"
#include "engine/text/Label.h"

#include <algorithm>

namespace engine {

void RichText::push(const RichElement& element) { m_elements.push_back(element); m_dirty = true; }

void RichText::insert(const RichElement& element, size_t index)
{
    m_elements.insert(m_elements.begin() + static_cast<long>(std::min(index, m_elements.size())), element);
    m_dirty = true;
}

void RichText::removeElement(size_t index)
{
    if (index >= m_elements.size()) return;
    m_elements.erase(m_elements.begin() + static_cast<long>(index));
    m_dirty = true;
}

void RichText::clearElements() { m_elements.clear(); m_dirty = true; }
void RichText::setFitsContent(bool fits) { m_fits = fits; m_dirty = true; }
void RichText::setVerticalSpace(float space) { m_verticalSpace = space; m_dirty = true; }

void RichText::setContentSize(const Size& size)
{
    m_fixedSize = size;
    m_dirty = true;
    Widget::setContentSize(size);
}

const std::vector<Label*>& RichText::runs()
{
    formatNow();
    return m_runs;
}

void RichText::formatNow()
{
    if (!m_dirty) return;
    m_dirty = false;
    for (const auto& line : m_lines)
        for (Node* node : line) removePart(node);
    m_lines.assign(1, {});
    m_runs.clear();
    const float limit = m_fits ? 0 : m_fixedSize.width;
    float used = 0;
    const auto nextLine = [&] { m_lines.emplace_back(); used = 0; };
    const auto put = [&](Node* node) {
        addPart(node);
        node->setAnchor({0, 0});
        m_lines.back().push_back(node);
        used += node->contentSize().width;
    };
    const auto putText = [&](const RichElement& e, std::u32string_view text) {
        if (text.empty()) return;
        Label* label = Label::create(encodeUtf8(text), e.font, e.size);
        label->setTextColor(Color4B(e.color));
        label->setOpacity(e.opacity);
        label->setTag(e.tag);
        m_runs.push_back(label);
        put(label);
    };
    for (const RichElement& e : m_elements) {
        if (e.kind == RichElement::Kind::NewLine) { nextLine(); continue; }
        if (e.kind != RichElement::Kind::Text) {
            Node* node = e.kind == RichElement::Kind::Node ? e.node.get() : Sprite::createWithFrame(e.text);
            if (!node) continue;
            if (limit > 0 && used > 0 && used + node->contentSize().width > limit) nextLine();
            put(node);
            continue;
        }
        Font& font = Font::get(e.font, e.size);
        const std::u32string text = decodeUtf8(e.text);
        size_t start = 0;
        float width = 0;
        for (size_t i = 0; i < text.size(); ++i) {
            if (text[i] == U'\n') {
                putText(e, std::u32string_view(text).substr(start, i - start));
                nextLine();
                start = i + 1;
                width = 0;
                continue;
            }
            const float advance = font.advance(text[i]);
            if (limit > 0 && used + width + advance > limit && used + width > 0) {
                putText(e, std::u32string_view(text).substr(start, i - start));
                nextLine();
                start = i;
                width = 0;
            }
            width += advance;
        }
        putText(e, std::u32string_view(text).substr(start));
    }
    adaptRenderers();
}

void RichText::adaptRenderers()
{
    float widest = 0, total = 0;
    std::vector<float> heights;
    for (const auto& line : m_lines) {
        float width = 0, height = 0;
        for (const Node* node : line) {
            width += node->contentSize().width;
            height = std::max(height, node->contentSize().height);
        }
        widest = std::max(widest, width);
        total += height + (heights.empty() ? 0 : m_verticalSpace);
        heights.push_back(height);
    }
    if (m_fits) Widget::setContentSize({widest, total});
    float y = contentSize().height;
    for (size_t i = 0; i < m_lines.size(); ++i) {
        y -= heights[i];
        float x = 0;
        for (Node* node : m_lines[i]) {
            node->setPosition(x, y);
            x += node->contentSize().width;
        }
        y -= m_verticalSpace;
    }
}

void RichText::visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags)
{
    formatNow();
    Widget::visit(renderer, parentTransform, parentFlags);
}

void RichText::copyFrom(const Node& other)
{
    const auto& from = static_cast<const RichText&>(other);
    m_elements = from.m_elements;
    m_verticalSpace = from.m_verticalSpace;
    Widget::copyFrom(other);
    m_fixedSize = from.m_fixedSize;
    m_fits = from.m_fits;
    m_dirty = true;
}

} // namespace engine
