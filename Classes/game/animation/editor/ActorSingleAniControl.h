// The editor's panel for the points on a sequence: muzzles, and places for other parts. A point is added at the origin,
// and moved with the mouse or the arrow keys.
#pragma once

#include "game/animation/editor/AEDirectionPanel.h"

#include <map>

namespace engine {
class Label;
class Sprite;
}

namespace varn {

// The marker of one point; it stands where the point is.
class BindPointView : public engine::Node {
public:
    ENGINE_CREATE(BindPointView)
    bool init(int number);
    void setData(const BindPointData& point);
    BindPointData getData() const { return {m_type, position().x, position().y}; }
    void setSelected(bool selected);
    bool contains(engine::Touch* touch) const;

private:
    int32_t m_type = 0;
    engine::RefPtr<engine::Sprite> m_sprite;
    engine::RefPtr<engine::Label> m_typeLabel;
};

class ActorSingleAniControl : public AEDirectionPanel {
public:
    bool init() override;

private:
    const std::string& recordId() const override { return m_record.id; }
    bool differsFromStore() const override { return store().isUnsaved(m_record); }
    EditStatus checkEditData() const override;
    void resetBtns(EditStatus status) override;
    void dataToEdit() override;
    void onEditOk() override;
    void onSaveData() override { save(m_record); }
    std::optional<int> generate(const std::string& idFormat, int mode) override;
    bool hasSelection() const override { return m_markers.contains(m_selected); }
    void nudge(const engine::Vec2& step) override { moveSelected(m_markers.at(m_selected)->position() + step); }

    void dataToShow();
    void onBindPointSet(int32_t type);
    void onAdd();
    void onRemove();
    void addMarker(const BindPointData& point);
    bool onEditTouchBegan(engine::Touch* touch);
    void selectFirepoint(int number);
    void moveSelected(const engine::Vec2& position);
    // From the markers to the record, and on to the texts.
    void updateFPDAtas();
    void fpDataToEdit();

    ActorSingleAnimationData m_record;
    std::map<int, engine::RefPtr<BindPointView>> m_markers; // by their numbers, from 1
    int m_lastNumber = 0;
    int m_selected = 0;
    int32_t m_type = 0; // of the next point; 0 = not chosen yet
    engine::Vec2 m_dragOffset;
};

} // namespace varn
