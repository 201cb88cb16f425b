// What the view of a place shows of its record, kind by kind, and which menu follows from that.
#include "game/world/city/WorldCityUi.h"

#include "engine/base/Format.h"
#include "game/config/ConfFortress.h"
#include "game/config/ConfMissionNpc.h"
#include "game/core/base/TimeUtil.h"
#include "game/model/PlayerModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelPart.h"
#include "game/ui/PlayerMarks.h"

#include <world.pb.h>

namespace varn {

namespace {

constexpr const char* kLevel = "txt_1.node_level_1.txt_level";
constexpr const char* kBanner = "node_conquer.world_base_conquer";
constexpr const char* kOwnBanner = "mengzhu1.png";
constexpr const char* kForeignBanner = "mengzhu2.png";
constexpr const char* kOwnBubble = "pao_ziji.png";
constexpr const char* kFoeBubble = "pao_diren.png";
constexpr const char* kEliteBubble = "pao_jingying.png";

// Each kind's layout has only those that it uses.
void hideAll(const PanelPart& view, std::initializer_list<const char*> names)
{
    for (const char* name : names)
        if (engine::Node* node = view.optional(name)) node->setVisible(false);
}

// The frame picture of icon_head is the caller's to choose; this puts the head into it and then
// makes the whole visible, since showBasics hides it for every record.
void showBubble(const PanelPart& view, int32_t imageId)
{
    showHead(view, "icon_head.img_head", imageId);
    view.visible("icon_head", true);
}

// Only cities count, and only with a march towards the player. The key in the pair is const like
// that of a standard map's entries; without it each entry would be converted into a temporary
// pair.
bool isInvading(const std::pair<const int32_t, std::shared_ptr<msg::DFortress>>& entry)
{
    return entry.second->type() == FortressType::City && entry.second->invadestatus() == InvadeStatus::Incoming;
}

} // namespace

// ---- The own base

// It is the player's also before the server has told of it, which says no more than who his lord is.
void WorldCityUi::setSelfData(const msg::SCBaseFortress* base)
{
    // The message is copied, so the caller may drop its own afterwards. Null forgets an earlier
    // one, and with it the lord.
    m_base = base ? std::make_unique<msg::SCBaseFortress>(*base) : nullptr;
    // An id of 0 makes isFortrssDataSet false, so setupPath draws no march that starts from this
    // view's own record. Taps still work, for doBtnShow asks for m_isSelf before it asks for a
    // record.
    m_fortressId = 0;
    m_isSelf = true;
    const bool hasLord = m_base && m_base->has_owner();
    m_cityMenu = hasLord ? CityMenuType::ConquerHome : CityMenuType::Home;
    // The menu type is settled above this return, so it is right even while no layout is loaded;
    // everything below only draws.
    if (!m_node) return;

    const PanelPart self = view();
    const msg::DHuman& human = PlayerModel::Instance()->getHuman();
    hideAll(self, {"node_level_2", "node_change"});
    // News of the base alone, a new level for one, ends no invasion.
    self.visible("node_invasion", std::ranges::any_of(WorldModel::Instance()->getFortresses(), isInvading));
    self.image("icon_head", kOwnBubble);
    showBubble(self, human.imageid());
    self.image("img_bottom", "jidipan.png");
    self.visible("img_bottom", true);
    self.text("txt_1", "world_your_city");
    self.plain(kLevel, std::to_string(human.level()));
    self.visible("node_conquer", hasLord);
    if (!hasLord) return;
    self.plain("node_level_2.txt_level", std::to_string(m_base->owner().level()));
    self.image(kBanner, kForeignBanner);
}

// ---- Every other place

void WorldCityUi::showBasics()
{
    // The layout stays while the kind does, so it may still show parts of the last record. All
    // that some kind may switch on is switched off first; showKind then turns on what this record
    // needs. It needs m_row, which setData checks before it calls.
    const PanelPart place = view();
    hideAll(place, {"node_conquer", "node_change", "node_invasion", "txt_time", "node_res", "icon_head", "node_level_2", "node_time"});
    if (engine::Node* time = place.optional("txt_time")) {
        // A countdown left from the last record would go on writing into this text, and its end
        // would still change the view.
        stopCountDown(time);
        DisplayUtil::SetTextString(time, "");
    }
    // The plinth is the mark of selection here, and a new record must not take it away.
    place.visible("img_bottom", m_selected);
    place.visible("txt_1", true);

    // A garrison lends the place its name and level. Without an npc id, or when that id has no
    // row, the place's own row is used.
    const auto* garrison = m_record->has_npcid() ? rowOf<ConfMissionNpc>(m_record->npcid()) : nullptr;
    place.image("img_base", m_row->icon);
    place.plain("txt_1", garrison ? garrison->name : m_row->name);
    place.plain(kLevel, std::to_string(garrison ? garrison->level : m_row->level));
}

// This comes after showBasics and overwrites parts of it, such as the name and the picture. Each
// case also settles the menu that a tap will ask for; a type without a case leaves both menu types
// as they were.
void WorldCityUi::showKind()
{
    switch (m_row->type) {
    case FortressType::Site:
        m_resMenu = ResMenuType::CollectDetail;
        view().image("img_base", m_row->isWater ? "world_base_occupy_1.png" : "world_base_occupy.png");
        view().visible("txt_1", false);
        break;
    case FortressType::ResourcePoint: m_resMenu = ResMenuType::Collect; break;
    case FortressType::City: showCity(); break;
    case FortressType::ResourceLand: showLand(); break;
    case FortressType::LimitedPoint: showLimitedPoint(); break;
    }
}

void WorldCityUi::showLimitedPoint()
{
    const PanelPart point = view();
    m_resMenu = ResMenuType::LimitedPoint;
    MainCityModel::setupResIcon(m_node, "node_res.icon_res", m_row->resourceType);
    // With a count of 3 and a total of 10 the name is followed by "3/10".
    point.plain("txt_1", engine::format("%s %d/%d", m_row->name, m_record->count(), m_record->totalcount()));
    point.visible("icon_head", true);
    point.image("icon_head.img_base", m_row->icon);
}

void WorldCityUi::showLand()
{
    const PanelPart land = view();
    const msg::DWorldPlayer& holder = m_record->player();
    // Without a player the holder is protobuf's default message, so has_player is asked before its
    // id is compared. Nobody gives LandDetail, the player himself OwnLand, anyone else OtherLand.
    if (!m_record->has_player()) m_resMenu = ResMenuType::LandDetail;
    else m_resMenu = holder.id() == PlayerModel::Instance()->getHuman().id() ? ResMenuType::OwnLand : ResMenuType::OtherLand;

    land.visible("icon_head", true);
    land.visible("txt_1.node_level_1", true);
    land.visible("img_frame", m_resMenu == ResMenuType::OtherLand);
    MainCityModel::setupResIcon(m_node, "icon_res", m_row->resourceType);
    // Own land keeps the picture from showBasics; land of others and land that nobody holds turn
    // red.
    if (m_resMenu == ResMenuType::OwnLand) land.format("txt_1", "world_your_conquer_res_land", m_row->name);
    else land.image("img_base", getRedIconName(m_row->icon));
    if (m_resMenu == ResMenuType::OtherLand) land.format("txt_1", "world_owner_conquer_res_land", holder.name(), m_row->name);
    if (m_record->has_player()) land.plain(kLevel, std::to_string(holder.level()));
}

void WorldCityUi::showCity()
{
    const PanelPart city = view();
    const int32_t relation = m_record->relation();
    const bool held = relation == FortressRelation::Held;
    const bool hasLord = m_record->owner().id() != 0;
    // This is the menu of a city at rest. A stranger's city with an inhabitant but no lord gets
    // InvasionDetail, one with neither gets Attack. A march may replace the choice, which is why
    // showMarch has to come last.
    if (held || relation == FortressRelation::Lord) m_cityMenu = CityMenuType::ConquerMy;
    else m_cityMenu = hasLord || m_record->has_player() ? CityMenuType::InvasionDetail : CityMenuType::Attack;

    if (!held) city.image("img_base", getRedIconName(m_row->icon));
    city.image("icon_head", held ? kOwnBubble : relation == FortressRelation::Elite ? kEliteBubble : kFoeBubble);
    city.image(kBanner, held ? kOwnBanner : kForeignBanner);
    city.visible("node_conquer", held || hasLord);
    if (m_record->has_player()) showInhabitant();
    showMarch();
}

void WorldCityUi::showInhabitant()
{
    const PanelPart city = view();
    const msg::DWorldPlayer& player = m_record->player();
    city.plain("txt_1", player.name());
    city.visible("txt_1.node_level_1", true);
    city.plain(kLevel, std::to_string(player.level()));
    showBubble(city, player.icon());

    engine::Node* time = city.optional("txt_time");
    // The time is shown for a rematch or during a march only. The record's rematchlefttime is
    // compared with the clock as a point in time, not as a span: with 5000 there and a clock at
    // 4400, 600 are counted down. One that has passed shows nothing.
    const bool timed = m_record->relation() == FortressRelation::Rematch || m_record->invadestatus() != InvadeStatus::None;
    if (!time || !timed || m_record->rematchlefttime() <= TimeUtil::getCurTime()) return;
    time->setVisible(true);
    countDown(time, m_record->rematchlefttime() - TimeUtil::getCurTime(), {.over = [time] { time->setVisible(false); }});
}

// An outgoing march marks this place itself, whereas for an incoming one setupPath marks the own
// base, the one under attack. Both replace the menu that showCity chose.
void WorldCityUi::showMarch()
{
    switch (m_record->invadestatus()) {
    case InvadeStatus::Outgoing:
        m_cityMenu = CityMenuType::InvasionStart;
        setupPath();
        showInvasionStatus();
        break;
    case InvadeStatus::Incoming:
        m_cityMenu = CityMenuType::Attack;
        setupPath();
        break;
    // Here no march is on, so showInhabitant has started no countdown for a stranger and the text
    // is free for this one. It stays hidden, as showBasics left it.
    default:
        // Another player may be looked for at no cost when that time is over. Nobody sees it run.
        if (m_record->relation() == FortressRelation::Stranger)
            countDown(view().optional("txt_time"), fortressTimeLeft(), {.over = [city = view()] { city.visible("node_change", true); }});
    }
}

} // namespace varn
