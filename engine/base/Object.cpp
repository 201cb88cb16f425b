#include "engine/base/Object.h"

#include "engine/base/GameThread.h"
#include "engine/script/ScriptBox.h"

#include <vector>

namespace engine {

namespace {

// Destructors may retain and release their own object: it dies once all the same.
constexpr int kDying = 1 << 28;

std::vector<Object*>& pool()
{
    assertGameThread();
    static auto* objects = new std::vector<Object*>();
    return *objects;
}

} // namespace

ScriptObject::~ScriptObject()
{
    forget();
    if (m_anchor && --m_anchor->handles == 0) delete m_anchor;
}

void ScriptObject::forget()
{
    m_forgotten = true;
    if (m_anchor) m_anchor->object = nullptr;
    if (m_box) ScriptBox::objectDied(*std::exchange(m_box, nullptr));
}

// The object itself counts as one handle.
WeakAnchor* ScriptObject::anchor() const
{
    if (!m_anchor) m_anchor = new WeakAnchor{m_forgotten ? nullptr : const_cast<ScriptObject*>(this), 1};
    return m_anchor;
}

Object* Object::autorelease()
{
    if (m_references < kDying) pool().push_back(this);
    return this;
}

void Object::die()
{
    m_references = kDying;
    forget();
    delete this;
}

void drainAutoreleasePool()
{
    while (!pool().empty()) {
        std::vector<Object*> objects;
        objects.swap(pool());
        for (Object* object : objects) object->release();
    }
}

} // namespace engine
