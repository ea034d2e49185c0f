#include "core/text/Hotkeys.h"

#include "core/text/Conversion.h"
#include "core/text/Replace.h"

namespace {

struct KeyName {
    std::uint16_t code;
    const wchar_t* name;
};

constexpr KeyName kModifiers[] = {{kHotkeyCtrl, L"Ctrl"}, {kHotkeyAlt, L"Alt"}, {kHotkeyShift, L"Shift"}};

constexpr KeyName kKeys[] = {
    {1, L"LeftMouse"},    {2, L"RightMouse"},   {3, L"Break"},         {4, L"MiddleMouse"}, {8, L"Backspace"},
    {9, L"Tab"},          {12, L"Clear"},       {13, L"Enter"},        {16, L"Shift"},      {17, L"Control"},
    {18, L"Alt"},         {19, L"Pause"},       {20, L"CapsLock"},     {27, L"Esc"},        {32, L"Space"},
    {33, L"PageUp"},      {34, L"PageDown"},    {35, L"End"},          {36, L"Home"},       {37, L"<--"},
    {38, L"UpArrow"},     {39, L"-->"},         {40, L"DownArrow"},    {41, L"Select"},     {42, L"Print"},
    {43, L"Execute"},     {44, L"PrintScreen"}, {45, L"Insert"},       {46, L"Delete"},     {47, L"Help"},
    {91, L"LeftWin"},     {92, L"RightWin"},    {93, L"Applications"}, {106, L"Num*"},      {107, L"Num+"},
    {108, L"Separator"},  {109, L"Num-"},       {110, L"Num."},        {111, L"Num/"},      {144, L"NumLock"},
    {145, L"ScrollLock"}, {146, L"Num="},       {186, L";"},           {187, L"="},         {188, L","},
    {189, L"-"},          {190, L"."},          {191, L"/"},           {192, L"`"},         {219, L"["},
    {220, L"\\"},         {221, L"]"},          {222, L"'"},           {246, L"Attn"},      {247, L"CrSel"},
    {248, L"ExSel"},      {249, L"EraseEOF"},   {250, L"Play"},        {251, L"Zoom"},      {252, L"NoName"},
    {253, L"PA1"},        {254, L"Clear"},
};

constexpr int kNumPad0 = 96;
constexpr int kNumPad9 = 105;
constexpr int kF1 = 112;
constexpr int kF24 = 135;

std::wstring Joined(const std::wstring& first, const std::wstring& second) {
    return first.empty() ? second : first + L'+' + second;
}

} // namespace

std::wstring HotkeyText(std::uint32_t shortcut) {
    const auto key = static_cast<std::uint16_t>(shortcut);
    const auto flags = static_cast<std::uint8_t>(shortcut >> 16);
    if (key == 0)
        return {};
    const char character[] = {static_cast<char>(key), 0};
    return Joined(HotkeyModifierText(flags), flags & kHotkeyVirtualKey ? VirtualKeyName(key) : AnsiToWide(character));
}

std::wstring HotkeyModifierText(std::uint8_t flags) {
    std::wstring text;
    for (const auto& [flag, name] : kModifiers)
        if (flags & flag)
            text = Joined(text, name);
    return text;
}

std::wstring VirtualKeyName(std::uint16_t code) {
    if ((code >= '0' && code <= '9') || (code >= 'A' && code <= 'Z'))
        return std::wstring(1, code);
    if (code >= kNumPad0 && code <= kNumPad9)
        return L"NumPad" + std::to_wstring(code - kNumPad0);
    if (code >= kF1 && code <= kF24)
        return L'F' + std::to_wstring(code - kF1 + 1);
    for (const KeyName& key : kKeys)
        if (key.code == code)
            return key.name;
    return L"Unknown";
}

std::wstring EscapeMnemonics(std::wstring text) {
    ReplaceAll(text, L"&", L"&&");
    return text;
}
