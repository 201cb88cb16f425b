// What the editor's five panels share: a layout that slides in and out, a line for messages, the area of the preview,
// and the mark on what is not saved. A panel has no events: it looks at its fields every frame.
#pragma once

#include "engine/node/Layer.h"
#include "game/animation/editor/AEDataManager.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/node/DisplayUtil.h"

namespace engine {
class DrawNode;
}

namespace varn {

class AEPanel : public engine::Layer, public IProcess {
public:
    static constexpr engine::Vec2 kOutside{2000, 0};
    static void moveTo(engine::Node& node, const engine::Vec2& position);

    void process(float dt) final;

protected:
    // Of the fields against the record in edit.
    enum class EditStatus { Empty, Same, Differs };
    using Path = const std::string&;
    using TouchHandler = std::function<void(engine::Touch*)>;

    static constexpr float kShortMessage = 2, kLongMessage = 3; // seconds
    static constexpr const char* kNoId = "Id can't be null!";
    static constexpr const char* kWrongCondition = "Condition wrong!";
    static constexpr const char* kNotSaved = "Save File failed!";

    static AEDataManager& store() { return *AEDataManager::Instance(); }

    bool initPanel(const std::string& layout);
    // Of the record in edit; empty before the first.
    virtual const std::string& recordId() const = 0;
    virtual void refresh(float dt) = 0;
    void setErrorString(const std::string& text, float seconds = kLongMessage);

    // ---- The layout
    void click(Path path, std::function<void()> handler) const;
    // Does nothing while there is no record.
    void clickWithRecord(Path path, std::function<void()> handler) const;
    // Without the blanks around it.
    std::string field(Path path) const;
    std::string rawField(Path path) const;
    void write(Path path, const std::string& text) const { DisplayUtil::SetTextString(m_layout, path, text); }
    void enable(Path button, bool on) const { DisplayUtil::SetButtonEnabled(m_layout, button, on); }
    void mark(Path button, bool on) const { DisplayUtil::SetNodeVisible(m_layout, button + ".selected", on); }
    engine::Node* layout() const { return m_layout; }
    EditStatus statusOfId() const;
    // "btn_action0" and so on, for every action.
    static std::string actionButton(int action);
    void markAction(int action) const;

    // ---- The preview
    engine::Node& area() const { return *m_area; }
    void drawCross() const;
    engine::DrawNode* addDrawing() const;
    static void drawPolygon(engine::DrawNode& drawing, const std::vector<engine::Vec2>& points);
    // Clockwise from up, around the area's origin.
    float angleOf(const engine::Touch* touch) const;
    // A touch that `began` takes goes to nobody else.
    static void listenToTouches(engine::Node& node, std::function<bool(engine::Touch*)> began, TouchHandler moved, TouchHandler ended = {},
                                TouchHandler cancelled = {});
    void listenToKeys(std::function<void(engine::Key)> pressed, std::function<void(engine::Key)> released);
    // One point in the direction of an arrow key; none for another key.
    static engine::Vec2 stepOf(engine::Key key);

    // ---- Saving
    bool isUnsaved() const { return m_unsaved; }
    void setUnsaved(bool unsaved);
    template <class Record>
    void save(const Record& record)
    {
        if (store().save(record)) setUnsaved(false);
        else setErrorString(kNotSaved);
    }

private:
    engine::RefPtr<engine::Node> m_layout, m_area;
    float m_messageLeft = 0;
    bool m_unsaved = false;
};

} // namespace varn
