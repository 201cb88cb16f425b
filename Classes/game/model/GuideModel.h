// How far the player is in the tutorial. The progress is a JSON text that the game server keeps:
// {"ids":[10001,10002],"tfgf":false}, the finished steps and whether the main chain is done.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/model/ModelUtil.h"

#include <cstdint>
#include <string>

namespace varn {

class ConfGuide;
class ConfGuideTips;
class ConfPlot;

class GuideModel : public Singleton<GuideModel> {
public:
    // Steps that the code knows by name.
    enum Step : int32_t {
        FirstStep = 10001,
        HeadquartersMoves = 11002,
        ArrowOfSelection = 15005,
        ArmyListStep = 15006,
        StepOfRoleName = 21003,  // started by 910001
        StepOfRolePanel = 21001, // started by 910002; the panel comes back after its story
        SpecialStep = 21002,
        StepOfWorld = 20000,      // ends when the world map closes
        StepOfWorldShown = 30001, // started by 910003
        UnnamedStep = 19207,
        FirstWorldTrigger = 990000001, // values of 910004: a fortress with a player, a won battle
        WorldWinTrigger = 990000002,
    };
    // A step's type. Only the scripts start those of the last two.
    enum Type : int32_t { MainChain = 1, Triggered = 2, ThirdType = 3, FourthType = 4 };
    using Guides = std::vector<const ConfGuide*>;

    // Before another login: the next one starts the tutorial again. The lists stay.
    void reset();

    const ConfGuide* getGuideConfig(int32_t sn) const;
    const std::vector<int32_t>& getFinishedIds() const { return m_finished; }
    bool isFinished(int32_t sn) const;
    void addFinishId(int32_t sn);
    void forgetIfLast(int32_t sn);
    bool getIsType1GuideFinished() const { return m_mainChainFinished; }
    void setIsType1GuideFinished(bool finished);

    void loadData(const std::string& text);
    // Since this login.
    bool isProgressKnown() const { return m_progressKnown; }
    void saveData() const;

    // Steps that something triggers. Finished ones are among them too: some triggers bring theirs at every login.
    void initDatas();
    const ConfGuide* getType2Guide(int32_t sn) const;
    // By the value that triggers them.
    const ConfGuide* getType2GuideByValue(int32_t value) const;
    Guides getType2Guides() const;
    Guides getType3Guides() const;
    Guides getType4Guides() const;
    void removeType2Guide(int32_t sn) { std::erase(m_type2, sn); }
    void removeType3Guide(int32_t sn) { std::erase(m_type3, sn); }
    void removeType4Guide(int32_t sn) { std::erase(m_type4, sn); }

    // The lines of a story dialog; none for an unknown one.
    void initPlots();
    std::vector<const ConfPlot*> getPlotGuides(int32_t plotId) const;

    std::vector<const ConfGuideTips*> getGuideTips(int32_t headquartersLevel) const;
    bool checkGuideTips(const ConfGuideTips& tip) const;

    FLAG_PROPERTY(Started, false)
    // Of the main screen: its nodes are shown, its list of tips is hidden.
    FLAG_PROPERTY(FaceShown, true)
    FLAG_PROPERTY(LevelGuideHidden, false)

private:
    // Rows are held by their keys: the scripts may load the tables anew at any time.
    using Keys = std::vector<int32_t>;

    Keys m_type2, m_type3, m_type4;
    Keys m_finished;
    std::map<int32_t, Keys> m_plots;
    bool m_progressKnown = false;
    bool m_mainChainFinished = false;
};

} // namespace varn
