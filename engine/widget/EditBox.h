// A box that is typed into: a tap opens the system's input line over it, "done" or a tap elsewhere closes it.
// While a line is open the keys go to it and do not reach the layers.
#pragma once

#include "engine/node/Sprite.h"
#include "engine/text/Label.h"
#include "engine/widget/Widget.h"

namespace engine {

class EditBox;

class EditBoxDelegate {
public:
    virtual ~EditBoxDelegate() = default;
    virtual void editBoxBegan(EditBox*) {}
    virtual void editBoxEnded(EditBox*) {}
    virtual void editBoxChanged(EditBox*, const std::string&) {}
    virtual void editBoxReturn(EditBox*) {}
};

class EditBox : public Widget {
public:
    enum class Mode { Any, SingleLine, Numeric }; // Numeric takes digits only
    // Capitals are a wish to a keyboard on the screen, which the player may overrule; real keys type what is pressed.
    enum class Flag { None, Password, CapitalSentences };
    enum class ReturnKey { Default, Done };

    ENGINE_CREATE(EditBox)
    EditBox();
    // The background may be missing.
    bool init(const Size& size, const std::string& backgroundFrame = {});

    const std::string& text() const { return m_text; }
    void setText(const std::string& text);
    void setPlaceholder(const std::string& text);
    void setFont(const std::string& name, float size);
    void setFontColor(const Color3B& color);
    void setMaxLength(int characters) { m_maxLength = characters; }
    void setMode(Mode mode);
    void setFlag(Flag flag);
    void setReturnKey(ReturnKey key) { m_returnKey = key; }
    // Not held; one that has died is not called.
    void setDelegate(EditBoxDelegate* delegate);
    EditBoxDelegate* delegate() const { return m_delegateCanDie && !m_delegateObject ? nullptr : m_delegate; }

    // Opens and closes the input, as a tap and "done" do.
    void open();
    void close();
    bool isOpen() const;

    // ---- The one input line of the system, for boxes and text fields. It lies over its owner, above the scene,
    // goes on when the owner is hidden, and ends when what holds the owner is.
    struct Input {
        std::function<std::string()> text;
        std::function<void(const std::string&)> change;
        std::function<void(bool returnKey)> closed;
        std::function<bool(char32_t)> accepts; // empty = every character
        int maxLength = 0;                     // characters; 0 = any
        bool password = false;
        bool manyLines = false;
        std::string font;
        float fontSize = Label::kDefaultFontSize;
    };
    static void setInput(Widget* owner, Input input);
    static Widget* inputOwner();
    // What the keyboard sends. False when no line is open.
    static bool type(const std::string& text);
    static bool key(Key key, bool commands);
    static bool finish(bool returnKey);
    static void touchedAt(const Vec2& worldPoint);
    static void drawInput(Renderer& renderer);

    void setContentSize(const Size& size) override;
    void onExit() override;

protected:
    Node* newInstance() const override { return new EditBox(); }
    void copyFrom(const Node& other) override;
    void click() override;

private:
    void refresh();
    void tell(void (EditBoxDelegate::*what)(EditBox*));
    RefPtr<NineSlice> m_background;
    RefPtr<Panel> m_window; // cuts off what is longer than the box
    RefPtr<Label> m_label;
    std::string m_text, m_placeholder;
    Color3B m_fontColor;
    EditBoxDelegate* m_delegate = nullptr;
    WeakPtr<ScriptObject> m_delegateObject;
    bool m_delegateCanDie = false;
    int m_maxLength = 0;
    Mode m_mode = Mode::Any;
    Flag m_flag = Flag::None;
    ReturnKey m_returnKey = ReturnKey::Default;
};

} // namespace engine
