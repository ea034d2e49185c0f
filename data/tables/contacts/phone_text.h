#pragma once

#include <string>
#include <string_view>

/// Telephone numbers, which the directory stores as free text.
namespace VeskData {

/// "+7 (123) 4567890", without the parts that the number lacks; a trunk prefix before the area code is dropped.
/// Empty when it has no digit.
std::wstring normalize_phone(std::wstring_view number);

/// Has the digits in which a typed part is looked for: those of the local number, where there is one.
std::wstring_view local_number_of(std::wstring_view number);

/// The normal form with its local number laid out from the right. In a layout such as "000-00-00" each "0" stands for
/// a digit; digits that it cannot hold stay in front.
std::wstring format_phone(std::wstring_view number, std::wstring_view layout);

/// The same in a form that is not broken across lines.
std::wstring format_phone_html(std::wstring_view number, std::wstring_view layout);

/// Whether the digits are those of a number with its area code, after which nothing is left to add: ten, or eleven with
/// the country code 7 or the "8" that is dialled instead.
bool is_whole_phone(std::wstring_view digits);

/// A typed part of a number. Digits alone are looked for in the local number, unless they are a whole one. A text with
/// other characters is looked for in the whole formatted number, in which those characters count too.
class filter_phone {
public:
    explicit filter_phone(std::wstring_view text);

    bool match(std::wstring_view number, std::wstring_view layout) const;

    /// Those of the typed text that a matching number must have.
    const std::wstring& digits() const { return m_digits; }
    bool depends_on_layout() const { return m_depends_on_layout; }
    /// Whether all of them must be the local number's.
    bool is_of_local_number() const { return !m_depends_on_layout && !m_is_whole; }

private:
    std::wstring m_text;
    std::wstring m_digits;
    bool m_depends_on_layout;
    bool m_is_whole;
};

} // namespace VeskData
