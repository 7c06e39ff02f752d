#pragma once

// A pair of numbers: a point, a size or a direction.
template <class Number> struct EkVector2DT {
    Number x{}, y{};

    friend constexpr EkVector2DT operator+(EkVector2DT a, EkVector2DT b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr EkVector2DT operator-(EkVector2DT a, EkVector2DT b) { return {a.x - b.x, a.y - b.y}; }
    constexpr EkVector2DT& operator+=(EkVector2DT b) { return *this = *this + b; }
    constexpr EkVector2DT& operator-=(EkVector2DT b) { return *this = *this - b; }
    friend constexpr bool operator==(const EkVector2DT&, const EkVector2DT&) = default;
};

using EkPoint = EkVector2DT<int>;
using EkPointF = EkVector2DT<double>;
