/*
 * Answers whether a node draws anything at a point by drawing it alone into a target of one pixel
 * and looking at the bytes that come back. hitTest moves the node so that the point falls on that
 * pixel, visits it, then visits a helper node whose queued command reads the pixel, and flushes
 * the renderer so that the answer is there before it returns. The target and the helper are shared
 * by all tests, so one test must end before the next begins.
 */
#include "game/core/node/HitDetectHelper.h"

#include "engine/base/Director.h"
#include "engine/node/Sprite.h"
#include "engine/platform/Window.h"
#include "engine/render/Renderer.h"
#include "engine/script/Binder.h"

#include <GLES2/gl2.h>

using namespace engine;

RenderTarget* HitDetectHelper::_sharedRenderTexture = nullptr;
HitDetectHelper::HitDetectHelperNode* HitDetectHelper::_helperNode = nullptr;

bool HitDetectHelper::HitDetectHelperNode::init(const Vec2& pixelPoint)
{
    m_point = pixelPoint;
    reset();
    return true;
}

void HitDetectHelper::HitDetectHelperNode::reset()
{
    std::fill(std::begin(m_pixel), std::end(m_pixel), uint8_t{0});
    m_read = false;
}

void HitDetectHelper::HitDetectHelperNode::draw(Renderer& renderer, const AffineTransform&, uint32_t)
{
    // The reading is queued like a drawing, so it runs when the renderer reaches it. The reference
    // keeps the helper alive until then.
    renderer.addCommand(globalZ(), [self = RefPtr<HitDetectHelperNode>(this)] { self->readPixel(); });
}

void HitDetectHelper::HitDetectHelperNode::readPixel()
{
    // Set even without a graphics context; the bytes then stay zero and the test finds no hit.
    m_read = true;
    if (Director::instance().renderer().hasContext())
        glReadPixels(static_cast<int>(m_point.x), static_cast<int>(m_point.y), 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, m_pixel);
}

bool HitDetectHelper::hitTest(Node* node, const Vec2& point)
{
    const Window* window = Director::instance().window();
    if (!node || !window) return false;
    if (!_helperNode) {
        _sharedRenderTexture = RenderTarget::create(1, 1);
        _sharedRenderTexture->retain();
        _helperNode = HitDetectHelperNode::create(Vec2());
        _helperNode->retain();
    }
    // Clears the last test's bytes, which would otherwise count again if nothing were read.
    _helperNode->reset();
    _sharedRenderTexture->setVirtualViewport({}, Rect({}, window->designSize()), Rect({}, window->viewport().size()));

    const Vec2 anchor = node->anchor(), position = node->position();
    const float rotation = node->rotation(), skewX = node->skewX(), skewY = node->skewY();
    const auto place = [node](const Vec2& newAnchor, const Vec2& newPosition, float degrees, float sx, float sy) {
        node->setAnchor(newAnchor);
        node->setPosition(newPosition);
        node->setRotation(degrees);
        node->setSkewX(sx);
        node->setSkewY(sy);
    };

    // A picture's pixels are added as they are: one that has a colour counts, whatever its opacity, and a clear one takes
    // nothing from the children below it.
    auto* sprite = dynamic_cast<Sprite*>(node);
    const BlendFunction blend = sprite ? sprite->blend() : BlendFunction();
    if (sprite) sprite->setBlend({GL_ONE, GL_ONE});

    Renderer& renderer = Director::instance().renderer();
    _sharedRenderTexture->begin();
    // For the point (30, 20) the node goes to (-30, -20) with its anchor at the corner, which
    // brings the point to the origin, where the helper reads.
    place({}, -point, 0, 0, 0);
    node->visit(renderer, AffineTransform(), Node::kTransformChanged);
    _helperNode->visit(renderer, AffineTransform(), Node::kTransformChanged);
    // The node is borrowed from the scene, so all that was changed for the test is put back.
    place(anchor, position, rotation, skewX, skewY);
    if (sprite) sprite->setBlend(blend);
    _sharedRenderTexture->end();
    renderer.flush();

    for (int i = 0; i < 4; ++i)
        if (_helperNode->getPixelValue(i) != 0) return true;
    return false;
}

static const auto binding = ScriptClass<HitDetectHelper>("varnutils", "HitDetectHelper").fn<&HitDetectHelper::hitTest>("hitTest");
