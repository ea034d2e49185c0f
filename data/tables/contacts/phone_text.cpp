#include "data/tables/contacts/phone_text.h"

#include "core/text/Characters.h"
#include "core/text/Replace.h"

#include <algorithm>
#include <iterator>
#include <optional>

namespace VeskData {
namespace {

constexpr std::size_t kNowhere = std::wstring_view::npos;
constexpr std::size_t kNationalDigits = 10;

std::size_t find_digit(std::wstring_view text, std::size_t from) {
    return text.find_first_of(L"0123456789", from);
}

std::wstring digits_of(std::wstring_view text) {
    std::wstring digits;
    std::ranges::copy_if(text, std::back_inserter(digits), IsDigit);
    return digits;
}

/// What stands before, in and after the area code, or the space that ends a country code.
struct phone_parts {
    std::wstring_view country;
    std::wstring_view area;
    std::wstring_view local;
};

std::optional<phone_parts> split_at_brackets(std::wstring_view text) {
    const std::size_t open = text.find(L'(');
    const std::size_t close = text.find(L')', find_digit(text, open));
    if (close == kNowhere)
        return std::nullopt;
    return phone_parts{text.substr(0, open), text.substr(open, close - open), text.substr(close)};
}

phone_parts split_phone(std::wstring_view number) {
    const std::size_t plus = number.find(L'+');
    if (plus >= find_digit(number, 0)) {
        const auto parts = split_at_brackets(number);
        return parts ? phone_parts{{}, parts->area, parts->local} : phone_parts{{}, {}, number};
    }
    number.remove_prefix(plus);
    const std::size_t space = std::min(number.find(L' '), number.size());
    return split_at_brackets(number).value_or(phone_parts{number.substr(0, space), {}, number.substr(space)});
}

void append_part(std::wstring& text, const std::wstring& part) {
    if (!text.empty() && !part.empty())
        text += L' ';
    text += part;
}

/// 0 when there is neither a space nor a bracket.
std::size_t local_number_start(std::wstring_view normal) {
    return normal.find_last_of(L") ") + 1;
}

} // namespace

std::wstring normalize_phone(std::wstring_view number) {
    if (find_digit(number, 0) == kNowhere)
        return {};
    const phone_parts parts = split_phone(number);
    std::wstring normal = parts.country.empty() ? std::wstring() : L'+' + digits_of(parts.country);
    if (!parts.area.empty())
        append_part(normal, L'(' + digits_of(parts.area) + L')');
    append_part(normal, digits_of(parts.local));
    return normal;
}

std::wstring_view local_number_of(std::wstring_view number) {
    const std::wstring_view local = split_phone(number).local;
    return find_digit(local, 0) == kNowhere ? number : local;
}

std::wstring format_phone(std::wstring_view number, std::wstring_view layout) {
    std::wstring text = normalize_phone(number);
    const std::size_t start = local_number_start(text);
    // Characters are only inserted behind the position, so the ones before it keep their places.
    for (std::size_t position = text.size(); position > start && !layout.empty(); --position) {
        const std::size_t literals = layout.rfind(L'0') + 1;
        text.insert(position, layout.substr(literals));
        layout = layout.substr(0, literals == 0 ? 0 : literals - 1);
    }
    return text;
}

std::wstring format_phone_html(std::wstring_view number, std::wstring_view layout) {
    std::wstring text = format_phone(number, layout);
    ReplaceAll(text, L"-", L"&minus;");
    ReplaceAll(text, L" ", L"&nbsp;");
    return text;
}

bool is_whole_phone(std::wstring_view digits) {
    if (digits.size() == kNationalDigits + 1 && (digits.front() == L'7' || digits.front() == L'8'))
        digits.remove_prefix(1);
    return digits.size() == kNationalDigits && std::ranges::all_of(digits, IsDigit);
}

filter_phone::filter_phone(std::wstring_view text)
    : m_text(text), m_digits(digits_of(text)), m_depends_on_layout(m_digits.size() != m_text.size()),
      m_is_whole(is_whole_phone(m_text)) {
    if (m_is_whole)
        m_digits.erase(0, m_digits.size() - kNationalDigits);
}

bool filter_phone::match(std::wstring_view number, std::wstring_view layout) const {
    if (m_is_whole)
        return digits_of(number).ends_with(m_digits);
    std::wstring kept = depends_on_layout() ? format_phone(number, layout) : normalize_phone(number);
    if (!depends_on_layout())
        kept.erase(0, local_number_start(kept));
    std::erase_if(kept,
                  [this](wchar_t character) { return !IsDigit(character) && m_text.find(character) == kNowhere; });
    return kept.find(m_text) != kNowhere;
}

} // namespace VeskData
