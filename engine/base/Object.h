// Lifetime of everything that scripts, nodes and screens hold.
//
// ScriptObject  anything that a script or a weak handle may point to; both see when it dies.
// Object        counted: retain, release, or release at the end of the frame.
// RefPtr<T>     keeps a counted object alive.      WeakPtr<T>  does not, and reads as null once it is gone.
#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <utility>

namespace engine {

class ScriptObject;

// What weak handles share: it outlives the object that it stands for.
struct WeakAnchor {
    ScriptObject* object;
    int handles;
};

class ScriptObject {
public:
    ScriptObject() = default;
    // Handles and script values belong to one object and are not copied with it.
    ScriptObject(const ScriptObject&) {}
    ScriptObject& operator=(const ScriptObject&) { return *this; }
    virtual ~ScriptObject();

protected:
    // From here on handles and scripts read nothing, whatever the destructors still call.
    void forget();

private:
    template <class T>
    friend class WeakPtr;
    friend struct ScriptBox;
    WeakAnchor* anchor() const;

    mutable WeakAnchor* m_anchor = nullptr;
    struct ScriptBox* m_box = nullptr;
    bool m_forgotten = false;
};

class Object : public ScriptObject {
public:
    Object() = default;
    Object(const Object&) : ScriptObject() {}
    Object& operator=(const Object&) { return *this; }

    void retain() { ++m_references; }
    void release()
    {
        if (--m_references == 0) die();
    }
    // Gives one reference back at the end of the frame.
    Object* autorelease();
    // Callers up the stack may still use it in this frame, whoever lets go of it now.
    void keepForFrame()
    {
        retain();
        autorelease();
    }
    int referenceCount() const { return m_references; }

protected:
    ~Object() override = default;

private:
    void die();
    int m_references = 1;
};

// Lets go of everything that was given to autorelease(); objects that this releases in turn included.
void drainAutoreleasePool();

template <class T>
class RefPtr {
public:
    RefPtr() = default;
    RefPtr(std::nullptr_t) {}
    RefPtr(T* object) : m_object(object)
    {
        if (m_object) m_object->retain();
    }
    RefPtr(const RefPtr& other) : RefPtr(other.m_object) {}
    RefPtr(RefPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    template <class U>
    RefPtr(const RefPtr<U>& other) : RefPtr(other.get())
    {}
    ~RefPtr()
    {
        if (m_object) m_object->release();
    }
    // Takes over the one reference that a new object is born with.
    static RefPtr adopt(T* object)
    {
        RefPtr pointer;
        pointer.m_object = object;
        return pointer;
    }

    RefPtr& operator=(RefPtr other) noexcept
    {
        std::swap(m_object, other.m_object);
        return *this;
    }

    T* get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    operator T*() const { return m_object; }

private:
    T* m_object = nullptr;
};

template <class T>
class WeakPtr {
public:
    WeakPtr() = default;
    WeakPtr(std::nullptr_t) {}
    WeakPtr(T* object) : m_object(object), m_anchor(object ? static_cast<const ScriptObject*>(object)->anchor() : nullptr)
    {
        if (m_anchor) ++m_anchor->handles;
    }
    WeakPtr(const WeakPtr& other) : m_object(other.m_object), m_anchor(other.m_anchor)
    {
        if (m_anchor) ++m_anchor->handles;
    }
    WeakPtr(WeakPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)), m_anchor(std::exchange(other.m_anchor, nullptr))
    {}
    ~WeakPtr()
    {
        if (m_anchor && --m_anchor->handles == 0) delete m_anchor;
    }
    WeakPtr& operator=(WeakPtr other) noexcept
    {
        std::swap(m_object, other.m_object);
        std::swap(m_anchor, other.m_anchor);
        return *this;
    }

    T* get() const { return m_anchor && m_anchor->object ? m_object : nullptr; }
    // For who knows T by name only.
    ScriptObject* object() const { return m_anchor ? m_anchor->object : nullptr; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    operator T*() const { return get(); }

private:
    T* m_object = nullptr;
    WeakAnchor* m_anchor = nullptr;
};

// A callback for others to keep: once the target has gone, it does nothing and answers nothing.
template <class Function>
auto whileAlive(ScriptObject* target, Function function)
{
    return [target = WeakPtr<ScriptObject>(target), function = std::move(function)](auto&&... values) {
        using Answer = decltype(function(std::forward<decltype(values)>(values)...));
        return target ? function(std::forward<decltype(values)>(values)...) : Answer();
    };
}

// Constructs, initialises and hands over to the end of the frame. Null when init refuses.
template <class T, class... Args>
T* make(Args&&... args)
{
    std::unique_ptr<T, void (*)(T*)> object(new (std::nothrow) T(), [](T* o) {
        if (o) o->release();
    });
    if (!object || !object->init(std::forward<Args>(args)...)) return nullptr;
    object->autorelease();
    return object.release();
}

} // namespace engine

// static T* create(...) with the arguments of one of T's init functions.
#define ENGINE_CREATE(Type)                                       \
    template <class... Args>                                      \
    static Type* create(Args&&... args)                           \
    {                                                             \
        return ::engine::make<Type>(std::forward<Args>(args)...); \
    }
