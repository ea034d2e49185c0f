#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <vector>

namespace LangService {

/// A non-negative integer of any length, kept in a base from 2 to 256. Texts have bases up to 36, with the digits
/// "0" to "9" and "A" to "Z".
class CLongNum {
public:
    struct ErrInvalidBase : std::invalid_argument {
        ErrInvalidBase() : invalid_argument("invalid base") {}
    };

    struct ErrInvalidTChar : std::invalid_argument {
        explicit ErrInvalidTChar(wchar_t offending) : invalid_argument("invalid digit"), character(offending) {}
        wchar_t character;
    };

    struct ErrDivideByZero : std::domain_error {
        ErrDivideByZero() : domain_error("division by zero") {}
    };

    /// Least significant first, each below the base.
    using Digits = std::vector<std::uint8_t>;

    explicit CLongNum(std::uint32_t value);
    CLongNum(unsigned base, std::wstring_view text);
    CLongNum(Digits digits, unsigned base);

    CLongNum Divide(unsigned divisor, unsigned* remainder = nullptr) const;
    CLongNum Convert(unsigned base) const;

    /// Zero gives the empty text.
    std::wstring ToText(unsigned base) const;

private:
    /// Without leading zeros.
    Digits m_digits;
    unsigned m_base;
};

} // namespace LangService
