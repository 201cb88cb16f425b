// What the game plays, looked at through the silent output.
#include "engine/audio/Audio.h"
#include "engine/files/Files.h"
#include "engine/script/Binder.h"
#include "game/config/ConfAudioFile.h"
#include "game/config/ConfBuildAudio.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/platform/LocalStorage.h"
#include "tests/support/ServiceTest.h"

using namespace varn;
namespace audio = engine::audio;

class AudioManagerTest : public test::ServiceTest {
protected:
    void SetUp() override
    {
        ServiceTest::SetUp();
        engine::files::setSearchPaths({folder});
        audio::useNullOutput();
        for (const char* name : {"sys_qran", "bgm_alliance", "bgm_zd1", "bgm_zd2", "warseabattlebg", "shot", "tank"})
            save(std::string("sounds/") + name + ".ogg", "x");
    }
    void TearDown() override
    {
        audio::shutDown();
        ServiceTest::TearDown();
    }

    // Everything that sounds at the moment.
    static std::string heard()
    {
        std::string all;
        for (const audio::Played& p : audio::played())
            if (p.playing && p.loop) all += p.path + ' ';
        return all;
    }
};

TEST_F(AudioManagerTest, NothingSoundsWithoutTheSystemAndItsSwitches)
{
    EXPECT_EQ(AudioManager::playConfirmBtn(), -1);
    AudioManager manager;
    EXPECT_EQ(AudioManager::playConfirmBtn(), -1);
    AudioManager::openAudioSystem();
    EXPECT_GT(AudioManager::playConfirmBtn(), 0);
    EXPECT_EQ(audio::played().back().path, "sounds/sys_qran.ogg");
    EXPECT_EQ(AudioManager::playBackBtn(), -1); // its file is missing
    EXPECT_EQ(AudioManager::playSound("", false), -1);

    manager.setSoundVolume(0.01f);
    EXPECT_EQ(AudioManager::playConfirmBtn(), -1);
    EXPECT_GT(AudioManager::playMusic("bgm_zd1", true), 0);
    manager.setSoundVolume(0.5f);
    manager.setSoundOn(false);
    EXPECT_EQ(AudioManager::playBattleSound("shot", false, true), -1);
    manager.setMusicOn(false);
    EXPECT_EQ(AudioManager::playMusic("bgm_zd1", true), -1);
}

TEST_F(AudioManagerTest, SameBattleSoundIsNotStartedAgainTooSoon)
{
    AudioManager manager;
    AudioManager::openAudioSystem();
    EXPECT_GT(AudioManager::playBattleSound("shot", false, false), 0);
    EXPECT_GT(AudioManager::playBattleSound("tank", false, false), 0);
    manager.process(0.2f);
    EXPECT_EQ(AudioManager::playBattleSound("shot", false, false), -1);
    EXPECT_GT(AudioManager::playBattleSound("shot", false, true), 0);
    manager.process(0.16f);
    EXPECT_GT(AudioManager::playBattleSound("shot", false, false), 0);
    EXPECT_EQ(AudioManager::playBattleSound("shot", false, false), -1);

    manager.process(600'000); // a week in the foreground
    EXPECT_GT(AudioManager::playBattleSound("shot", false, false), 0);
    for (int frame = 0; frame < 24; ++frame) manager.process(1 / 60.0f);
    EXPECT_GT(AudioManager::playBattleSound("shot", false, false), 0);
}

TEST_F(AudioManagerTest, ManyThingsThatAreDoneAtOnceAreHeardOnce)
{
    AudioManager manager;
    AudioManager::openAudioSystem();
    EXPECT_GT(AudioManager::playConfirmBtn(), 0);
    EXPECT_EQ(AudioManager::playConfirmBtn(), -1);
    EXPECT_GT(AudioManager::playSound("tank", false), 0);
    manager.process(1 / 60.0f);
    EXPECT_GT(AudioManager::playConfirmBtn(), 0);
}

TEST_F(AudioManagerTest, OneMusicAtATimeComesBackWithTheForeground)
{
    LocalStorage storage;
    storage.musicVolume = 0.75f;
    AudioManager manager;
    AudioManager::openAudioSystem();
    AudioManager::playLoginBGMusic();
    AudioManager::playPVEBGMusic();
    EXPECT_EQ(heard(), "sounds/bgm_zd1.ogg ");
    EXPECT_EQ(audio::played().back().volume, 0.75f);
    AudioManager::updateMusicVolume(0.25f);
    EXPECT_EQ(audio::played().back().volume, 0.25f);
    EXPECT_EQ(manager.playBGMusic(BgNone, ""), manager.getBgAudioId());

    AudioManager::closeAudioSystem();
    EXPECT_EQ(heard(), "");
    AudioManager::openAudioSystem();
    EXPECT_EQ(heard(), "sounds/bgm_zd1.ogg ");

    EXPECT_EQ(manager.playBGMusic(EBgSoundType(8), ""), -1);
    EXPECT_EQ(manager.getLastBgType(), BgPVE);
    manager.playBGMusic(BgNamed, "tank");
    AudioManager::closeAudioSystem();
    AudioManager::openAudioSystem();
    EXPECT_EQ(heard(), "");
}

TEST_F(AudioManagerTest, ScriptsChooseTheCommonMusic)
{
    AudioManager manager;
    AudioManager::openAudioSystem();
    EXPECT_EQ(AudioManager::playCommonBGMusic(), -1);
    engine::ScriptEngine* scripts = engine::ScriptEngine::instance();
    engine::ScriptEngine::setCurrent(scripts);
    engine::registerScriptModule(scripts->state(), "varnmamager");
    engine::registerScriptModule(scripts->state(), "varnextend");
    scripts->execute("varn.ScriptEventManager:Instance():setEventName('PLAY_BACKGROUND_MUSIC', function(event) "
                     "return varn.AudioManager:Instance():playBGMusic(2, event.soundName) end)");
    manager.setMusicOn(false);
    manager.setMusicOn(true);
    EXPECT_EQ(heard(), "sounds/bgm_alliance.ogg ");
    const int music = AudioManager::playCommonBGMusic();
    EXPECT_EQ(music, manager.getBgAudioId());
    scripts->execute("answer = varn.AudioManager.playBattleSound('shot', false, false) + varn.AudioManager:playSound('shot', false)");
    EXPECT_EQ(audio::played().back().path, "sounds/shot.ogg");
    engine::ScriptEngine::destroy();
}

TEST_F(AudioManagerTest, OtherRoomsNameTheSoundsOfTheirThings)
{
    AudioManager manager;
    AudioManager::openAudioSystem();
    EXPECT_EQ(AudioManager::playBuildingSelect(3), -1);
    ConfBuildAudio& selecting = ConfBuildAudio::m_rows[1];
    selecting.audioType = 1;
    selecting.id = 3;
    selecting.Audio1 = "tank";
    ConfAudioFile::m_rows[17].audioName = "shot";
    EXPECT_GT(AudioManager::playBuildingSelect(3), 0);
    EXPECT_GT(AudioManager::playSound(17, false), 0);
    EXPECT_EQ(AudioManager::playSound(18, false), -1);
}
