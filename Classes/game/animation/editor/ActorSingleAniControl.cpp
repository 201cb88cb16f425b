/*
 * Lets points be set on the preview of a sequence and keeps them in a record. While points are
 * edited the markers lead: adding, removing or moving one changes m_markers, updateFPDAtas
 * rebuilds the record's points from them, and fpDataToEdit refreshes the texts. Loading goes the
 * other way: onEditOk checks a candidate and makes it the record, and dataToShow builds new
 * markers from that. The selection is a marker's number, so it lapses by itself when that marker
 * leaves the map.
 */
#include "game/animation/editor/ActorSingleAniControl.h"

#include "engine/base/Format.h"
#include "engine/node/Sprite.h"
#include "engine/text/Label.h"

#include <algorithm>

namespace varn {

using engine::Touch;

namespace {

// init gives each row a click handler and onBindPointSet marks the row of the chosen type, so a
// further type needs a row here and a button of that name in the layout.
constexpr std::pair<const char*, int32_t> kTypeButtons[] = {
    // button, type of point
    {"btn_fire1", PointType::fire1},           {"btn_fire2", PointType::fire2},
    {"btn_p_front", PointType::p_front},       {"btn_p_back", PointType::p_back},
    {"btn_s_front", PointType::s_front},       {"btn_s_back", PointType::s_back},
    {"btn_bind_point", PointType::bind_point}, {"btn_child_act_point", PointType::child_act_point},
};

} // namespace

// ---- One point

bool BindPointView::init(int number)
{
    m_sprite = engine::Sprite::create();
    addChild(m_sprite);
    m_typeLabel = engine::Label::create("", "arial", 15.0f);
    m_typeLabel->setColor({255, 0, 0});
    m_typeLabel->setPosition(30, 30);
    addChild(m_typeLabel);
    engine::Label* numberLabel = engine::Label::create(std::to_string(number), "arial", 30.0f);
    numberLabel->setPosition(15, 15);
    m_sprite->addChild(numberLabel);
    return true;
}

void BindPointView::setData(const BindPointData& point)
{
    constexpr int kPictures = 4;
    m_type = point.type;
    // Widened to 64 bits because abs of the smallest int32_t would overflow. The pictures repeat
    // every four types, whatever the sign: 5 gives (5 - 1) % 4 + 1 = 1, and -6 gives 2.
    DisplayUtil::SetSpriteImg(m_sprite, engine::format("firepoint%d.png", (std::abs(int64_t{m_type}) - 1) % kPictures + 1));
    m_typeLabel->setText(std::to_string(m_type));
    // The node's position is the one place where the coordinates are held. getData reads them back
    // from it, so moving the marker moves the point.
    setPosition(point.x, point.y);
}

void BindPointView::setSelected(bool selected) { m_sprite->setOpacity(selected ? 180 : 255); }
bool BindPointView::contains(Touch* touch) const { return DisplayUtil::CheckTouchOnNode(touch, m_sprite); }

// ---- The panel

bool ActorSingleAniControl::init()
{
    if (!initPanel("csd/ani/ActorSingleAniControl.csb")) return false;
    click("btn_add", [this] { onAdd(); });
    click("btn_remove", [this] { onRemove(); });
    for (const auto& [button, type] : kTypeButtons) click(button, [this, type] { onBindPointSet(type); });
    // Zero stands for no choice, and onAdd refuses it until a type button has been clicked.
    onBindPointSet(0);
    listenToTouches(
        area(), [this](Touch* touch) { return onEditTouchBegan(touch); },
        [this](Touch* touch) { moveSelected(touch->location() + m_dragOffset); });
    fpDataToEdit();
    return true;
}

// The sequence field counts only once the id matches. The points are not compared, since they are
// not typed but change the record directly.
AEPanel::EditStatus ActorSingleAniControl::checkEditData() const
{
    const EditStatus status = statusOfId();
    return status == EditStatus::Same && field("txt_aniId") != m_record.faId ? EditStatus::Differs : status;
}

void ActorSingleAniControl::resetBtns(EditStatus status)
{
    AEDirectionPanel::resetBtns(status);
    // A point can be added only while the fields match the record. Otherwise it would go to a
    // record that the next onEditOk replaces.
    enable("btn_add", status == EditStatus::Same);
}

void ActorSingleAniControl::dataToEdit()
{
    write("txt_id", m_record.id);
    write("txt_aniId", m_record.faId);
}

// Another id loads its record, or begins one on the sequence of the same name. The same id begins anew, on the typed
// sequence and without points.
void ActorSingleAniControl::onEditOk()
{
    const std::string id = field("txt_id");
    if (id.empty()) return setErrorString(kNoId, kShortMessage);
    // Must come before the field is read below, so that a new id starts with the sequence named
    // like itself.
    if (id != m_record.id) write("txt_aniId", id);
    // The checks work on a copy, so a refusal leaves the record, the markers and the preview as
    // they were.
    ActorSingleAnimationData candidate;
    candidate.id = id;
    candidate.faId = field("txt_aniId");
    if (id != m_record.id) store().getASAData(id, candidate);
    if (candidate.faId.empty()) return setErrorString("FA id can't be null!", kShortMessage);
    if (!AEDataManager::isFAFileExist(candidate.faId)) return setErrorString("FA not exist!", kShortMessage);
    setErrorString({});
    m_record = candidate;
    dataToEdit();
    dataToShow();
}

void ActorSingleAniControl::dataToShow()
{
    // The map is emptied before the markers go. The new ones get higher numbers, so an old
    // selection cannot fall on one of them.
    for (const auto& [number, marker] : std::exchange(m_markers, {})) marker->removeFromParent();
    FrameAnimationData sequence;
    store().getFAData(m_record.faId, sequence);
    showPreview(sequence);
    for (const BindPointData& point : m_record.points) addMarker(point);
    fpDataToEdit();
}

void ActorSingleAniControl::onBindPointSet(int32_t chosen)
{
    m_type = chosen;
    write("txt_type", std::to_string(chosen));
    for (const auto& [button, type] : kTypeButtons) mark(button, type == chosen);
}

// Leaves the record alone: dataToShow draws points that are already in it, while onAdd calls
// updateFPDAtas afterwards. Numbers grow and are not used again, and 0 is never given out.
void ActorSingleAniControl::addMarker(const BindPointData& point)
{
    BindPointView* marker = BindPointView::create(++m_lastNumber);
    marker->setData(point);
    m_markers[m_lastNumber] = marker;
    area().addChild(marker, point.type);
}

void ActorSingleAniControl::onAdd()
{
    if (m_type == 0) return setErrorString("BindPoint is not allowed", kShortMessage);
    addMarker({m_type, 0, 0});
    updateFPDAtas();
    setErrorString({});
}

void ActorSingleAniControl::onRemove()
{
    if (!hasSelection()) return;
    // The extracted entry holds its reference until the statement ends, so the marker outlives its
    // removal from the parent. m_selected then matches no entry, which clears the selection.
    m_markers.extract(m_selected).mapped()->removeFromParent();
    updateFPDAtas();
}

bool ActorSingleAniControl::onEditTouchBegan(Touch* touch)
{
    const auto hit = std::find_if(m_markers.begin(), m_markers.end(), [touch](const auto& entry) { return entry.second->contains(touch); });
    // The search runs by rising number, so where markers overlap the oldest wins. A miss selects
    // 0, which is no marker's number.
    selectFirepoint(hit == m_markers.end() ? 0 : hit->first);
    // Keeps the marker from jumping to the pointer. With the marker at (50, 40) and the touch at
    // (45, 38) the offset is (5, 2), so a move to (60, 60) puts the marker at (65, 62).
    if (hasSelection()) m_dragOffset = hit->second->position() - touch->location();
    return hasSelection();
}

void ActorSingleAniControl::selectFirepoint(int selected)
{
    m_selected = selected;
    for (const auto& [number, marker] : m_markers) marker->setSelected(number == selected);
    fpDataToEdit();
}

void ActorSingleAniControl::moveSelected(const engine::Vec2& position)
{
    // The marker may be gone while a drag still goes on, and at() would throw.
    if (!hasSelection()) return;
    m_markers.at(m_selected)->setPosition(position);
    updateFPDAtas();
}

// The points are stored in the order of the markers' numbers. dataToShow numbers them in the
// record's order, so that order survives loading and editing.
void ActorSingleAniControl::updateFPDAtas()
{
    m_record.points.clear();
    for (const auto& [number, marker] : m_markers) m_record.points.push_back(marker->getData());
    fpDataToEdit();
}

// The count comes from the record but the chosen point from its marker, so the record must be
// brought up to date before this is called.
void ActorSingleAniControl::fpDataToEdit()
{
    const bool selected = hasSelection();
    const BindPointData point = selected ? m_markers.at(m_selected)->getData() : BindPointData();
    DisplayUtil::SetNodeVisible(layout(), "btn_remove", selected);
    write("txt_firepoint_count", std::to_string(m_record.points.size()));
    write("txt_fp_type", std::to_string(point.type));
    write("txt_fp_posx", selected ? engine::format("%.3f", point.x) : "0");
    write("txt_fp_posy", selected ? engine::format("%.3f", point.y) : "0");
}

std::optional<int> ActorSingleAniControl::generate(const std::string& idFormat, int mode)
{
    return store().autoGenActorASAData(idFormat, idFormat, mode, m_record);
}

} // namespace varn
