/*
 * Edits one actor record together with the previews that show it. m_record.items and m_previews
 * run in parallel: index i means the same part in both, and m_selected indexes both, so adding,
 * swapping and deleting change the two lists together. onEdit loads a record and reshow rebuilds
 * the previews from it; touches and keys then change both. refresh copies the name field into the
 * record and compares the record with the store, which decides whether saving does anything.
 */
#include "game/animation/editor/ActorAnimationControl.h"

#include "engine/base/Format.h"
#include "game/animation/ActorAction.h"

namespace varn {

using engine::Key;
using engine::Touch;
using engine::Vec2;

namespace {

void drawHeightMarker(engine::DrawNode& drawing, const engine::Color4F& color)
{
    constexpr float kRadius = 10;
    drawing.drawCircle({}, kRadius, 50, color);
    drawing.drawLine({-kRadius, 0}, {kRadius, 0}, color);
    drawing.drawLine({0, -kRadius}, {0, kRadius}, color);
}

} // namespace

bool ActorAnimationControl::init()
{
    if (!initPanel("csd/ani/ActorAnimationControl.csb")) return false;
    click("btn_edit", [this] { onEdit(); });
    clickWithRecord("btn_save", [this] { onSaveData(); });
    for (const int32_t kind : {AnimationKind::FA, AnimationKind::ASA, AnimationKind::ACA})
        clickWithRecord("btn_add" + std::to_string(kind), [this, kind] { addPart(kind); });
    for (const ActorActionInfo& action : kActorActions) clickWithRecord(actionButton(action.id), [this, action] { onAction(action.id); });
    markAction(m_action);

    drawCross();
    for (Entry* entry : {&m_hotSpot, &m_weaponHeight, &m_barHeight}) initEntry(*entry);
    drawHeightMarker(*m_weaponHeight.drawing, {0, 0, 1, 0.8f});
    drawHeightMarker(*m_barHeight.drawing, {1, 0, 0, 0.8f});
    listenToTouches(
        area(), [this](Touch* touch) { return onEditTouchBegan(touch), true; }, [this](Touch* touch) { onEditTouchMoved(touch); },
        [this](Touch* touch) { onEditTouchEnded(touch); });
    // Saving acts when S goes down, the other keys when they go up. Ctrl must therefore still be
    // held when an arrow is released, or the part is nudged instead of reordered.
    listenToKeys(
        [this](Key key) {
            if (key == Key::LeftCtrl) m_ctrlHeld = true;
            else if (key == Key::S && m_ctrlHeld) onSaveData();
        },
        [this](Key key) {
            if (key == Key::LeftCtrl) m_ctrlHeld = false;
            else if (hasSelection()) onKeyCode(key);
        });
    updateActorInfo();
    refresh(0);
    return true;
}

void ActorAnimationControl::refresh(float)
{
    mark("btn_edit", statusOfId() == EditStatus::Differs);
    // The typed name goes into the record before the comparison, so that it counts as unsaved in
    // the same frame.
    if (hasSelection()) m_record.items[m_selected].name = rawField("node_info.txt_name");
    setUnsaved(!m_record.id.empty() && store().isUnsaved(m_record));
    write("txt_tree", partTree());
}

// ---- The record

void ActorAnimationControl::onEdit()
{
    const std::string id = field("txt_id");
    if (id.empty()) return setErrorString(kNoId);
    // Opening the id already in edit must not reload it, or changes not yet saved would be lost.
    if (id == m_record.id) return;
    m_record = {};
    m_record.id = id;
    store().getAAData(id, m_record);
    reshow();
}

void ActorAnimationControl::onSaveData()
{
    if (m_record.id.empty()) setErrorString(kNoId);
    else if (isUnsaved()) save(m_record);
}

// Builds the previews anew. setData runs before attachPart, which asks the preview before it for a
// bind point. An old selection survives by index; if it is past the new end, hasSelection() takes
// it as none.
void ActorAnimationControl::reshow()
{
    write("txt_cur_id", "id:" + m_record.id);
    for (const auto& preview : std::exchange(m_previews, {})) preview->removeFromParent();
    for (const ActorAnimationItemData& part : m_record.items) m_previews.emplace_back(AAActor::create())->setData(part);
    for (size_t i = 0; i < m_previews.size(); ++i) attachPart(i);
    // The name field must show the part that is selected now, or the old name would be written into it.
    selectActor(m_selected);
    for (Entry* entry : {&m_hotSpot, &m_weaponHeight, &m_barHeight}) setEntry(*entry, false);
    drawPolygon(*m_hotSpot.drawing, m_record.hotSpot);
    setHeight(m_weaponHeight, m_record.weaponHeight, m_record.weaponHeight);
    setHeight(m_barHeight, m_record.hpHeight, m_record.hpHeight);
}

// A part hangs on the bind point of the one before it, if that has one.
void ActorAnimationControl::attachPart(size_t index)
{
    const int z = static_cast<int>(index);
    if (index == 0 || !m_previews[index - 1]->addActor2ParentPoint(m_previews[index], z)) area().addChild(m_previews[index], z);
}

// With parts a and b that have bind points, then c and d that have none, the lines are a, --->b,
// --->--->c and d. A turn can change the tree, as it can change the bind points.
std::string ActorAnimationControl::partTree() const
{
    std::string tree, indent;
    for (size_t i = 0; i < m_previews.size(); ++i) {
        tree += "\n" + indent + m_record.items[i].itemId;
        indent = m_previews[i]->hasBindPoint() ? indent + "--->" : "";
    }
    return tree;
}

void ActorAnimationControl::addPart(int32_t kind)
{
    const std::string id = field("txt_add_id");
    if (id.empty()) return setErrorString(kWrongCondition);
    if (kind == AnimationKind::FA && !AEDataManager::isFAFileExist(id)) return setErrorString("FA not exist!");
    if (kind == AnimationKind::ASA && !AEDataManager::isASAFileExist(id)) return setErrorString("ASA not exist!");
    if (kind == AnimationKind::ACA && !AEDataManager::isACAFileExist(id)) return setErrorString("ACA not exist!");
    const auto index = static_cast<int32_t>(m_record.items.size());
    m_record.items.push_back({index, kind, 0, 0, field("txt_add_name"), id});
    m_previews.emplace_back(AAActor::create())->setData(m_record.items.back());
    area().addChild(m_previews.back(), index);
    selectActor(m_selected);
}

void ActorAnimationControl::onAction(int action)
{
    markAction(action);
    if (std::exchange(m_action, action) == action) return;
    for (const auto& preview : m_previews) preview->setAction(action);
}

// ---- Heights and the hot spot

void ActorAnimationControl::initEntry(Entry& entry)
{
    const std::string buttons = std::string("btn_") + entry.name;
    entry.drawing = addDrawing();
    clickWithRecord(buttons + "_show", [&entry] { entry.drawing->setVisible(true); });
    clickWithRecord(buttons + "_hide", [&entry] { entry.drawing->setVisible(false); });
    clickWithRecord(buttons + "_set", [this, &entry] { setEntry(entry, !entry.on); });
    setEntry(entry, false);
}

// Switching off keeps what was entered, which reshow relies on; switching on shows the drawing,
// and for the hot spot it also starts a new outline from no corners.
void ActorAnimationControl::setEntry(Entry& entry, bool on)
{
    entry.on = on;
    mark(engine::format("btn_%s_set", entry.name), on);
    if (!on) return;
    entry.drawing->setVisible(true);
    if (&entry == &m_hotSpot) drawPolygon(*entry.drawing, m_record.hotSpot = {});
}

// height is a field of the record: 52.5 goes into it, puts the marker at y 52.5 and shows as
// 52.50.
void ActorAnimationControl::setHeight(const Entry& entry, float& height, float value)
{
    height = value;
    entry.drawing->setPositionY(value);
    write(std::string("txt_") + entry.name, engine::format("%.2f", value));
}

// Both heights can be on at once; the bar then takes the touch and the weapon's height stays as it
// is.
bool ActorAnimationControl::enterHeight(Touch* touch)
{
    const float y = area().toNode(touch->location()).y;
    if (m_barHeight.on) setHeight(m_barHeight, m_record.hpHeight, y);
    else if (m_weaponHeight.on) setHeight(m_weaponHeight, m_record.weaponHeight, y);
    return m_barHeight.on || m_weaponHeight.on;
}

// ---- Touches and keys

void ActorAnimationControl::onEditTouchBegan(Touch* touch)
{
    // Set before the return, because onEditTouchEnded measures a tap from here.
    m_touchStart = touch->location();
    if (m_barHeight.on || m_weaponHeight.on || m_hotSpot.on) return;
    size_t hit = kNone;
    // The loop goes on after a hit, so of several origins under the touch the part with the
    // highest index wins. No hit clears the selection.
    for (size_t i = 0; i < m_previews.size(); ++i)
        if (m_previews[i]->isPickedBy(touch)) hit = i;
    selectActor(hit);
    if (hasSelection()) m_partStart = m_previews[hit]->position();
    else turnTo(touch);
}

void ActorAnimationControl::onEditTouchMoved(Touch* touch)
{
    if (enterHeight(touch) || m_hotSpot.on) return;
    // Counts from where the drag began: a part at (10, 0), with the touch gone from (100, 100) to
    // (130, 90), goes to (40, -10).
    if (hasSelection()) moveSelected(m_partStart + touch->location() - m_touchStart);
    else turnTo(touch);
}

void ActorAnimationControl::onEditTouchEnded(Touch* touch)
{
    constexpr float kLongestTap = 20;
    // A corner needs a release less than 20 from where the touch began, so a longer drag adds
    // none; while a height is on, the touch sets that instead.
    if (enterHeight(touch) || !m_hotSpot.on || touch->location().distance(m_touchStart) >= kLongestTap) return;
    m_record.hotSpot.push_back(area().toNode(touch->location()));
    drawPolygon(*m_hotSpot.drawing, m_record.hotSpot);
}

void ActorAnimationControl::turnTo(Touch* touch)
{
    for (const auto& preview : m_previews) preview->setDirection(angleOf(touch));
}

// Needs a selection, which the key handler checks. A key that is no arrow gives a step of zero, so
// the move changes nothing.
void ActorAnimationControl::onKeyCode(Key key)
{
    if (!m_ctrlHeld && key == Key::Delete) onItemDelete();
    else if (!m_ctrlHeld) moveSelected(m_previews[m_selected]->position() + stepOf(key));
    else if (key == Key::Up && m_selected + 1 < m_previews.size()) swapItem(m_selected + 1);
    else if (key == Key::Down && m_selected > 0) swapItem(m_selected - 1);
}

// ---- The selected part

void ActorAnimationControl::selectActor(size_t index)
{
    m_selected = index;
    for (size_t i = 0; i < m_previews.size(); ++i) m_previews[i]->setSelected(i == index);
    updateActorInfo();
}

void ActorAnimationControl::moveSelected(const Vec2& position)
{
    m_previews[m_selected]->setPosition(position);
    m_record.items[m_selected].x = position.x;
    m_record.items[m_selected].y = position.y;
    updateActorInfo();
}

void ActorAnimationControl::swapItem(size_t other)
{
    std::swap(m_record.items[m_selected], m_record.items[other]);
    std::swap(m_previews[m_selected], m_previews[other]);
    renumber();
    selectActor(other);
}

void ActorAnimationControl::onItemDelete()
{
    const auto at = static_cast<std::ptrdiff_t>(m_selected);
    // Keeps the preview alive past the erase, since the parts that hang on it are still to be
    // found.
    const engine::RefPtr<AAActor> gone = m_previews[m_selected];
    m_record.items.erase(m_record.items.begin() + at);
    m_previews.erase(m_previews.begin() + at);
    renumber();
    // What hung on it would go with it.
    for (size_t i = 0; i < m_previews.size(); ++i) {
        if (!gone->carries(m_previews[i])) continue;
        m_previews[i]->removeFromParent(false);
        // The index is that after the erase: with parts 0, 1, 2 and 1 deleted, old part 2 is now 1
        // and hangs on part 0 if that has a bind point, else on the area.
        attachPart(i);
    }
    gone->removeFromParent();
    // Without this the next refresh would write the deleted part's name into the one that took its
    // index.
    selectActor(kNone);
}

void ActorAnimationControl::renumber()
{
    for (size_t i = 0; i < m_previews.size(); ++i) m_previews[i]->setLocalZ(m_record.items[i].index = static_cast<int32_t>(i));
}

void ActorAnimationControl::updateActorInfo() const
{
    const bool selected = hasSelection();
    const ActorAnimationItemData part = selected ? m_record.items[m_selected] : ActorAnimationItemData();
    write("node_info.txt_index", std::to_string(part.index));
    write("node_info.txt_type", std::to_string(part.type));
    write("node_info.txt_xpos", selected ? engine::format("%.2f", part.x) : "0");
    write("node_info.txt_ypos", selected ? engine::format("%.2f", part.y) : "0");
    write("node_info.txt_name", part.name);
    write("node_info.txt_item_id", selected ? part.itemId : "0");
}

} // namespace varn
