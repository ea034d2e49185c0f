#pragma once

#include <boost/smart_ptr/intrusive_ptr.hpp>
#include <boost/smart_ptr/intrusive_ref_counter.hpp>

#include <string>
#include <string_view>

namespace LumoLayer {

/// A text that hundreds of thousands of objects may have, such as the name of a font, or the description of a mark with
/// many shapes: its copies share it.
class SharedText {
public:
    SharedText() = default;
    SharedText(std::wstring text) : m_text(text.empty() ? nullptr : new Text(std::move(text))) {}
    SharedText(const wchar_t* text) : SharedText(std::wstring(text)) {}

    const std::wstring& Get() const {
        static const std::wstring kNone;
        return m_text ? m_text->text : kNone;
    }
    operator const std::wstring&() const { return Get(); }
    operator std::wstring_view() const { return Get(); }
    bool empty() const { return !m_text; }
    /// Stays a copy when that is its text already.
    void Set(std::wstring text) {
        if (Get() != text)
            *this = std::move(text);
    }
    std::wstring operator+(std::wstring_view more) const { return std::wstring(Get()).append(more); }

    /// Whether one was copied from the other. Equal texts can have been made apart, and no empty one is a copy.
    bool IsCopyOf(const SharedText& other) const { return m_text && m_text == other.m_text; }
    bool operator==(const SharedText& other) const { return m_text == other.m_text || Get() == other.Get(); }
    /// With any text.
    bool operator==(const auto& other) const { return Get() == std::wstring_view(other); }
    auto operator<=>(const SharedText& other) const { return Get() <=> other.Get(); }

private:
    struct Text : boost::intrusive_ref_counter<Text> {
        explicit Text(std::wstring value) : text(std::move(value)) {}
        const std::wstring text;
    };

    /// Null for an empty text.
    boost::intrusive_ptr<const Text> m_text;
};

} // namespace LumoLayer
