/*
 * Builds the game's simple controls out of pictures and labels that each control owns as parts and
 * lays out itself. In the button, the loading bar, the slider and the text field, refresh()
 * derives what the parts show from the stored state, so a change of state is stored first and
 * refreshed after. A click on a check box or a touch on a slider changes the value before the
 * listener hears of it. The text field leaves typing to EditBox and takes the result back through
 * its own setter.
 */
#include "engine/widget/Controls.h"

#include "engine/text/Font.h"
#include "engine/widget/EditBox.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr uint8_t kPlaceholderOpacity = 140; // so that it is not taken for typed text

// A frame of an atlas, or a picture file taken as one.
SpriteFrame* frameFor(const std::string& name)
{
    // An empty name means no picture. The atlas is asked before the files, so a frame wins over a
    // picture file of the same name.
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

// Moves only the part's anchor point to the middle; unlike fill(), it leaves anchor and size
// alone.
void center(Node& part, const Size& size) { part.setPosition(size.width / 2, size.height / 2); }

void show(NineSlice& picture, SpriteFrame* frame)
{
    // A null frame hides the picture, which is how the controls show a state without one.
    if (frame != picture.spriteFrame()) picture.setSpriteFrame(frame);
    picture.setVisible(frame != nullptr);
}

// The part of a frame between two fractions of its width, with the same turn and trim in the sheet.
SpriteFrame* cut(SpriteFrame* frame, float from, float to)
{
    const Size& whole = frame->originalSize();
    Rect rect = frame->rect();
    // The empty margin that trimming took from the left side: an original width of 100 with 80
    // kept and no offset gives 10.
    const float left = (whole.width - rect.width) / 2 + frame->offset().x;
    const float low = std::max(from * whole.width, left);
    const float high = std::min(to * whole.width, left + rect.width);
    // Null when the part holds nothing but trimmed margin. Otherwise the start in the sheet moves
    // along y for a turned frame, because its width lies along that axis there.
    if (high <= low) return nullptr;
    (frame->isRotated() ? rect.y : rect.x) += low - left;
    rect.width = high - low;
    // The offset runs from the middle of the new part to the middle of what is drawn. Taking 0 to
    // 0.5 of the frame above leaves 10 to 50 drawn, so the offset is (60 - 50) / 2 = 5 in a part
    // 50 wide, and the margin of 10 is kept.
    const Vec2 offset((low + high - (from + to) * whole.width) / 2, frame->offset().y);
    return SpriteFrame::create(frame->texture(), rect, frame->isRotated(), offset, {(to - from) * whole.width, whole.height});
}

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
    show(*m_picture, frame);
    // Goes to the base class, because the override would switch m_ownSize off. Without a frame the
    // last size stays.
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
    // A size given from outside ends the following of the picture's size until
    // setIgnoresContentSize(true) brings it back.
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

void ImageView::setColor(const Color3B& color)
{
    Widget::setColor(color);
    m_picture->setColor(color);
}

void ImageView::copyFrom(const Node& other)
{
    const auto& from = static_cast<const ImageView&>(other);
    m_name = from.m_name;
    m_picture->setSliced(from.m_picture->isSliced());
    m_picture->setCapInsets(from.m_picture->capInsets());
    show(*m_picture, from.m_picture->spriteFrame());
    Widget::copyFrom(other);
    // Comes after the base copy, since setContentSize() would clear the flag if that copy went
    // through it.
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
    m_normal = frameFor(normal);
    m_pressed = frameFor(pressed);
    m_disabled = frameFor(disabled);
    // One refresh after all three are set, so that no mix of old and new frames is laid out.
    refresh();
}

std::array<std::string, 3> Button::textureNames() const
{
    // The names come from the frames themselves, so a state whose picture was not found gives an
    // empty one.
    const auto nameOf = [](const RefPtr<SpriteFrame>& frame) { return frame ? frame->name() : std::string(); };
    return {nameOf(m_normal), nameOf(m_pressed), nameOf(m_disabled)};
}

void Button::setFrame(RefPtr<SpriteFrame>& frame, const std::string& name)
{
    frame = frameFor(name);
    refresh();
}

void Button::loadTextureNormal(const std::string& name) { setFrame(m_normal, name); }
void Button::loadTexturePressed(const std::string& name) { setFrame(m_pressed, name); }
void Button::loadTextureDisabled(const std::string& name) { setFrame(m_disabled, name); }

void Button::setSliced(bool sliced, const Rect& capInsets)
{
    m_picture->setSliced(sliced);
    m_picture->setCapInsets(capInsets);
}

void Button::refresh()
{
    // The normal frame alone decides the size; the pressed and disabled ones are drawn at that
    // same size.
    if (m_normal && m_ownSize) Widget::setContentSize(m_normal->originalSize());
    // Disabled goes before pressed, and a missing frame falls through to the next choice: a button
    // that is not bright and has no disabled frame can still show the pressed one.
    show(*m_picture, !isBright() && m_disabled ? m_disabled : isHighlighted() && m_pressed ? m_pressed : m_normal);
    // A zoom scale of 0.1 draws picture and title at 1.1 while held. The button's own content size
    // does not change.
    const float zoom = isHighlighted() && m_zooms ? 1 + m_zoomScale : 1;
    m_picture->setContentSize(contentSize());
    m_picture->setScale(zoom);
    center(*m_picture, contentSize());
    if (!m_title) return;
    m_title->setScale(zoom);
    center(*m_title, contentSize());
}

Label* Button::titleLabel()
{
    // Made on first use, so a button without words carries no label. A pointer to it stays good
    // for later setters, which use the same one.
    if (!m_title) {
        m_title = Label::create();
        addPart(m_title);
        center(*m_title, contentSize());
    }
    return m_title;
}

// Reads m_title directly, because titleLabel() would create a label just to answer.
std::string Button::title() const { return m_title ? m_title->text() : std::string(); }
void Button::setTitle(const std::string& title) { titleLabel()->setText(title); }
void Button::setTitleColor(const Color3B& color) { titleLabel()->setTextColor(Color4B(color)); }
void Button::setTitleSize(float size) { titleLabel()->setFontSize(size); }

void Button::setHighlighted(bool highlighted)
{
    // Without a change there is nothing to choose or lay out again.
    if (highlighted == isHighlighted()) return;
    Widget::setHighlighted(highlighted);
    refresh();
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

void Button::setColor(const Color3B& color)
{
    Widget::setColor(color);
    m_picture->setColor(color);
}

void Button::visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags)
{
    constexpr uint8_t kResting = 110, kAwake = 255;
    const uint8_t opacity = isResting() ? kResting : kAwake;
    // Written at each draw, so an opacity set directly on the picture or the title label does not
    // last.
    m_picture->setOpacity(opacity);
    if (m_title) m_title->setOpacity(opacity);
    Widget::visit(renderer, parentTransform, parentFlags);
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
    // A source without a title leaves this one as it is, rather than making an empty label.
    if (from.m_title) copyPart(m_title, from.m_title);
    Widget::copyFrom(other);
    m_ownSize = from.m_ownSize;
    // Last, when the frames, the zoom and what the base copied are all in place to choose from.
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
    loadBackground(background);
    loadCross(cross);
}

void CheckBox::loadBackground(const std::string& frameName)
{
    m_background->loadTexture(frameName);
    // The box takes the size of its background. This also fixes the background's size, so a frame
    // loaded later is stretched to the size already held.
    setContentSize(m_background->contentSize());
}

void CheckBox::loadCross(const std::string& frameName) { m_cross->loadTexture(frameName); }

void CheckBox::setContentSize(const Size& size)
{
    Widget::setContentSize(size);
    m_background->setContentSize(size);
    center(*m_background, size);
    // The cross is only centered and keeps its own size, however large the box becomes.
    center(*m_cross, size);
}

void CheckBox::setSelected(bool selected)
{
    // Does not tell the listener; only click() does, so code may set the state without being
    // called back.
    m_selected = selected;
    m_cross->setVisible(selected);
}

void CheckBox::click()
{
    setSelected(!m_selected);
    // A copy, so that the listener may put another in its place while it runs. The box has its new
    // state by then.
    const auto change = m_change;
    if (change) change(this, m_selected);
    Widget::click();
}

void CheckBox::copyFrom(const Node& other)
{
    const auto& from = static_cast<const CheckBox&>(other);
    copyPart(m_background, from.m_background);
    copyPart(m_cross, from.m_cross);
    m_change = from.m_change;
    m_selected = from.m_selected;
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
    // The picture gives the size only while none is set; later ones are fitted to the bar.
    if (m_frame && contentSize() == Size()) Widget::setContentSize(m_frame->originalSize());
    refresh();
}

void LoadingBar::setPercent(float percent)
{
    // Keeps 0 to 100: 130 becomes 100 and -5 becomes 0. Asking for "above 0" turns a value that is
    // not a number into 0 as well.
    const float kept = percent > 0 ? std::min(percent, 100.0f) : 0;
    // A repeated value would otherwise cut a new frame for the same picture.
    if (kept == m_percent) return;
    m_percent = kept;
    refresh();
}

void LoadingBar::setDirection(Direction direction)
{
    m_direction = direction;
    refresh();
}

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
    // With a width of 200, 25 percent and Direction::Right, the frame's stretch from 0.75 to 1 is
    // shown 50 wide at x 150, so the bar grows from its right end. The other direction takes 0 to
    // 0.25 at x 0.
    const float part = m_percent / 100;
    const Size& size = contentSize();
    const bool right = m_direction == Direction::Right;
    const bool whole = part == 1 || m_picture->isSliced();
    // At 0 the picture is hidden. A full or sliced bar uses the frame uncut, and the sliced one is
    // narrowed by its size alone.
    show(*m_picture, !m_frame || part == 0 ? nullptr : whole ? m_frame.get() : cut(m_frame, right ? 1 - part : 0, right ? 1 : part));
    m_picture->setAnchor({0, 0});
    m_picture->setContentSize({size.width * part, size.height});
    m_picture->setPosition(right ? size.width * (1 - part) : 0, 0);
}

