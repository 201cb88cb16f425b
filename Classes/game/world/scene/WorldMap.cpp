/*
 * Makes a view for each known place and cloud in the layout and keeps it in step with WorldModel.
 * initWithFile() loads the layout, sets size and drag limits and calls initDatas(), which reads
 * ids from node names, obtains views through viewFor() and binds them to their nodes. After that
 * handleResponder() passes changes in the model on to the views. The views are kept by id, and the
 * order of the ids decides which closed cloud is the first. Ids meant for script views must be
 * named before initDatas() meets them, since a view once made is kept.
 */
#include "game/world/scene/WorldMap.h"

#include "engine/layout/Layout.h"
#include "engine/base/Format.h"
#include "game/config/ConfCloud.h"
#include "game/config/ConfFortress.h"
#include "game/core/base/StringUtil.h"
#include "game/core/node/DisplayUtil.h"
#include "game/config/ConfBoxPosition.h"
#include "game/model/WorldBoxModel.h"
#include "game/model/WorldModel.h"
#include "game/world/boxes/WorldBoxUi.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/world/WorldEvents.h"
#include "game/world/city/WorldCityUiDelegate.h"
#include "game/world/scene/ViewDelegates.h"
#include "game/world/scene/WorldCloudUiDelegate.h"

#include <world.pb.h>

