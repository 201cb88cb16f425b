/*
 * Turns the collected elements into lines of labels and sprites and places them. Changes to the
 * elements, the spacing or the size only mark the size stale. When it is next needed, measure()
 * throws the old parts away, wraps the elements into new ones and ends in adaptRenderers(), which
 * stacks the lines from the top down and sets the node's size.
 */
#include "engine/text/RichText.h"

#include "engine/node/Sprite.h"
#include "engine/text/Font.h"
#include "engine/text/Label.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace engine {

namespace {

// From the foot of a run to its baseline; pictures have none.
std::optional<float> descentOf(const Node* node)
{
    const auto* run = dynamic_cast<const Label*>(node);
    if (!run) return std::nullopt;
    const Font& font = Font::get(run->fontName(), run->fontSize());
    // The outline widens the run below its letters too: line height 24, ascent 18 and outline 2
    // give 8.
    return font.lineHeight() - font.ascent() + static_cast<float>(run->outlineWidth());
}

} // namespace

void RichText::push(const RichElement& element) { insert(element, m_elements.size()); }

void RichText::insert(const RichElement& element, size_t index)
{
    m_elements.insert(m_elements.begin() + static_cast<long>(std::min(index, m_elements.size())), element);
    markSizeStale();
}

void RichText::clearElements()
{
    m_elements.clear();
    markSizeStale();
}
void RichText::setFitsContent(bool fits)
{
    m_fits = fits;
    markSizeStale();
}
void RichText::setVerticalSpace(float space)
{
    m_verticalSpace = space;
    markSizeStale();
}

void RichText::setContentSize(const Size& size)
{
    // Only remembered here. While m_fits is on it neither limits the lines nor becomes the node's
    // size.
    m_fixedSize = size;
    markSizeStale();
}

const std::vector<Label*>& RichText::runs()
{
    // Formatting makes new labels, so an outline set on one is gone after the next change to
    // elements, spacing or size.
    formatNow();
    return m_runs;
}

void RichText::measure()
{
    for (const auto& line : m_lines)
        for (Node* node : line) removePart(node);
    m_lines.assign(1, {});
    m_runs.clear();
    // A width of 0 or less means no limit, not a line without room.
    const float limit = m_fits || m_fixedSize.width <= 0 ? INFINITY : m_fixedSize.width;
    float used = 0;
    const auto nextLine = [&] {
        m_lines.emplace_back();
        used = 0;
    };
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
    // One without words is as high as one with them.
    const auto endLine = [&](const RichElement& e) {
        if (m_lines.back().empty()) put(Label::create(" ", e.font, e.size));
        nextLine();
    };
    // Breaks after a space where there is one, before the whole word when the line holds more, else inside it.
    const auto wrap = [&](const RichElement& e) {
        Font& font = Font::get(e.font, e.size);
        const std::u32string text = decodeUtf8(e.text);
        const std::u32string_view view = text;
        // The text before start is already in labels, word is the last place where the line may
        // break, and width measures from start up to i.
        size_t start = 0, word = 0;
        float width = 0;
        for (size_t i = 0; i < text.size(); ++i) {
            if (text[i] == U'\n') {
                putText(e, view.substr(start, i - start));
                endLine(e);
                start = word = i + 1;
                width = 0;
                continue;
            }
            const float advance = font.advance(text[i]);
            if (breaksBefore(text[i])) word = i;
            // A space may hang over the limit, and a line that is still empty takes at least one
            // character. With a limit of 80 and letters 10 wide, "hello world" overflows at the
            // "r": "hello " is put, and "wo" is measured again for the next line.
            if (used + width + advance > limit && used + width > 0 && text[i] != U' ') {
                // When earlier nodes fill the line and no break lies behind start, end equals
                // start: nothing is put and the whole word moves down.
                const size_t end = word > start || used > 0 ? word : i;
                putText(e, view.substr(start, end - start));
                nextLine();
                start = word = end;
                width = 0;
                for (size_t k = start; k < i; ++k) width += font.advance(text[k]);
            }
            width += advance;
            if (text[i] == U' ') word = i + 1;
        }
        putText(e, view.substr(start));
    };
    const RichElement* words = nullptr;
    for (const RichElement& e : m_elements) {
        if (e.kind == RichElement::Kind::NewLine) {
            // An empty line takes its height from the last text before it, or from the break's own
            // font when there was none.
            endLine(words ? *words : e);
            continue;
        }
        if (e.kind == RichElement::Kind::Text) {
            words = &e;
            wrap(e);
            continue;
        }
        Node* node = Sprite::createWithFrame(e.text);
        if (!node) continue;
        // A picture wider than the limit stays where it is if the line is still empty, since a new
        // line would not help.
        if (used > 0 && used + node->contentSize().width > limit) nextLine();
        put(node);
    }
    adaptRenderers();
}

void RichText::adaptRenderers()
{
    formatNow();
    float widest = 0, total = 0;
    std::vector<float> heights;
    for (const auto& line : m_lines) {
        float width = 0, height = 0;
        for (const Node* node : line) {
            width += node->contentSize().width;
            height = std::max(height, node->contentSize().height);
        }
        widest = std::max(widest, width);
        // The space goes between lines only: three lines of 20 with a space of 5 make 70.
        total += height + (heights.empty() ? 0 : m_verticalSpace);
        heights.push_back(height);
    }
    Node::setContentSize(m_fits ? Size(widest, total) : m_fixedSize);
    float y = contentSize().height;
    for (size_t i = 0; i < m_lines.size(); ++i) {
        y -= heights[i];
        float x = 0, baseline = 0;
        // The deepest run sets the baseline. Beside a descent of 8, a run with 5 is raised by 3; a
        // picture 20 high in a line of 30 is raised by 5 to stand in the middle.
        for (const Node* node : m_lines[i]) baseline = std::max(baseline, descentOf(node).value_or(0));
        for (Node* node : m_lines[i]) {
            const std::optional<float> descent = descentOf(node);
            node->setPosition(x, y + (descent ? baseline - *descent : (heights[i] - node->contentSize().height) / 2));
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
    // Set after the base copy, so that these hold even if it goes through setContentSize(). Lines
    // and runs are not copied but built anew.
    m_fixedSize = from.m_fixedSize;
    m_fits = from.m_fits;
    markSizeStale();
}

} // namespace engine
