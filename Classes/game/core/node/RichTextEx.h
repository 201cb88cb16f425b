// Text in several styles, with an outline around all of it.
#pragma once

#include "engine/text/RichText.h"

namespace varn {

class RichTextEx : public engine::RichText {
public:
    ENGINE_CREATE(RichTextEx)
    void removeAllElement() { clearElements(); }
    // Around the texts that are there; those that come later need it again.
    void enableOutline(const engine::Color4B& color, int size);

protected:
    engine::Node* newInstance() const override { return new RichTextEx(); }
};

} // namespace varn
