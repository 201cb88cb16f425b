/*
 * Runs the buildings of the economy: producers with a bubble to collect from, the mine with its
 * tramcar, stores that show how full they are, and the maker of statues. A producer counts seconds
 * on a timer; a tap sends the request and hides the bubble, and showCollectResource later brings
 * the amounts and starts the count afresh. Stores and the statue maker draw what their record says
 * and are redrawn when it changes.
 */
#include "game/city/building/ResourceUnits.h"

#include "game/animation/ActorKinds.h"
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingDisplays.h"
#include "game/city/scene/City.h"
#include "game/city/unit/TramcarUnit.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfDeco.h"
#include "game/config/CurrencyIcons.h"
#include "game/core/audio/AudioManager.h"
#include "game/model/ItemModel.h"
#include "game/model/Records.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelPart.h"
#include "game/ui/widgets/ReceiveResEffectMgr.h"

#include <shared.pb.h>

namespace varn {

using engine::Vec2;

// ---- Producers

namespace {

constexpr float kCollectAgain = 30, kBubbleAgain = 60; // seconds
constexpr const char* kCollectTimer = "collect";
constexpr engine::Color3B kOfferColor{255, 0, 0};

} // namespace

engine::Color3B colorOfIncome(int32_t currency)
{
    if (currency == CurrencyType::Gold) return {255, 255, 0};
    return currency == CurrencyType::Oil ? engine::Color3B{0, 255, 0} : engine::Color3B{255, 255, 255};
}

void popUp(engine::Node* pop, const std::string& text, const engine::Color3B& color)
{
    if (!pop) return;
    DisplayUtil::SetTextString(pop, "txt_res_count", text);
    DisplayUtil::SetTextColor(pop, "txt_res_count", color);
    pop->setVisible(true);
    AudioManager::playResGet();
    DisplayUtil::PlayNodeAnimationWithCallback(pop, false, [pop] { pop->setVisible(false); });
}

bool ResourceBuildingUnit::initKind()
{
    if (!getData()) return true;
    const auto* row = rowOf<ConfBuilding>(getSn());
    if (!row || !BuildingDisplays::hang(m_resNode, "csd/building/building_ui_res.csb", displays().root, {0, headHeight()})) return false;
    m_resType = row->producesResource;
    const PanelPart bubble = PanelPart(*this, m_resNode).part("node_res");
    bubble.click("btn_collect", &ResourceBuildingUnit::onBtnCollectRes);
    bubble.click("btn_collect_full", &ResourceBuildingUnit::onBtnCollectRes);
    if (engine::Node* icon = bubble.node("icon_res")) {
        // The size of the layout is put back after the change of image, so that icons of other
        // sizes still fit the bubble.
        const engine::Size size = icon->contentSize();
        bubble.image("icon_res", currencyIcon(m_resType));
        icon->setContentSize(size);
    }
    bubble.visible("btn_collect", true);
    bubble.visible("btn_collect_full", m_bFull);

    const bool atWork = !isCounting(CountdownType::Build) && getBuildingState() != BuildingStatus::UnderConstruction;
    setResVisible(atWork && !isUIHidden());
    if (!isUIHidden()) startCollectTimer();
    if (atWork) setState(BuildingStatus::Working);
    return true;
}

void ResourceBuildingUnit::clearData()
{
    BuildingUnit::clearData();
    BuildingDisplays::remove(m_resNode);
    BuildingDisplays::remove(m_popNode);
}

// A tip over the head takes the same place, so the bubble yields to it even when asked to show.
void ResourceBuildingUnit::setResVisible(bool visible) { BuildingDisplays::show(m_resNode, visible && !showsHeadTip()); }

void ResourceBuildingUnit::startCollectTimer()
{
    schedule([this](float dt) { showCollectButton(dt); }, kCollectTimer, 1);
}

// Called once a second with the time gone by. At 30 seconds collecting is allowed again, at 60 the
// bubble is asked for and the count returns to zero. If a build is running just then, the bubble
// stays away and the next try comes 60 seconds later.
void ResourceBuildingUnit::showCollectButton(float dt)
{
    m_collectTimer += dt;
    if (m_collectTimer >= kCollectAgain) m_bCanCollect = true;
    if (m_collectTimer < kBubbleAgain) return;
    m_collectTimer = 0;
    setResVisible(!isCounting(CountdownType::Build));
}

// The bubble reacts before the server answers. The count is not reset here but in
// showCollectResource, when the answer comes.
void ResourceBuildingUnit::onBtnCollectRes()
{
    BuildingCSHelper::CSCollectBuilding(getUUID());
    showFull();
}

// It has just been collected; only full stores keep its bubble.
void ResourceBuildingUnit::showFull()
{
    m_bCanCollect = false;
    setResVisible(m_bFull);
    DisplayUtil::SetNodeVisible(m_resNode, "node_res.btn_collect_full", m_bFull);
}

void ResourceBuildingUnit::showCollectResource(int64_t amount, int64_t offer, bool full)
{
    // Has to be set before showFull, which decides by it whether the bubble stays.
    m_bFull = full;
    m_collectTimer = 0;
    showFull();
    play(full ? ActorAction::IDLE1 : ActorAction::PRODUCTION);
    if (full) notify("tips_res_full");
    // An answer without income still changes the bubble and the animation, but nothing rises and
    // no pop-up layout is hung.
    if (amount <= 0 && offer <= 0) return;

    BuildingDisplays::hang(m_popNode, "csd/building/building_ui_res_pop.csb", displays().root, {0, headHeight()});
    const PanelPart pops(*this, m_popNode);
    if (amount > 0) {
        popUp(pops.node("node_res_pop"), "+" + std::to_string(amount), colorOfIncome(m_resType));
        ReceiveResEffectMgr::Instance()->show(m_resType, saturated(amount), this);
    }
    if (offer > 0) {
        popUp(pops.node("node_res_pop_1"), LangManager::Instance()->getFormatStr("res_collect_offerings", offer), kOfferColor);
        ReceiveResEffectMgr::Instance()->show(m_resType, saturated(offer), this, "node_left_down.node_main_power");
    }
}

void ResourceBuildingUnit::enableDrag()
{
    // With full stores the bubble stays up after collecting. If a tap went on collecting then, the
    // building could not be selected, so it falls through to the usual handling.
    if (m_resNode && m_resNode->isVisible() && !m_bFull) onBtnCollectRes();
    else BuildingUnit::enableDrag();
}

// The bubble goes whatever the kind of countdown, and the timer brings it back later. Only a
// producer that is neither full nor being built is shown at work.
void ResourceBuildingUnit::showCountDown(int64_t leftMs, int32_t type, int32_t status)
{
    BuildingUnit::showCountDown(leftMs, type, status);
    setResVisible(false);
    setState(m_bFull || isCounting(CountdownType::Build) ? BuildingStatus::Idle : BuildingStatus::Working);
}

// Hiding stops the timer but keeps the seconds counted: hidden at 40, it needs 20 more after it is
// shown again.
void ResourceBuildingUnit::setUIVisible(bool visible)
{
    BuildingUnit::setUIVisible(visible);
    setResVisible(visible);
    if (visible) startCollectTimer();
    else unschedule(kCollectTimer);
}

// ---- The mine

namespace {

constexpr int32_t kTramcarSn = 999901;
constexpr Vec2 kUnloadingPlace{160, -80};

} // namespace

// Defined here, where TramcarUnit is a complete type; the header only declares it.
MineUnit::MineUnit() = default;
// The call is qualified because a virtual call in a destructor reaches no further than this class.
// A tramcar that onRemoved has already let go is null by now and is not removed twice.
MineUnit::~MineUnit() { MineUnit::onRemoved(); }

bool MineUnit::initKind()
{
    if (!ResourceBuildingUnit::initKind()) return false;
    // A second run keeps the tramcar it has, and a mine without a record gets none.
    if (m_tramcar || !getData()) return true;
    m_tramcar = TramcarUnit::create(m_city, kTramcarSn, getActorPos(0, 0));
    // A mine does without its tramcar rather than fail.
    if (!m_tramcar) return true;
    m_city->addActor(m_tramcar);
    m_tramcar->setHome(this, 0);
    m_tramcar->startWork();
    return true;
}

// Index and category do not matter, for there is one place: 160 to the right of the mine and 80
// below it. It follows m_mapPosition, so after a move onPlaced must tell the tramcar to look it up
// again.
Vec2 MineUnit::getActorPos(int, int32_t) const { return m_mapPosition + kUnloadingPlace; }

void MineUnit::onPlaced()
{
    if (m_tramcar) m_tramcar->updateTarget();
}

void MineUnit::setVisible(bool visible)
{
    ResourceBuildingUnit::setVisible(visible);
    if (m_tramcar) m_tramcar->setVisible(visible);
}

void MineUnit::onRemoved()
{
    ResourceBuildingUnit::onRemoved();
    if (m_tramcar && m_city) m_city->removeActor(m_tramcar);
    m_tramcar = nullptr;
}

// ---- Stores

bool StorageUnit::initKind()
{
    // Of those in a resource fortress nobody tells what they hold; a new one holds nothing.
    if (const auto* store = dynamic_cast<const StorageData*>(getData())) setStore(store->amount);
    else buildingActor()->setStoragePercent(isNew() ? 0 : 100);
    return true;
}

// Writes the amount into the record first, so that it is kept even if there is no row or picture
// to show it with.
void StorageUnit::setStore(int64_t amount)
{
    if (auto* store = dynamic_cast<StorageData*>(getData())) store->amount = amount;
    const auto* row = rowOf<ConfBuilding>(getSn());
    if (!row || !m_actor) return;
    // The first capacity above zero is the one measured against: with 0, 8000, 0, 0 an amount of
    // 2000 shows as 25 percent. If all are zero the picture stays as it was.
    for (const int32_t capacity : {row->maxStoredResource1, row->maxStoredResource2, row->maxStoredResource3, row->maxStoredResource4})
        if (capacity > 0) return buildingActor()->setStoragePercent(static_cast<int>(percentOf(amount, capacity)));
}

// ---- Statues

namespace {

constexpr int64_t kShortestCountdown = 1000; // milliseconds

// True as soon as the player holds enough of the item for any one statue.
bool canMakeStatue()
{
    return firstRow<ConfDeco>([](const ConfDeco& statue) {
        const msg::DItem* item = ItemModel::Instance()->getItemBySnId(statue.needItemID);
        return item && item->num() >= statue.needItemNum;
    });
}

} // namespace

bool TitaniumUnit::initKind()
{
    if (const auto* factory = dynamic_cast<const TitaniumData*>(getData())) showCountDown(factory);
    return true;
}

// Less than a second counts as over: 999 milliseconds end the production, 1000 still start the
// bar.
void TitaniumUnit::showCountDown(const TitaniumData* factory)
{
    const int64_t left = factory ? factory->monumentTime.left() : 0;
    if (left < kShortestCountdown) {
        endProduction();
        if (parent()) ResponderManager::dispatch(Event::CitySelectionChanged);
        return;
    }
    showCountDown(left, CountdownType::StatueMaking, BuildingStatus::Training);
    if (!getCountdown()) return;
    // The same bar counts an upgrade too.
    getCountdown()->setUpdataCallBack([this](float remaining, float) {
        // The callback stays with the bar, so the kind is checked; otherwise the end of an upgrade
        // would end the production as well.
        if (remaining > 0 || getCountdown()->getCdType() != CountdownType::StatueMaking) return;
        endProduction();
        ResponderManager::dispatch(Event::BuildingUnitRenewed);
    });
}

// A countdown of zero replaces the running one; if none runs, only the hints need renewing.
void TitaniumUnit::endProduction()
{
    if (isProducing()) showCountDown(0, CountdownType::StatueMaking, BuildingStatus::Idle);
    else updateUI();
}

bool TitaniumUnit::updateUI()
{
    const auto* factory = dynamic_cast<const TitaniumData*>(getData());
    if (!BuildingUnit::updateUI() || !factory) return false;
    const bool idle = !isCounting(CountdownType::StatueMaking | CountdownType::Build);
    // Without a statue the hint tells that one can be made, with one that it waits to be placed;
    // neither shows during a production or a build.
    if (factory->monumentId == 0) showHint("titanium_can_build", idle && canMakeStatue());
    else showHint("statue_place_title", idle);
    // The exchange must stay first in the condition, so that it runs on each refresh that gets
    // here. Behind idle it would be skipped during production, and the flag would never become
    // true. The state is thus set once: the refresh after the end finds true, the next one false.
    if (std::exchange(m_bWasProducing, isProducing()) && idle && factory->monumentId != 0) setState(BuildingStatus::TrainingDone);
    return true;
}

} // namespace varn
