// Writes the record of the running battle (RecordFormat.h), and holds it until the next one starts.
#pragma once

#include "game/battle/server/BattleHost.h"
#include "game/core/base/ByteArray.h"
#include "game/core/base/Singleton.h"

#include <vector>

namespace varn::msg {
class SCBattleSkillUse;
class SCBattleSkillUseRequest;
} // namespace varn::msg

namespace varn {

class FightReportBuilder : public Singleton<FightReportBuilder>, public BattleRecorder {
public:
    FightReportBuilder();
    ~FightReportBuilder() override;

    void start(int64_t battleId) override;
    // Does nothing before start() and after stop().
    void addMessage(float time, int id, const google::protobuf::Message& message) override;
    void stop() { m_recording = false; }

    // Completes and packs the record, once. The other two do so first.
    void generateReport();
    void sendToServer();
    // As "<battle id>.br", beside "battle_report/not_delete.br".
    void saveToLocal();

    bool hasRecord() const { return m_record.size() > 0; }
    ByteArray& getRecord() { return m_record; }

private:
    // A skill that is steered, with all that was done to it so far.
    struct FRSkillMessage;

    void keepSkillUse(float time, const msg::SCBattleSkillUse& use);
    void addOperation(const msg::SCBattleSkillUseRequest& request);
    void writeHeader(uint32_t sectionEnd);
    // Ends the entry that began at `begin` with the message, and puts its length in front.
    void finishEntry(size_t begin, const google::protobuf::Message& message);

    int64_t m_battleId = 0;
    bool m_recording = false;
    bool m_generated = true;
    float m_lastTime = 0;
    int32_t m_messageCount = 0;
    std::string m_raw;
    ByteArray m_record;
    std::vector<FRSkillMessage> m_kept;
};

} // namespace varn
