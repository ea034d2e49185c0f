#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Writes elements as text, in UTF-8, without a tree of them. Characters that XML can't hold are dropped.
class XmlWriter {
public:
    /// All that follows lies in this element, until its End.
    void Begin(std::wstring_view name);
    void End();

    /// Of the element that was begun last and has not ended; it may have a content already.
    void AddAttribute(std::wstring_view name, std::wstring_view value);
    void AddText(std::wstring_view text);
    /// The same for digits and the like.
    void AddPlainText(std::string_view text);
    void AddCData(std::wstring_view data);
    /// An element with only a text.
    void AddField(std::wstring_view name, std::wstring_view text);

    const std::string& Text() const { return m_text; }
    /// For more elements, once all have ended.
    void Clear() { m_text.clear(); }

private:
    struct Element {
        std::size_t nameStart;
        std::size_t nameEnd;
        /// Where the next attribute goes.
        std::size_t tagEnd;
        bool hasContent = false;
    };
    std::string& Content();

    std::string m_text;
    std::vector<Element> m_open;
};
