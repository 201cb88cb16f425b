#include "engine/widget/EditBox.h"

#include "engine/base/Director.h"
#include "engine/platform/Window.h"
#include "engine/text/Font.h"

#include <algorithm>

namespace engine {

namespace {

struct OpenInput {
    WeakPtr<Widget> owner;
    EditBox::Input input;
};

OpenInput& openInput()
{
    static auto* instance = new OpenInput();
    return *instance;
}

} // namespace

// ---- The one input of the system

void EditBox::setInput(Widget* owner, Input input)
{
    if (inputOwner() == owner && owner) return;
    finish(false);
    openInput() = {owner, std::move(input)};
    if (Window* window = Director::instance().window()) window->setTextInput(owner != nullptr);
}

Widget* EditBox::inputOwner() { return openInput().owner; }

bool EditBox::type(const std::string& text)
{
    if (!inputOwner()) return false;
    const auto typed = openInput().input.typed;
    typed(text);
    return true;
}

bool EditBox::backspace()
{
    if (!inputOwner()) return false;
    const auto erase = openInput().input.backspace;
    erase();
    return true;
}

bool EditBox::finish(bool returnKey)
{
    const RefPtr<Widget> owner = inputOwner();
    if (!owner) return false;
    const auto closed = openInput().input.closed;
    openInput() = {};
    if (Window* window = Director::instance().window()) window->setTextInput(false);
    closed(returnKey);
    return true;
}

// ---- EditBox

EditBox::EditBox() : m_background(NineSlice::create()), m_label(Label::create())
{
    addPart(m_background);
    addPart(m_label);
    m_label->setAnchor({0, 0.5f});
}

bool EditBox::init(const Size& size, const std::string& backgroundFrame)
{
    m_background->setSpriteFrame(FrameCache::instance().get(backgroundFrame));
    setContentSize(size);
    setTouchEnabled(true);
    return true;
}

void EditBox::setText(const std::string& text)
{
    m_text = text;
    refresh();
}

void EditBox::setPlaceholder(const std::string& text) { m_placeholder = text; refresh(); }
void EditBox::setPlaceholderColor(const Color3B& color) { m_placeholderColor = color; refresh(); }
void EditBox::setFontColor(const Color3B& color) { m_fontColor = color; refresh(); }
void EditBox::setFlag(Flag flag) { m_flag = flag; refresh(); }

void EditBox::setFont(const std::string& name, float size)
{
    m_label->setFontName(name);
    m_label->setFontSize(size);
    refresh();
}

void EditBox::setContentSize(const Size& size)
{
    Widget::setContentSize(size);
    refresh();
}

void EditBox::refresh()
{
    constexpr float kMargin = 6;
    m_background->setAnchor({0, 0});
    m_background->setContentSize(contentSize());
    m_label->setText(m_text.empty() ? m_placeholder : m_flag == Flag::Password ? std::string(utf8Length(m_text), '*') : m_text);
    m_label->setTextColor(Color4B(m_text.empty() ? m_placeholderColor : m_fontColor));
    m_label->setPosition(kMargin, contentSize().height / 2);
}

bool EditBox::isOpen() const { return inputOwner() == this; }

void EditBox::change(const std::string& text)
{
    if (text == m_text) return;
    setText(text);
    if (m_delegate) m_delegate->editBoxChanged(this, m_text);
}

void EditBox::open()
{
    if (isOpen()) return;
    const RefPtr<Object> held = this;
    setInput(this, {
        [this](const std::string& typed) {
            std::u32string characters = decodeUtf8(typed);
            std::erase_if(characters, [this](char32_t c) {
                return (m_mode != Mode::Any && (c == U'\n' || c == U'\r')) || (m_mode == Mode::Numeric && !(c >= U'0' && c <= U'9') && c != U'-');
            });
            std::u32string all = decodeUtf8(m_text) + characters;
            if (m_maxLength > 0 && all.size() > static_cast<size_t>(m_maxLength)) all.resize(static_cast<size_t>(m_maxLength));
            if (m_flag == Flag::CapitalSentences && !all.empty() && all[0] >= U'a' && all[0] <= U'z') all[0] -= 32;
            change(encodeUtf8(all));
        },
        [this] {
            std::u32string characters = decodeUtf8(m_text);
            if (characters.empty()) return;
            characters.pop_back();
            change(encodeUtf8(characters));
        },
        [this](bool returnKey) {
            if (m_delegate) m_delegate->editBoxEnded(this);
            if (m_delegate && returnKey) m_delegate->editBoxReturn(this);
        }});
    if (m_delegate) m_delegate->editBoxBegan(this);
}

void EditBox::close()
{
    if (isOpen()) finish(false);
}

void EditBox::click()
{
    open();
    Widget::click();
}

void EditBox::onExit()
{
    // The delegate is on its way out too, so nobody is told.
    if (isOpen()) {
        openInput() = {};
        if (Window* window = Director::instance().window()) window->setTextInput(false);
    }
    Widget::onExit();
}

} // namespace engine
