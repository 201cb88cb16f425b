// Players as the local server keeps them, for tests and measures that need more than a new base.
#pragma once

#include "engine/base/Format.h"
#include "host/NewFolder.h"

#include <filesystem>
#include <fstream>
#include <string>

namespace test {

// Anna's base, in the server's cells. Buildings get the ids 1, 2, 3 ... as they are added.
class Base {
public:
    // Her record and what else she has, in the text form of saved::Player.
    std::string human = "level: 9 diamond: 5000 gold: 9000 oil: 9000 steel: 4000 crystal: 300 power: 300";
    // Goes after the techs that saved() writes. A repeated field adds up in the text form, so
    // grownBase ends with six techs and not two.
    std::string more;

    // The row number holds type, a 1 and level: add(8, 3, x, y) makes 81003, which addRow splits
    // into type 8 and sub 1. A level of 1000 or more would spill into sub.
    Base& add(int type, int level, int x, int y, const std::string& fields = {})
    {
        return addRow(type * 10000 + 1000 + level, x, y, fields);
    }
    // The fields come after the closing brace of common, so they belong to the building itself, as
    // place, mode and actors do.
    Base& addRow(int sn, int x, int y, const std::string& fields = {})
    {
        m_buildings += engine::format("buildings { common { id: %d confId: %d type: %d sub: %d x: %d y: %d status: 0 } %s }\n", ++m_count,
                                      sn, sn / 10000, sn / 1000 % 10, x, y, fields);
        return *this;
    }
    // The first wall stands on (x, y) and each next one a step further: walls(12, 9, 0, 1, 22)
    // fills x 12 from y 9 to y 30.
    Base& walls(int x, int y, int stepX, int stepY, int count, int level = 1)
    {
        for (int i = 0; i < count; ++i) add(8, level, x + i * stepX, y + i * stepY);
        return *this;
    }
    // One entry for each soldier, with a space before it, so that the result can follow "place: 1"
    // directly.
    static std::string soldiers(int sn, int count)
    {
        std::string fields;
        for (int i = 0; i < count; ++i) fields += " actors: " + std::to_string(sn);
        return fields;
    }

    // A folder for the server that holds her, under the account "anna".
    std::string saved() const
    {
        const std::filesystem::path folder = newFolder();
        // The stream is a temporary: it is flushed and closed at the end of this statement, before
        // anyone is told the folder.
        std::ofstream(folder / "players.txt")
            << "players { account: 'anna' human { id: 7700 name: 'Anna' imageId: 1001 " << human << " }\n"
            << m_buildings
            << "workers { id: 5000 status: 0 buildingId: 0 leftTime: 0 lifeTime: 0 leftLifeTime: 0 hasSpeedUp: false type: 1 }\n"
            << "lines { id: 6000 techId: 0 leftTime: 0 lifeTime: 0 leftLifeTime: 0 hasSpeedUp: false type: 1 }\n"
            << "techs: [1001, 1002, 1003, 1004] " << more << " }";
        return folder;
    }

private:
    std::string m_buildings;
    int m_count = 0;
};

// 100 buildings, 150 walls and 100 soldiers, a fifth of them on patrol.
inline Base grownBase()
{
    Base base;
    base.human = "level: 30 diamond: 5000 gold: 180000 oil: 150000 steel: 60000 crystal: 4000 power: 900";
    base.more = "techs: [20101, 20601]";
    base.add(1, 10, 26, 17);
    // Within the walls: defences and stores, in a chequer round the headquarters.
    const int inner[] = {14, 19, 17, 21, 10, 28, 16, 24, 14, 22, 17, 19, 16, 21, 14, 28,
                         10, 3,  16, 24, 17, 19, 14, 21, 16, 22, 14, 28, 17, 24, 10};
    int next = 0;
    // Seven columns by five rows make 35 spots. The four at x 26 and 30, y 14 and 18 stay free for
    // the headquarters, which leaves 31, as many as inner has. Beyond x 26 and y 18 the spots move
    // one cell on, so (30, 22) becomes (31, 23).
    for (int x = 14; x <= 38; x += 4)
        for (int y = 10; y <= 26; y += 4)
            if ((x < 26 || x > 30 || y < 14 || y > 18) && next < static_cast<int>(std::size(inner))) {
                base.add(inner[next], 4 + next % 7, x + (x > 26), y + (y > 18));
                ++next;
            }
    // A closed ring of 108 walls: the sides run from y 9 to y 30, between the rows at 8 and 31, so
    // no corner is built twice. The next line adds 42 on three sides, open towards smaller y,
    // which makes 150.
    base.walls(12, 8, 1, 0, 32, 3).walls(12, 31, 1, 0, 32, 3).walls(12, 9, 0, 1, 22, 2).walls(43, 9, 0, 1, 22, 2);
    base.walls(12, 44, 1, 0, 32).walls(12, 39, 0, 1, 5).walls(43, 39, 0, 1, 5);
    for (int i = 0; i < 8; ++i) base.add(9, 3 + i, 13 + 4 * i, 5);
    for (int i = 0; i < 4; ++i) base.add(38, 5 + i, i % 2 == 0 ? 9 : 45, i < 2 ? 8 : 29);
    for (int i = 0; i < 13; ++i) base.add(i < 9 ? 12 : 15, 1, 14 + 2 * i, 32);

    const int large[] = {31, 32, 33, 5, 27, 37};
    for (int i = 0; i < 6; ++i) base.add(large[i], large[i] == 37 ? 3 : 8, 13 + 5 * i, 34);
    const int producers[] = {18, 20, 25, 18, 20, 23, 18, 20, 25, 29, 18, 20, 25, 23, 18, 20, 25, 29, 18, 20, 23, 30};
    // Seven stand at y 40, the next eight at y 46 and the last seven in a column at x 5, from y 12
    // to y 36. Levels go round from 3 to 10.
    for (int i = 0; i < 22; ++i)
        base.add(producers[i], 3 + i % 8, i < 7 ? 14 + 4 * i : i < 15 ? 13 + 4 * (i - 7) : 5, i < 7 ? 40 : i < 15 ? 46 : 12 + 4 * (i - 15));

    // These squads are 74 soldiers. The patrols below add 20 and the last buildings 6, which makes
    // the 100.
    const std::pair<int, int> squads[] = {{1001, 20}, {1001, 20}, {1005, 10}, {1001, 20}, {1003, 2}, {1011, 2}};
    for (int i = 0; i < 6; ++i)
        base.add(2, 5, 48, 6 + 5 * i, "place: " + std::to_string(i + 1) + Base::soldiers(squads[i].first, squads[i].second));
    for (int i = 0; i < 4; ++i) base.add(11, 3, i % 2 == 0 ? 8 : 44, i < 2 ? 15 : 35, "mode: 1" + Base::soldiers(1001, 5));
    // Negative y is meant: the city adds 24, so -9 becomes 15 there and -18 becomes 6.
    base.add(71, 3, 40, -9, "place: 1").add(72, 2, 24, -9, "place: 1" + Base::soldiers(1003, 2));
    base.add(73, 2, 36, -18, "place: 1" + Base::soldiers(1004, 3)).add(73, 2, 27, -18, "place: 2" + Base::soldiers(1014, 1));
    base.add(45, 1, 59, 7, "place: 1");
    return base;
}

} // namespace test
