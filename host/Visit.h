// A visit to the game written down: what is tapped and typed, how long to wait, and what to take pictures of.
#pragma once

#include <functional>
#include <string>
#include <vector>

class Visit {
public:
    // Ends the program with a message when the file cannot be read.
    Visit(const std::string& path, std::function<void(const std::string& name)> takePicture);
    // Does what is due after so many seconds of play; false when there is nothing left.
    bool step(double seconds);

private:
    struct Deed {
        double at;
        std::string what, text;
        int x, y;
    };
    std::vector<Deed> m_deeds;
    size_t m_next = 0;
    std::function<void(const std::string&)> m_takePicture;
};
