/*
 * Keeps timed sets of lines under the id of their source unit and redraws them on one canvas with
 * every tick. playTriggerLineInfo only files new sets; process ages them, removes those that are
 * spent and has draw paint the rest.
 */
#include "game/battleview/screen/BattleTriggerLine.h"

#include "game/battleview/actor/ActorManager.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/screen/MapSpot.h"
#include "game/config/ConfAniLine.h"

#include <battle_events.pb.h>

namespace varn {

using engine::Vec2;

namespace {

constexpr float kLineWidth = 3;

// A dead actor and a missing one both give null, so callers need a single test.
const FightActor* livingActor(const std::string& id)
{
    const FightActor* actor = ActorManager::Instance()->getActor(id);
    return actor && !actor->isDead() ? actor : nullptr;
}

} // namespace

void BattleTriggerLine::playTriggerLineInfo(const msg::SCTriggerLineInfo& message)
{
    const float cell = BattleMapManager::Instance()->getGridSize();
    for (const msg::DTriggerLineData& source : message.linedatas())
        for (const msg::DLineTargetData& wanted : source.targetdatas()) {
            const ConfAniLine* row = rowOf<ConfAniLine>(wanted.anisn());
            if (!row) continue;
            // The table's duration is in thousandths of the unit of dt: 1500 becomes 1.5.
            CliLineData lines{row->duration / 1000.0, {row->colorR, row->colorG, row->colorB, row->colorA}, row->isLinkedAfterDeath, {}};
            for (const msg::DLineUnitData& unit : wanted.unitdatas())
                lines.targets.try_emplace(
                    unit.id(), cellCentreOf(Vec2(static_cast<float>(unit.gridx()), static_cast<float>(unit.gridy())) * cell));
            m_lines[source.id()].push_back(std::move(lines));
        }
}

void BattleTriggerLine::process(float dt)
{
    m_canvas->clear();
    for (auto& [id, sets] : m_lines) {
        const FightActor* source = livingActor(id);
        for (CliLineData& lines : sets) lines.timeLeft -= dt;
        // Without a living source every set goes, so the loop below never runs with source null.
        std::erase_if(sets, [source](const CliLineData& lines) { return !source || lines.timeLeft <= 0; });
        std::set<std::string> drawn;
        for (CliLineData& lines : sets) draw(source->position(), lines, drawn);
    }
    // Empty sources are removed only now, because erasing from the map inside the loop above would
    // invalidate its iterator.
    std::erase_if(m_lines, [](const auto& entry) { return entry.second.empty(); });
}

void BattleTriggerLine::draw(const Vec2& from, CliLineData& lines, std::set<std::string>& drawn)
{
    // Sets with linkedAfterDeath keep dead targets, and their lines then end at the cell last
    // seen.
    if (!lines.linkedAfterDeath) std::erase_if(lines.targets, [](const auto& target) { return !livingActor(target.first); });
    for (auto& [id, lastSeen] : lines.targets) {
        const FightActor* target = livingActor(id);
        // Updated before the check for duplicates, so that a set whose line is not drawn still
        // knows the latest cell.
        if (target) lastSeen = cellCentreOf(target->getGridPos());
        if (!drawn.insert(id).second) continue;
        m_canvas->drawSegment(from, target ? target->position() + Vec2(0, target->getHeight()) : lastSeen, kLineWidth, lines.color);
    }
}

} // namespace varn
