// What a screen asked for and did not get, and what the server said to nobody. Delivered content and servers may lack things,
// or say more, so the game takes it in silence; tests and tools watch for it.
#pragma once

#include <string>
#include <string_view>

namespace engine {
class Node;
}

namespace varn {

class Missing {
public:
    class Watcher {
    public:
        virtual void layoutLoaded(const std::string& path, engine::Node& root) = 0;
        // The parent has no such child, or one of another kind than is needed.
        virtual void noNode(engine::Node& parent, std::string_view name) = 0;
        virtual void noText(const std::string& key) = 0;
        virtual void noPicture(const std::string& name) = 0;
        virtual void noHandler(const std::string& message) = 0;

    protected:
        ~Watcher() = default;
    };

    inline static Watcher* watcher = nullptr;
};

} // namespace varn
