// What the live battle screen asks of the tutorial. Who implements it is heard for as long as he lives.
#pragma once

namespace varn {

class BattleGuide {
public:
    // Null while there is none.
    static const BattleGuide* current() { return s_current; }
    // The step that is shown allows nothing on the battlefield but what it does itself.
    virtual bool locksBattlefield() const = 0;

protected:
    BattleGuide() { s_current = this; }
    virtual ~BattleGuide()
    {
        if (s_current == this) s_current = nullptr;
    }

private:
    static inline const BattleGuide* s_current = nullptr;
};

} // namespace varn
