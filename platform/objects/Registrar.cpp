#include "platform/objects/Registrar.h"

#include "platform/objects/Dispatch.h"
#include "platform/settings/Hive.h"
#include "platform/text/CodePages.h"

#include <charconv>
#include <memory>

using namespace Platform;

namespace ATL {
namespace {

using OpenKey = std::unique_ptr<KeyHandle, LSTATUS (*)(HKEY)>;

void Expect(bool condition) {
    if (!condition)
        throw _com_error(DISP_E_EXCEPTION);
}

void CheckStatus(LSTATUS status) {
    ThrowIfFailed(HRESULT_FROM_WIN32(status));
}

void CheckRemoval(LSTATUS status) {
    if (status != ERROR_FILE_NOT_FOUND)
        CheckStatus(status);
}

template <class Number>
Number ParseNumber(std::string_view digits, int base) {
    Number number{};
    const auto [end, error] = std::from_chars(digits.begin(), digits.end(), number, base);
    Expect(error == std::errc() && end == digits.end());
    return number;
}

std::string NumberData(const std::wstring& text) {
    const auto number = ParseNumber<DWORD>(ToUtf8(text), 10);
    return {reinterpret_cast<const char*>(&number), sizeof number};
}

std::string BinaryData(const std::wstring& text) {
    const std::string digits = ToUtf8(text);
    Expect(digits.size() % 2 == 0);
    std::string data;
    for (std::size_t pair = 0; pair < digits.size(); pair += 2)
        data += static_cast<char>(ParseNumber<BYTE>(digits.substr(pair, 2), 16));
    return data;
}

std::string TextsData(std::wstring text) {
    for (std::size_t place = 0; (place = text.find(L"\\0", place)) != text.npos;)
        text.replace(place, 2, 1, L'\0');
    return ToUtf16Bytes(text.append(2, L'\0'));
}

HKEY RootNamed(const std::string& name) {
    if (name == "hkcr" || name == "hkey_classes_root")
        return HKEY_CLASSES_ROOT;
    if (name == "hkcu" || name == "hkey_current_user")
        return HKEY_CURRENT_USER;
    Expect(name == "hklm" || name == "hkey_local_machine");
    return HKEY_LOCAL_MACHINE;
}

bool HasSubKeys(HKEY key) {
    wchar_t name = 0;
    return RegEnumKeyW(key, 0, &name, 1) != ERROR_NO_MORE_ITEMS;
}

} // namespace

class CRegObject::Parser {
public:
    explicit Parser(std::wstring_view script) : m_rest(script) { Advance(); }

    std::vector<Root> ReadRoots() {
        std::vector<Root> roots;
        while (!m_atEnd) {
            Root& root = roots.emplace_back(RootNamed(FoldedName(Take())));
            Expect(Accept(L"{"));
            ReadBlock(root.contents);
        }
        return roots;
    }

private:
    static constexpr std::wstring_view kBlanks = L" \t\r\n";

    void Advance() {
        m_rest.remove_prefix(std::min(m_rest.find_first_not_of(kBlanks), m_rest.size()));
        m_atEnd = m_rest.empty();
        m_quoted = m_rest.starts_with(L'\'');
        m_word = m_quoted ? ReadQuoted() : m_rest.substr(0, m_rest.find_first_of(kBlanks));
        if (!m_quoted)
            m_rest.remove_prefix(m_word.size());
    }

    std::wstring ReadQuoted() {
        std::wstring text;
        for (;; text += L'\'') {
            const std::size_t end = m_rest.find(L'\'', 1);
            Expect(end != m_rest.npos);
            text += m_rest.substr(1, end - 1);
            m_rest.remove_prefix(end + 1);
            if (!m_rest.starts_with(L'\''))
                return text;
        }
    }

    std::wstring Take() {
        Expect(!m_atEnd);
        std::wstring word = std::move(m_word);
        Advance();
        return word;
    }

    bool Accept(const wchar_t* keyword) {
        const bool found = !m_quoted && wcscasecmp(m_word.c_str(), keyword) == 0;
        if (found)
            Advance();
        return found;
    }

    void ReadBlock(Key& key) {
        while (!Accept(L"}")) {
            if (!Accept(L"val")) {
                key.keys.push_back(ReadKey());
                continue;
            }
            std::wstring name = Take();
            Expect(Accept(L"="));
            key.values.push_back(ReadValue(std::move(name)));
        }
    }

