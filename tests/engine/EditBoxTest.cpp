// Typing into boxes and text fields.
#include "engine/platform/Window.h"
#include "engine/text/Font.h"
#include "engine/widget/Controls.h"
#include "engine/widget/EditBox.h"
#include "tests/support/EngineTest.h"
#include "tests/support/Pictures.h"

#include <SDL.h>

using namespace engine;

// Read by the function below, so it counts for the whole program: a test that sets it must set it
// back, or the tests after it run as on a phone.
static bool isPhone = false;

// Stands before SDL's own.
SDL_bool SDL_HasScreenKeyboardSupport() { return isPhone ? SDL_TRUE : SDL_FALSE; }

namespace {

// A naming panel: the label shows the name, the box over it is empty but for the time of typing.
class NamePanel : public Layer, public EditBoxDelegate {
public:
    ENGINE_CREATE(NamePanel)
    bool init() override
    {
        Layer::init();
        label = Label::create("Ann", "", 24);
        box = EditBox::create(Size(200, 40), "tt");
        for (Node* node : std::initializer_list<Node*>{label, box}) {
            node->setPosition(240, 200);
            addChild(node);
        }
        box->setFont("", 24);
        box->setMaxLength(6);
        box->setMode(EditBox::Mode::SingleLine);
        box->setDelegate(this);
        // Keys that an open box does not take arrive at onKeyPressed and onKeyReleased, so heard
        // also shows which keys got past the box.
        setKeyboardEnabled(true);
        return true;
    }

    // Setting the text from here is not reported as a change: in heard, "began" is followed
    // directly by the first text that was typed. Both nodes are hidden while the typing goes on.
    void editBoxBegan(EditBox* sender) override
    {
        heard += "began ";
        sender->setText(label->text());
        sender->setVisible(false);
        label->setVisible(false);
    }
    // The label must take the text before the box is emptied, or the name would be lost.
    void editBoxEnded(EditBox* sender) override
    {
        heard += "ended ";
        label->setText(sender->text());
        sender->setText("");
        sender->setVisible(true);
        label->setVisible(true);
    }
    void editBoxChanged(EditBox*, const std::string& text) override { heard += text + " "; }
    void editBoxReturn(EditBox*) override { heard += "return "; }
    void onKeyPressed(Key, Event*) override { heard += "KEY "; }
    void onKeyReleased(Key, Event*) override { heard += "RELEASED "; }

    Label* label = nullptr;
    EditBox* box = nullptr;
    // The calls in the order in which they came, each followed by a space, so one comparison
    // checks both what was called and when.
    std::string heard;
};

class EditBoxTest : public test::EngineTest {
protected:
    // Presses and releases in one go. Tests that need a held or repeating key send the two halves
    // to events() themselves.
    void key(Key one)
    {
        Director::instance().events().key(one, true);
        Director::instance().events().key(one, false);
    }

    // A phone's keyboard compares its text with the one before: it takes a step back for each character that has gone, then sends the
    // new ones, as keys where they have some, and as a text.
    static void phone(const std::string& change)
    {
        // For "<<ay" this is 2 and the text is "ay". A change of nothing but '<' gives npos, which
        // the min below brings down to the length, as substr throws beyond the end; the text is
        // then empty and no text event is sent.
        const size_t stepsBack = change.find_first_not_of('<');
        SDL_Event text{.type = SDL_TEXTINPUT};
        SDL_strlcpy(text.text.text, change.substr(std::min(stepsBack, change.size())).c_str(), sizeof text.text.text);
        for (const char c : change) {
            // Where char is signed, the bytes of a letter outside ASCII are negative. Such a
            // letter has no key here and goes as text alone, while 'a' goes both as a key and in
            // the text.
            if (c < 0) continue;
            for (const SDL_EventType type : {SDL_KEYDOWN, SDL_KEYUP}) {
                SDL_Event event{.type = type};
                // SDL's key codes for printable ASCII characters are the characters themselves, so
                // only the step back needs a code of its own.
                event.key.keysym.sym = c == '<' ? SDLK_BACKSPACE : c;
                SDL_PushEvent(&event);
            }
        }
        // The text goes behind all the keys, so the steps back are dealt with before the new
        // characters arrive.
        if (text.text.text[0]) SDL_PushEvent(&text);
        Director::instance().window()->pollInput();
    }
};

} // namespace

