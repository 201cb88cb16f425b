#include "engine/base/Object.h"

#include "engine/script/ScriptBox.h"

#include <vector>

namespace engine {

namespace {

std::vector<Object*>& pool()
{
    static auto* objects = new std::vector<Object*>();
    return *objects;
}

} // namespace

ScriptObject::~ScriptObject()
{
    if (m_anchor) {
        m_anchor->object = nullptr;
        if (--m_anchor->handles == 0) delete m_anchor;
    }
    if (m_box) ScriptBox::objectDied(*m_box);
}

// The object itself counts as one handle.
WeakAnchor* ScriptObject::anchor() const
{
    if (!m_anchor) m_anchor = new WeakAnchor{const_cast<ScriptObject*>(this), 1};
    return m_anchor;
}

Object* Object::autorelease()
{
    pool().push_back(this);
    return this;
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
