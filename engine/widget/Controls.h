// Buttons, pictures, check boxes, sliders, bars and text fields.
#pragma once

#include "engine/node/Sprite.h"
#include "engine/text/Label.h"
#include "engine/widget/Widget.h"

namespace engine {

// Shows one nine-slice picture and remembers the name it was asked for. Size, colour and program
// state are overridden because the picture inside has to follow what is set on the widget.
class ImageView : public Widget {
public:
    ENGINE_CREATE(ImageView)
    ImageView();
    bool init() override { return true; }
    // Returns true whatever loadTexture() finds, so the result does not tell whether there is a
    // picture for the name.
    bool init(const std::string& frameName)
    {
        loadTexture(frameName);
        return true;
    }

    // "" shows nothing. A name that is no frame is taken as a file.
    void loadTexture(const std::string& name);
    const std::string& textureName() const { return m_name; }
    void setSpriteFrame(SpriteFrame* frame);
    Size textureSize() const;
    // Off: the picture's own size.
    void setIgnoresContentSize(bool ignores);
    void setContentSize(const Size& size) override;
    void setSliced(bool sliced, const Rect& capInsets = {});
    // Goes through m_picture, which therefore has to exist whenever this is called. What is
    // returned is the sprite inside the nine-slice, not the nine-slice itself.
    Sprite* sprite() const { return m_picture->innerSprite(); }
    // Tints the picture.
    void setColor(const Color3B& color) override;
    void setProgramState(ProgramState* state) override;

protected:
    // Makes a bare object and runs no init(). What a copy needs must come from the constructor or
    // from copyFrom(), so a new member has to be added there too.
    Node* newInstance() const override { return new ImageView(); }
    void copyFrom(const Node& other) override;

private:
    RefPtr<NineSlice> m_picture;
    std::string m_name;
    bool m_ownSize = true;
};

// Keeps three frames but only one picture, so a change of state means another frame in the same
// picture. A pointer from renderer() thus belongs to no particular state.
class Button : public Widget {
public:
    ENGINE_CREATE(Button)
    Button();
    bool init() override;
    bool init(const std::string& normal, const std::string& pressed = {}, const std::string& disabled = {});

    // By frame name; "" clears. What is not there is shown by the normal one.
    void loadTextures(const std::string& normal, const std::string& pressed, const std::string& disabled);
    // Returned by value, so the array stays as it was when the textures are changed later.
    std::array<std::string, 3> textureNames() const;
    void loadTextureNormal(const std::string& name);
    void loadTexturePressed(const std::string& name);
    void loadTextureDisabled(const std::string& name);
    void setSliced(bool sliced, const Rect& capInsets = {});
    // The nine-slice picture that is shown now; its inner sprite takes the program.
    NineSlice* renderer() const { return m_picture; }

    Label* titleLabel();
    std::string title() const;
    void setTitle(const std::string& title);
    void setTitleColor(const Color3B& color);
    void setTitleSize(float size);

    // Only stores the wish. Nothing is refreshed here, and the same goes for the scale below.
    void setZoomOnPress(bool zoom) { m_zooms = zoom; }
    void setZoomScale(float extra) { m_zoomScale = extra; }

    void setHighlighted(bool highlighted) override;
    void setBright(bool bright) override;
    void setContentSize(const Size& size) override;
    // Tints the picture.
    void setColor(const Color3B& color) override;
    void setProgramState(ProgramState* state) override;
    void visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags) override;

protected:
    Node* newInstance() const override { return new Button(); }
    void copyFrom(const Node& other) override;

private:
    // Takes the member to fill by reference, so that one function can serve the normal, the
    // pressed and the disabled frame.
    void setFrame(RefPtr<SpriteFrame>& frame, const std::string& name);
    void refresh();
    RefPtr<NineSlice> m_picture;
    RefPtr<Label> m_title;
    // Held here as well as by the picture, so a frame stays alive while another one is shown.
    RefPtr<SpriteFrame> m_normal, m_pressed, m_disabled;
    bool m_zooms = true;
    float m_zoomScale = 0.1f;
    bool m_ownSize = true;
};

// A tap toggles it before its click callback runs.
class CheckBox : public Widget {
public:
    using ChangeCallback = std::function<void(CheckBox*, bool selected)>;
    ENGINE_CREATE(CheckBox)
    CheckBox();
    // Succeeds with nothing loaded; the two pictures come through the load functions.
    bool init() override { return true; }