namespace varn {

namespace {

constexpr const char* CSDWorldBoom = "csd/effect/world_boom.csb";
// These two names are the keys of m_delegated and also what the script handler is given, so they
// have to match the names that the scripts use.
constexpr const char* kCityViews = "WorldCityUi";
constexpr const char* kCloudViews = "WorldCloudUi";
constexpr const char* kOwnBaseName = "myself";
constexpr engine::Size kDefaultSize{5823, 4657};
constexpr int32_t kAreas = 30;
// An id is built from decimal groups: three digits for the city, three for the cloud, and the area
// above them. A number of 1000 or more would run into the next group.
constexpr int32_t kIdsOfArea = 1'000'000, kIdsOfCloud = 1000;

// The second and third part of a name like "1_2_3"; both 0 for a shorter one.
std::pair<int64_t, int64_t> numbersIn(const std::string& name)
{
    // Empty parts do not count, so "1__2_3" reads like "1_2_3". The first part is not read,
    // because the caller knows the area.
    std::vector<std::string> parts = StringUtil::Split(name, "_");
    std::erase(parts, "");
    if (parts.size() < 3) return {};
    return {StringUtil::ParseInt(parts[1]), StringUtil::ParseInt(parts[2])};
}

// Views call the scripts, who may change the tree.
std::vector<engine::RefPtr<engine::Node>> childrenOf(const engine::Node* node)
{
    // The copy holds a reference to each node, so a script that removes one neither upsets the
    // caller's loop nor frees the node under it.
    if (!node) return {};
    return {node->children().begin(), node->children().end()};
}

template <class View>
View* viewOf(const std::map<int32_t, std::unique_ptr<View>>& views, int32_t id)
{
    const auto it = views.find(id);
    return it == views.end() ? nullptr : it->second.get();
}

} // namespace

// ---- Building

WorldMap::WorldMap() = default;
// Defined here because the header only declares the view classes, and destroying the maps of
// unique_ptr needs their full types.
WorldMap::~WorldMap() = default;

WorldMap* WorldMap::create(const std::string& path, engine::ScriptFunction handler)
{
    auto* map = new WorldMap();
    map->autorelease();
    map->setLuaHandler(std::move(handler));
    // After a failure the map is left to the autorelease pool, and the caller gets only null.
    return map->initWithFile(path) ? map : nullptr;
}

bool WorldMap::initWithFile(const std::string& path)
{
    if (!InteractLayer::init()) return false;
    setAnchor({0, 0});
    engine::Node* root = DisplayUtil::CsbnodeByName(path);
    if (!root) return false;
    m_root = root;
    addChild(root);

    // The size comes from the "node_content.size" widget if the layout has one, else from the root
    // if both its sides are above 0, else from the default.
    engine::Size size = root->contentSize().width > 0 && root->contentSize().height > 0 ? root->contentSize() : kDefaultSize;
    if (auto* sized = dynamic_cast<engine::Widget*>(DisplayUtil::findOptional(root, "node_content.size"))) {
        sized->setTouchEnabled(false);
        size = sized->contentSize();
    }
    setContentSize(size);
    setDragData(size.width, size.height, 0, 0, scale());
    setScaleRange(kZoomRange);
    constexpr float kGlideFrom = 7, kGlideBoost = 1.46f, kGlideDamping = 0.88f;
    constexpr int kReleaseWithin = 300;
    setDragWithInertance(true);
    setInertance(kGlideFrom, kGlideBoost, kReleaseWithin, kGlideDamping);

    initDatas();
    DisplayUtil::PauseNodeAnimation(scenery(), 0);
    // Comes last, so that events reach the map only when its views exist.
    ResponderManager::add(this);
    return true;
}

WorldMap* WorldMap::of(engine::Node* node)
{
    // The search starts with the node itself, so a map is its own answer.
    for (; node; node = node->parent())
        if (auto* map = dynamic_cast<WorldMap*>(node)) return map;
    return nullptr;
}

engine::Node* WorldMap::scenery() const { return DisplayUtil::GetChildByName(m_root, "node_content.node_world_map_item"); }
engine::Node* WorldMap::getNodeCover() const { return DisplayUtil::GetChildByName(scenery(), "node_base.node_path"); }

engine::Node* WorldMap::area(const char* nameFormat, int32_t number) const
{
    // A number that the layout lacks gives null, which childrenOf() turns into an empty list. The
    // areas therefore need not be complete.
    return DisplayUtil::findOptional(scenery(), "node_base." + engine::format(nameFormat, number));
}

int32_t WorldMap::getCityIdByName(int32_t area, const std::string& name)
{
    if (name == kOwnBaseName) return kOwnBaseId;
    const auto [cloud, city] = numbersIn(name);
    // In area 2 the name "1_3_4" gives 2'000'000 + 3 * 1000 + 4 = 2'003'004. The sum is made in 64
    // bits and only then narrowed.
    return saturated(int64_t{area} * kIdsOfArea + cloud * kIdsOfCloud + city);
}

int32_t WorldMap::getCloudIdByName(int32_t area, const std::string& name)
{
    // For a cloud the third part of the name is the cloud's number, where a place has it second:
    // in area 2 "1_2_3" gives 2'003'000.
    return saturated(int64_t{area} * kIdsOfArea + numbersIn(name).second * kIdsOfCloud);
}

void WorldMap::initDatas()
{
    for (int32_t number = 1; number <= kAreas; ++number) {
        engine::Node* clouds = area("node_frog_%d", number);
        if (clouds) clouds->setVisible(true);
        for (const auto& node : childrenOf(clouds)) initCloud(*node, getCloudIdByName(number, node->name()));
    }
    // Clouds that are open already go without a fade when the map is built.
    updateOpenedCloud(false);

    // initCity() only ever sets this pointer, so it is emptied first; otherwise a city that is no
    // longer the lord's would stay in it.
    m_lordCity = nullptr;
    WorldModel::Instance()->resetMyInvasionPlace();
    std::vector<std::pair<engine::RefPtr<engine::Node>, int32_t>> cities;
    for (int32_t number = 1; number <= kAreas; ++number)
        for (const auto& node : childrenOf(area("node_%d", number))) cities.emplace_back(node, getCityIdByName(number, node->name()));
    // Marches begin or end at the own base, so that one comes first.
    for (const auto& [node, id] : cities)
        if (id == kOwnBaseId) initOwnBase(*node);
    for (const auto& [node, id] : cities)
        if (id != kOwnBaseId) initCity(*node, id);
}

// Null when the scripts were to make it and have not.
template <class View>
View* WorldMap::viewFor(std::map<int32_t, std::unique_ptr<View>>& views, const char* className, int32_t id)
{
    // A second initDatas() finds its views here and makes none twice. A failure is not stored, so
    // the next round asks for that view again.
    if (View* known = viewOf(views, id)) return known;
    lua2CXXDataDelegate* holder = createClassByLua(className, id);
    std::unique_ptr<View> made = holder ? holder->take<View>() : nullptr;
    return made ? views.try_emplace(id, std::move(made)).first->second.get() : nullptr;
}

void WorldMap::initCloud(engine::Node& node, int32_t id)
{
    // Has to be asked before viewFor(), which adds the id.
    const bool isNew = !m_clouds.contains(id);
    WorldCloudUi* cloud = viewFor(m_clouds, kCloudViews, id);
    // setData() is not virtual, so a new delegate is called through its own type to let its
    // handler hear of it. In later rounds the native version runs, and it still reaches a handler
    // through the virtual show() and updateView().
    auto* delegate = isNew ? dynamic_cast<WorldCloudUiDelegate*>(cloud) : nullptr;
    if (delegate) delegate->setData(&node, rowOf<ConfCloud>(id));
    else if (cloud) cloud->setData(&node, rowOf<ConfCloud>(id));
}

void WorldMap::initOwnBase(engine::Node& node)
{
    const bool isNew = !m_cities.contains(kOwnBaseId);
    WorldCityUi* base = viewFor(m_cities, kCityViews, kOwnBaseId);
    // Only a new base is given its node. Later rounds just refresh its record.
    if (base && isNew) base->setNodeSelf(&node);
    updateMyFortressData();
}

void WorldMap::initCity(engine::Node& node, int32_t id)
{
    ConfFortress* row = fortressRow(id);
    // A node whose id has no config row is hidden and gets no view.
    if (!row) return node.setVisible(false);
    WorldCityUi* city = viewFor(m_cities, kCityViews, id);
    if (!city) return;
    const msg::DFortress* record = WorldModel::Instance()->getFortressById(id);
    city->setNodeData(&node, record, row);
    if (record && record->relation() == FortressRelation::Lord) m_lordCity = city;
}

// ---- Views that the scripts make

void WorldMap::addDelegateMap(const std::string& name, int32_t id)
{
    // A single id needs a set that is there already; for an unknown name it is dropped.
    if (const auto it = m_delegated.find(name); it != m_delegated.end()) it->second.insert(id);
}

bool WorldMap::isInCreate4LuaMap(const std::string& name, int32_t id) const
{
    const auto it = m_delegated.find(name);
    return it != m_delegated.end() && it->second.contains(id);
}

lua2CXXDataDelegate* WorldMap::createClassByLua(const std::string& name, int32_t id)
{
    // The handler learns the class name but not the id.
    if (isInCreate4LuaMap(name, id)) return m_handler.call<lua2CXXDataDelegate*>(name);
    lua2CXXDataDelegate* holder = lua2CXXDataDelegate::create();
    if (name == kCityViews) holder->carry(std::make_unique<WorldCityUiDelegate>());
    // The built-in cloud is a delegate without a handler: it behaves like a plain WorldCloudUi
    // until a script gives it one. A name other than these two leaves the holder empty, and take()
    // then yields null.
    if (name == kCloudViews) holder->carry(std::make_unique<WorldCloudUiDelegate>());
    return holder;
}

// ---- Feeding the views

WorldCityUi* WorldMap::getCityUiById(int32_t id) const { return viewOf(m_cities, id); }
WorldCityUi* WorldMap::getMyCityUi() const { return getCityUiById(kOwnBaseId); }
WorldCityUi* WorldMap::getMyLordCityUi() const { return m_lordCity; }
WorldCloudUi* WorldMap::getCloudUiById(int32_t id) const { return viewOf(m_clouds, id); }

void WorldMap::updateMyFortressData()
{
    if (WorldCityUi* base = getMyCityUi()) base->setSelfData(WorldModel::Instance()->getMyFortress());
}

void WorldMap::updateFortressData()
{
    updateMyFortressData();
    m_lordCity = nullptr;
    WorldModel& model = *WorldModel::Instance();
    model.resetMyInvasionPlace();
    for (const auto& [id, city] : m_cities) {
        // The own base has been served above from its own record. A place without a record is
        // passed over and keeps what it was last given.
        const msg::DFortress* record = id == kOwnBaseId ? nullptr : model.getFortressById(id);
        if (!record) continue;
        if (record->relation() == FortressRelation::Lord) m_lordCity = city.get();
        city->setData(record, fortressRow(id));
    }
}

void WorldMap::updateOpenedCloud(bool fade)
{
    WorldModel& model = *WorldModel::Instance();
    // The loop runs over a copy, because hide() may call scripts and they could change the model's
    // list.
    for (const int32_t id : std::vector(model.getOpenedClouds()))
        if (WorldCloudUi* cloud = getCloudUiById(id)) cloud->hide(fade);
    if (model.getOpenedClouds().empty() && model.getFortresses().empty()) return; // the map is still on its way

    // Asked after the hiding, since a fading cloud already counts as hidden. The level found is
    // thus that of the next cloud still closed.
    const int32_t level = getFirstNotOpenedCloudLevel();
    if (level == model.getFirstClosedCloudLevel()) return;
    // Stored before the event goes out: the clouds that hear it read the level back from the model
    // in reach().
    model.setFirstClosedCloudLevel(level);
    ResponderManager::dispatch(Event::FirstClosedLevelChanged);
}

int32_t WorldMap::getFirstNotOpenedCloudLevel() const
{
    // The map runs by rising id, not by level. If 1'001'000 is hidden, 1'002'000 needs 3 and
    // 1'003'000 needs 2, the answer is 3.
    for (const auto& [id, cloud] : m_clouds)
        if (cloud->getConf() && !cloud->isHide()) return cloud->getConf()->radarLevel;
    return WorldModel::kNoCloud;
}

// A box that the model has dropped stays until the map is next shown, or until another one takes its position.
void WorldMap::updateBox()
{
    engine::Node* ground = DisplayUtil::GetChildByName(m_root, "node_content");
    for (const auto& [position, box] : WorldBoxModel::Instance()->getBoxes()) {
        const auto* spot = rowOf<ConfBoxPosition>(position);
        const auto shown = m_boxes.find(position);
        // Boxes are compared by address: the same object at a position is left alone, while a
        // different one gets a new view.
        if (!ground || !spot || (shown != m_boxes.end() && shown->second->getData() == box.get())) continue;
        engine::Node* node = engine::LayoutLoader::load(WorldBoxUi::kLayout);
        // All boxes share one layout, so a failed load ends the loop.
        if (!node) return;
        node->setPosition(engine::Vec2(spot->positionX, spot->positionY));
        ground->addChild(node, 0, engine::format("box_%d", spot->sn));
        auto& view = m_boxes[position] = std::make_unique<WorldBoxUi>();
        view->setData(node, box);
    }
}

// With the list empty, the next updateBox() builds a view for each box of the model again.
void WorldMap::clearBox() { m_boxes.clear(); }

void WorldMap::doBattleWinEffect(WorldCityUi* city)
{
    // One effect at a time: the last one goes first, also when the new city is null or has no
    // position node.
    if (m_winEffect) m_winEffect->removeFromParent();
    engine::Node* effect = city && city->getPosNode() ? DisplayUtil::CsbnodeByName(CSDWorldBoom) : nullptr;
    m_winEffect = effect;
    if (!effect) return;
    city->getPosNode()->addChild(effect);
    // The layout of the city may say where and how large the effect is. Without that node it keeps
    // its own position and scale.
    if (const engine::Node* place = DisplayUtil::findOptional(city->getNode(), "node_world_boom")) {
        effect->setPosition(place->position());
        effect->setScale(place->scaleX(), place->scaleY());
    }
    // At its end the effect is only hidden; the next call removes it.
    DisplayUtil::PlayNodeAnimationWithCallback(effect, false, [effect] { effect->setVisible(false); });
}

// The last one only so that the scripts hear it.
void WorldMap::listResponder()
{
    m_ids = {Event::FortressListChanged, Event::CloudsOpened, Event::BaseFortressChanged, Event::PlayerDataChanged,
             Event::ConquestAnimated};
}

void WorldMap::handleResponder(int id, const EventArgs& args)
{
    switch (id) {
    case Event::FortressListChanged: updateFortressData(); [[fallthrough]]; // the first time it ends the telling of the map
    case Event::CloudsOpened: updateOpenedCloud(true); break;
    case Event::BaseFortressChanged: updateMyFortressData(); break;
    case Event::PlayerDataChanged:
        // The event carries a set of bits, and only a change of the level concerns the own base.
        if (args.get(Event::PlayerDataChanged) & PlayerPart::Level) updateMyFortressData();
        break;
    }
}

} // namespace varn
