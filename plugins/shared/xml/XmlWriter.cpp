#include "plugins/shared/xml/XmlWriter.h"

#include "platform/text/CodePages.h"

namespace {

constexpr bool IsAllowed(char32_t code) {
    return code >= U' ' ? code != 0xFFFE && code != 0xFFFF : code == U'\t' || code == U'\n' || code == U'\r';
}

/// Calls `append` for all characters of the text that XML can hold.
void ForEachCharacter(std::wstring_view text, const auto& append) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        char32_t code = text[i];
        const bool isPair =
            Platform::IsHighSurrogate(code) && i + 1 < text.size() && Platform::IsLowSurrogate(text[i + 1]);
        if (isPair)
            code = Platform::JoinSurrogates(code, text[++i]);
        else if (Platform::IsHighSurrogate(code) || Platform::IsLowSurrogate(code))
            code = 0xFFFD;
        if (IsAllowed(code))
            append(code);
    }
}

void Append(std::string& target, char32_t code) {
    if (code < 0x80)
        target += static_cast<char>(code);
    else
        Platform::AppendUtf8(target, code);
}

void AppendEscaped(std::string& target, std::wstring_view text, bool isAttribute) {
    ForEachCharacter(text, [&](char32_t code) {
        switch (code) {
        case U'&': target += "&amp;"; return;
        case U'<': target += "&lt;"; return;
        case U'>': target += "&gt;"; return;
        case U'\r': target += "&#13;"; return;
        case U'"': target += isAttribute ? "&quot;" : "\""; return;
        case U'\n': target += isAttribute ? "&#10;" : "\n"; return;
        case U'\t': target += isAttribute ? "&#9;" : "\t"; return;
        default: Append(target, code);
        }
    });
}

} // namespace

void XmlWriter::Begin(std::wstring_view name) {
    std::string& text = Content();
    text += '<';
    const std::size_t start = text.size();
    ForEachCharacter(name, [&](char32_t code) { Append(text, code); });
    m_open.push_back({start, text.size(), text.size()});
}

void XmlWriter::End() {
    const Element element = m_open.back();
    m_open.pop_back();
    if (!element.hasContent) {
        m_text += "/>";
        return;
    }
    m_text += "</";
    m_text.append(m_text, element.nameStart, element.nameEnd - element.nameStart);
    m_text += '>';
}

void XmlWriter::AddAttribute(std::wstring_view name, std::wstring_view value) {
    std::string attribute = " ";
    ForEachCharacter(name, [&](char32_t code) { Append(attribute, code); });
    attribute += "=\"";
    AppendEscaped(attribute, value, true);
    attribute += '"';
    m_text.insert(m_open.back().tagEnd, attribute);
    m_open.back().tagEnd += attribute.size();
}

void XmlWriter::AddText(std::wstring_view text) {
    AppendEscaped(Content(), text, false);
}

void XmlWriter::AddPlainText(std::string_view text) {
    Content() += text;
}

void XmlWriter::AddCData(std::wstring_view data) {
    constexpr std::string_view kEnd = "]]>";
    std::string& text = Content();
    text += "<![CDATA[";
    const std::size_t start = text.size();
    ForEachCharacter(data, [&](char32_t code) {
        Append(text, code);
        if (code == U'>' && text.size() >= start + kEnd.size() && text.ends_with(kEnd))
            text.insert(text.size() - 1, "]]><![CDATA["); // which goes on in another section
    });
    text += kEnd;
}

void XmlWriter::AddField(std::wstring_view name, std::wstring_view text) {
    Begin(name);
    AddText(text);
    End();
}

std::string& XmlWriter::Content() {
    if (!m_open.empty() && !std::exchange(m_open.back().hasContent, true))
        m_text += '>';
    return m_text;
}
