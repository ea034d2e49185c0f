#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace LumoLayer {

/// A text that hundreds of thousands of objects may have, such as the name of a font: its copies share it.
class SharedText {
public:
    SharedText() = default;
    SharedText(std::wstring text)
        : m_text(text.empty() ? nullptr : std::make_shared<const std::wstring>(std::move(text))) {}
    SharedText(const wchar_t* text) : SharedText(std::wstring(text)) {}

    const std::wstring& Get() const {
        static const std::wstring kNone;
        return m_text ? *m_text : kNone;
    }
    operator const std::wstring&() const { return Get(); }
    operator std::wstring_view() const { return Get(); }
    bool empty() const { return !m_text; }

    /// With any text.
    bool operator==(const auto& other) const { return Get() == std::wstring_view(other); }
    auto operator<=>(const SharedText& other) const { return Get() <=> other.Get(); }

private:
    /// Null for an empty text.
    std::shared_ptr<const std::wstring> m_text;
};

} // namespace LumoLayer
