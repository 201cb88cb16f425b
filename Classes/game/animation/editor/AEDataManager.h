// The editor's store: one file for each record, "ani/data/fa/ID.fa" and so on. They are read wherever the game finds its
// files, and written beside its GameConfig.xml. The game itself reads only the banks, which are put together outside.
//
// An id is one plain part of a file name; any other has no file and cannot be saved.
#pragma once

#include "game/animation/AnimationData.h"
#include "game/core/base/Singleton.h"

#include <string_view>
#include <tuple>

namespace varn {

class AEDataManager : public Singleton<AEDataManager> {
public:
    using FA = FrameAnimationData;
    using ASA = ActorSingleAnimationData;
    using ACA = ActorCompositeAnimationData;
    using AA = ActorAnimationData;
    using Id = const std::string&;

    AEDataManager();

    template <class Record>
    static bool exists(Id id);
    // False, and `out` stays as it is, when the file is missing or damaged.
    template <class Record>
    bool load(Id id, Record& out);
    // False, and the old file stays, when it cannot be written or would not load again.
    template <class Record>
    bool save(const Record& record);
    template <class Record>
    static bool wouldLoad(const Record& record);
    // Whether it is other than the last one of its kind that was loaded or saved.
    template <class Record>
    bool isUnsaved(const Record& record) const;

    static bool isFAFileExist(Id id) { return exists<FA>(id); }
    static bool isASAFileExist(Id id) { return exists<ASA>(id); }
    static bool isACAFileExist(Id id) { return exists<ACA>(id); }
    static bool isAAFileExist(Id id) { return exists<AA>(id); }
    bool getFAData(Id id, FA& out) { return load(id, out); }
    bool getASAData(Id id, ASA& out) { return load(id, out); }
    bool getACAData(Id id, ACA& out) { return load(id, out); }
    bool getAAData(Id id, AA& out) { return load(id, out); }
    bool saveEditFAData(const FA& record) { return save(record); }
    bool saveEditASAData(const ASA& record) { return save(record); }
    bool saveEditACAData(const ACA& record) { return save(record); }
    bool saveEditAAData(const AA& record) { return save(record); }
    // In full or not at all. Its folder must be there.
    bool writeDataToFile(const std::string& relativePath, std::string_view bytes) const;

    static bool hasDirectionType(int mode);
    static int getDirection(int mode, float angle);
    // Around the mode's directions; from a value that is none of them to the first.
    static int getPreDirection(int mode, int direction) { return stepDirection(mode, direction, -1); }
    static int getNextDirection(int mode, int direction) { return stepDirection(mode, direction, 1); }

    // A record for each direction of the mode; "dir" in the image stands for it. How many could not be written.
    int autoGenActorFAData(const std::string& idFormat, const std::string& imageTemplate, int mode, FA pattern);
    // Likewise; one that is there already stays, and counts as not written.
    int autoGenActorASAData(const std::string& idFormat, const std::string& faIdFormat, int mode, ASA pattern);
    // What a composite shows for an action at an angle.
    bool getFADataFromACAData(Id acaId, int action, float angle, FA& out);

    enum class Generated { Written, NoComposite, ExistsAlready, NotWritten };
    // An actor that is this composite and nothing else.
    Generated autoGenAAData(Id acaId, Id aaId);

private:
    static int stepDirection(int mode, int direction, int step);

    std::string m_baseDirectory;
    std::tuple<FA, ASA, ACA, AA> m_last;
};

} // namespace varn