void LoadingBar::setColor(const Color3B& color)
{
    Widget::setColor(color);
    m_picture->setColor(color);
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
    // The picture's frame may be a cut one, so it is made again from m_frame and the copied
    // percent.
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
    loadBar(bar);
    loadProgress(progress);
    loadBall(ball);
}

void Slider::loadBar(const std::string& frameName)
{
    m_bar->loadTexture(frameName);
    // The first bar picture gives the slider its size. Later the present size is set again, which
    // lays the parts out anew.
    setContentSize(contentSize() == Size() ? m_bar->textureSize() : contentSize());
}

void Slider::loadProgress(const std::string& frameName) { m_progress->loadTexture(frameName); }
void Slider::loadBall(const std::string& frameName) { m_ball->loadTexture(frameName); }

void Slider::setPercent(int percent)
{
    // Out of range values go to the nearest end. The listener is not called from here, but from
    // follow().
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
    // The ball's anchor point marks the value: 30 percent of a width of 200 puts it at x 60.
    m_ball->setPosition(size.width * static_cast<float>(m_percent) / 100, size.height / 2);
}

// The ball may reach past the bar, so it can be grabbed by the part that stands out.
bool Slider::hitTest(const Vec2& worldPoint) const { return Widget::hitTest(worldPoint) || m_ball->hitTest(worldPoint); }

