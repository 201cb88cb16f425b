/*
 * Loads the layout of a battle display and runs its two hero banners. A cast, from the event or a
 * direct call, puts an entry at the front of its side's banner and starts a timer for the hero if
 * none is running. setHeroInfo redraws the slots from the entries, and processHeroSkill, which has
 * to be called with the elapsed time, removes expired heroes and finally plays the banner out.
 */
#include "game/battleview/hud/BattleFaceBase.h"

#include "engine/files/Files.h"
#include "engine/render/Texture.h"
#include "game/battle/ai/BattleDebugManager.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/battleview/hud/BattleDebugBoard.h"
#include "game/config/ConfGeneral.h"
#include "game/config/ConfHeroSkill.h"
#include "game/core/layer/ViewSizeManager.h"

namespace varn {

namespace {

constexpr float kBannerTime = 3.5f;
constexpr float kNotchWidth = 50;
constexpr size_t kSlots = 9; // the first is the large one
constexpr const char* kPortraitChange = "node_board.hero.panel1.panel2.hero_change";

// The large slot consists of two nodes of its own, while the small ones are numbered from 1.
void showSlot(const PanelPart& board, size_t slot, bool shown)
{
    if (slot > 0) return board.visible(engine::format("hero_%d", slot), shown);
    board.visible("kuang", shown);
    board.visible("hero", shown);
}

void fillSlot(const PanelPart& board, size_t slot, const ConfGeneral& general, const ConfHeroSkill& skill)
{
    if (slot > 0) {
        const PanelPart small = board.part(engine::format("hero_%d", slot));
        small.image("img", general.icon);
        small.plain("lab", skill.heroText);
        return;
    }
    // The sheet's frames have to be in the cache before the picture is asked for by name.
    if (const std::string sheet = "hero/" + general.image + ".plist"; engine::files::exists(sheet))
        engine::FrameCache::instance().addList(sheet);
    board.image("hero.panel1.panel2.img", general.image + ".png");
    board.plain("hero.panel1.panel2.kuang.lab", skill.heroText);
}

} // namespace

bool BattleFaceBase::initCsb(const std::string& layout)
{
    const ViewSizeManager& view = *ViewSizeManager::Instance();
    m_root = DisplayUtil::CsbnodeByName(ViewSizeManager::layoutFor(layout + ".csb"));
    if (!m_root || !Layer::init()) return false;
    addChild(m_root);
    ViewSizeManager::DoLayout(m_root);
    DisplayUtil::PauseNodeAnimation(m_root, 0);
    m_events.listen(Event::HeroCasts,
                    [this](const HeroSkillEventData* cast) { enableHeroSkill(cast->heroId, cast->skillId, cast->isAtker); });
    if (BattleDebugManager::Instance()->isDebug()) addDebugBoard();
    // On special screens both banners move inwards by 50, the left one to 50 and the right one to
    // the design width less 50.
    const float inset = view.isSpecialScreen() ? kNotchWidth : 0;
    return initBanner(m_attackers, inset) && initBanner(m_defenders, view.designWidth - inset);
}

void BattleFaceBase::addDebugBoard()
{
    auto* board = BattleDebugBoard::create();
    if (!board) return;
    board->setPosition(contentSize().width / 2, contentSize().height);
    addChild(board);
}

bool BattleFaceBase::initBanner(const Banner& banner, float x)
{
    const PanelPart part = root().part(banner.node);
    if (!part.node()) return false;
    part.node()->setPositionX(x);
    DisplayUtil::PauseNodeAnimation(part.node(), 0);
    DisplayUtil::PauseNodeAnimation(part.node(kPortraitChange), 0);
    setHeroInfo(banner);
    return true;
}

void BattleFaceBase::setHeroInfo(const Banner& banner)
{
    const PanelPart board = root().part(banner.node).part("node_board");
    size_t used = 0;
    for (const auto& [heroId, skillSn] : banner.entries) {
        const FightActorHero* hero = CliHeroSkillManager::Instance()->getFightActorHero(heroId);
        const ConfGeneral* general = hero ? rowOf<ConfGeneral>(hero->getConfId()) : nullptr;
        const ConfHeroSkill* skill = rowOf<ConfHeroSkill>(skillSn);
        // The slot advances only for an entry whose hero and both config rows are found, so the
        // others leave no gap. With three entries and the middle one unknown, slots 0 and 1 are
        // filled and the rest hidden.
        if (general && skill) fillSlot(board, used++, *general, *skill);
        if (used == kSlots) break;
    }
    for (size_t slot = 0; slot < kSlots; ++slot) showSlot(board, slot, slot < used);
}

void BattleFaceBase::enableHeroSkill(int64_t heroId, int32_t skillSn, bool attacker)
{
    // Many times what can be seen; a forged record could make it endless.
    constexpr size_t kMostEntries = 100;
    Banner& banner = attacker ? m_attackers : m_defenders;
    // A running timer is left as it is. A hero who casts at 0 and again at 2 seconds loses both
    // entries at 3.5.
    banner.timers.try_emplace(heroId, kBannerTime);
    // The oldest entry is at the back, so it makes room for the new one.
    if (banner.entries.size() == kMostEntries) banner.entries.pop_back();
    banner.entries.insert(banner.entries.begin(), {heroId, skillSn});
    setHeroInfo(banner);
    const PanelPart part = root().part(banner.node);
    // One entry after the insertion means the banner was empty and has to come in. Otherwise it is
    // already out, and only the portrait changes.
    if (banner.entries.size() == 1) DisplayUtil::PlayNodeAnimationByName(part.node(), "in", false);
    else DisplayUtil::PlayNodeAnimationByName(part.node(kPortraitChange), "change", false);
}

void BattleFaceBase::processHeroSkill(float dt)
{
    processBanner(m_attackers, dt);
    processBanner(m_defenders, dt);
}

// All entries of a hero go together.
void BattleFaceBase::processBanner(Banner& banner, float dt)
{
    for (auto& [heroId, left] : banner.timers) left -= dt;
    // Without an expired timer the entries are unchanged, which spares a redraw on each call.
    if (std::erase_if(banner.timers, [](const auto& timer) { return timer.second <= 0; }) == 0) return;
    std::erase_if(banner.entries, [&banner](const Banner::Entry& entry) { return !banner.timers.contains(entry.heroId); });
    if (!banner.entries.empty()) return setHeroInfo(banner);
    // The slots keep their content while the banner leaves. The redraw reads the entries only at
    // the end, so a cast that arrives during the animation is shown, not wiped.
    DisplayUtil::PlayNodeAnimationByNameWithCallback(root().node(banner.node), "out", false, [this, &banner] { setHeroInfo(banner); });
}

} // namespace varn
