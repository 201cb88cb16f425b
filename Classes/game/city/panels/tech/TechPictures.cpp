/*
 * Puts a technology's large picture and the ground below it into a panel. The caller owns the weak
 * pointer to the photo, so later calls only change the image, while the ground is built anew each
 * time.
 */
#include "game/city/panels/tech/TechPictures.h"

#include "engine/base/Format.h"
#include "game/city/panels/army/ArmyRows.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfTech.h"
#include "game/model/SkinModel.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelPart.h"

namespace varn {

int32_t soldierIcon(const ConfActor& unit, const ConfTech& tech)
{
    return portraitIcon(unit, tech.isSkin == 1 ? SkinModel::Instance()->getIcon(unit.sn, 0) : int32_t{unit.icon});
}

void showTechPhoto(engine::WeakPtr<engine::Sprite>& photo, engine::Node* placeholder, const ConfTech* tech, const char* format,
                   int32_t icon)
{
    // The pointer is empty again once the sprite has been destroyed with its panel, and a new one
    // is placed then.
    if (!photo) photo = placePhoto(placeholder, tech ? Placing(*tech) : Placing());
    if (!photo) return;
    photo->setVisible(true);
    photo->setName(std::to_string(icon));
    DisplayUtil::SetSpriteImg(photo, engine::format(format, icon));
}

void showTechGround(const PanelPart& content, const ConfTech* tech)
{
    for (const char* path : {"img_building_bg1", "img_building_bg1_0"})
        if (engine::Node* own = content.optional(path)) own->setVisible(false);
    engine::Node* holder = content.optional("preBottomNode");
    if (!holder) return;
    // Comes before the row is looked at, so a call without a row clears the ground.
    holder->removeAllChildren();
    if (!tech || tech->preBottomCsb.empty()) return;
    if (engine::Node* ground = DisplayUtil::CsbnodeByName("csd/panel/" + tech->preBottomCsb)) holder->addChild(ground);
}

} // namespace varn
