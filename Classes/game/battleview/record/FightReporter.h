// Plays a battle record (RecordFormat.h): as its clock advances, each message takes the road that it took in the
// live battle. It reads one message ahead, which the controller's queue holds back until its time.
//
// Records come from other players. The form of one, its battle and its beginning are checked before anything is played;
// of its messages only those reach their handlers that a battle could have sent (MessageBounds.h).
#pragma once

#include "game/battle/server/BattleHost.h"
#include "game/core/base/Singleton.h"
#include "game/core/event/ProcessManager.h"

#include <memory>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

class ByteArray;

// The controller, as a replay needs it.
class ReplayHost : public BattleHost {
public:
    virtual void initBattleInfo(const msg::SCBattleInfo& info) = 0;
};

class FightReporter : public Singleton<FightReporter>, public IProcess {
public:
    enum class State { Idle, Playing, Ended };

    explicit FightReporter(ReplayHost& host);
    ~FightReporter() override;
    // Null while no replay is loaded.
    static FightReporter* Instance();
    static FightReporter* OriInstance() { return Singleton::Instance(); }

    // False, and the host hears nothing, for a record that is broken or holds no playable battle, and while another is loaded.
    bool begin(const ByteArray& record);
    void process(float dt) override;
    // The battle is over; what follows in the record, its result, is still played.
    void end(int retTag);
    void remove();

    State getState() const { return m_state; }
    float getTime() const { return m_clock; }

private:
    struct Record;

    ReplayHost& m_host;
    State m_state = State::Idle;
    float m_clock = 0;
    float m_readTime = 0;
    size_t m_next = 0;
    std::shared_ptr<const Record> m_record; // held by process() too, since a message may end the replay
};

} // namespace varn
