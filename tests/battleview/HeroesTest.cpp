// What the screen knows of a battle's heroes, skins and traits, by the sample content's rows.
#include "game/battle/hero/HeroSkillUtils.h"
#include "game/battle/input/BattleUtils.h"
#include "game/battleview/actor/BattleHitPointBar.h"
#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/battleview/hero/CliSkinManager.h"
#include "game/battleview/hero/CliTriggerManager.h"
#include "game/config/ConfHeroSkill.h"
#include "tests/battleview/FightersTest.h"

namespace {

using namespace varn;
using Ids = std::vector<std::string>;

class Heroes : public test::FightersTest {
protected:
    // Rows of ConfGeneral and ConfHeroSkill, and the buffs of these.
    enum Generals { Stone = 1, Reyes, Lind, Viper, Holt, Kessel };
    enum HeroSkills { DigIn = 1, FocusFire, Charge, FieldHospital, Vengeance, Barrage, Suppression, IronCompany };
    enum Buffs { DugIn = 1, Focused };

    // Stands in for a troop's button: it is a node, as the display's buttons are, and keeps the
    // last list of icons it was given.
    struct Button : engine::Node, BuffIconHolder {
        void updateBuffList(const Ids& images) override { icons = images; }
        Ids icons;
    };

    // Hero 11 leads a, 12 b, 14 fights in person; 21 leads the gun towers, 22 the guards.
    void planHeroes()
    {
        building("hq", Headquarters, 40, 40);
        building("tower", GunTower, 26, 26);
        building("cannon", Cannon, 30, 26);
        defenders("guard", "hq", Rifleman);
        troop("a", Rifleman, 2).set_buildingid(101);
        troop("b", Tank).set_buildingid(102);
        troop("c", Gunner).set_buildingid(103);
        plan(
            "attacker { battleHeroGarrison { troopHeros { heroId: 11 buildingId: 101 confId: 1 level: 1 star: 2 }"
            "troopHeros { heroId: 12 buildingId: 102 confId: 2 level: 1 star: 1 } troopHeros { heroId: 14 buildingId: 103 confId: 4 level: 1 star: 1 } } }"
            "heroUnits { heroId: 14 buildingId: 103 actors { id: 'viper' sn: 1020 hp: 1800 } } heroUnits { heroId: 12 actors { id: 'nobody' } }"
            "defencer { battleHeroGarrison { defenseHeros { heroId: 21 buildingType: 9 confId: 6 level: 1 star: 1 }"
            "defenseHeros { heroId: 22 buildingType: 11 confId: 5 level: 1 star: 2 } } }");
    }
    static CliHeroSkillManager& heroes() { return *CliHeroSkillManager::Instance(); }
    // The buff's id is the second part of the skill's first entry; at() fails the test with an
    // exception if the skill has none.
    static int32_t buffOf(int skill) { return HeroSkillUtils::GetBuffList(skill).at(0).second; }
    static void cast(int64_t hero, int skill)
    {
        // Takes the way of a real cast, by a server message. Processing 0 seconds then lets the
        // battle act on it without any time passing.
        say<msg::SCEnableHeroSkill>(engine::format("heroSkill { heroId: %d skillId: %d }", hero, skill));
        battle().process(0);
    }
    static size_t iconsOn(FightActor* unit)
    {
        // Counts only icons that are really shown, so one that is hidden or already removed does
        // not count.
        return static_cast<size_t>(
            std::ranges::count_if(shown(unit), [](engine::Node* node) { return node->name().starts_with("img_buf_"); }));
    }
};

TEST_F(Heroes, SkillsReachWhomTheirHeroLeadsOrFights)
{
    planHeroes();
    battle().initBattleInfo(input);
    const int64_t company = BattleUtils::GetCliqueHeroId(1, true);
    // Hero 11 is tied to building 101, and so to the two units of the troop with that building.
    // The defenders' heroes are tied to a type of building instead, which is why 21 has the tower
    // but not the cannon.
    EXPECT_EQ(heroes().getHeroTargetIds(11), (Ids{"a1", "a2"}));
    EXPECT_EQ(heroes().getHeroTargetIds(21), Ids{"tower"});
    EXPECT_EQ(heroes().getHeroTargetIds(22), Ids{"guard1"});
    EXPECT_EQ(heroes().getUnitIds(false), (Ids{"guard1", "tower", "cannon"}));
    EXPECT_EQ(heroes().getTroopHeroTargetId(102), 12);
    ASSERT_TRUE(heroes().isAttackHero(company));
    // The clique's hero has no troop of his own; his skill reaches the troops that are led, 101
    // and 102, but not 103, whose hero fights in person.
    EXPECT_EQ(heroes().getFightActorHero(company)->getTargetIds(IronCompany, buffOf(IronCompany)), (Ids{"a1", "a2", "b1"}));
    EXPECT_EQ(heroes().getFightActorHero(company)->getTargetTroopIds(IronCompany, 0), (std::vector<int64_t>{101, 102}));
    // This skill of a defending hero is aimed at the other side, so it names all three troops of
    // the attacker.
    EXPECT_EQ(heroes().getFightActorHero(22)->getTargetTroopIds(Suppression, 0), (std::vector<int64_t>{101, 102, 103}));
    EXPECT_TRUE(heroes().isHeroUnit("viper") && heroes().isHeroUnit("tower"));
    // Neither a hero's unit planned without a building, nor a led guard, nor a soldier of the
    // troop whose hero fights himself counts as a hero's unit.
    EXPECT_FALSE(heroes().isHeroUnit("nobody") || heroes().isHeroUnit("guard1") || heroes().isHeroUnit("c1"));

    msg::SCInsertUnit2Hero late;
    // A unit that joins hero 12 during the battle must be found by his skills and by the enemy's,
    // but not by those of hero 11.
    heroes().insertUnit2Hero(read("isAtker: true heroIds: 12 ids: 'late'", late));
    EXPECT_EQ(heroes().getFightActorHero(12)->getTargetIds(FocusFire, buffOf(FocusFire)), (Ids{"b1", "late"}));
    EXPECT_EQ(heroes().getFightActorHero(11)->getTargetIds(DigIn, buffOf(DigIn)), (Ids{"a1", "a2"}));
    EXPECT_EQ(heroes().getFightActorHero(22)->getTargetIds(Suppression, buffOf(Suppression)).back(), "late");

    // The plan is added to the same input and the battle set up again: the defending heroes fall
    // away, and so does the unit that joined late.
    plan("isRedHeroEnabled: false");
    battle().initBattleInfo(input);
    EXPECT_TRUE(heroes().isHeroUnit("viper") && !heroes().isHeroUnit("tower"));
    EXPECT_EQ(heroes().getHeroTargetIds(12), Ids{"b1"});
}

TEST_F(Heroes, CastsPutIconsOnActorsAndButtons)
{
    planHeroes();
    plan("defencer { battleHeroGarrison { defenseHeros { heroId: 23 buildingType: 1 confId: 3 level: 1 star: 1 } } }");
    begin();
    // These actors take the ids that the planned troops a and b would give their first units,
    // which is how the casts find them.
    FightActor* soldier = add("a1", UnitType::Infantry, Rifleman, 5, 5);
    FightActor* tank = add("b1", UnitType::Vehicle, Tank, 7, 5);
    test::EventLog banners({Event::HeroCasts});
    // An unknown hero must not announce anything.
    cast(99, DigIn);
    EXPECT_TRUE(banners.take().empty());
    cast(11, DigIn);
    // The repeated cast is announced again but adds no second icon: three banners, yet the soldier
    // has two icons, one from hero 11 and one from hero 22, and the tank only the latter.
    cast(11, DigIn);
    cast(22, Suppression);
    EXPECT_EQ(banners.take().size(), 3u);
    EXPECT_EQ(iconsOn(soldier), 2u);
    EXPECT_EQ(iconsOn(tank), 1u);
    EXPECT_TRUE(find("node_icon", soldier));
    cast(23, DigIn);
    EXPECT_EQ(iconsOn(actor("hq")), 0u) << "it does not fight";
    // Ending the buff takes away its icon and the skill's effect; the icon of hero 22's skill has
    // to stay.
    say<msg::SCDisableHeroSkillBuff>(engine::format("heroSKillBuff { heroId: 11 skillId: %d buffId: %d }", int{DigIn}, int{DugIn}));
    runFor(1.5);
    EXPECT_EQ(iconsOn(soldier), 1u);
    EXPECT_FALSE(find("node_icon", soldier));

    // The larger id first, and nothing for a buff that does not last.
    heroes().init(input);
    // The new object's first reference is adopted and not counted again, so letting go of the
    // pointer below really ends the test's hold on it.
    auto button = engine::RefPtr<Button>::adopt(new Button());
    heroes().insertTroopItem(101, button.get());
    // Three skills reach troop 101 but only two icons are expected, as the field hospital's buff
    // does not last.
    say<msg::SCEnableHeroSkill>(
        engine::format("heroSkill { heroId: 11 skillId: %d } heroSkill { heroId: 11 skillId: %d } heroSkill { heroId: 22 skillId: %d }",
                       int{DigIn}, int{FieldHospital}, int{Suppression}));
    battle().process(0);
    EXPECT_EQ(button->icons, (Ids{"battle_buff_slow.png", "battle_buff_armor.png"}));
    // The button goes away without being signed off, and the next cast for the same troop must
    // cope with that.
    button = nullptr;
    cast(11, Charge);

    // An effect takes the place of the one before it.
    say<msg::SCEnableHeroSkill>(engine::format("heroSkill { heroId: 11 skillId: %d } heroSkill { heroId: 22 skillId: %d } "
                                               "heroSkill { heroId: 11 skillId: %d }",
                                               int{DigIn}, int{Suppression}, int{DigIn}));
    battle().process(0);
    const auto* icon = dynamic_cast<engine::ImageView*>(find("icon", find("node_icon", soldier)));
    ASSERT_TRUE(icon);
    // The first skill was cast again after another one, so its icon must be back on top.
    EXPECT_EQ(icon->textureName(), rowOf<ConfHeroSkill>(DigIn)->skillIcon);
}

TEST_F(Heroes, RedHeroesAndTraitsHaveTheirMarks)
{
    planHeroes();
    // Takes out the last planned hero's unit, the one without a building, so that only viper is
    // left.
    input.mutable_herounits()->RemoveLast();
    plan("defenseBuildingTraits { buildingType: 14 confId: 11 }");
    begin();
    lookAt(22, 26, 0.9f);
    EXPECT_TRUE(find("hero_icon", actor("tower")) && !find("hero_icon", actor("cannon")));
    // The trait is tied to the cannon's type of building, and its badge is expected as the actor's
    // last child.
    const auto* badge = dynamic_cast<engine::Sprite*>(actor("cannon")->children().back());
    EXPECT_TRUE(badge && badge->spriteFrame() == engine::FrameCache::instance().get("trait_frost.png"));
    drop("a", 17, 24);
    drop("c", 17, 28);
    watch(8, "heroes", 8);
    FightActor* viper = actor("viper");
    ASSERT_TRUE(viper);
    EXPECT_TRUE(find("ring", viper) && viper->overlays().getHpBar()->isVisible());

    // Leaving is reported once, although the unit retreats and then dies, and a hero's unit is not
    // reported as a destroyed troop.
    test::EventLog events({Event::HeroUnitLeft, Event::TroopDestroyed});
    viper->doRetreat();
    viper->doDie();
    EXPECT_EQ(events.take(), std::vector<int>{Event::HeroUnitLeft});
}

TEST_F(Heroes, SkinsAndTraitsComeFromTheInput)
{
    read("battleSkin { actorType: 3 skinSn: 301 }", troop("skinned", Tank));
    troop("plain", Tank);
    // Gives one building a set of cores, each a pair of kind and star.
    const auto cores = [this](const char* id, std::initializer_list<std::pair<int, int>> set) {
        auto& entry = *input.add_defensebuildingequips();
        entry.set_buildingid(id);
        for (const auto& [kind, star] : set) read(engine::format("confId: %d star: %d", kind, star), *entry.add_equipcores());
    };
    cores("full", {{2, 2}, {2, 1}, {2, 2}, {2, 2}});
    cores("mixed", {{2, 1}, {2, 1}, {1, 1}});
    cores("few", {{2, 1}, {2, 1}});
    // The lowest number that fits stands here for a star, to show that it ends in no trait and
    // does not upset the reckoning.
    cores("forged", {{2, INT32_MIN}, {2, 1}, {2, 1}});
    plan("defenseBuildingTraits { buildingType: 9 confId: 11 } defenseBuildingTraits { buildingType: 9 confId: 12 }");
    battle().initBattleInfo(input);

    const CliTriggerManager& triggers = *CliTriggerManager::Instance();
    EXPECT_EQ(triggers.getTowerCoreTraitSn("full"), 21);
    for (const char* id : {"mixed", "few", "forged"}) EXPECT_EQ(triggers.getTowerCoreTraitSn(id), 0) << id;
    // Two traits are planned for this type of building, and the first one counts.
    EXPECT_EQ(triggers.getTowerCoreTriggerGiftSn(9), 11);

    CliSkinManager& skins = *CliSkinManager::Instance();
    // The skin changes the tank's icon from 3 to 53, but only for the troop that wears it.
    EXPECT_EQ(skins.getSkinIcon("skinned", Tank, Rifleman), 53);
    EXPECT_EQ(skins.getSkinIcon("plain", Tank, Rifleman), 3);
    EXPECT_EQ(skins.getSkinIcon("plain", 7, Rifleman), 1);
    msg::SCFightUnitAdd units;
    skins.doFightUnitAdd(read("fightUnit { id: 'sub' type: 13 sn: 1015 skinSn: 301 } fightUnit { id: 'tower' type: 3 sn: 1015 }", units));
    std::string image, other;
    EXPECT_TRUE(skins.getAllSkinBattleImages("sub", image, other));
    EXPECT_EQ(image + " " + other, "heavy_tank submarine_under");
    // The same strings are used again, so this also shows that a unit without a skin clears the
    // image that the call before has left there.
    EXPECT_FALSE(skins.getAllSkinBattleImages("tower", image, other) || !image.empty());
}

} // namespace