TEST_F(EditBoxTest, EditsTheTextOfALabel)
{
    auto* panel = NamePanel::create();
    scene->addChild(panel);
    // With no box open there is nobody to take the text, and type says so by its result.
    EXPECT_FALSE(EditBox::type("nobody listens"));
    Director::instance().events().key(Key::Left, true); // still held when the box opens
    tap({240, 200});
    EXPECT_TRUE(panel->box->isOpen());
    EXPECT_EQ(EditBox::inputOwner(), panel->box);
    step();
    show("editbox");
    EXPECT_FALSE(shows({150, 200}, {0, 0, 0})); // the line is there though the box is hidden

    EditBox::type("ié");
    // The caret stands at the end, so nothing is deleted and no change is reported.
    key(Key::Delete);
    key(Key::Home);
    EditBox::type("Ü");
    key(Key::S);
    Director::instance().events().key(Key::Backspace, true);
    // The first press takes the "Ü" away and leaves the caret at the start. The repeat finds
    // nothing before it and reports no change.
    Director::instance().events().key(Key::Backspace, true); // repeats
    // The line break is dropped in a box of a single line, and the "J" makes the text "JAnnié" six
    // characters long, so nothing of "xyz" fits below.
    EditBox::type("J\n");
    key(Key::End);
    EditBox::type("xyz"); // six characters at most
    Director::instance().events().key(Key::Left, false);
    key(Key::Enter);
    EXPECT_EQ(panel->label->text(), "JAnnié");
    EXPECT_EQ(panel->box->text(), "");
    EXPECT_TRUE(panel->box->isVisible());
    // Left went down before the box opened, so the panel hears its release, while keys pressed
    // during the typing give neither KEY nor RELEASED. Enter closes the box first and is reported
    // as a return after that.
    EXPECT_EQ(panel->heard, "KEY began Annié ÜAnnié Annié JAnnié RELEASED ended return ");

    panel->heard.clear();
    key(Key::S);
    EXPECT_EQ(panel->heard, "KEY RELEASED ");
}

TEST_F(EditBoxTest, ATapElsewhereEndsTheTypingFirst)
{
    auto* panel = NamePanel::create();
    scene->addChild(panel);
    std::string sent;
    auto* send = Button::create();
    send->setContentSize({50, 50});
    send->onClick([&](Widget*) { sent = panel->label->text(); });
    scene->addChild(send);
    tap({240, 200});
    EditBox::type("a");
    tap({240, 200}); // on the line itself: it goes on
    EditBox::type("b");
    tap({10, 10});
    // The label gets the text in editBoxEnded and the click reads the label, so "Annab" shows that
    // the typing had ended before the button was told.
    EXPECT_EQ(sent, "Annab");
    EXPECT_FALSE(panel->box->isOpen());

    // Taken away in the middle of it: nobody is told, and the keys are free again.
    tap({240, 200});
    panel->heard.clear();
    // Keeps the panel alive once the scene has let go of it, so that heard can still be read.
    const RefPtr<NamePanel> held = panel;
    panel->removeFromParent();
    EXPECT_EQ(EditBox::inputOwner(), nullptr);
    EXPECT_EQ(panel->heard, "");
}

