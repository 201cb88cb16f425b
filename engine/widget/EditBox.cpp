/*
 * Runs the one input line that all text widgets share, and the EditBox that opens it. The state of
 * the line lies in a single OpenInput: its owner, the owner's callbacks, the caret and the text as
 * last seen. Keys, typed text and touches first compare that text with the owner's; an edit then
 * goes out through the `change` callback, which for an EditBox leads to setText() and the
 * delegate. The owner is held weakly, so each entry point asks inputOwner() first. Closing clears
 * the state before anybody is told.
 */
#include "engine/widget/EditBox.h"

#include "engine/base/Clock.h"
#include "engine/base/Director.h"
#include "engine/node/Layer.h"
#include "engine/node/Shapes.h"
#include "engine/platform/Window.h"
#include "engine/text/Font.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>

namespace engine {

namespace {

// How the open line looks: a dark field with a light border over its owner's rectangle.
constexpr float kMargin = 6;
constexpr Color4F kFill{0.11f, 0.13f, 0.17f, 1};
constexpr Color4F kBorder{0.45f, 0.62f, 0.80f, 1};
constexpr Color4B kCaret{240, 244, 250, 255};
constexpr int64_t kBlink = 500; // milliseconds

constexpr Color3B kPlaceholder{166, 166, 166};

// What has room for two lines has several, whether a line may be ended by hand or not.
bool wraps(const Size& size, float fontSize) { return size.height >= 2 * fontSize + 2 * kMargin; }

// Draws the open line and keeps no text state of its own: show() sets everything anew from the
// input and the caret. placeNear() measures what show() laid out last, so show() has to come
// first.
class InputLine : public Panel {
public:
    ENGINE_CREATE(InputLine)
    bool init() override
    {
        m_frame = DrawNode::create();
        m_text = Label::create();
        m_caret = ColorLayer::create(kCaret, Size(2, 10));
        for (Node* part : std::initializer_list<Node*>{m_frame, m_text, m_caret}) addPart(part);
        m_text->setAnchor({0, 0});
        setAnchor({0, 0});
        setClipping(true);
        return true;
    }

    void show(const EditBox::Input& input, size_t caret, const Size& owner)
    {
        m_text->setFontName(input.font);
        m_text->setFontSize(input.fontSize);
        const std::string text = input.text();
        // One star for each character, not for each byte, so a caret counted in characters fits
        // the masked text as well.
        m_text->setText(input.password ? std::string(utf8Length(text), '*') : text);
        const float lineHeight = Font::get(input.font, input.fontSize).lineHeight();
        // Never smaller than the owner, but high enough for a line. With a line height of 30 in a
        // box 20 high it becomes 36 high, and the position below, (20 - 36) / 2 = -8, lets it
        // stand out evenly above and below.
        const Size size(std::max(owner.width, 2 * kMargin), std::max(owner.height, lineHeight + kMargin));
        // At font size 20 the text wraps from a height of 2 * 20 + 2 * 6 = 52 on.
        const bool isPage = wraps(size, input.fontSize);
        m_text->setDimensions({isPage ? size.width - 2 * kMargin : 0, 0});
        setContentSize(size);
        setPosition(0, (owner.height - size.height) / 2);

        // The text lies at the upper left, or is moved so that the caret stays in sight.
        const Vec2 at = m_text->characterPosition(caret);
        const float top = isPage ? size.height - kMargin - m_text->contentSize().height : (size.height - lineHeight) / 2;
        // A text that fits starts at the margin. In a width of 200 there is room for 188: with the
        // caret at 250 the text moves to 6 + 188 - 250 = -56, which puts the caret at 194, just
        // inside the right margin.
        const float x = kMargin + std::min(0.0f, size.width - 2 * kMargin - at.x);
        // The same upwards for a page. With top at -40 and the caret at 10 in the text, the caret
        // would be at -30; the text is lifted by 36, and the caret stands at the lower margin of
        // 6.
        const float y = top + std::max(0.0f, (isPage ? kMargin : 0) - top - at.y);
        m_text->setPosition(x, y);
        m_caret->setContentSize({2, lineHeight});
        m_caret->setPosition(x + at.x, y + at.y);
        // Taken from the clock, so blinking needs no timer: half a second on, half a second off.
        m_caret->setVisible(now() / kBlink % 2 == 0);
        m_frame->clear();
        m_frame->drawSolidRect({0, 0}, {size.width, size.height}, kFill);
        m_frame->drawRect({0.5f, 0.5f}, {size.width - 0.5f, size.height - 0.5f}, kBorder);
    }

