#pragma once

#include "platform/Types.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Platform::Html {

struct Colour {
    BYTE red = 0;
    BYTE green = 0;
    BYTE blue = 0;
    BYTE alpha = 0xFF;
    bool operator==(const Colour&) const = default;
};

constexpr Colour kTransparent{.alpha = 0};

struct Length {
    /// Least and Most are the widths of the content with all its lines broken, and with none.
    enum class Unit { Auto, Px, Percent, Least, Most };

    Unit unit = Unit::Auto;
    float value = 0;
    bool isOfFreeRoom = false; ///< A percentage written with "%%".
    bool operator==(const Length&) const = default;

    bool IsAuto() const { return unit == Unit::Auto; }
    bool IsPx() const { return unit == Unit::Px; }
    bool IsPercent() const { return unit == Unit::Percent; }

    /// In px. Nothing for a keyword, and for a percentage without a base.
    std::optional<float> Of(std::optional<float> base) const {
        if (IsPercent() && base)
            return OrZero(*base);
        return IsPx() ? std::optional(value) : std::nullopt;
    }

    float OrZero(float base) const { return unit == Unit::Percent ? value * base / 100 : value; }
};

constexpr Length kZeroLength{Length::Unit::Px, 0};

template <class Value>
struct Sides {
    Value top{};
    Value right{};
    Value bottom{};
    Value left{};
    bool operator==(const Sides&) const = default;

    /// Clockwise from the top, as styles list them.
    Value& operator[](int side) { return side == 0 ? top : side == 1 ? right : side == 2 ? bottom : left; }

    Value Horizontal() const { return left + right; }
    Value Vertical() const { return top + bottom; }
};

constexpr int kSideCount = 4;

/// Which of the `count` values in a list such as "1px 2px" stands for a side.
constexpr std::size_t IndexForSide(std::size_t side, std::size_t count) {
    return side < count ? side : side == 3 && count > 1 ? 1 : 0;
}

// These read values in the form that ParseDeclarations gives them.

std::vector<std::string_view> WordsOf(std::string_view value);

/// A number without a unit.
std::optional<float> ParseNumber(std::string_view value);

/// A number of px or em, or a percentage; a bare number is in px.
std::optional<Length> ParseLength(std::string_view value, float em);

std::optional<Colour> ParseColour(std::string_view value);

} // namespace Platform::Html