TEST_F(EditBoxTest, ModesAndFlags)
{
    struct Case {
        EditBox::Mode mode;
        EditBox::Flag flag;
        const char* typed;
        const char* text;
    };
    // Any keeps the line break but not the tab, SingleLine drops both kinds of line break, and
    // Numeric keeps digits alone, without sign or point. CapitalSentences and Password leave the
    // stored text as it was typed.
    const Case cases[] = {
        {EditBox::Mode::Any, EditBox::Flag::None, "a\nb\t", "a\nb"},
        {EditBox::Mode::SingleLine, EditBox::Flag::None, "a\nb\r", "ab"},
        {EditBox::Mode::Numeric, EditBox::Flag::None, "a1b-2.3", "123"},
        // Marks that turn the text stay out, those that join and part letters belong to their languages.
        {EditBox::Mode::Any, EditBox::Flag::None, "a\x7f\u0085b\u202e\u2067c\u2029", "abc"},
        {EditBox::Mode::Any, EditBox::Flag::None, "می‌خواهم 👩‍👧", "می‌خواهم 👩‍👧"},
        {EditBox::Mode::SingleLine, EditBox::Flag::CapitalSentences, "john.doe", "john.doe"},
        {EditBox::Mode::SingleLine, EditBox::Flag::Password, "secret", "secret"},
    };
    for (const Case& c : cases) {
        auto* box = EditBox::create(Size(100, 30));
        box->setMode(c.mode);
        box->setFlag(c.flag);
        scene->addChild(box);
        box->open();
        // One code point for each call, so each is judged without the one behind it: the joiner in
        // the family must stay though nothing follows it yet.
        for (const char32_t one : decodeUtf8(c.typed)) EditBox::type(encodeUtf8({&one, 1}));
        EXPECT_EQ(box->text(), c.text);
        box->close();
    }
}

TEST_F(EditBoxTest, WhatFindsNoRoomIsNotCutInHalf)
{
    // Room is counted in code points. The family has five, three people and two joiners, so behind
    // the "a" it needs room for six; with three it is left out whole. Two flags have four, and
    // room for three keeps one flag. Letters may lose their marks instead: "ae" with an accent
    // behind it is cut to "ae" at two, and the Thai text keeps a bare consonant at the end.
    const struct {
        int room;
        const char* pasted;
        const char* text;
    } cases[] = {
        {3, "a👨‍👩‍👧", "a"},
        {6, "a👨‍👩‍👧b", "a👨‍👩‍👧"},
        {3, "🇩🇪🇫🇷", "🇩🇪"},
        {2, "a👍🏽", "a"},
        {1, "❤️", ""},
        {2, "ae\u0301", "ae"},
        {4, "ที่ที่", "ที่ท"},
        {3, "क्‍ष", "क्‍"},
        {3, "कि कि", "कि "},
    };
    for (const auto& c : cases) {
        auto* box = EditBox::create(Size(100, 30));
        auto* field = TextField::create();
        box->setMaxLength(c.room);
        field->setMaxLength(c.room);
        scene->addChild(box);
        // The boxes are not closed in this loop, so each one opened takes over the input from the
        // one before.
        box->open();
        EditBox::type(c.pasted);
        EXPECT_EQ(box->text(), c.text);
        // A text set from code is cut by the same rule as one that is typed.
        field->setText(c.pasted);
        EXPECT_EQ(field->text(), c.text);
    }
}

TEST_F(EditBoxTest, AFlagOrAFamilyIsOneSign)
{
    // The text has three signs. Four steps to the left therefore stop at the start, and four to
    // the right stop at the end, where Backspace takes the flag. In the last case Delete takes the
    // flag and then finds nothing, and the three Backspaces take the family, the "a" and nothing.
    const struct {
        std::vector<Key> keys;
        const char* text;
    } cases[] = {
        {{Key::Backspace}, "a👨‍👩‍👧"},
        {{Key::Left, Key::Backspace}, "a🇩🇪"},
        {{Key::Left, Key::Left, Key::Delete}, "a🇩🇪"},
        {{Key::Left, Key::Left, Key::Left, Key::Left, Key::Right, Key::Right, Key::Right, Key::Right, Key::Backspace},
         "a👨‍👩‍👧"},
        {{Key::Home, Key::Right, Key::Right, Key::Delete, Key::Delete, Key::Backspace, Key::Backspace, Key::Backspace}, ""},
    };
    for (const auto& c : cases) {
        auto* box = EditBox::create(Size(100, 30));
        box->setText("a👨‍👩‍👧🇩🇪");
        scene->addChild(box);
        box->open();
        for (const Key one : c.keys) key(one);
        EXPECT_EQ(box->text(), c.text);
    }
}

