#include "engine/widget/Controls.h"

#include "engine/base/Log.h"
#include "engine/text/Font.h"
#include "engine/widget/EditBox.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// A frame of an atlas, or a picture file taken as one.
SpriteFrame* frameFor(const std::string& name)
{
    if (name.empty()) return nullptr;
    if (SpriteFrame* frame = FrameCache::instance().get(name)) return frame;
    Texture* texture = TextureCache::instance().add(name);
    return texture ? SpriteFrame::create(texture, Rect({}, texture->contentSize())) : nullptr;
}

void fill(Node& part, const Size& size)
{
    part.setAnchor({0, 0});
    part.setPosition(0, 0);
    part.setContentSize(size);
}

void center(Node& part, const Size& size) { part.setPosition(size.width / 2, size.height / 2); }

} // namespace

// ---- ImageView

ImageView::ImageView() : m_picture(NineSlice::create())
{
    m_picture->setSliced(false);
    addPart(m_picture);
}

void ImageView::loadTexture(const std::string& name)
{
    m_name = name;
    setSpriteFrame(frameFor(name));
}

void ImageView::setSpriteFrame(SpriteFrame* frame)
{
    m_picture->setSpriteFrame(frame);
    if (frame && m_ownSize) Widget::setContentSize(frame->originalSize());
    fill(*m_picture, contentSize());
}

Size ImageView::textureSize() const
{
    SpriteFrame* frame = m_picture->spriteFrame();
    return frame ? frame->originalSize() : Size();
}

void ImageView::setIgnoresContentSize(bool ignores)
{
    m_ownSize = ignores;
    if (ignores && m_picture->spriteFrame()) {
        Widget::setContentSize(textureSize());
        fill(*m_picture, contentSize());
    }
}

void ImageView::setContentSize(const Size& size)
{
    m_ownSize = false;
    Widget::setContentSize(size);
    fill(*m_picture, size);
}

void ImageView::setSliced(bool sliced, const Rect& capInsets)
{
    m_picture->setSliced(sliced);
    m_picture->setCapInsets(capInsets);
}

void ImageView::setProgramState(ProgramState* state)
{
    Widget::setProgramState(state);
    m_picture->setProgramState(state);
}

void ImageView::copyFrom(const Node& other)
{
    const auto& from = static_cast<const ImageView&>(other);
    m_name = from.m_name;
    m_picture->setSliced(from.m_picture->isSliced());
    m_picture->setCapInsets(from.m_picture->capInsets());
    m_picture->setSpriteFrame(from.m_picture->spriteFrame());
    Widget::copyFrom(other);
    m_ownSize = from.m_ownSize;
}

// ---- Button

Button::Button() : m_picture(NineSlice::create()) { addPart(m_picture); }

bool Button::init()
{
    setTouchEnabled(true);
    return true;
}

bool Button::init(const std::string& normal, const std::string& pressed, const std::string& disabled)
{
    loadTextures(normal, pressed, disabled);
    return init();
}

void Button::loadTextures(const std::string& normal, const std::string& pressed, const std::string& disabled)
{
    m_normal = normal;
    m_pressed = pressed;
    m_disabled = disabled;
    refresh();
}

void Button::loadTextureNormal(const std::string& name) { m_normal = name; refresh(); }
void Button::loadTexturePressed(const std::string& name) { m_pressed = name; refresh(); }
void Button::loadTextureDisabled(const std::string& name) { m_disabled = name; refresh(); }

void Button::setSliced(bool sliced, const Rect& capInsets)
{
    m_picture->setSliced(sliced);
    m_picture->setCapInsets(capInsets);
}

void Button::refresh()
{
    const std::string& wanted = !isBright() && !m_disabled.empty() ? m_disabled : isHighlighted() && !m_pressed.empty() ? m_pressed : m_normal;
    SpriteFrame* frame = frameFor(wanted);
    m_picture->setSpriteFrame(frame);
    if (frame && m_ownSize) Widget::setContentSize(frame->originalSize());
    const float zoom = isHighlighted() && m_zooms ? 1 + m_zoomScale : 1;
    m_picture->setAnchor({0.5f, 0.5f});
    m_picture->setContentSize(contentSize());
    m_picture->setScale(zoom);
    center(*m_picture, contentSize());
    if (!m_title) return;
    m_title->setScale(zoom);
    center(*m_title, contentSize());
}

Label* Button::titleLabel()
{
    if (!m_title) {
        m_title = Label::create();
        addPart(m_title);
        center(*m_title, contentSize());
    }
    return m_title;
}

