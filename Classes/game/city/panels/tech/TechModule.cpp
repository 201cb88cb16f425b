/*
 * Runs the research screen. Events lead to updateView, which counts the notices, sorts the rows of
 * the chosen page and hands them to a grid. The two lines of research go another way: update reads
 * the record, setLine keeps a technology number and a running time for a line, and the pictures
 * and words are touched only when they have changed. That number also decides the line's state, on
 * which its words, its colours and the answer to a tap rest. The zhanji number on the military
 * page trails the player's stock, and a timer brings it down.
 */
#include "game/city/panels/tech/TechModule.h"

#include "engine/script/Binder.h"
#include "game/city/CityEvents.h"
#include "game/city/panels/tech/TechRules.h"
#include "game/config/ConfSkill.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/CSBAnimation.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <shared.pb.h>
#include <tech.fwd.h>

#include <algorithm>

namespace varn {

namespace {

constexpr const char* kBubble = "img_line_bg.node_cashLine.box_cashLine";
constexpr const char* kZhanjiTimer = "zhanji";

const MainCityModel& city() { return *MainCityModel::Instance(); }
int64_t zhanji() { return PlayerModel::Instance()->getHuman().zhanji(); }

// Skills are asked first, so a number with a row in both tables gets the skill's picture. With no
// row in either it is empty, and setLine then leaves the picture as it was.
std::string iconOfTech(int32_t sn)
{
    if (const auto* skill = rowOf<ConfSkill>(sn)) return engine::format("skill_%d.png", skill->icon);
    const auto* tech = rowOf<ConfTech>(sn);
    return tech ? engine::format("army_head_%d.png", tech->icon) : "";
}

} // namespace

MODULE(TechModule, ModuleId::Technology)
PANEL(TechModule, "csd/panel/building_research.csb")
{
    bindCloseButtons();
    setTitle(LangManager::Instance()->getStr("tech_title"));
    // Tabs count from 1 and the military one is the last, so the texts run from tech_tab_1 to
    // tech_tab_4.
    for (int tab = 1; tab <= kMilitaryTab; ++tab) tabButton(tab).text("txt", engine::format("tech_tab_%d", tab));
    // updateView counts only the tabs before this one, so nothing else would set this notice.
    tabButton(kMilitaryTab).visible("icon_notice", false);
    m_pTechGrid = makeFlowGrid<DataGrid<TechItem, ConfTech>>(content.find<engine::ScrollView>("scroll"), 4);
    m_pTechGrid->setName("BuildingGrid");
    m_pTechnologyGrid = makeFlowGrid<DataGrid<TachnologyItem, ConfTechnologyType>>(content.find<engine::ScrollView>("Node_1.scroll"), 2);
    const PanelPart golden = content.part(m_golden.path);
    golden.text("box_cashLine.txt1", "tech_golden_time_txt");
    golden.text("box_cashLine_tips.txt1", "tech_golden_time_1");
    golden.text("box_cashLine_tips.txt2", "tech_golden_time_2");
    content.click("img_line_bg.btn_normalLine", &TechModule::onClickNormalLine);
    content.click("img_line_bg.btn_cashLine", &TechModule::onClickGoldenLine, MsgId::CSBuyResearchQueue);

    listen(Event::MilitaryTechChanged, &TechModule::onMilitaryChanged);
    listen(Event::PlayerDataChanged, &TechModule::onPlayerChanged);
    listen(Event::ResearchScriptsDone, &TechModule::updateView);
    listen(Event::ResearchStarted, &TechModule::updateView);
    listen(Event::ResearchCompleted, &TechModule::updateView);
    redrawOn(&TechModule::updateView, Event::BuildingChanged);
    // These get no handler: the screen sends them itself, from show and updateView.
    for (const int event : std::initializer_list<int>{Event::ResearchShown, Event::ResearchUpdating, Event::ResearchUpdated}) listen(event);
    joinBus();
}

void TechModule::show()
{
    TabsPanelModule::show();
    DisplayUtil::PlayNodeAnimationByName(bg().node(), "fade_in", false);
    // Fills both lines at once, so that they don't open with the layout's own words until the
    // first frame.
    update(0);
    scheduleUpdate();
    ResponderManager::dispatch(Event::ResearchShown);
}

void TechModule::updateView()
{
    // Goes out before the returns below, so a listener can't count on a ResearchUpdated from the
    // same call.
    ResponderManager::dispatch(Event::ResearchUpdating);
    if (!m_pTechGrid) return;
    if (m_nTabIndex == 0) return showTab(1);
    const TechPages pages = city().getAllTechList(city().getCurTechList());
    // Pages count from 0 and tabs from 1: tab 2 shows researchable[1].
    for (int tab = 1; tab < kMilitaryTab; ++tab)
        showCount(tabButton(tab).part("icon_notice"), pages.researchable[static_cast<size_t>(tab) - 1]);

    const bool military = m_nTabIndex == kMilitaryTab;
    content().visible("Node_1", military);
    content().visible("scroll", !military);
    content().visible("img_line_bg", !military);
    // Stays empty on the military page, so the hidden grid of technologies is emptied there.
    std::vector<ConfTech> techs;
    if (military) showMilitaryPage();
    else
        for (const ConfTech* tech : pages.techs[static_cast<size_t>(m_nTabIndex) - 1]) techs.push_back(*tech);
    // Stable, so that technologies of equal order keep the sequence in which the model gave them.
    std::ranges::stable_sort(techs, {}, [](const ConfTech& tech) { return int32_t{tech.order}; });
    m_pTechGrid->setDatas(techs);
    ResponderManager::dispatch(Event::ResearchUpdated);
}

void TechModule::showMilitaryPage()
{
    std::vector<ConfTechnologyType> types;
    for (const auto& [sn, type] : ConfTechnologyType::m_rows) types.push_back(type);
    std::ranges::stable_sort(types, {}, [](const ConfTechnologyType& type) { return int32_t{type.laboratoryLevel}; });
    if (m_pTechnologyGrid) m_pTechnologyGrid->setDatas(types);
    // Takes the real stock at once. A countdown that is still running finds nothing left to do and
    // ends at its next step.
    m_shownZhanji = zhanji();
    content().plain("Node_1.txt_res", std::to_string(m_shownZhanji));
}

// ---- The lines

TechModule::LineState TechModule::Line::state() const
{
    // The number comes before the time: below zero the line is locked, whatever time it holds. A
    // line with a technology whose time has run out is idle.
    if (tech < 0) return LineState::Locked;
    return tech > 0 && time.left() > 0 ? LineState::Researching : LineState::Idle;
}

std::string TechModule::Line::words() const
{
    if (state() == LineState::Researching) return clockTime(time.left());
    return LangManager::Instance()->getStr(tech < 0 ? "tech_golden_lock" : "worker_free");
}

// The normal line can't be locked, so a negative number becomes 0, the idle one. The golden line
// keeps its -1.
void TechModule::setNormalLine(int32_t techSn, int64_t leftMs) { setLine(m_normal, std::max(techSn, 0), leftMs); }
void TechModule::setGoldenLine(int32_t techSn, int64_t leftMs) { setLine(m_golden, techSn, leftMs); }

void TechModule::setLine(Line& line, int32_t techSn, int64_t leftMs)
{
    line.time = RunningTime(leftMs);
    line.tech = techSn;
    // The time above is renewed at each call, the pictures only with another technology. That
    // keeps a call in every frame cheap.
    if (!line.shownTech.becomes(techSn)) return;
    const PanelPart place = content().part(line.path);
    place.visible(line.busyLook, techSn > 0);
    place.visible(line.idleLook, techSn <= 0);
    if (const std::string icon = iconOfTech(techSn); !icon.empty()) place.part(line.busyLook).image(line.icon, icon);
}

// Turns the record into the numbers that setLine knows. A golden worker with technology 7 and 5000
// ms left gives (7, 5000); with no time left it gives (0, 0), whatever technology it still names;
// without a golden worker it is (-1, 0). Without a record the lines stay as they are.
void TechModule::setWorkerLine()
{
    const ResearchData* research = city().getResearchData();
    if (!research) return;
    const auto left = [](const ResearchWorker* line) { return line ? line->researchTime.left() : 0; };
    const ResearchWorker *normal = research->getNormalWorker(), *golden = research->getGolderWorker();
    setNormalLine(left(normal) > 0 ? normal->techId : 0, left(normal));
    setGoldenLine(!golden ? -1 : left(golden) > 0 ? golden->techId : 0, left(golden));
}

void TechModule::update(float)
{
    // Comes first, because the words and the bubble are made from what it stores.
    setWorkerLine();
    showWords(m_normal);
    // Each state has words of its own, so a change of state shows up as a change of words, and the
    // colours need no look in other frames.
    if (showWords(m_golden)) dressGoldenLine();
    setGoldenLineBubbleTxt();
}

bool TechModule::showWords(Line& line)
{
    const std::string words = line.words();
    if (!line.shownWords.becomes(words)) return false;
    content().part(line.path).plain("txt", words);
    return true;
}

void TechModule::dressGoldenLine()
{
    const PanelPart line = content().part(m_golden.path);
    const bool locked = m_golden.state() == LineState::Locked;
    line.color("txt", locked ? engine::Color3B(255, 219, 219) : engine::Color3B());
    DisplayUtil::SetTextOutline(line.node(), "txt", locked ? engine::Color4B(143, 55, 55, 255) : engine::Color4B(0, 152, 184, 255), 1);
    // The bubble belongs to an idle golden line. Only a tap on such a line opens it, so it has to
    // go when research starts.
    if (m_golden.state() != LineState::Idle) content().visible(kBubble, false);
}

void TechModule::setGoldenLineBubbleTxt()
{
    // In the other states there is no record to read here and the text stays as it was.
    const ResearchData* research = m_golden.state() == LineState::Idle ? city().getResearchData() : nullptr;
    const ResearchWorker* golden = research ? research->getGolderWorker() : nullptr;
    if (!golden) return;
    const PanelPart bubble = content().part(kBubble);
    const bool isRented = golden->rentTime.told() > 0;
    if (isRented) bubble.plain("txt2", clockTime(golden->rentTime.left()));
    else bubble.text("txt2", "tech_golden_get");
    bubble.color("txt2", isRented ? engine::Color3B(255, 0, 0) : engine::Color3B(0, 255, 0));
}

// Tells the lines apart by address, so it must get m_normal or m_golden itself. An idle copy of
// the normal line would open the golden bubble.
void TechModule::onClickLine(const Line& line)
{
    if (line.state() == LineState::Researching) {
        // Set before the panel opens, so that a script which asks getAskedTech from there hears of
        // this line and not of the one tapped earlier.
        m_askedTech = line.tech;
        ModuleManager::Instance()->showModule(ModuleId::ResearchSpeedUp);
    } else if (line.state() == LineState::Locked) {
        offerGoldenLine();
    } else if (&line == &m_normal) {
        notify("tech_free");
    } else if (engine::Node* bubble = content().node(kBubble)) {
        bubble->setVisible(!bubble->isVisible());
    }
}

// ---- What the server says

void TechModule::onPlayerChanged(int32_t mask)
{
    using namespace PlayerPart;
    // A change in these alone needs no redrawing, as the page shows none of them.
    constexpr int32_t kStocks = Diamonds | Gold | Oil | Steel;
    // The order decides when several bits are set. With TechPoints among them only the number runs
    // down. Without it, the switch closes the screen on whatever change it is, and only with the
    // switch off is the page redrawn.
    if (mask & TechPoints) schedule([this](float) { decreaseNumber(); }, kZhanjiTimer, 0.01f);
    else if (ServerConfig::Instance()->getSwitchBool("tech_close_by_role_prop", true)) remove();
    else if (mask & ~kStocks) updateView();
}

// One step of the countdown, at most 100 and never below the real stock: from 350 to 120 it shows
// 250, 150 and 120, then stops. If the stock has grown instead, the number jumps up to it at the
// first step.
void TechModule::decreaseNumber()
{
    constexpr int64_t kStep = 100;
    m_shownZhanji = std::max(m_shownZhanji - kStep, zhanji());
    content().plain("Node_1.txt_res", std::to_string(m_shownZhanji));
    if (m_shownZhanji == zhanji()) unschedule(kZhanjiTimer);
}

void TechModule::onMilitaryChanged(int32_t criticals, bool upgraded)
{
    constexpr int32_t kMostShown = 20;
    const auto celebrate = [this](float) {
        const engine::Vec2 middle = ViewSizeManager::Instance()->getAbsoluteWorldPosition(50, 50);
        CSBAnimationUtil::playAniOnce("csd/effect/rewardcard_num_up.csb", this, toNode(middle), true, 1);
    };
    // Each critical plays once, half a second after the one before: three of them start after 1,
    // 1.5 and 2 seconds. The limit of 20 lets the last start after 10.5 seconds at the latest.
    for (int32_t i = 0; i < std::min(criticals, kMostShown); ++i) schedule(celebrate, 0.0f, 0, 1 + 0.5f * static_cast<float>(i));
    // Every cell is told, and a cell decides for itself whether the answer concerns it. The grid
    // is held weakly, so it is checked at each turn.
    for (size_t i = 0; m_pTechnologyGrid && i < m_pTechnologyGrid->m_vItems.size(); ++i) m_pTechnologyGrid->item(i)->updateView(upgraded);
}

// Registered while the program loads. Scripts know the class and the method by these strings, so
// renaming them breaks the callers there.
static const auto binding =
    engine::ScriptClass<TechModule>("varnmanual", "varn.TechModule").base<BaseTabsUIModule>().fn<&TechModule::getAskedTech>("getAskedTech");

} // namespace varn
