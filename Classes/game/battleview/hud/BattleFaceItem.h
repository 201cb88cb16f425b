// The heads-up display of a live battle, as its screen and the tutorial use it. By itself it shows the time that is left,
// and that the result is on its way; each kind of battle adds its own.
#pragma once

#include "game/battleview/hud/BattleFaceBase.h"
#include "game/ui/touch/TapGuard.h"

namespace varn {

class BattleInfo;
class BattleSkillItem;
class BattleTroopItem;

class BattleFaceItem : public BattleFaceBase {
public:
    // Once, when it is on the stage.
    virtual void updateUI(const BattleInfo& info) = 0;
    // In battle time.
    void process(float dt);
    void fadeOut() { setVisible(false); }
    void fadeIn() { setVisible(!m_hiddenByResult); }
    void setUploadVisible(bool shown) { root().visible("txt_uploading", shown); }
    // It takes two presses; the first one only changes its button.
    enum class AskedBy { Nobody, Tap, Key };
    void askToGiveUp(AskedBy by);
    // Whether a tap had asked.
    bool takeBackTap();
    virtual void setEnableTouch(bool) {}
    virtual void doUnlockBeach() {}

    // For the tutorial. A button that is selected stays so.
    virtual void doSkillClick(int) {}
    virtual void doSkillTypeClick(int32_t) {}
    virtual void doTroopClick(int) {}
    virtual BattleSkillItem* getSkillItem(int32_t) const { return nullptr; }
    virtual BattleTroopItem* getFirstBattleTroopItem() const { return nullptr; }
    virtual engine::Node* getGroupNode(int32_t) { return nullptr; }

protected:
    bool initFace(const std::string& layout, const std::string& timeCaption);
    virtual void giveUp() = 0;
    void showPercent(const std::string& path, int32_t percent) { root().plain(path, engine::format("%d%%", percent)); }

    TapGuard m_taps; // of the retreat's button

private:
    void setAsked(AskedBy by);

    int32_t m_shownSeconds = 0;
    bool m_hiddenByResult = false;
    AskedBy m_asked = AskedBy::Nobody;
    // How the retreat's button looks while it asks; then, how it looks else.
    std::array<std::string, 3> m_otherPictures{"btn_red_normal.png", "btn_red_down.png"};
    std::string m_otherTitle;
};

class BattleFaceItemFactory {
public:
    // By the screen's module type; null when its layout cannot be used.
    static BattleFaceItem* getFace(int32_t moduleType);
};

} // namespace varn
