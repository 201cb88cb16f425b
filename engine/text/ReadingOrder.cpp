/*
 * Runs a text through FriBidi in two stages. of() treats the whole text: it finds the level of
 * each character, then joins letters and writes the result back into the caller's string.
 * arrange() later takes the range of one line and puts that stretch of m_characters into the order
 * seen on screen, using the types and levels kept from the first stage.
 */
#include "engine/text/ReadingOrder.h"

#include <fribidi/fribidi.h>

#include <algorithm>
#include <numeric>

namespace engine {

namespace {

constexpr bool runsLeftByItself(char32_t c)
{
    // U+05D0 falls in the first range and counts; U+0915 lies past 0x900 and does not.
    return c >= 0x590 && (c < 0x900 || (c >= 0xfb1d && c < 0xfe00) || (c >= 0xfe70 && c < 0xff00) || (c >= 0x10800 && c < 0x11000) ||
                          (c >= 0x1e800 && c < 0x1f000));
}

} // namespace

std::unique_ptr<ReadingOrder> ReadingOrder::of(std::u32string& text)
{
    if (std::none_of(text.begin(), text.end(), runsLeftByItself)) return nullptr;
    auto order = std::make_unique<ReadingOrder>();
    const auto length = static_cast<FriBidiStrIndex>(text.size());
    // A copy, so that a failure further down returns null and leaves the caller's text as it was.
    std::vector<FriBidiChar> letters(text.begin(), text.end());
    std::vector<FriBidiBracketType> brackets(text.size());
    std::vector<FriBidiJoiningType> joins(text.size());
    order->m_types.resize(text.size());
    order->m_levels.resize(text.size());
    order->m_characters.resize(text.size());
    std::iota(order->m_characters.begin(), order->m_characters.end(), 0);

    // Lets the first letter with a clear direction decide; the level call writes its answer back
    // here for arrange().
    order->m_direction = FRIBIDI_PAR_ON;
    fribidi_get_bidi_types(letters.data(), length, order->m_types.data());
    // Marks that turn what follows them would let a player's name turn the line that it stands in.
    for (uint32_t& type : order->m_types)
        if (FRIBIDI_IS_EXPLICIT(type) || FRIBIDI_IS_ISOLATE(type)) type = FRIBIDI_TYPE_BN;
    fribidi_get_bracket_types(letters.data(), length, order->m_types.data(), brackets.data());
    if (fribidi_get_par_embedding_levels_ex(order->m_types.data(), brackets.data(), length, &order->m_direction, order->m_levels.data()) ==
        0)
        return nullptr;
    fribidi_get_joining_types(letters.data(), length, joins.data());
    fribidi_join_arabic(order->m_types.data(), length, order->m_levels.data(), joins.data());
    fribidi_shape(FRIBIDI_FLAGS_DEFAULT | FRIBIDI_FLAGS_ARABIC, order->m_levels.data(), length, joins.data(), letters.data());
    text.assign(letters.begin(), letters.end());
    return order;
}

void ReadingOrder::arrange(size_t begin, size_t end)
{
    // Entries move in place, so a second call on the same range would turn them again.
    std::ignore = fribidi_reorder_line(FRIBIDI_FLAGS_DEFAULT, m_types.data(), static_cast<FriBidiStrIndex>(end - begin),
                                       static_cast<FriBidiStrIndex>(begin), m_direction, m_levels.data(), nullptr, m_characters.data());
}

} // namespace engine
