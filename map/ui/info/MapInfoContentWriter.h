#pragma once

#include <string>

/// Joins the lines of a description, which are HTML. The first stands in a title row of its own.
class MapInfoContentWriter {
public:
    MapInfoContentWriter(std::wstring titleRowOpen, std::wstring titleRowClose)
        : m_titleRowOpen(std::move(titleRowOpen)), m_titleRowClose(std::move(titleRowClose)) {}

    void AppendItem(const std::wstring& html);
    const std::wstring& GetText() const { return m_text; }

private:
    std::wstring m_titleRowOpen;
    std::wstring m_titleRowClose;
    std::wstring m_text;
    int m_itemCount = 0;
};