TEST_F(EditBoxTest, ATapPutsTheCaretWhereTheMistakeIs)
{
    Font& font = Font::get("", 20);
    const float line = font.lineHeight();
    const struct {
        Size size;
        EditBox::Flag flag;
        Vec2 tap; // letters from the left, lines from the top
        const char* text;
    } cases[] = {
        {{200, 40}, EditBox::Flag::None, {2.2f, 0}, "mmXmmm mmmmm mmmmm"},
        {{200, 40}, EditBox::Flag::Password, {0, 0}, "Xmmmmm mmmmm mmmmm"},
        {{7 * font.advance(U'm'), 100}, EditBox::Flag::None, {0.1f, 1}, "mmmmm Xmmmmm mmmmm"},
        {{7 * font.advance(U'm'), 100}, EditBox::Flag::None, {6, 2}, "mmmmm mmmmm mmmmmX"},
    };
    for (const auto& c : cases) {
        auto* box = EditBox::create(c.size);
        box->setPosition(240, 160);
        box->setFont("", 20);
        box->setMode(EditBox::Mode::SingleLine);
        box->setFlag(c.flag);
        box->setText("mmmmm mmmmm mmmmm");
        scene->addChild(box);
        box->open();
        if (c.size.height < 50) key(Key::Home); // it begins in sight
        const float top = c.size.height < 50 ? 20 : 94;
        tap(box->toWorld({6 + c.tap.x * font.advance(c.flag == EditBox::Flag::Password ? U'*' : U'm'),
                          c.size.height < 50 ? top : top - (c.tap.y + 0.5f) * line}));
        EditBox::type("X");
        EXPECT_EQ(box->text(), c.text);
        box->close();
        // All boxes stand at the same spot, so one left behind could take the tap meant for the
        // next.
        box->removeFromParent();
    }
}

TEST_F(EditBoxTest, AKeyboardThatCorrectsItselfTakesBackOnlyWhatItHasTyped)
{
    // A step back first uses up characters that the box refused. In the first case "my barraks t"
    // fills the room of 12 and "odya" is refused, so "<<" takes back "ya" of those and the text
    // stays. In the third all had room: "<" and six more remove "today", the space and the "s".
    // Once the refused ones are used up, earlier text goes too: with room for two, "m", "<", "<"
    // leaves "你".
    const struct {
        int room;
        EditBox::Mode mode;
        const char* before;
        std::vector<const char*> changes;
        const char* text;
    } cases[] = {
        {12, EditBox::Mode::Any, "my ", {"barraks ", "t", "o", "d", "y", "a", "<<ay"}, "my barraks t"},
        {14, EditBox::Mode::Any, "my ", {"barraks ", "todya", "<<ay"}, "my barraks tod"},
        {20, EditBox::Mode::Any, "my ", {"barraks ", "todya", "<<ay", "<", "<<<<<<"}, "my barrak"},
        {3, EditBox::Mode::Any, "你好", {"m", "a", "<<吗"}, "你好吗"},
        {2, EditBox::Mode::Any, "你好", {"m", "a", "<<"}, "你好"},
        {2, EditBox::Mode::Any, "你好", {"m", "<", "<"}, "你"},
        {9, EditBox::Mode::Numeric, "12", {"3ab", "<c", "<<4"}, "1234"},
    };
    isPhone = true;
    for (const auto& c : cases) {
        auto* box = EditBox::create(Size(100, 30));
        box->setMaxLength(c.room);
        box->setMode(c.mode);
        box->setText(c.before);
        scene->addChild(box);
        box->open();
        for (const char* change : c.changes) phone(change);
        EXPECT_EQ(box->text(), c.text);
        box->close();
    }
    isPhone = false;
}