void Slider::follow(Touch* touch)
{
    const float width = contentSize().width;
    const float part = toNode(touch->location()).x / width;
    // A width of 0 makes the division infinite or not a number, which must not reach the rounding
    // below.
    if (!isEnabled() || !std::isfinite(part)) return;
    // A finger beyond an end counts as that end. On a width of 200, x 61.5 gives 30.75 and so 31.
    const int percent = static_cast<int>(std::lround(std::clamp(part, 0.0f, 1.0f) * 100));
    // The listener hears of whole percents only, not of each small move within one.
    if (percent == m_percent) return;
    setPercent(percent);
    const auto change = m_change;
    if (change) change(this);
}

bool Slider::onTouchBegan(Touch* touch, Event* event)
{
    // The listener may drop the last reference to the slider; this one keeps it alive until the
    // method is done.
    const RefPtr<Object> held = this;
    if (!Widget::onTouchBegan(touch, event)) return false;
    follow(touch);
    return true;
}

void Slider::onTouchMoved(Touch* touch, Event* event)
{
    const RefPtr<Object> held = this;
    Widget::onTouchMoved(touch, event);
    // The base gets the call even without a touch, but there is no place to follow then.
    if (touch) follow(touch);
}

void Slider::copyFrom(const Node& other)
{
    const auto& from = static_cast<const Slider&>(other);
    copyPart(m_bar, from.m_bar);
    copyPart(m_progress, from.m_progress);
    copyPart(m_ball, from.m_ball);
    m_change = from.m_change;
    m_percent = from.m_percent;
    Widget::copyFrom(other);
}

