// A picture: a whole file, a frame of an atlas, or any rectangle of a sheet.
#pragma once

#include "engine/node/Node.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"

namespace engine {

class Sprite : public Node {
public:
    ENGINE_CREATE(Sprite)
    // Null when there is neither such a frame nor such a file.
    static Sprite* createWithFrame(const std::string& frameName);
    Sprite();
    bool init() override;
    virtual bool init(const std::string& path);
    virtual bool init(Texture* texture);
    virtual bool init(Texture* texture, const Rect& rect);
    virtual bool init(SpriteFrame* frame);

    Texture* texture() const { return m_frame ? m_frame->texture() : nullptr; }
    // The same rectangle of another texture.
    virtual void setTexture(Texture* texture);
    // The whole picture.
    void setTexture(const std::string& path);
    // Also of a sprite that was made from a texture; then it has no name.
    SpriteFrame* spriteFrame() const { return m_frame; }
    virtual void setSpriteFrame(SpriteFrame* frame);
    void setSpriteFrame(const std::string& frameName);
    bool isFrameRotated() const { return m_frame && m_frame->isRotated(); }
    bool isEtc() const { return texture() && texture()->isEtc(); }

    // In the whole sheet, from its upper left, before turning. Also sets the content size; may reach beyond the picture.
    Rect textureRect() const { return m_frame ? m_frame->rect() : Rect(); }
    virtual void setTextureRect(const Rect& rect);
    void setTextureRect(const Rect& rect, bool rotated, const Size& contentSize);
    // Shifts the texture coordinates of all corners; shifts add up.
    void shiftTexture(float u, float v);

    const BlendFunction& blend() const { return m_blend; }
    void setBlend(const BlendFunction& blend);
    void setFlippedX(bool flipped);
    void setFlippedY(bool flipped);

    // Where the picture lies in the sprite's own space: a trimmed one leaves a margin.
    Rect pictureArea() const;
    // Of a point in the sprite's own space.
    Vec2 texCoord(const Vec2& point) const;

    void setContentSize(const Size& size) override;
    void draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags) override;

protected:
    ~Sprite() override = default;
    Node* newInstance() const override { return new Sprite(); }
    void copyFrom(const Node& other) override;
    void onLookChanged() override { m_lookDirty = true; }

private:
    void show(SpriteFrame* frame);
    void updateLook();

    // What is read in every frame stands first.
    RefPtr<SpriteFrame> m_frame;
    BlendFunction m_blend;
    uint64_t m_stamp = 0; // see Renderer::addQuad
    bool m_lookDirty = true;
    bool m_flipX = false;
    bool m_flipY = false;
    // Where the picture lies in the sprite and in the texture, worked out when the look has changed.
    Rect m_area;
    Vec2 m_uv, m_uvRight, m_uvUp; // of the lower left corner, and from there to the next ones
    Vec2 m_textureShift;
};

// A frame whose borders keep their size when it is stretched. The picture itself is an inner sprite, which
// takes the program.
class NineSlice : public Node {
public:
    ENGINE_CREATE(NineSlice)
    NineSlice();
    void setSpriteFrame(SpriteFrame* frame);
    SpriteFrame* spriteFrame() const { return m_inner->spriteFrame(); }
    Sprite* innerSprite() const { return m_inner; }
    // The middle part that stretches, from the frame's upper left; empty = the middle third.
    void setCapInsets(const Rect& insets) { m_insets = insets; }
    const Rect& capInsets() const { return m_insets; }
    // Off: one stretched picture.
    void setSliced(bool sliced) { m_sliced = sliced; }
    bool isSliced() const { return m_sliced; }
    void setProgramState(ProgramState* state) override;
    void draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags) override;

private:
    RefPtr<Sprite> m_inner;
    Rect m_insets;
    bool m_sliced = true;
};

} // namespace engine