std::string Button::title() const { return m_title ? m_title->text() : std::string(); }
void Button::setTitle(const std::string& title) { titleLabel()->setText(title); }
void Button::setTitleColor(const Color3B& color) { titleLabel()->setTextColor(Color4B(color)); }
void Button::setTitleSize(float size) { titleLabel()->setFontSize(size); }
void Button::setTitleFont(const std::string& name) { titleLabel()->setFontName(name); }

void Button::setHighlighted(bool highlighted)
{
    if (highlighted == isHighlighted()) return;
    Widget::setHighlighted(highlighted);
    refresh();
}

void Button::setEnabled(bool enabled)
{
    Widget::setEnabled(enabled);
    setBright(enabled);
}

void Button::setBright(bool bright)
{
    Widget::setBright(bright);
    refresh();
}

void Button::setContentSize(const Size& size)
{
    m_ownSize = false;
    Widget::setContentSize(size);
    refresh();
}

void Button::setProgramState(ProgramState* state)
{
    Widget::setProgramState(state);
    m_picture->setProgramState(state);
}

void Button::copyFrom(const Node& other)
{
    const auto& from = static_cast<const Button&>(other);
    m_normal = from.m_normal;
    m_pressed = from.m_pressed;
    m_disabled = from.m_disabled;
    m_zooms = from.m_zooms;
    m_zoomScale = from.m_zoomScale;
    setSliced(from.m_picture->isSliced(), from.m_picture->capInsets());
    if (from.m_title) {
        m_title = static_cast<Label*>(from.m_title->clone());
        addPart(m_title);
    }
    Widget::copyFrom(other);
    m_ownSize = from.m_ownSize;
    refresh();
}

// ---- CheckBox

CheckBox::CheckBox() : m_background(ImageView::create()), m_cross(ImageView::create())
{
    addPart(m_background);
    addPart(m_cross);
    m_cross->setVisible(false);
    setTouchEnabled(true);
}

void CheckBox::loadTextures(const std::string& background, const std::string& cross)
{
    m_background->loadTexture(background);
    m_cross->loadTexture(cross);
    setContentSize(m_background->contentSize());
    center(*m_background, contentSize());
    center(*m_cross, contentSize());
}

void CheckBox::setSelected(bool selected)
{
    m_selected = selected;
    m_cross->setVisible(selected);
}

void CheckBox::click()
{
    setSelected(!m_selected);
    const RefPtr<Object> held = this;
    const auto change = m_change;
    if (change) change(this, m_selected);
    Widget::click();
}

void CheckBox::copyFrom(const Node& other)
{
    const auto& from = static_cast<const CheckBox&>(other);
    loadTextures(from.m_background->textureName(), from.m_cross->textureName());
    m_change = from.m_change;
    setSelected(from.m_selected);
    Widget::copyFrom(other);
}

// ---- LoadingBar

LoadingBar::LoadingBar() : m_picture(NineSlice::create())
{
    m_picture->setSliced(false);
    addPart(m_picture);
}

void LoadingBar::loadTexture(const std::string& frameName)
{
    m_frame = frameFor(frameName);
    if (m_frame && contentSize() == Size()) Widget::setContentSize(m_frame->originalSize());
    refresh();
}

void LoadingBar::setPercent(float percent)
{
    m_percent = percent > 0 ? std::min(percent, 100.0f) : 0;
    refresh();
}

void LoadingBar::setDirection(Direction direction) { m_direction = direction; refresh(); }

void LoadingBar::setSliced(bool sliced, const Rect& capInsets)
{
    m_picture->setSliced(sliced);
    m_picture->setCapInsets(capInsets);
    refresh();
}

void LoadingBar::setContentSize(const Size& size)
{
    Widget::setContentSize(size);
    refresh();
}

// A plain bar is cut, a sliced one keeps its round ends.
void LoadingBar::refresh()
{
    const float part = m_percent / 100;
    const Size& size = contentSize();
    const bool right = m_direction == Direction::Right;
    SpriteFrame* shown = m_frame;
    if (m_frame && !m_picture->isSliced() && !m_frame->isRotated()) {
        Rect rect = m_frame->rect();
        if (right) rect.x += rect.width * (1 - part);
        rect.width *= part;
        shown = SpriteFrame::create(m_frame->texture(), rect);
    }
    m_picture->setSpriteFrame(shown);
    m_picture->setVisible(part > 0);
    m_picture->setAnchor({0, 0});
    m_picture->setContentSize({size.width * part, size.height});
    m_picture->setPosition(right ? size.width * (1 - part) : 0, 0);
}