// ---- TextField

TextField::TextField() : m_label(Label::create())
{
    addPart(m_label);
    // Anchored at the left, so that text of any length begins at the field's edge.
    m_label->setAnchor({0, 0.5f});
    setTouchEnabled(true);
}

void TextField::setText(const std::string& text)
{
    const std::u32string characters = decodeUtf8(text);
    // The limit counts characters, not bytes, and wholeSigns() says how many to keep. A limit of 0
    // or less keeps the text as given.
    m_text = m_maxLength > 0 ? encodeUtf8(characters.substr(0, wholeSigns(characters, static_cast<size_t>(m_maxLength)))) : text;
    refresh();
}

void TextField::setPlaceholder(const std::string& text)
{
    m_placeholder = text;
    refresh();
}
void TextField::setPassword(bool password)
{
    m_password = password;
    refresh();
}

void TextField::setContentSize(const Size& size)
{
    Widget::setContentSize(size);
    refresh();
}

void TextField::refresh()
{
    // The placeholder stays readable in a password field, as it is no typed text. A password shows
    // one star for each character: "né" has three bytes and gets two.
    m_label->setText(m_text.empty() ? m_placeholder : m_password ? std::string(utf8Length(m_text), '*') : m_text);
    m_label->setOpacity(m_text.empty() ? kPlaceholderOpacity : 255);
    m_label->setPosition(0, contentSize().height / 2);
}

void TextField::click()
{
    EditBox::Input input;
    // The calls below hold a bare pointer to this field, so the input must not outlive it;
    // onExit() ends it.
    input.text = [this] { return m_text; };
    // Typed text takes the same way as text set by code, so the length limit and the stars apply
    // to both.
    input.change = [this](const std::string& typed) { setText(typed); };
    input.maxLength = m_maxLength;
    input.password = m_password;
    input.font = m_label->fontName();
    input.fontSize = m_label->fontSize();
    EditBox::setInput(this, std::move(input));
    Widget::click();
}

void TextField::onExit()
{
    // Another field may own the input by now, and its typing must go on.
    if (EditBox::inputOwner() == this) EditBox::finish(false);
    Widget::onExit();
}

void TextField::copyFrom(const Node& other)
{
    const auto& from = static_cast<const TextField&>(other);
    m_text = from.m_text;
    m_placeholder = from.m_placeholder;
    m_maxLength = from.m_maxLength;
    m_password = from.m_password;
    copyPart(m_label, from.m_label);
    Widget::copyFrom(other);
    // Runs after the base copy, because the label's height in the field depends on the content
    // size.
    refresh();
}

} // namespace engine
