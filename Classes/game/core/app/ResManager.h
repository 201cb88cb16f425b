// Where resources lie: their folders by kind, which images are decoded before the game is entered, which
// atlas holds a frame, and which loaded atlases nobody uses any more.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {
class Texture;
}

namespace varn {

enum class EResPath { Root = 0, Script = 1, Particle = 2 };

// One thing to preload: an image file, or a frame list whose image lies beside it.
struct SResItem {
    static constexpr int32_t kFrameList = 1;
    std::string name;
    int32_t type = 0;
};

class ResManager : public Singleton<ResManager> {
public:
    // From now on a frame that is asked for and not there brings in its list.
    ResManager();

    using Lists = std::vector<std::pair<std::string, int32_t>>;

    // The name itself when there is no manager.
    static std::string ResPath(EResPath kind, const std::string& name) { return Instance() ? Instance()->getResPath(kind, name) : name; }
    std::string getResPath(EResPath kind, const std::string& name) const;

    // Once a run, when the tables are loaded: what to preload, and which frames lie where.
    void initConfig();
    // Notes which frames lie in these lists; the first list that has a frame keeps it.
    void initFrameCacheData(const Lists& lists);

    // "" for a frame that no noted list holds.
    std::string getPlistPath(const std::string& frameName) const;
    // The loaded lists whose frames only the cache still holds.
    void getUnusedPlist(std::vector<std::string>& out) const;

    const std::vector<SResItem>& enterGameList() const { return m_enterGame; }
    const std::vector<SResItem>& backgroundList() const { return m_background; }
    const std::vector<SResItem>& categoryList(int32_t category) const;

    // Images whose paths hold one of the fragments are drawn with hard edges.
    static void OnTextureCreated(const std::string& path, engine::Texture* texture);

private:
    void loadListOf(const std::string& frameName) const;

    std::vector<SResItem> m_enterGame;
    // Nothing fills these three yet.
    std::vector<SResItem> m_background;
    std::unordered_map<int32_t, std::vector<SResItem>> m_categories;
    std::vector<std::string> m_aliasFragments;

    std::unordered_map<std::string, std::string> m_frameOwners; // frame to list
    std::unordered_map<std::string, std::vector<std::string>> m_listFrames;
};

} // namespace varn