void LoadingBar::copyFrom(const Node& other)
{
    const auto& from = static_cast<const LoadingBar&>(other);
    m_frame = from.m_frame;
    m_percent = from.m_percent;
    m_direction = from.m_direction;
    m_picture->setSliced(from.m_picture->isSliced());
    m_picture->setCapInsets(from.m_picture->capInsets());
    Widget::copyFrom(other);
    refresh();
}

// ---- Slider

Slider::Slider() : m_bar(ImageView::create()), m_ball(ImageView::create()), m_progress(LoadingBar::create())
{
    m_bar->setSliced(true);
    m_progress->setSliced(true);
    addPart(m_bar);
    addPart(m_progress);
    addPart(m_ball);
    setTouchEnabled(true);
}

void Slider::loadTextures(const std::string& bar, const std::string& progress, const std::string& ball)
{
    m_bar->loadTexture(bar);
    m_progress->loadTexture(progress);
    m_ball->loadTexture(ball);
    if (contentSize() == Size()) setContentSize(m_bar->textureSize());
    refresh();
}

void Slider::setPercent(int percent)
{
    m_percent = std::clamp(percent, 0, 100);
    refresh();
}

void Slider::setContentSize(const Size& size)
{
    Widget::setContentSize(size);
    refresh();
}

void Slider::refresh()
{
    const Size& size = contentSize();
    fill(*m_bar, size);
    fill(*m_progress, size);
    m_progress->setPercent(static_cast<float>(m_percent));
    m_ball->setPosition(size.width * static_cast<float>(m_percent) / 100, size.height / 2);
}

void Slider::follow(Touch* touch)
{
    const float width = contentSize().width;
    const int percent = width > 0 ? std::clamp(static_cast<int>(std::lround(toNode(touch->location()).x / width * 100)), 0, 100) : 0;
    if (percent == m_percent) return;
    setPercent(percent);
    const auto change = m_change;
    if (change) change(this);
}

bool Slider::onTouchBegan(Touch* touch, Event* event)
{
    if (!Widget::onTouchBegan(touch, event)) return false;
    follow(touch);
    return true;
}

void Slider::onTouchMoved(Touch* touch, Event* event)
{
    Widget::onTouchMoved(touch, event);
    if (touch) follow(touch);
}

void Slider::copyFrom(const Node& other)
{
    const auto& from = static_cast<const Slider&>(other);
    m_change = from.m_change;
    m_percent = from.m_percent;
    Widget::copyFrom(other);
    loadTextures(from.m_bar->textureName(), {}, from.m_ball->textureName());
}

// ---- TextField

TextField::TextField() : m_label(Label::create())
{
    addPart(m_label);
    m_label->setAnchor({0, 0.5f});
    setTouchEnabled(true);
}

void TextField::setText(const std::string& text)
{
    const std::u32string characters = decodeUtf8(text);
    m_text = m_maxLength > 0 && characters.size() > static_cast<size_t>(m_maxLength) ? encodeUtf8(characters.substr(0, static_cast<size_t>(m_maxLength))) : text;
    refresh();
}

void TextField::setPlaceholder(const std::string& text) { m_placeholder = text; refresh(); }
void TextField::setPassword(bool password) { m_password = password; refresh(); }

void TextField::setContentSize(const Size& size)
{
    Widget::setContentSize(size);
    refresh();
}

void TextField::refresh()
{
    m_label->setText(m_text.empty() ? m_placeholder : m_password ? std::string(utf8Length(m_text), '*') : m_text);
    m_label->setPosition(0, contentSize().height / 2);
}

void TextField::click()
{
    EditBox::setInput(this, {[this](const std::string& typed) { setText(m_text + typed); },
                             [this] {
                                 std::u32string characters = decodeUtf8(m_text);
                                 if (!characters.empty()) characters.pop_back();
                                 setText(encodeUtf8(characters));
                             },
                             [](bool) {}});
    Widget::click();
}

void TextField::copyFrom(const Node& other)
{
    const auto& from = static_cast<const TextField&>(other);
    m_text = from.m_text;
    m_placeholder = from.m_placeholder;
    m_maxLength = from.m_maxLength;
    m_password = from.m_password;
    m_label->setFontSize(from.m_label->fontSize());
    m_label->setFontName(from.m_label->fontName());
    m_label->setTextColor(from.m_label->textColor());
    Widget::copyFrom(other);
    refresh();
}

} // namespace engine
