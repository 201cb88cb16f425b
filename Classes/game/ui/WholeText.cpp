/*
 * Writes words into a label and, when they don't fit, lays a scrolling copy over it and makes the
 * label's own letters transparent. A timer then compares the label's text with the words and
 * starts over when they differ.
 */
#include "game/ui/WholeText.h"

#include "engine/text/Label.h"
#include "engine/widget/ScrollView.h"

namespace varn {

void showWhole(engine::Label* text, const std::string& words)
{
    constexpr const char* kTimer = "other words";
    if (!text) return;
    text->unschedule(kTimer);
    engine::Color4B color = text->textColor();
    // An earlier call may have left the letters transparent.
    color.a = 255;
    text->removeAllChildren();
    text->setText(words);
    text->setTextColor(color);
    // A y above -1 means that the words fit, and neither copy nor timer is needed.
    const bool fits = text->characterPosition(SIZE_MAX).y > -1;
    if (fits) return;

    auto* copy = static_cast<engine::Label*>(text->clone());
    copy->setDimensions({text->dimensions().width, 0});
    color.a = 0;
    text->setTextColor(color);
    auto* view = engine::ScrollView::create();
    view->setAnchor({0, 0});
    view->setContentSize(text->contentSize());
    view->setInnerSize(copy->contentSize());
    copy->setAnchor({0, 0});
    copy->setPosition(0, 0);
    view->addChild(copy);
    view->jumpToTop();
    text->addChild(view);
    text->schedule(
        [text, words](float) {
            if (text->text() != words) showWhole(text, std::string(text->text()));
        },
        kTimer);
}

} // namespace varn
