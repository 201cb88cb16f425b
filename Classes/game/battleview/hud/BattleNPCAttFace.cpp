#include "game/battleview/hud/BattleNPCAttFace.h"

#include "game/battle/input/BattleInfo.h"
#include "game/battle/server/BattleRealTimeData.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/BattleViewEvents.h"

namespace varn {

namespace {

constexpr int kTargets = 3;
constexpr int32_t kGivenUp = 1; // how the battle has ended

// Answers its width.
float fillBuffItem(const PanelPart& item, const BattleNpcAttBuffInfo& buff)
{
    item.image("img_2", buff.baseBoard);
    item.visible("img_2.panel_clip.img_1", !buff.icon.empty());
    if (!buff.icon.empty()) item.image("img_2.panel_clip.img_1", buff.icon);
    item.plain("txt_1", engine::format("+%.0f%%", std::trunc(buff.value.getVal())));
    const engine::Node* board = item.node("img_2");
    return board ? board->contentSize().width : 0;
}

} // namespace

bool BattleNPCAttFace::init()
{
    if (!initFace("csd/battle/battle_defence_view", "txt_descend")) return false;
    const PanelPart targets = root().part("node_target.img_tarbg");
    targets.text("txt_tartitle", "battledefence_tartitle");
    for (int i = 1; i <= kTargets; ++i) targets.text(engine::format("txt_tag%d", i), engine::format("battledefence_tar%d", i));
    root().title("btn_close", "battledefence_btncancel");
    root().click("btn_close", &BattleNPCAttFace::giveUp);
    m_events.listen(Event::BattleProgress, [this](const BattleRealTimeData* data) { showPercent("txt_count", data->percent); });
    m_events.listen(Event::WaveChanged, this, &BattleNPCAttFace::showWave);
    return true;
}

void BattleNPCAttFace::giveUp()
{
    if (FightServer* server = FightServer::Instance()) server->end(kGivenUp);
}

void BattleNPCAttFace::updateUI(const BattleInfo& info)
{
    root().plain("node_title.txt_title", info.battleName);
    m_waveCount = info.npcOnceAttack.waveIds.size();
    showWave(0);
    updateBuffItems(info);
}

void BattleNPCAttFace::showWave(int32_t wave) { root().format("node_title.txt_wavecome", "battledefence_waveinfo", wave, m_waveCount); }

void BattleNPCAttFace::updateBuffItems(const BattleInfo& info)
{
    constexpr float kGap = 20;
    engine::Node* row = root().node("node_buff");
    if (!row) return;
    row->removeAllChildren();
    float step = 0;
    for (const BattleNpcAttBuffInfo& buff : info.npcBuffs) {
        engine::Node* item = DisplayUtil::CsbnodeByName("csd/common/IconBuffItem.csb");
        if (!item) return;
        step = fillBuffItem(PanelPart(*this, item).part("node_content"), buff) + kGap;
        row->addChild(item);
    }
    float x = -std::trunc(std::trunc(static_cast<float>(row->childCount()) * step - kGap) / 2);
    for (engine::Node* item : row->children()) item->setPositionX(std::exchange(x, x + step));
}

} // namespace varn
