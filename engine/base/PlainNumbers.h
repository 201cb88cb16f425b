// As long as one lives, numbers are read and written on its thread as files have them: with a point, whatever the host or
// a script has set as the process's locale. It holds for all that ask the system, the scripts' JSON library too.
#pragma once

#include <locale.h>

namespace engine {

class PlainNumbers {
public:
    PlainNumbers() : m_outer(uselocale(plain())) {}
    ~PlainNumbers() { uselocale(m_outer); }
    PlainNumbers(const PlainNumbers&) = delete;
    PlainNumbers& operator=(const PlainNumbers&) = delete;

private:
    static locale_t plain()
    {
        static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
        return locale;
    }

    locale_t m_outer;
};

} // namespace engine
