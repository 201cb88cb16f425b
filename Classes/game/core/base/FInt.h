// The battle's numbers: an int and a float that reckon like the plain ones, with two differences that battle
// results depend on.
//
// FFloat   equals whatever lies within 0.00001 of it. Its order (<, >) is exact.
// FInt     cuts a broken number down to a whole one before it compares itself with it, and an FFloat also
//          before it reckons with it: FInt(7) * FFloat(0.5f) is 0, FInt(7) * 0.5f is 3.5f.
//
// Where both meet, the left one decides. Remainders, shifts and signs go through getVal().
#pragma once

#include "game/core/base/CalculateUtil.h"

#include <concepts>
#include <type_traits>

namespace varn {

class FInt;
class FFloat;

template <class T>
concept PlainNumber = std::is_arithmetic_v<T> || (std::is_enum_v<T> && std::is_convertible_v<T, int>);
template <class T>
concept GameNumber = std::same_as<T, FInt> || std::same_as<T, FFloat>;
template <class T>
concept AnyNumber = PlainNumber<T> || GameNumber<T>;

// `term` is what an operand counts as in arithmetic, `measure` what it counts as in comparisons.

class FFloat {
public:
    constexpr FFloat() = default;
    template <PlainNumber T>
    constexpr FFloat(T value) : m_value(static_cast<float>(value))
    {}
    constexpr FFloat(const FInt& value);

    constexpr float getVal() const { return m_value; }
    constexpr void setVal(float value) { m_value = value; }
    constexpr float formatValue() const { return m_value; }
    template <class T>
        requires(std::is_arithmetic_v<T> && !std::same_as<T, bool>)
    constexpr operator T() const
    {
        if constexpr (std::is_integral_v<T>) return static_cast<T>(truncated(m_value));
        else return m_value;
    }

    friend constexpr bool operator==(const FFloat& a, const FFloat& b) { return CalculateUtil::IsEqual(a.m_value, b.m_value); }
    friend constexpr bool operator==(const FFloat& a, float b) { return CalculateUtil::IsEqual(a.m_value, b); }
    // Say which of the two is meant: getVal(), or a float.
    template <PlainNumber T>
    friend constexpr bool operator==(const FFloat&, T) = delete;

    static constexpr double term(double value) { return value; }
    template <AnyNumber T>
    static constexpr float term(const T& value)
    {
        return FFloat(value).m_value;
    }
    template <AnyNumber T>
    static constexpr float measure(const T& value)
    {
        return FFloat(value).m_value;
    }

private:
    float m_value = 0;
};

class FInt {
public:
    constexpr FInt() = default;
    template <PlainNumber T>
    constexpr FInt(T value) : m_value(whole(value))
    {}
    constexpr FInt(const FFloat& value) : m_value(truncated(value.getVal())) {}

    constexpr int32_t getVal() const { return m_value; }
    constexpr void setVal(int32_t value) { m_value = value; }
    constexpr int32_t formatValue() const { return m_value; }
    template <class T>
        requires(std::is_arithmetic_v<T>)
    constexpr operator T() const
    {
        return static_cast<T>(m_value);
    }

    friend constexpr bool operator==(const FInt& a, const FInt& b) { return a.m_value == b.m_value; }
    template <PlainNumber T>
    friend constexpr bool operator==(const FInt& a, T b)
        requires(!std::is_floating_point_v<T>)
    {
        return a.m_value == measure(b);
    }
    template <std::floating_point T>
    friend constexpr bool operator==(const FInt&, T) = delete;

    constexpr FInt& operator|=(const FInt& bits)
    {
        m_value |= bits.m_value;
        return *this;
    }

    template <AnyNumber T>
    static constexpr auto term(const T& value)
    {
        if constexpr (std::is_floating_point_v<T>) return value;
        else return measure(value);
    }
    template <AnyNumber T>
    static constexpr auto measure(const T& value)
    {
        // A wide number is compared as it is, not cut to 32 bits.
        if constexpr (std::is_integral_v<T> && (sizeof(T) > 4 || std::same_as<T, uint32_t>)) return static_cast<int64_t>(value);
        else return FInt(value).m_value;
    }

private:
    template <class T>
    static constexpr int32_t whole(T value)
    {
        if constexpr (std::is_floating_point_v<T>) return truncated(value);
        else return static_cast<int32_t>(value);
    }

    int32_t m_value = 0;
};

constexpr FFloat::FFloat(const FInt& value) : m_value(static_cast<float>(value.getVal())) {}

// clang-format off: it would take "N& a" for a product
#define VARN_ARITHMETIC(op)                            \
    template <GameNumber N, AnyNumber T>               \
    constexpr auto operator op(const N& a, const T& b) \
    {                                                  \
        return a.getVal() op N::term(b);               \
    }                                                  \
    template <PlainNumber T, GameNumber N>             \
    constexpr auto operator op(const T& a, const N& b) \
    {                                                  \
        return N::term(a) op b.getVal();               \
    }                                                  \
    template <GameNumber N, AnyNumber T>               \
    constexpr N& operator op##=(N& a, const T& b)      \
    {                                                  \
        return a = N(a op b);                          \
    }                                                  \
    template <PlainNumber T, GameNumber N>             \
    constexpr T& operator op##=(T& a, const N& b)      \
    {                                                  \
        return a = static_cast<T>(a op b);             \
    }
// clang-format on
#define VARN_ORDER(op)                                 \
    template <GameNumber N, AnyNumber T>               \
    constexpr bool operator op(const N& a, const T& b) \
    {                                                  \
        return a.getVal() op N::measure(b);            \
    }                                                  \
    template <PlainNumber T, GameNumber N>             \
    constexpr bool operator op(const T& a, const N& b) \
    {                                                  \
        return N::measure(a) op b.getVal();            \
    }

VARN_ARITHMETIC(+)
VARN_ARITHMETIC(-)
VARN_ARITHMETIC(*)
VARN_ARITHMETIC(/)
VARN_ORDER(<)
VARN_ORDER(>)
VARN_ORDER(<=)
VARN_ORDER(>=)

#undef VARN_ARITHMETIC
#undef VARN_ORDER

} // namespace varn
