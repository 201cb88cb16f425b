// The half of a running battle that depends on its kind: a live battle has the battle server behind its screen,
// a replay the record player.
#pragma once

#include "engine/base/Object.h"
#include "game/battle/input/BattleTypes.h"

#include <memory>

namespace varn::msg {
class SCBattleInfo;
class SCBattleResult;
} // namespace varn::msg

namespace varn {

class BattleScreen;
class ByteArray;

class BattleMgrItem {
public:
    virtual ~BattleMgrItem() = default;
    // False when the battle cannot be shown.
    virtual bool start(ByteArray* record, const msg::SCBattleInfo* info) = 0;
    virtual void end(int retTag) = 0;
    virtual void remove() = 0;
    virtual void doResult(const msg::SCBattleResult&) {}
    // Each tick after the battle's end, until its result has been played.
    virtual void awaitResult() {}
    // What the player does in it would be lost.
    virtual bool isFought() const { return false; }
    // He waits for nothing more of it.
    virtual bool isOver() const { return true; }
    void process(float dt);
    // Null once the screen has left, which it may do first: when another view opens.
    BattleScreen* getModule() const;

protected:
    bool showScreen(int32_t moduleType);
    void removeScreen();

private:
    engine::WeakPtr<BattleScreen> m_screen;
    int32_t m_moduleType = 0;
};

class BattleMgrItemFactory {
public:
    static std::shared_ptr<BattleMgrItem> getItem(EBattleType kind);
};

} // namespace varn