    // The place between characters that is nearest to a finger: on the nearest line.
    size_t placeNear(const Vec2& finger) const
    {
        // The finger comes in the owner's coordinates and is brought into those of the text. Half
        // the caret's height is taken off so that the middle of a line is compared, not its lower
        // edge.
        const Vec2 point = finger - position() - m_text->position() - Vec2(0, m_caret->contentSize().height / 2);
        const auto distance = [&](size_t index) {
            const Vec2 at = m_text->characterPosition(index);
            return std::pair(std::abs(at.y - point.y), std::abs(at.x - point.x));
        };
        // Pairs compare by their first part, so the height decides and the column only settles
        // ties. The place behind the last character counts too, so the range is not empty even for
        // an empty text.
        return *std::ranges::min_element(std::views::iota(size_t{0}, utf8Length(m_text->text()) + 1), {}, distance);
    }

private:
    RefPtr<DrawNode> m_frame;
    RefPtr<Label> m_text;
    RefPtr<ColorLayer> m_caret;
};

struct OpenInput {
    WeakPtr<Widget> owner;
    EditBox::Input input;
    RefPtr<InputLine> line;
    std::u32string text = {}; // as it was left here
    size_t caret = 0;         // in characters
    // A keyboard on the screen takes back what it has typed, to correct or compose it: also what was refused or found no room here.
    // So the line remembers it as well, and how many characters before the caret the text has of it.
    bool isCorrecting = false;
    std::u32string typed = {};
    size_t taken = 0;
};

OpenInput& current()
{
    // Made at the first use and never destroyed, so no destructor runs for it when the program
    // ends.
    static auto* instance = new OpenInput();
    return *instance;
}

void closeKeyboard()
{
    if (Window* window = Director::instance().window()) window->closeKeyboard();
}

void forgetInput()
{
    // This also drops the callbacks and the line. Who still needs one of them, like finish(), has
    // to copy it before.
    current() = {};
    closeKeyboard();
}

void askForKeyboard(const Widget& owner)
{
    if (Window* window = Director::instance().window())
        current().isCorrecting = window->openKeyboard(owner.worldTransform().apply(Rect({}, owner.contentSize())));
}

// Moves the caret and ends any correction. The remembered characters are those right before the
// old caret; kept any longer, the next retype() would replace others in their place.
void putCaret(size_t at)
{
    current().caret = at;
    current().typed.clear();
    current().taken = 0;
}

// Whoever has filled the open line meanwhile goes on at the end of the new text.
void catchUp()
{
    const std::u32string text = decodeUtf8(current().input.text());
    // The exchange stores the new text and gives back the old one. If they are equal the caret
    // stays; if not it goes to the end, so it cannot point past a text that has become shorter.
    if (text != std::exchange(current().text, text)) putCaret(text.size());
}

// The signs beside a place in the text end here: a flag or a family is one.
size_t before(size_t at) { return at > 0 ? wholeSigns(current().text, at - 1) : 0; }
size_t behind(size_t at)
{
    const std::u32string& text = current().text;
    do ++at;
    while (at < text.size() && wholeSigns(text, at) != at);
    // At the end of the text the loop leaves `at` one too far. Brought back, it makes Delete erase
    // nothing there.
    return std::min(at, text.size());
}

void showLine(const Widget& owner)
{
    catchUp();
    current().line->show(current().input, current().caret, owner.contentSize());
}

// Puts `typed` in the place of `erased` characters from `at` on.
void edit(size_t at, size_t erased, std::u32string_view typed)
{
    // Held because the callback below may drop the last other reference to the owner.
    const RefPtr<Widget> owner = EditBox::inputOwner();
    std::u32string text = current().text;
    text.replace(at, erased, typed);
    current().caret = at + typed.size();
    if (text == std::exchange(current().text, text)) return;
    // Copied, since the callback may close the line and so destroy the function it runs in.
    // Neither `text` nor `change` is checked for being empty: whoever calls setInput() must give
    // both.
    const auto change = current().input.change;
    change(encodeUtf8(text));
}

// What steers a text instead of standing in it: control characters, and marks that turn the order in which the rest is read.
constexpr bool isControl(char32_t c)
{
    return c < U' ' || (c >= 0x7f && c < 0xa0) || (c >= 0x2028 && c < 0x202f) || (c >= 0x2066 && c < 0x206a);
}

// The text gets what is allowed of `typed` and has room, in the place of what it had of it.
void retype(const std::u32string& typed)
{
    OpenInput& open = current();
    std::u32string fitting = typed;
    std::erase_if(fitting, [&input = open.input](char32_t c) {
        return (isControl(c) && !(c == U'\n' && input.manyLines)) || (input.accepts && !input.accepts(c));
    });
    // The length of what this call replaces does not count against the limit. With a limit of 5, a
    // text of 4 and 1 of them replaced, 3 others remain and 2 characters have room. The min()
    // keeps the unsigned difference from wrapping when the text is already too long.
    const size_t replaced = open.taken, others = open.text.size() - replaced;
    const auto most = static_cast<size_t>(open.input.maxLength);
    if (most > 0) fitting.resize(wholeSigns(fitting, most - std::min(most, others)));
    if (open.isCorrecting) {
        open.typed = typed;
        open.taken = fitting.size();
    }
    // `replaced` was read before `taken` got its new value, so the old characters are the ones
    // that go.
    edit(open.caret - replaced, replaced, fitting);
}

} // namespace

void EditBox::setInput(Widget* owner, Input input)
{
    if (!owner || inputOwner() == owner) return;
    // The former owner hears that its line was closed before the new state is put in place.
    finish(false);
    current() = {owner, std::move(input), InputLine::create()};
    catchUp();
    askForKeyboard(*owner);
}

Widget* EditBox::inputOwner() { return current().owner; }

bool EditBox::type(const std::string& text)
{
    if (!inputOwner()) return false;
    catchUp();
    // The whole of what was typed is judged again, not just the addition. Without correction
    // `typed` is empty, and the text simply goes in at the caret.
    retype(current().typed + decodeUtf8(text));
    return true;
}

bool EditBox::key(Key key, bool commands)
{
    if (!inputOwner()) return false;
    catchUp();
    const size_t caret = current().caret;
    const std::u32string& typed = current().typed;
    switch (key) {
    case Key::Backspace:
        // With a limit of 3, "ab" in the text and "cd" typed, the text is "abc" and "cd" is
        // remembered. The first Backspace leaves "c" of that and the text unchanged, the second
        // takes the c out.
        if (!typed.empty()) retype(typed.substr(0, typed.size() - 1));
        else edit(before(caret), caret - before(caret), {});
        break;
    case Key::Delete: edit(caret, behind(caret) - caret, {}); break;
    case Key::Left: putCaret(before(caret)); break;
    case Key::Right: putCaret(behind(caret)); break;
    case Key::Home: putCaret(0); break;
    case Key::End: putCaret(current().text.size()); break;
    // A line break goes through type(), so it is subject to the same filter and length limit as
    // other characters.
    case Key::Enter: current().input.manyLines ? type("\n") : finish(true); break;
    case Key::Escape:
    case Key::Back: finish(false); break;
    // Other keys are swallowed while the line is open, unless `commands` is set: then they are
    // left to the caller.
    default: return !commands;
    }
    return true;
}

bool EditBox::finish(bool returnKey)
{
    const RefPtr<Widget> owner = inputOwner();
    if (!owner) return false;
    // Copied before the state is cleared and called after it. The callback thus finds the line
    // closed and may open another.
    const auto closed = current().input.closed;
    forgetInput();
    if (closed) closed(returnKey);
    return true;
}

void EditBox::touchedAt(const Vec2& worldPoint)
{
    const Widget* owner = inputOwner();
    if (!owner) return;
    if (!owner->hitTest(worldPoint)) {
        finish(false);
        return;
    }
    showLine(*owner);
    // Brought back to the start of a sign, so that the caret does not stand inside one.
    const size_t at = wholeSigns(current().text, current().line->placeNear(owner->worldTransform().inverted().apply(worldPoint)));
    if (at != current().caret) {
        putCaret(at);
        closeKeyboard(); // it would go on with the word that it was in
    }
    askForKeyboard(*owner); // the player may have put it away
}

void EditBox::drawInput(Renderer& renderer)
{
    const Widget* owner = inputOwner();
    if (!owner) return;
    // Put off instead of done here, because the callbacks of finish() may change the scene while
    // it is being drawn.
    if (owner->parent() && !owner->parent()->isShown()) return postToMainThread([] { finish(false); });
    showLine(*owner);
    // Drawn with the owner's world transform, outside the owner's own visit. The flag makes the
    // line take that transform anew each time, as the owner may have moved.
    current().line->visit(renderer, owner->worldTransform(), kTransformChanged);
}

// ---- EditBox

EditBox::EditBox() : m_background(NineSlice::create()), m_window(Panel::create()), m_label(Label::create())
{
    addPart(m_background);
    addPart(m_window);
    m_background->setAnchor({0, 0});
    m_window->setAnchor({0, 0});
    m_window->setClipping(true);
    m_window->setPassOpacityOn(true);
    m_window->addChild(m_label);
    m_label->setAnchor({0, 0.5f});
}

bool EditBox::init(const Size& size, const std::string& backgroundFrame)
{
    m_background->setSpriteFrame(FrameCache::instance().get(backgroundFrame));
    setContentSize(size);
    setTouchEnabled(true);
    return true;
}

// Applies neither the length limit nor the mode and tells no delegate. An open line picks up the
// new text at its next catchUp().
void EditBox::setText(const std::string& text)
{
    if (text == m_text) return;
    m_text = text;
    refresh();
}

void EditBox::setPlaceholder(const std::string& text)
{
    m_placeholder = text;
    refresh();
}
void EditBox::setFontColor(const Color3B& color)
{
    m_fontColor = color;
    refresh();
}
void EditBox::setMode(Mode mode)
{
    m_mode = mode;
    refresh();
}
void EditBox::setFlag(Flag flag)
{
    m_flag = flag;
    refresh();
}

void EditBox::setFont(const std::string& name, float size)
{
    m_label->setFontName(name);
    m_label->setFontSize(size);
    refresh();
}

void EditBox::setDelegate(EditBoxDelegate* delegate)
{
    m_delegate = delegate;
    // Only a ScriptObject can be watched. Any other delegate must outlive the box or be taken away
    // with a null pointer, since delegate() goes on returning it.
    m_delegateObject = dynamic_cast<ScriptObject*>(delegate);
    m_delegateCanDie = m_delegateObject != nullptr;
}

void EditBox::setContentSize(const Size& size)
{
    Widget::setContentSize(size);
    refresh();
}

// Derives all that is shown from the members, so every setter that changes one of these ends here.
// An empty text is checked before the password flag, which keeps the placeholder readable.
void EditBox::refresh()
{
    const Size& size = contentSize();
    m_background->setContentSize(size);
    m_window->setContentSize(size);
    m_label->setText(m_text.empty() ? m_placeholder : m_flag == Flag::Password ? std::string(utf8Length(m_text), '*') : m_text);
    m_label->setTextColor(Color4B(m_text.empty() ? kPlaceholder : m_fontColor));
    const bool isPage = wraps(size, m_label->fontSize());
    m_label->setDimensions({isPage ? size.width - 2 * kMargin : 0, 0});
    m_label->setAnchor({0, isPage ? 1.0f : 0.5f});
    m_label->setPosition(kMargin, isPage ? size.height - kMargin : size.height / 2);
}

bool EditBox::isOpen() const { return inputOwner() == this; }

void EditBox::tell(void (EditBoxDelegate::*what)(EditBox*))
{
    const RefPtr<Object> held = this;
    // Together with `held` this keeps the receiver and the box alive through the call, should the
    // delegate drop either of them. It is null for a delegate that is no Object.
    const RefPtr<Object> holder = dynamic_cast<Object*>(m_delegateObject.get());
    if (EditBoxDelegate* receiver = delegate()) (receiver->*what)(this);
}

void EditBox::open()
{
    if (isOpen()) return;
    const RefPtr<Object> held = this;
    // Mode, flag, limit and font are copied into the input. Changing them while the line is open
    // shows there only after the next open().
    Input input;
    input.text = [this] { return m_text; };
    input.change = [this](const std::string& typed) {
        setText(typed);
        const RefPtr<Object> holder = dynamic_cast<Object*>(m_delegateObject.get());
        if (EditBoxDelegate* receiver = delegate()) receiver->editBoxChanged(this, m_text);
    };
    input.closed = [this](bool returnKey) {
        tell(&EditBoxDelegate::editBoxEnded);
        if (returnKey) tell(&EditBoxDelegate::editBoxReturn);
    };
    // Signs and points are refused too: "-12.5" arrives as "125".
    if (m_mode == Mode::Numeric) input.accepts = [](char32_t c) { return c >= U'0' && c <= U'9'; };
    input.maxLength = m_maxLength;
    input.password = m_flag == Flag::Password;
    input.manyLines = m_mode == Mode::Any;
    input.font = m_label->fontName();
    input.fontSize = m_label->fontSize();
    setInput(this, std::move(input));
    // Told last, when isOpen() is already true, so the delegate may change the text or close the
    // line at once.
    tell(&EditBoxDelegate::editBoxBegan);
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
    if (isOpen()) forgetInput();
    Widget::onExit();
}

void EditBox::copyFrom(const Node& other)
{
    const auto& from = static_cast<const EditBox&>(other);
    m_background->setSpriteFrame(from.m_background->spriteFrame());
    m_fontColor = from.m_fontColor;
    m_text = from.m_text;
    m_placeholder = from.m_placeholder;
    m_maxLength = from.m_maxLength;
    m_mode = from.m_mode;
    m_flag = from.m_flag;
    m_returnKey = from.m_returnKey;
    // Goes through the setter so that the watching of the delegate is set up anew; one that has
    // died arrives as null.
    setDelegate(from.delegate());
    setFont(from.m_label->fontName(), from.m_label->fontSize());
    Widget::copyFrom(other);
    refresh();
}

} // namespace engine