TEST_F(EditBoxTest, EnterBeginsANewLineWhereThereAreSeveral)
{
    auto* box = EditBox::create(Size(200, 90));
    scene->addChild(box);
    box->open();
    EditBox::type("ab");
    key(Key::Left);
    // The box has the mode it was created with and the caret stands between the letters, so Enter
    // parts them and leaves the box open.
    key(Key::Enter);
    EXPECT_TRUE(box->isOpen());
    EXPECT_EQ(box->text(), "a\nb");
}

TEST_F(EditBoxTest, ATapBringsBackTheKeyboardThatThePlayerHasPutAway)
{
    auto* box = EditBox::create(Size(100, 30));
    auto* field = TextField::create();
    field->setContentSize({100, 30});
    field->setPosition(240, 160);
    for (Widget* one : std::initializer_list<Widget*>{box, field}) {
        scene->addChild(one);
        tap(one->position());
        EXPECT_TRUE(SDL_IsTextInputActive());
        // Does what a player does who puts the keyboard away: text input stops while the box is
        // still open. The next tap therefore meets an open box and must start the input again.
        SDL_StopTextInput();
        tap(one->position());
        EXPECT_TRUE(SDL_IsTextInputActive());
    }
    tap({400, 300});
    EXPECT_FALSE(SDL_IsTextInputActive());
}

TEST_F(EditBoxTest, ADelegateThatDiedIsNotCalled)
{
    class Plain : public EditBoxDelegate {
    public:
        // The other callbacks have bodies in the base class, so a delegate overrides just those it
        // needs.
        void editBoxEnded(EditBox*) override { ++ends; }
        int ends = 0;
    };
    auto* box = EditBox::create(Size(100, 30));
    scene->addChild(box);
    Plain plain;
    box->setDelegate(&plain);
    box->open();
    box->close();
    EXPECT_EQ(plain.ends, 1);
    // Nothing but the autorelease pool holds this panel, so it dies in the step below. Opening,
    // typing and closing must then go without a delegate instead of reaching into freed memory.
    box->setDelegate(NamePanel::create());
    step();
    box->open();
    EditBox::type("x");
    box->close();
    EXPECT_EQ(box->delegate(), nullptr);
}

TEST_F(EditBoxTest, FieldsAreTypedIntoWhereTheyStand)
{
    auto* field = TextField::create();
    field->setContentSize({160, 30});
    field->setPosition(240, 160);
    field->setPlaceholder("name");
    field->setMaxLength(4);
    scene->addChild(field);
    // The placeholder is shown but does not count as text.
    EXPECT_EQ(field->text(), "");
    tap({240, 160});
    EditBox::type("änderung");
    step();
    show("field");
    EXPECT_EQ(field->text(), "ände");
    key(Key::Backspace);
    // The new text replaces what was being typed, is cut to the same four characters and fills the
    // field, so the "x" finds no room.
    field->setText("from code");
    EditBox::type("x");
    EXPECT_EQ(field->text(), "from");
    field->removeFromParent();
    EXPECT_EQ(EditBox::inputOwner(), nullptr);
}

TEST_F(EditBoxTest, LongTextsKeepTheCaretInSight)
{
    scene->addChild(ColorLayer::create(Color4B(60, 70, 80)));
    auto* line = EditBox::create(Size(200, 40));
    auto* page = EditBox::create(Size(200, 90));
    line->setPosition(120, 250);
    page->setPosition(350, 220);
    // Both texts are set before the boxes open and are wider than their box, so the typing goes on
    // at an end that does not fit beside the beginning.
    for (EditBox* box : {line, page}) {
        scene->addChild(box);
        box->setText("The quick brown fox jumps over the lazy dog. ");
    }
    step();
    line->open();
    EditBox::type("It ends here");
    step();
    show("line");
    page->open();
    EditBox::type("Then it sleeps for a while and dreams of foxes. It ends here");
    step();
    show("page");
}
