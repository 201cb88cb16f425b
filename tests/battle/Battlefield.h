// A battle without a screen: stands in for the controller, and hands every message to the real record writer.
// For tests and measures; it needs the tables, the bus and the processes.
#pragma once

#include "game/battle/input/BattleConfProxy2Lua.h"
#include "game/battle/input/BattleDefUtil.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "game/core/script/LuaEntry.h"

#include <battle.pb.h>

#include <functional>

namespace test {

// Their modules can be required afterwards; nothing of them runs.
inline void loadContentScripts()
{
    for (const char* archive : {"common.data", "main.data"}) varn::CppFuncList::loadChunksZip(archive);
}

class Battlefield : public varn::BattleHost, varn::BattleRecorder {
public:
    // Removes the battle before. The same seed, which is not 0, gives the same battle.
    bool begin(const varn::msg::SCBattleInfo& input, uint32_t seed = 1)
    {
        server.remove();
        varn::BattleDefUtil::resetStringID();
        varn::CalculateUtil::RandomInt(0, 1, seed);
        map.init(input.stageid());
        proxy.init(varn::EBattleType::Client, &input);
        return server.begin(varn::BattleInfo(input), input);
    }
    bool ended() const { return server.getState() == varn::FightServer::State::Ended; }

    float getSpeed() const override { return speed; }
    varn::BattlePause& pause() override { return held; }

    float speed = 1;
    varn::BattlePause held;
    std::function<void(float time, int id, const google::protobuf::Message& message)> onRecord;
    varn::BattleMapManager map;
    varn::BattleConfProxy2Lua proxy;
    varn::FightReportBuilder writer;
    varn::FightServer server{*this, *this};

private:
    void start(int64_t battleId) override { writer.start(battleId); }
    void addMessage(float time, int id, const google::protobuf::Message& message) override
    {
        writer.addMessage(time, id, message);
        if (onRecord) onRecord(time, id, message);
    }
};

} // namespace test
