// What the league's lists hold. Each record has a copy of its own, so that a row outlives the model's entry.
#pragma once

#include <memory>
#include <string>

namespace varn::msg {
class DLeague;
class DLeagueMember;
class DLeagueMessage;
} // namespace varn::msg

namespace varn {

// A copy is never changed, only replaced; so records may share it.
template <class Message>
class GuildRecord {
public:
    GuildRecord() = default;
    explicit GuildRecord(const Message& source) { setData(&source); }
    // Null changes nothing, except that there is an empty copy where there was none.
    void setData(const Message* source)
    {
        if (source) m_copy = std::make_shared<const Message>(*source);
        else if (!m_copy) m_copy = std::make_shared<const Message>();
    }
    const Message* getData() const { return m_copy.get(); }
    int64_t id() const { return m_copy ? m_copy->id() : 0; }

private:
    std::shared_ptr<const Message> m_copy;
};

using GuildData = GuildRecord<msg::DLeague>;
using GuildMessagerData = GuildRecord<msg::DLeagueMessage>;

// Also of players who are no members: their "exploit" is the id of the league that belongs to them.
struct GuildMemberData : GuildRecord<msg::DLeagueMember> {
    using GuildRecord::GuildRecord;
    std::string leagueName; // of a player who was found
};

} // namespace varn
