// The platform's input line: opened by a tap, typed into, closed by "done" or a tap elsewhere. While it is
// open the keys do not reach the layers.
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
    enum class Mode { Any, SingleLine, Numeric };
    enum class Flag { None, Password, CapitalSentences };
    enum class ReturnKey { Default, Done };

    ENGINE_CREATE(EditBox)
    EditBox();
    // The background may be missing.
    bool init(const Size& size, const std::string& backgroundFrame = {});

    const std::string& text() const { return m_text; }
    void setText(const std::string& text);
    void setPlaceholder(const std::string& text);
    const std::string& placeholder() const { return m_placeholder; }
    void setPlaceholderColor(const Color3B& color);
    void setFont(const std::string& name, float size);
    void setFontColor(const Color3B& color);
    void setMaxLength(int characters) { m_maxLength = characters; }
    int maxLength() const { return m_maxLength; }
    void setMode(Mode mode) { m_mode = mode; }
    void setFlag(Flag flag);
    void setReturnKey(ReturnKey key) { m_returnKey = key; }
    void setDelegate(EditBoxDelegate* delegate) { m_delegate = delegate; }
    EditBoxDelegate* delegate() const { return m_delegate; }

    // Opens and closes the input, as a tap and "done" do.
    void open();
    void close();
    bool isOpen() const;

    // What the system's input feeds into the box or text field that is open; false when none is.
    struct Input {
        std::function<void(const std::string&)> typed;
        std::function<void()> backspace;
        std::function<void(bool returnKey)> closed;
    };
    static void setInput(Widget* owner, Input input);
    static Widget* inputOwner();
    static bool type(const std::string& text);
    static bool backspace();
    static bool finish(bool returnKey);

    void setContentSize(const Size& size) override;
    void onExit() override;

protected:
    Node* newInstance() const override { return new EditBox(); }
    void click() override;

private:
    void refresh();
    void change(const std::string& text);
    RefPtr<NineSlice> m_background;
    RefPtr<Label> m_label;
    std::string m_text, m_placeholder;
    Color3B m_fontColor, m_placeholderColor{166, 166, 166};
    EditBoxDelegate* m_delegate = nullptr;
    int m_maxLength = 0;
    Mode m_mode = Mode::Any;
    Flag m_flag = Flag::None;
    ReturnKey m_returnKey = ReturnKey::Default;
};

} // namespace engine
