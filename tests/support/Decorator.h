// A script that has its own way with a native panel, as delivered ones do. At once, and whenever it hears one of the events at
// which that panel is decorated, it changes the texts, hides the buttons, shows what is hidden and adds a row. Amounts, prices
// and times are the core's.
//
//     const Decorator script(*module(ModuleId::TechUpgrade), {Event::TechPanelFilled});
//     say<msg::SCHumanInfoChange>("human { gold: 10 }");
//     EXPECT_EQ(script.lost(), "");
#pragma once

#include <string>
#include <vector>

namespace engine {
class Node;
}

namespace test {

class Decorator {
public:
    explicit Decorator(engine::Node& panel, const std::vector<int>& events = {});
    // A line for everything that is no longer as the script has left it.
    std::string lost() const;
};

} // namespace test
