// What the game tells a player of her own state: the overlay's figures and marks, what hangs over each building, the
// buttons that it has when it is selected, its soldiers, and panels. Two of them from different times can be compared.
#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace engine {
class Node;
}

namespace test {

class ShownState {
public:
    // Of the city on the screen.
    ShownState();
    // Also what is visible below that node; the place names it in the differences.
    void add(const std::string& place, engine::Node* node);

    // A line for everything that the other one shows otherwise. Countdowns go on in between; the messages that told them were on
    // their way for so many seconds at most.
    std::string differencesTo(const ShownState& later, int64_t onTheWay) const;

private:
    void addCity();
    void add(const std::string& key, const std::string& words);

    std::map<std::string, std::string> m_words; // by the way to their node
    int64_t m_time;
};

} // namespace test
