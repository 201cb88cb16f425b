/*
 * Edits a composite record, in which an action can have an item with a direction mode, a kind and
 * a format. The text fields are a draft: the mode, kind and auto buttons write only there, and
 * adding or updating copies the draft into the item of m_action. checkAUDData compares the two,
 * and refresh lets the result decide which of the three item buttons is enabled. Selecting an
 * action refills the fields and shows its item in m_preview. The flags belong to the whole record
 * and change at once.
 */
#include "game/animation/editor/ActorCompositeAniControl.h"

#include "game/animation/ActorAction.h"
#include "game/core/base/Directions.h"
#include "game/core/base/StringUtil.h"

#include <algorithm>

namespace varn {

namespace {

// Both the click handlers and the marks are built from this table, so a flag added here gets both.
constexpr std::pair<const char*, int32_t> kFlagButtons[] = {
    // button, flag
    {"btn_prop_body", PartFlag::body},       {"btn_prop_w1", PartFlag::w1},           {"btn_prop_w2", PartFlag::w2},
    {"btn_prop_w1_part", PartFlag::w1_part}, {"btn_prop_w2_part", PartFlag::w2_part},
};
constexpr engine::Color3B kGreen{0, 255, 0}, kRed{255, 0, 0};

} // namespace

bool ActorCompositeAniControl::init()
{
    if (!initPanel("csd/ani/ActorCompositeAniControl2.csb")) return false;
    click("btn_edit", [this] { onEdit(); });
    clickWithRecord("btn_save", [this] {
        if (isUnsaved()) save(m_record);
    });
    clickWithRecord("btn_add", [this] { addItem(); });
    clickWithRecord("btn_update", [this] { updateItem(); });
    clickWithRecord("btn_remove", [this] { removeItem(); });
    clickWithRecord("btn_auto", [this] { write("txt_format", getStandardFormat()); });
    clickWithRecord("btn_gen_aa", [this] { generateActor(); });
    for (const ActorActionInfo& action : kActorActions)
        clickWithRecord(actionButton(action.id), [this, action] { onActionSelect(action.id); });
    for (int mode = DirectionMode::None; mode <= DirectionMode::Eight; ++mode)
        clickWithRecord("btn_dir" + std::to_string(mode), [this, mode] { write("txt_direction", std::to_string(mode)); });
    for (const int kind : {AnimationKind::FA, AnimationKind::ASA})
        clickWithRecord("btn_ani" + std::to_string(kind), [this, kind] { write("txt_ani_type", std::to_string(kind)); });
    for (const auto& [button, flag] : kFlagButtons)
        clickWithRecord(button, [this, flag] {
            // Toggles one bit: with flags 5, a flag of 4 gives 1, and pressing again gives 5.
            m_record.flags ^= flag;
            onPropChange();
        });

    const auto turn = [this](engine::Touch* touch) {
        if (m_preview) m_preview->setDirection(angleOf(touch));
        return true;
    };
    listenToTouches(area(), turn, turn);
    onPropChange();
    markAction(m_action);
    refresh(0);
    return true;
}

void ActorCompositeAniControl::refresh(float)
{
    const bool hasRecord = !m_record.id.empty();
    const ItemStatus status = checkAUDData();
    mark("btn_edit", statusOfId() == EditStatus::Differs);
    // At most one of the three is enabled, and none while a field is empty.
    enable("btn_add", hasRecord && status == ItemStatus::NoItem);
    enable("btn_update", hasRecord && status == ItemStatus::Differs);
    enable("btn_remove", hasRecord && status == ItemStatus::Same);
    setUnsaved(hasRecord && store().isUnsaved(m_record));
}

void ActorCompositeAniControl::onEdit()
{
    const std::string id = field("txt_id");
    if (id.empty()) return setErrorString(kNoId);
    if (id == m_record.id) return;
    m_record = {};
    m_record.id = id;
    store().getACAData(id, m_record);
    reshow();
}

void ActorCompositeAniControl::reshow()
{
    write("txt_cur_id", "id:" + m_record.id);
    dataToActionBtns();
    onActionSelect(ActorAction::IDLE1);
    onPropChange();
    // Offers the id up to its first underscore as the actor's name: hero_1 gives hero.
    const std::vector<std::string> pieces = StringUtil::Split(m_record.id, "_");
    write("txt_actor", pieces.empty() ? "" : pieces.front());
}

void ActorCompositeAniControl::dataToActionBtns() const
{
    for (const ActorActionInfo& action : kActorActions) {
        const std::string path = actionButton(action.id) + ".txt1";
        write(path, hasItem(action.id) ? "Y" : "N");
        DisplayUtil::SetTextColor(layout(), path, hasItem(action.id) ? kGreen : kRed);
    }
}

void ActorCompositeAniControl::onActionSelect(int action)
{
    m_action = action;
    markAction(action);
    dataToActionInfo();
    reshowActor();
}

// An action without an item is offered what the first item has.
void ActorCompositeAniControl::dataToActionInfo() const
{
    // Without items this is the end iterator, so the lines below test for an item before they read
    // from it.
    const auto item = hasItem(m_action) ? itemOf(m_action) : m_record.items.begin();
    write("txt_direction", m_record.items.empty() ? "" : std::to_string(item->direction));
    write("txt_ani_type", m_record.items.empty() ? "" : std::to_string(item->aniType));
    write("txt_format", hasItem(m_action) ? item->format : getStandardFormat());
}

void ActorCompositeAniControl::reshowActor()
{
    if (!hasItem(m_action)) {
        if (const engine::WeakPtr<ACAActor> old = std::exchange(m_preview, nullptr)) old->removeFromParent();
        return;
    }
    if (!m_preview) area().addChild(m_preview = ACAActor::create());
    m_preview->setData(*itemOf(m_action));
}

void ActorCompositeAniControl::onPropChange() const
{
    for (const auto& [button, flag] : kFlagButtons) mark(button, m_record.flags & flag);
    write("txt_prop_value", std::to_string(m_record.flags));
}

// The last %d is added after formatting, so it survives for ACAActor to fill with the direction:
// record hero and action 3 give hero_3_%d.
std::string ActorCompositeAniControl::getStandardFormat() const { return engine::format("%s_%d_", m_record.id, m_action) + "%d"; }

// Gives the first match, or the end when the action has no item; callers make sure of an item
// before they read from it.
std::vector<ActorCompositeAnimationItemData>::const_iterator ActorCompositeAniControl::itemOf(int action) const
{
    return std::find_if(m_record.items.begin(), m_record.items.end(), [action](const Item& item) { return item.action == action; });
}

// Gives nothing while one of the three fields is empty, so an item is not built from half a draft.
std::optional<ActorCompositeAnimationItemData> ActorCompositeAniControl::typedItem() const
{
    const std::string mode = field("txt_direction"), kind = field("txt_ani_type"), format = field("txt_format");
    if (mode.empty() || kind.empty() || format.empty()) return std::nullopt;
    return Item{m_action, StringUtil::ParseInt(mode), StringUtil::ParseInt(kind), format};
}

ActorCompositeAniControl::ItemStatus ActorCompositeAniControl::checkAUDData() const
{
    const std::optional<Item> typed = typedItem();
    if (!typed) return ItemStatus::FieldEmpty;
    if (!hasItem(m_action)) return ItemStatus::NoItem;
    const Item& item = *itemOf(m_action);
    const bool same = typed->direction == item.direction && typed->aniType == item.aniType && typed->format == item.format;
    return same ? ItemStatus::Same : ItemStatus::Differs;
}

void ActorCompositeAniControl::addItem()
{
    // The button's state dates from the last refresh, so the condition is tested again. NoItem
    // also means that typedItem() has a value and that the action does not get a second item.
    if (checkAUDData() != ItemStatus::NoItem) return setErrorString(kWrongCondition);
    m_record.items.push_back(*typedItem());
    dataToActionBtns();
    onActionSelect(m_action);
}

void ActorCompositeAniControl::updateItem()
{
    if (checkAUDData() != ItemStatus::Differs) return setErrorString(kWrongCondition);
    // Replaces the item in its place, so the order stays, and with it which item is first and
    // offered to actions without one.
    m_record.items[static_cast<size_t>(itemOf(m_action) - m_record.items.cbegin())] = *typedItem();
}

void ActorCompositeAniControl::removeItem()
{
    // The fields keep the removed values, so checkAUDData then reports NoItem and the item can be
    // added back.
    if (hasItem(m_action)) m_record.items.erase(itemOf(m_action));
    dataToActionBtns();
}

void ActorCompositeAniControl::generateActor()
{
    const std::string actor = field("txt_actor");
    if (actor.empty()) return setErrorString(kWrongCondition);
    // The store gets the two ids, not the record in edit. Each outcome, success too, is shown on
    // the message line.
    switch (store().autoGenAAData(m_record.id, actor)) {
    case AEDataManager::Generated::Written: return setErrorString("Operation success!");
    case AEDataManager::Generated::NoComposite: return setErrorString("ACA not exist!");
    case AEDataManager::Generated::ExistsAlready: return setErrorString("AA File has been exist!");
    case AEDataManager::Generated::NotWritten: return setErrorString(kNotSaved);
    }
}

} // namespace varn
