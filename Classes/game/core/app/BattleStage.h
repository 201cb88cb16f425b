// Where battles are shown, for the rooms above the screens: the scripts, the network, the module manager.
#pragma once

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

class ByteArray;

class BattleStage {
public:
    // The newest one; null while there is none.
    static BattleStage* current() { return s_current; }

    // A battle that the server has begun. The player fights the one that he is in to its end first.
    virtual void fight(const msg::SCBattleInfo& info) = 0;
    virtual void removeBattle() = 0;
    // A record that the server sends. One that comes late does not end the battle that the player has begun meanwhile.
    virtual void playServerReport(ByteArray& record) = 0;

protected:
    BattleStage() : m_earlier(s_current) { s_current = this; }
    BattleStage(const BattleStage&) = delete;
    BattleStage& operator=(const BattleStage&) = delete;
    virtual ~BattleStage()
    {
        BattleStage** link = &s_current;
        while (*link != this) link = &(*link)->m_earlier;
        *link = m_earlier;
    }

private:
    BattleStage* m_earlier;
    static inline BattleStage* s_current = nullptr;
};

} // namespace varn