    Key ReadKey() {
        Key key;
        if (Accept(L"ForceRemove"))
            key.mark = Key::Mark::ForceRemove;
        else if (Accept(L"NoRemove"))
            key.mark = Key::Mark::NoRemove;
        else if (Accept(L"Delete"))
            key.mark = Key::Mark::Delete;

        key.name = Take();
        Expect(!key.name.empty() && key.name.find(L'\\') == key.name.npos);
        if (Accept(L"="))
            key.values.push_back(ReadValue({}));
        if (Accept(L"{"))
            ReadBlock(key);
        return key;
    }

    Value ReadValue(std::wstring name) {
        if (Accept(L"s"))
            return {std::move(name), REG_SZ, ToUtf16Bytes(Take() + L'\0')};
        if (Accept(L"d"))
            return {std::move(name), REG_DWORD, NumberData(Take())};
        if (Accept(L"b"))
            return {std::move(name), REG_BINARY, BinaryData(Take())};
        Expect(Accept(L"m"));
        return {std::move(name), REG_MULTI_SZ, TextsData(Take())};
    }

    std::wstring_view m_rest;
    std::wstring m_word;
    bool m_quoted = false;
    bool m_atEnd = false;
};

void CRegObject::AddReplacement(std::wstring_view key, std::wstring_view value) {
    m_replacements[FoldedName(key)] = value;
}

HRESULT CRegObject::StringRegister(std::wstring_view script) const try {
    for (const Root& root : Parse(script))
        Write(root.handle, root.contents);
    return S_OK;
} catch (...) {
    return CaughtResult();
}

HRESULT CRegObject::StringUnregister(std::wstring_view script) const try {
    for (const Root& root : Parse(script))
        for (const Key& key : root.contents.keys)
            Remove(root.handle, key);
    return S_OK;
} catch (...) {
    return CaughtResult();
}

std::vector<CRegObject::Root> CRegObject::Parse(std::wstring_view script) const {
    return Parser(Expand(script)).ReadRoots();
}

std::wstring CRegObject::Expand(std::wstring_view script) const {
    std::wstring text;
    for (std::size_t open = 0; (open = script.find(L'%')) != script.npos;) {
        const std::size_t close = script.find(L'%', open + 1);
        Expect(close != script.npos);
        const std::wstring_view key = script.substr(open + 1, close - open - 1);
        const auto found = m_replacements.find(FoldedName(key));
        Expect(key.empty() || found != m_replacements.end());

        text.append(script.substr(0, open)).append(key.empty() ? L"%" : found->second);
        script.remove_prefix(close + 1);
    }
    return text.append(script);
}

void CRegObject::Write(HKEY parent, const Key& key) {
    if (key.mark == Key::Mark::ForceRemove || key.mark == Key::Mark::Delete)
        CheckRemoval(RegDeleteTreeW(parent, key.name.c_str()));
    if (key.mark == Key::Mark::Delete)
        return;

    HKEY handle = nullptr;
    const REGSAM access = key.values.empty() ? KEY_READ : KEY_READ | KEY_WRITE;
    CheckStatus(RegCreateKeyExW(parent, key.name.c_str(), 0, nullptr, 0, access, nullptr, &handle, nullptr));
    const OpenKey open(handle, RegCloseKey);
    for (const Value& value : key.values)
        CheckStatus(RegSetValueExW(handle, value.name.c_str(), 0, value.type,
                                   reinterpret_cast<const BYTE*>(value.data.data()),
                                   static_cast<DWORD>(value.data.size())));
    for (const Key& below : key.keys)
        Write(handle, below);
}

void CRegObject::Remove(HKEY parent, const Key& key) {
    if (key.mark == Key::Mark::Delete)
        return;
    if (key.mark == Key::Mark::ForceRemove)
        return CheckRemoval(RegDeleteTreeW(parent, key.name.c_str()));

    HKEY handle = nullptr;
    const REGSAM access = key.values.empty() ? KEY_READ : KEY_READ | KEY_WRITE;
    if (const LSTATUS status = RegOpenKeyExW(parent, key.name.c_str(), 0, access, &handle); status != ERROR_SUCCESS)
        return CheckRemoval(status);

    const OpenKey open(handle, RegCloseKey);
    for (const Value& value : key.values)
        if (!value.name.empty())
            CheckRemoval(RegDeleteValueW(handle, value.name.c_str()));
    for (const Key& below : key.keys)
        Remove(handle, below);
    if (key.mark != Key::Mark::NoRemove && !HasSubKeys(handle))
        CheckRemoval(RegDeleteTreeW(parent, key.name.c_str()));
}

} // namespace ATL
