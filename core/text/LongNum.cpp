#include "core/text/LongNum.h"

#include <algorithm>

namespace LangService {
namespace {

constexpr std::wstring_view kDigitCharacters = L"0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
constexpr unsigned kByteBase = 256;

void CheckBase(unsigned base, std::size_t largest) {
    if (base < 2 || base > largest)
        throw CLongNum::ErrInvalidBase();
}

CLongNum::Digits BytesOf(std::uint32_t value) {
    CLongNum::Digits bytes;
    for (; value != 0; value /= kByteBase)
        bytes.push_back(static_cast<std::uint8_t>(value));
    return bytes;
}

CLongNum::Digits DigitsOf(std::wstring_view text, unsigned base) {
    CheckBase(base, kDigitCharacters.size());
    CLongNum::Digits digits;
    for (const wchar_t character : text) {
        const std::size_t digit = kDigitCharacters.find(character);
        if (digit >= base)
            throw CLongNum::ErrInvalidTChar(character);
        digits.push_back(static_cast<std::uint8_t>(digit));
    }
    std::ranges::reverse(digits);
    return digits;
}

} // namespace

CLongNum::CLongNum(std::uint32_t value) : CLongNum(BytesOf(value), kByteBase) {}

CLongNum::CLongNum(unsigned base, std::wstring_view text) : CLongNum(DigitsOf(text, base), base) {}

CLongNum::CLongNum(Digits digits, unsigned base) : m_digits(std::move(digits)), m_base(base) {
    CheckBase(base, kByteBase);
    while (!m_digits.empty() && m_digits.back() == 0)
        m_digits.pop_back();
}

CLongNum CLongNum::Divide(unsigned divisor, unsigned* remainder) const {
    if (divisor == 0)
        throw ErrDivideByZero();
    Digits quotient(m_digits.size());
    std::uint64_t rest = 0;
    for (std::size_t i = m_digits.size(); i-- > 0; rest %= divisor) {
        rest = rest * m_base + m_digits[i];
        quotient[i] = static_cast<std::uint8_t>(rest / divisor);
    }
    if (remainder)
        *remainder = static_cast<unsigned>(rest);
    return {std::move(quotient), m_base};
}

CLongNum CLongNum::Convert(unsigned base) const {
    if (base == m_base)
        return *this;
    CheckBase(base, kByteBase);
    Digits digits;
    for (CLongNum rest = *this; !rest.m_digits.empty();) {
        unsigned digit = 0;
        rest = rest.Divide(base, &digit);
        digits.push_back(static_cast<std::uint8_t>(digit));
    }
    return {std::move(digits), base};
}

std::wstring CLongNum::ToText(unsigned base) const {
    CheckBase(base, kDigitCharacters.size());
    std::wstring text;
    for (const CLongNum converted = Convert(base); const std::uint8_t digit : converted.m_digits)
        text += kDigitCharacters[digit];
    std::ranges::reverse(text);
    return text;
}

} // namespace LangService
