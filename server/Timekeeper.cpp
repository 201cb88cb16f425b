/*
 * Sends the server's time to one client. answer reacts to a question in the manner of the
 * configured gateway; tick sends the time at intervals and also delivers the answers that
 * Gateway::Slow has put off in m_late.
 */
#include "server/Timekeeper.h"

#include "server/Reply.h"

#include <session.pb.h>

namespace server {

namespace {

// A game that was put away learns from the time how old the words before it are.
constexpr int64_t kTellsEvery = 5'000;

constexpr int64_t kSecond = 1'000, kTogether = 100, kHalt = 500;

msg::SCServerTime wordOf(int64_t time)
{
    msg::SCServerTime word;
    word.set_time(time);
    return word;
}

} // namespace

bool Timekeeper::happens(int oneIn) { return m_client.world.chance() % static_cast<unsigned>(oneIn) == 0; }

void Timekeeper::answer()
{
    const int64_t now = m_client.world.now();
    switch (m_client.world.options.behaviour.gateway) {
    case Gateway::None:
    case Gateway::Talkative: return tell();
    case Gateway::Forgetful: return happens(8) ? void() : tell();
    // About half of the questions are put off; tick answers them later with the time at which they
    // were asked.
    case Gateway::Slow: return happens(2) ? m_late.push_back(now) : tell();
    case Gateway::Hasty: return tellAhead(now);
    case Gateway::Thrifty: return answerAtMost(1, kTogether);
    case Gateway::Strict: return answerAtMost(10, kSecond);
    case Gateway::Halting:
        if (happens(4)) m_haltsUntil = now + kHalt;
        return tell();
    }
}

void Timekeeper::answerAtMost(size_t questions, int64_t milliseconds)
{
    const int64_t now = m_client.world.now();
    // At one answer in 100 milliseconds, an answer at 1000 bars a question at 1099 but not one at
    // 1100. A refused question leaves no entry and so does not prolong the wait.
    std::erase_if(m_lately, [&](int64_t answered) { return now - answered >= milliseconds; });
    if (m_lately.size() >= questions) return;
    m_lately.push_back(now);
    tell();
}

void Timekeeper::tell() { m_client.send(wordOf(m_client.world.now())); }

void Timekeeper::tellAhead(int64_t time)
{
    const msg::SCServerTime word = wordOf(time);
    // This goes to the stream directly, so the silent option is tested here.
    if (!m_client.world.options.behaviour.silent)
        m_client.stream.sendAhead(idOf(word.GetDescriptor()), word.SerializeAsString(), m_client.world.now());
}

void Timekeeper::tick()
{
    const int64_t now = m_client.world.now();
    const Behaviour& behaviour = m_client.world.options.behaviour;
    // The oldest stands in front, so the loop may stop at the first that is not ripe. With a delay
    // of 200, a question from 10000 is answered from 11200 on.
    for (; !m_late.empty() && m_late.front() + behaviour.delay + kSecond <= now; m_late.pop_front()) tellAhead(m_late.front());
    if (!m_client.playerId || now - m_client.lastTime < (behaviour.gateway == Gateway::Talkative ? kSecond : kTellsEvery)) return;
    m_client.lastTime = now;
    tell();
}

bool Timekeeper::isHalting() const { return m_client.world.now() < m_haltsUntil; }

} // namespace server
