// The one object of a class, reached through Instance(): null before it is made and after it is gone.
// Whoever makes it owns it.
//
// Scripts may make a second one, which their garbage collection ends at any moment. It is the instance while it
// lives; then the earlier one is again.
#pragma once

#include "engine/base/Object.h"

namespace varn {

template <class T>
class Singleton : public engine::ScriptObject {
public:
    static T* Instance() { return static_cast<T*>(m_pSingleton); }

protected:
    Singleton() : m_earlier(std::exchange(m_pSingleton, this)) {}
    Singleton(const Singleton&) = delete;
    Singleton& operator=(const Singleton&) = delete;
    ~Singleton() override
    {
        Singleton** link = &m_pSingleton;
        while (*link != this) link = &(*link)->m_earlier;
        *link = m_earlier;
    }

private:
    Singleton* m_earlier;
    inline static Singleton* m_pSingleton = nullptr;
};

} // namespace varn
