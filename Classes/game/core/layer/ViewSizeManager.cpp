/*
 * Fits the design area to the window's shape and moves or lays out nodes to match. Scripts call
 * setView first; the static helpers then read the design size that it stored, and do nothing
 * without a manager or a node. Before setView has run, the size is the base size and
 * onResizeWindow moves nothing.
 */
#include "game/core/layer/ViewSizeManager.h"

#include "engine/base/Director.h"
#include "engine/files/Files.h"
#include "engine/layout/Layout.h"
#include "engine/platform/Window.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"

#include <cmath>

namespace varn {

MANAGER(ViewSizeManager)

void ViewSizeManager::setView()
{
    engine::Window* window = engine::Director::instance().window();
    // Without a usable window the sizes stay as they are; a height of 0 would also break the
    // division below.
    if (!window || window->frameSize().width <= 0 || window->frameSize().height <= 0) return;

    // Up to this difference a stretched picture looks better than bars.
    constexpr float kStretchable = 0.075f;
    constexpr float kDesignRatio = kBaseWidth / kBaseHeight;
    const float windowRatio = window->frameSize().width / window->frameSize().height;
    engine::ResolutionPolicy policy = engine::ResolutionPolicy::ExactFit;
    // The design ratio is 1.775. A 1920 x 1080 window has about 1.778, which is close enough to
    // stretch. From the base size, 2436 x 1125 gives about 2.165 and widens the area to about 1386
    // x 640, while 1024 x 768 gives 1.333 and heightens it to 1136 x 852.
    if (std::fabs(kDesignRatio - windowRatio) > kStretchable) {
        if (windowRatio > kDesignRatio) designWidth = windowRatio * designHeight;
        else designHeight = designWidth / windowRatio;
        policy = engine::ResolutionPolicy::ShowAll;
    }
    // The screens read these fields directly, so they must follow each change of the size.
    halfDesignWidth = designWidth / 2;
    halfDesignHeight = designHeight / 2;
    window->setDesignResolution(getDesignSize(), policy);
}

std::string ViewSizeManager::layoutFor(const std::string& path)
{
    // "a/b.csb" becomes "a/b_special.csb". The file is looked for only on special screens, and the
    // plain path is the answer whenever it is missing.
    const std::string special = path.substr(0, path.rfind('.')) + "_special.csb";
    return Instance() && Instance()->isSpecialScreen() && engine::files::exists(special) ? special : path;
}

void ViewSizeManager::DoLayout(engine::Node* node)
{
    if (!node || !Instance()) return;
    // The size has to be set first, because the children are laid out against it.
    node->setContentSize(Instance()->getDesignSize());
    engine::LayoutLoader::layOutAgain(node);
}

void ViewSizeManager::onResizeWindow(engine::Node* node)
{
    if (!node || !Instance()) return;
    // At 1136 x 852 this is (0, 106). It is added to the present position, so a second call on the
    // same node moves it again.
    const engine::Vec2 added((Instance()->designWidth - kBaseWidth) / 2, (Instance()->designHeight - kBaseHeight) / 2);
    node->setPosition(node->position() + added);
}

static const auto viewSizeBinding =
    engine::ScriptClass<ViewSizeManager>("varnmamager", "varn.ViewSizeManager")
        .fn<&ViewSizeManager::Instance>("Instance")
        .fn<&ViewSizeManager::getOriDesignWidth>("getOriDesignWidth")
        .fn<&ViewSizeManager::getOriDesignHeight>("getOriDesignHeight")
        .fn<&ViewSizeManager::getDesignWidth>("getDesignWidth")
        .fn<&ViewSizeManager::getDesignHeight>("getDesignHeight")
        .fn<&ViewSizeManager::getHalfDesignWidth>("getHalfDesignWidth")
        .fn<&ViewSizeManager::getHalfDesignHeight>("getHalfDesignHeight")
        .fn<&ViewSizeManager::getOriDesignSize>("getOriDesignSize")
        .fn<&ViewSizeManager::getDesignSize>("getDesignSize")
        .fn<&ViewSizeManager::isSpecialScreen>("isSpecialScreen")
        .fn<&ViewSizeManager::setSpecialScreen>("setSpecialScreen")
        .fn<&ViewSizeManager::setView>("setView")
        .fn<&ViewSizeManager::DoLayout>("DoLayout")
        .fn<[](ViewSizeManager&, engine::Node* node) { ViewSizeManager::onResizeWindow(node); }>("onResizeWindow")
        .inPlace<&ViewSizeManager::conertToAbsolutePosition>("conertToAbsolutePosition")
        .fn<&ViewSizeManager::getAbsoluteWorldPosition>("getAbsoluteWorldPosition");

} // namespace varn
