// The one object of a class, reached through Instance(): null before it is made and after it is gone.
// Whoever makes it owns it.
#pragma once

#include "engine/base/Object.h"

namespace varn {

template <class T>
class Singleton : public engine::ScriptObject {
public:
    static T* Instance() { return static_cast<T*>(m_pSingleton); }

protected:
    Singleton() { m_pSingleton = this; }
    ~Singleton() override
    {
        if (m_pSingleton == this) m_pSingleton = nullptr;
    }

private:
    inline static Singleton* m_pSingleton = nullptr;
};

} // namespace varn
