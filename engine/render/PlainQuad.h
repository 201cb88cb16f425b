// A rectangle without a picture: a coloured layer, or the stencil of a clip.
#pragma once

#include "engine/render/Renderer.h"

namespace engine {

inline void drawPlainQuad(Renderer& renderer, const AffineTransform& transform, const Size& size, const Color4B& color = {},
                          ProgramState* program = nullptr)
{
    Vertex* corner = renderer.addQuad({nullptr, kBlendAlpha, program});
    for (const Vec2& point : {Vec2(), Vec2(size.width, 0), Vec2(0, size.height), Vec2(size.width, size.height)}) {
        const Vec2 p = transform.apply(point);
        *corner++ = {p.x, p.y, color, 0, 0};
    }
}

} // namespace engine
