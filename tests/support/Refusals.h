// What the system refuses while one of these lives.
#pragma once

#include <SDL_stdinc.h>
#include <pthread.h>
#include <sys/resource.h>

#include <cstddef>

namespace test {

// No address space has room for so large a stack.
class NoMoreThreads {
public:
    NoMoreThreads()
    {
        pthread_getattr_default_np(&m_usual);
        pthread_attr_t huge;
        pthread_getattr_default_np(&huge);
        // 2^47 bytes are 128 TiB, so mapping the stack fails and with it the creation of the
        // thread. Only threads started with default attributes are affected; those that already
        // run go on.
        pthread_attr_setstacksize(&huge, size_t{1} << 47);
        pthread_setattr_default_np(&huge);
        pthread_attr_destroy(&huge);
    }
    ~NoMoreThreads()
    {
        pthread_setattr_default_np(&m_usual);
        pthread_attr_destroy(&m_usual);
    }

private:
    pthread_attr_t m_usual;
};

class NoMoreFiles {
public:
    NoMoreFiles()
    {
        getrlimit(RLIMIT_NOFILE, &m_usual);
        // Opening a descriptor now fails, while those already open keep working. The hard limit
        // stays, since an unprivileged process could not raise it again for the destructor.
        const rlimit none{0, m_usual.rlim_max};
        setrlimit(RLIMIT_NOFILE, &none);
    }
    ~NoMoreFiles() { setrlimit(RLIMIT_NOFILE, &m_usual); }

private:
    rlimit m_usual;
};

// For decoding pictures.
class NoMoreMemory {
public:
    NoMoreMemory()
    {
        SDL_GetMemoryFunctions(&m_malloc, &m_calloc, &m_realloc, &m_free);
        // Only SDL's malloc refuses; its free stays the usual one, so that blocks obtained earlier
        // can still be released.
        SDL_SetMemoryFunctions([](size_t) -> void* { return nullptr; }, m_calloc, m_realloc, m_free);
    }
    ~NoMoreMemory() { SDL_SetMemoryFunctions(m_malloc, m_calloc, m_realloc, m_free); }

private:
    SDL_malloc_func m_malloc;
    SDL_calloc_func m_calloc;
    SDL_realloc_func m_realloc;
    SDL_free_func m_free;
};

} // namespace test
