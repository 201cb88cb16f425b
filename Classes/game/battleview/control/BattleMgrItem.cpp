/*
 * Starts, ends and clears away a battle's screen together with what drives it: FightServer for a
 * live battle, FightReporter for a replay. The factory picks the variant, and the base class holds
 * the screen weakly, passes ticks on to it and remembers its module type for removal. In a live
 * battle end() reports through the server object, awaitResult() offers a way out while no result
 * has come, and doResult() closes the record and opens the result panel. Once m_hasResult is set,
 * these three do nothing more.
 */
#include "game/battleview/control/BattleMgrItem.h"

#include "game/battle/input/BattleInfo.h"
#include "game/battle/input/BattleResultInfo.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/control/BattleExit.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/hud/BattleFaceItem.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "game/battleview/record/FightReporter.h"
#include "game/battleview/record/MessageBounds.h"
#include "game/battleview/result/BattleResultModule.h"
#include "game/battleview/screen/BattleModule.h"
#include "game/config/ModuleId.h"
#include "game/core/config/GameConfig.h"
#include "game/core/config/LangManager.h"
#include "game/net/Deeds.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/dialogs/UnreadMessages.h"

#include <battle.fwd.h>
#include <battle.pb.h>

namespace varn {

namespace {

// Both flags only go from false to true, so an item serves a single battle and cannot be started
// afresh.
class BattleMgrClientItem : public BattleMgrItem {
public:
    bool start(ByteArray*, const msg::SCBattleInfo* message) override
    {
        if (!message || !MessageBounds::entriesOf(*message, 0, MessageBounds::kMostInInput)) return false;
        const BattleInfo& info = *BattleManager::Instance()->getBaseInfo();
        // The order matters: the battle begins only when a screen is there to show it. If begin()
        // then refuses, the screen is still up and remove() has to take it down.
        return info.isPlayable() && showScreen(screenOf(info)) && FightServer::OriInstance()->begin(info, *message);
    }

    void end(int retTag) override
    {
        if (m_hasResult) return;
        if (BattleFaceItem* display = face()) display->setUploadVisible(true);
        if (FightServer* server = FightServer::Instance()) server->sendBattleEndMesage(retTag);
    }

    void remove() override
    {
        if (FightServer* server = FightServer::Instance()) server->remove();
        removeScreen();
    }

    void doResult(const msg::SCBattleResult& result) override
    {
        // A second one would be laid over the first.
        if (std::exchange(m_hasResult, true)) return;
        FightServer::OriInstance()->end(0); // unless it has ended: the server's word counts
        // The record takes a copy with a time of its own; the panel below reads the message as it
        // came.
        finishRecord(result);
        BattleResultInfo info;
        info.initResultInfo(result);
        if (auto* panel = dynamic_cast<BattleResultModule*>(ModuleManager::Instance()->showModule(ModuleId::BattleResult)))
            panel->updateView(info);
    }

    // The server may refuse the report, or take it in without a word. Then the player need not wait, though a late result
    // is still shown.
    void awaitResult() override
    {
        // Runs each tick, so the flag is tested last: while the request is still under way it
        // stays false and the next tick asks again. Once set, it keeps the offer from being added
        // twice.
        if (m_hasResult || isUnderWay(MsgId::CSBattleResult) || std::exchange(m_offersExit, true)) return;
        // The dialog can outlive the battle, so its callbacks hold the display weakly and find
        // null once it is gone.
        const engine::WeakPtr<engine::Node> display = face();
        const LangManager& texts = *LangManager::Instance();
        UnreadMessages::Instance()->add(
            {texts.getStr("tip_title"), texts.getStr("battle_upload_tip"), texts.getStr("exit_playback"),
             [display] {
                 if (display) leaveBattle(*display, BattleExit::FromResult);
             },
             [display] { return display && !ModuleManager::Instance()->isModuleShow(ModuleId::BattleResult); }});
    }

    bool isFought() const override { return !m_hasResult && screen() && screen()->isTouchOn(); }
    bool isOver() const override { return m_hasResult; }

private:
    BattleModule* screen() const { return dynamic_cast<BattleModule*>(getModule()); }
    BattleFaceItem* face() const { return screen() ? screen()->getFaceItem() : nullptr; }

    // The battle type goes before the place: an NpcAttack battle at sea still gets NpcBattle, not
    // SeaBattle.
    static ModuleType screenOf(const BattleInfo& info)
    {
        if (info.battleType == BattleType::NpcAttack) return ModuleId::NpcBattle;
        if (info.battleType == BattleType::Boss) return ModuleId::BossBattle;
        return info.isInSeaBattle() ? ModuleId::SeaBattle : ModuleId::Battle;
    }

    static void finishRecord(msg::SCBattleResult result)
    {
        constexpr float kLastLook = 2; // seconds for which a replay shows the end
        FightReportBuilder* writer = FightReportBuilder::Instance();
        // The result is the last message of the record, set 2 seconds after the present: at 90 it
        // is stamped 92, and the replay runs on until then.
        result.set_timestamp(FightServer::OriInstance()->getTime() + kLastLook);
        writer->addMessage(result.timestamp(), MsgId::SCBattleResult, result);
        // The report is generated after the result has been added, so that it contains it, and
        // sent before the writer stops.
        writer->generateReport();
        if (result.uploadreport() && !GameConfig::Instance()->isGod()) writer->sendToServer();
        writer->stop();
    }

    bool m_hasResult = false;
    bool m_offersExit = false;
};

// Keeps the base class's answers for the rest: a replay ignores results, never counts as fought
// and is over from the outset.
class BattleMgrReportItem : public BattleMgrItem {
public:
    bool start(ByteArray* record, const msg::SCBattleInfo*) override
    {
        // The record must not be null. One that the reporter refuses opens no screen.
        return FightReporter::OriInstance()->begin(*record) && showScreen(ModuleId::BattleReport);
    }
    void end(int retTag) override { FightReporter::OriInstance()->end(retTag); }
    void remove() override
    {
        FightReporter::OriInstance()->remove();
        removeScreen();
    }
};

} // namespace

void BattleMgrItem::process(float dt)
{
    if (BattleScreen* screen = getModule()) screen->process(dt);
}

BattleScreen* BattleMgrItem::getModule() const { return m_screen && !m_screen->hasLeft() ? m_screen.get() : nullptr; }

bool BattleMgrItem::showScreen(int32_t moduleType)
{
    // Noted before the screen is asked for, so that removeScreen() can undo even a failed attempt.
    m_moduleType = moduleType;
    m_screen = dynamic_cast<BattleScreen*>(ModuleManager::Instance()->showModule(moduleType));
    if (BattleScreen* screen = getModule()) screen->initBattleInfo(*BattleManager::Instance()->getBaseInfo());
    // Asked anew, since the screen may have left while it was being set up.
    return getModule() != nullptr;
}

// Also when the screen could not be made: asking for it has hidden the city.
void BattleMgrItem::removeScreen()
{
    // Zero means that no screen was ever asked for.
    if (m_moduleType != 0) ModuleManager::Instance()->removeModule(m_moduleType);
}

// Null for a kind other than these two, so the caller has to check.
std::shared_ptr<BattleMgrItem> BattleMgrItemFactory::getItem(EBattleType kind)
{
    if (kind == EBattleType::Client) return std::make_shared<BattleMgrClientItem>();
    if (kind == EBattleType::Replay) return std::make_shared<BattleMgrReportItem>();
    return nullptr;
}

} // namespace varn
