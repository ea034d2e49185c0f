#include "tools/probe/drive/Keys.h"

#include "platform/windows/Input.h"

namespace Probe::Drive {
namespace {

constexpr int kFunctionKeys = 12;

struct NamedKey {
    std::wstring_view name;
    int code;
    const wchar_t* text = L"";
};

constexpr NamedKey kNamedKeys[] = {
    {L"Enter", VK_RETURN},
    {L"Esc", VK_ESCAPE},
    {L"Tab", VK_TAB},
    {L"Space", VK_SPACE, L" "},
    {L"Backspace", VK_BACK},
    {L"Delete", VK_DELETE},
    {L"Insert", VK_INSERT},
    {L"Home", VK_HOME},
    {L"End", VK_END},
    {L"PageUp", VK_PRIOR},
    {L"PageDown", VK_NEXT},
    {L"Left", VK_LEFT},
    {L"Right", VK_RIGHT},
    {L"Up", VK_UP},
    {L"Down", VK_DOWN},
    {L"Plus", VK_ADD, L"+"},
    {L"Minus", VK_SUBTRACT, L"-"},
    {L"Ctrl", VK_CONTROL},
    {L"Shift", VK_SHIFT},
    {L"Alt", VK_MENU},
    {L"Menu", VK_APPS},
};

constexpr std::wstring_view kSmallLetters = L"abcdefghijklmnopqrstuvwxyzфисвуапршолдьтщзйкыегмцчняхъжэбюё";
constexpr std::wstring_view kCapitals = L"ABCDEFGHIJKLMNOPQRSTUVWXYZФИСВУАПРШОЛДЬТЩЗЙКЫЕГМЦЧНЯХЪЖЭБЮЁ";
constexpr std::size_t kLetterKeys = 26;

/// Of the Russian letters that share no key with a Latin one.
constexpr int kOtherKeys[] = {VK_OEM_4, VK_OEM_6, VK_OEM_1, VK_OEM_7, VK_OEM_COMMA, VK_OEM_PERIOD, VK_OEM_3};

std::optional<Key> KeyOfLetterOrDigit(wchar_t character) {
    if (character >= L'0' && character <= L'9')
        return Key{static_cast<int>(character), {character}};
    const std::size_t index = std::min(kSmallLetters.find(character), kCapitals.find(character));
    if (index == kCapitals.npos)
        return std::nullopt;
    const int code = index < 2 * kLetterKeys ? kCapitals[index % kLetterKeys] : kOtherKeys[index - 2 * kLetterKeys];
    return Key{code, {kSmallLetters[index]}};
}

} // namespace

std::optional<Key> FindKey(std::wstring_view name) {
    if (name.size() == 1)
        return KeyOfLetterOrDigit(name[0]);
    for (int number = 1; number <= kFunctionKeys; ++number)
        if (name == L'F' + std::to_wstring(number))
            return Key{VK_F1 + number - 1};
    const auto found = std::ranges::find(kNamedKeys, name, &NamedKey::name);
    return found == std::end(kNamedKeys) ? std::nullopt : std::optional(Key{found->code, found->text});
}

std::wstring TypedWithShift(const Key& key) {
    const std::size_t index = key.text.empty() ? kSmallLetters.npos : kSmallLetters.find(key.text[0]);
    return index == kSmallLetters.npos ? key.text : std::wstring{kCapitals[index]};
}

int KeyThatTypes(wchar_t character) {
    switch (character) {
    case L' ': return VK_SPACE;
    case L'\n': return VK_RETURN;
    case L'\t': return VK_TAB;
    default: return KeyOfLetterOrDigit(character).value_or(Key()).code;
    }
}

} // namespace Probe::Drive
