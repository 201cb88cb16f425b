/*
 * Puts an actor or a picture beside a placeholder as its sibling, found again by a tag made from
 * the placeholder's name. Both ways of placing go through put(), which removes the former thing,
 * tags the new one and has placingOf() work out its scale and offset. Nothing is remembered here:
 * the node tree itself holds the state.
 */
#include "game/ui/PanelPictures.h"

#include "engine/base/Format.h"
#include "engine/widget/Controls.h"
#include "game/animation/ActorAnimation.h"
#include "game/config/ConfActor.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

namespace {

// With the hash remainder added, tags run from 130000 to 139999. Other code must not give siblings
// a tag in that range.
constexpr int kPlacedTag = 130'000;

// What was placed stands beside its placeholder, under a tag that tells which of the siblings that is.
int tagOf(const engine::Node& placeholder) { return kPlacedTag + static_cast<int>(std::hash<std::string>()(placeholder.name()) % 10'000); }

engine::Node* placedAt(const engine::Node* placeholder)
{
    return placeholder && placeholder->parent() ? placeholder->parent()->childByTag(tagOf(*placeholder)) : nullptr;
}

// `bounds` is what the thing covers around its origin. A small one grows a little, and no further than it stays sharp.
Placing placingOf(engine::Node& placeholder, const engine::Rect& bounds, const std::optional<Placing>& given)
{
    constexpr float kLargest = 1.25f;
    Placing placing;
    const engine::Node* box = DisplayUtil::findOptional(&placeholder, "size");
    // Empty bounds take this way too, which keeps the divisions below from a zero.
    if (!box || bounds.width <= 0 || bounds.height <= 0) {
        placing.scale = {placeholder.scaleX(), placeholder.scaleY()};
        return given.value_or(placing);
    }
    // Bounds of 100 by 200 in a box of 200 by 220 give 2 and 1.1, so 1.1 is taken; a box of 300 by
    // 400 stops at 1.25.
    const float scale = std::min({box->contentSize().width / bounds.width, box->contentSize().height / bounds.height, kLargest});
    placing.scale = {scale, scale};
    // Brings the middle of the bounds to the origin: a middle at (0, 100) with scale 1.1 gives (0,
    // -110).
    placing.offset = engine::Vec2(bounds.x + bounds.width / 2, bounds.y + bounds.height / 2) * -scale;
    return placing;
}

void put(engine::Node& placeholder, engine::Node* thing, const engine::Rect& bounds, const std::optional<Placing>& given)
{
    // Must come before the new thing is added, as both carry the same tag.
    clearPlace(&placeholder);
    thing->setTag(tagOf(placeholder));
    placeModel(&placeholder, thing, placingOf(placeholder, bounds, given));
}

} // namespace

ActorAnimation* placeActor(engine::Node* placeholder, const std::string& id, std::optional<Placing> placing)
{
    if (!placeholder || !placeholder->parent()) return nullptr;
    // Relies on setName() below. An actor that is kept doesn't get the new `placing`.
    if (auto* held = dynamic_cast<ActorAnimation*>(placedAt(placeholder)); held && held->name() == id) return held;
    ActorAnimation* actor = ActorAnimation::create(id, AnimationGroup::Panel);
    actor->setName(id);
    actor->doAction(ActorAction::IDLE1);
    put(*placeholder, actor, actor->getHsRect(), placing);
    return actor;
}

engine::Node* placePicture(engine::Node* placeholder, const std::string& image)
{
    if (!placeholder || !placeholder->parent()) return nullptr;
    auto* picture = engine::ImageView::create();
    DisplayUtil::SetImageViewImg(picture, image);
    const engine::Size size = picture->contentSize();
    // The bounds lie evenly around the origin, so a fitted picture needs no offset.
    put(*placeholder, picture, {-size.width / 2, -size.height / 2, size.width, size.height}, std::nullopt);
    return picture;
}

void clearPlace(engine::Node* placeholder)
{
    if (engine::Node* held = placedAt(placeholder)) held->removeFromParent();
}

std::string actorPhoto(const ConfActor& unit)
{
    return engine::format(unit.category == ActorCategory::Rifleman ? "army_portrait_%d.png" : "army_photo_%d.png", unit.icon);
}

} // namespace varn