    void loadTextures(const std::string& background, const std::string& cross);
    void loadBackground(const std::string& frameName);
    void loadCross(const std::string& frameName);
    void setContentSize(const Size& size) override;
    bool isSelected() const { return m_selected; }
    void setSelected(bool selected);
    // There is one callback. A second call replaces the first, and an empty function takes it
    // away.
    void onChange(ChangeCallback callback) { m_change = std::move(callback); }

protected:
    Node* newInstance() const override { return new CheckBox(); }
    void copyFrom(const Node& other) override;
    // Overridden so that the state can change before the callback of a click sees it.
    void click() override;

private:
    RefPtr<ImageView> m_background, m_cross;
    ChangeCallback m_change;
    bool m_selected = false;
};

// Percent, direction and frame are the state, and the picture is what is made of them. The frame
// is kept beside the picture so that the whole of it remains known.
class LoadingBar : public Widget {
public:
    enum class Direction { Left, Right }; // the side that stays
    ENGINE_CREATE(LoadingBar)
    LoadingBar();
    bool init() override { return true; }

    void loadTexture(const std::string& frameName);
    float percent() const { return m_percent; }
    // Anything that is no number from 0 to 100 is brought there.
    void setPercent(float percent);
    void setDirection(Direction direction);
    void setSliced(bool sliced, const Rect& capInsets = {});
    void setContentSize(const Size& size) override;
    void setColor(const Color3B& color) override;

protected:
    Node* newInstance() const override { return new LoadingBar(); }
    void copyFrom(const Node& other) override;

private:
    void refresh();
    RefPtr<NineSlice> m_picture;
    RefPtr<SpriteFrame> m_frame;
    // Starts full: a bar that is never given a percent counts as 100, while a Slider starts at 0.
    float m_percent = 100;
    Direction m_direction = Direction::Left;
};

// Put together from two pictures and a LoadingBar. Its percent is a whole number, unlike that of
// the bar inside, so a position between 41 and 42 cannot be kept.
class Slider : public Widget {
public:
    using ChangeCallback = std::function<void(Slider*)>;
    ENGINE_CREATE(Slider)
    Slider();
    bool init() override { return true; }

    void loadTextures(const std::string& bar, const std::string& progress, const std::string& ball);
    void loadBar(const std::string& frameName);
    void loadProgress(const std::string& frameName);
    void loadBall(const std::string& frameName);
    int percent() const { return m_percent; }
    void setPercent(int percent);
    // The callback gets the slider and no value; it reads percent() itself. A new callback
    // replaces the old one.
    void onChange(ChangeCallback callback) { m_change = std::move(callback); }
    void setContentSize(const Size& size) override;
    // The ball can be taken where it stands out of the bar.
    bool hitTest(const Vec2& worldPoint) const override;
    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;

protected:
    Node* newInstance() const override { return new Slider(); }
    void copyFrom(const Node& other) override;

private:
    void follow(Touch* touch);
    void refresh();
    RefPtr<ImageView> m_bar, m_ball;
    RefPtr<LoadingBar> m_progress;
    ChangeCallback m_change;
    int m_percent = 0;
};

// A line that is typed into where it stands, after a tap on it. It is polled, it reports nothing.
class TextField : public Widget {
public:
    ENGINE_CREATE(TextField)
    TextField();
    bool init() override { return true; }

    const std::string& text() const { return m_text; }
    void setText(const std::string& text);
    void setPlaceholder(const std::string& text);
    // Only stores the limit: a text that is already longer is not cut here.
    void setMaxLength(int characters) { m_maxLength = characters; }
    void setPassword(bool password);
    Label* label() const { return m_label; }
    void setContentSize(const Size& size) override;
    void onExit() override;

protected:
    Node* newInstance() const override { return new TextField(); }
    void copyFrom(const Node& other) override;
    void click() override;

private:
    void refresh();
    RefPtr<Label> m_label;
    // The text is kept apart from what the label displays, so text() gives neither the placeholder
    // nor a masked password. Whoever polls the field relies on that.
    std::string m_text, m_placeholder;
    int m_maxLength = 0; // characters; 0 = any
    bool m_password = false;
};

} // namespace engine
