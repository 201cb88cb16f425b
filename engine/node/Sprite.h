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

    Texture* texture() const { return m_texture; }
    virtual void setTexture(Texture* texture);
    void setTexture(const std::string& path);
    SpriteFrame* spriteFrame() const { return m_frame; }
    virtual void setSpriteFrame(SpriteFrame* frame);
    void setSpriteFrame(const std::string& frameName);
    bool isFrameRotated() const { return m_rotated; }
    bool isEtc() const { return m_texture && m_texture->isEtc(); }

    // In the whole sheet, from its upper left. Also sets the content size; may reach beyond the picture.
    const Rect& textureRect() const { return m_rect; }
    virtual void setTextureRect(const Rect& rect);
    // Shifts the texture coordinates of all corners; shifts add up.
    void shiftTexture(float u, float v);

    const BlendFunction& blend() const { return m_blend; }
    void setBlend(const BlendFunction& blend);
    bool isFlippedX() const { return m_flipX; }
    bool isFlippedY() const { return m_flipY; }
    void setFlippedX(bool flipped);
    void setFlippedY(bool flipped);
    // This layer draws every sprite by itself.
    bool isInBatchNode() const { return false; }

    void setContentSize(const Size& size) override;
    void draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags) override;

protected:
    ~Sprite() override = default;
    Node* newInstance() const override { return new Sprite(); }
    void copyFrom(const Node& other) override;
    void onLookChanged() override { m_quadDirty = true; }

private:
    void updateQuad(const AffineTransform& transform);

    RefPtr<Texture> m_texture;
    RefPtr<SpriteFrame> m_frame;
    Rect m_rect;
    Vec2 m_trimOffset;
    Size m_originalSize;
    Vec2 m_textureShift;
    BlendFunction m_blend;
    bool m_rotated = false;
    bool m_flipX = false;
    bool m_flipY = false;
    bool m_quadDirty = true;
    Vertex m_quad[4] = {};
};

// A frame whose borders keep their size when it is stretched. The picture itself is an inner sprite, which
// takes the program.
class NineSlice : public Node {
public:
    ENGINE_CREATE(NineSlice)
    NineSlice();
    bool init() override;
    bool init(SpriteFrame* frame, const Rect& capInsets = {});
    bool init(const std::string& frameName, const Rect& capInsets = {});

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
    void visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags) override;

protected:
    Node* newInstance() const override { return new NineSlice(); }
    void copyFrom(const Node& other) override;

private:
    RefPtr<Sprite> m_inner;
    Rect m_insets;
    bool m_sliced = true;
};

} // namespace engine
