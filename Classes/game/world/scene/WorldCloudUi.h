// A cloud over a part of the world map that the player has not explored. It bears a prompt when his radar reaches it and
// no cloud before it needs less, and a lock when the radar is one level short. A tap asks the world's overlay for the
// menu of either; a prompt's cloud pulses while its menu is open. It belongs to the map and is no node.
#pragma once

#include "engine/node/Node.h"
#include "game/core/event/ResponderManager.h"

namespace varn {

class ConfCloud;

class WorldCloudUi : public engine::ScriptObject, public IResponder {
public:
    // The row may be null.
    void setData(engine::Node* node, const ConfCloud* row);
    engine::Node* getNode() const { return m_node; }
    const ConfCloud* getConf() const { return m_row; }
    // Gone, or going.
    bool isHide() const { return m_fading || (m_node && !m_node->isVisible()); }

    virtual void show();
    virtual void updateView();
    virtual void hide(bool fade);
    // For the scripts' views.
    virtual void fadeOut() {}
    void initLockNode();
    void onBtnShow(engine::Node* sender);

    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

private:
    enum class Reach { TooFar, OneLevelShort, NotInTurn, Open };

    Reach reach() const;
    void showMark(bool prompt);
    void setBlinking(bool blinking);

    engine::WeakPtr<engine::Node> m_node, m_lock;
    const ConfCloud* m_row = nullptr;
    bool m_fading = false;
    bool m_blinking = false;
};

} // namespace varn
