// What lives in the drawing context and has to be made anew when that is lost: textures, programs, targets.
#pragma once

namespace engine {

class ContextObject {
public:
    ContextObject();
    ContextObject(const ContextObject&) = delete;
    ContextObject& operator=(const ContextObject&) = delete;
    // The context has gone, and everything in it.
    static void loseAll();

protected:
    virtual ~ContextObject();
    // Forgets its names; they are made again on next use.
    virtual void onContextLost() = 0;
};

} // namespace engine
