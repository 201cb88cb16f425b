/*
 * Outlines a rich text by passing the colour and the size on to each label that it consists of at
 * the time of the call, and offers the class to scripts.
 */
#include "game/core/node/RichTextEx.h"

#include "engine/script/Binder.h"
#include "engine/text/Label.h"

namespace varn {

void RichTextEx::enableOutline(const engine::Color4B& color, int size)
{
    for (engine::Label* run : runs()) run->enableOutline(color, size);
}

static const auto textBinding =
    engine::ScriptClass<RichTextEx>("varn", "varn.RichTextEx")
        .base<engine::RichText>()
        .constructor<>()
        .fn<[] { return RichTextEx::create(); }>("create")
        .fn<&RichTextEx::enableOutline>("enableOutline")
        .fn<&RichTextEx::removeAllElement>("removeAllElement")
        .fn<&RichTextEx::adaptRenderers>("adaptRenderers");

} // namespace varn
