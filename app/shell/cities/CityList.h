#pragma once

#include "api/idl/Bases.h"

#include <string>
#include <vector>

/// The table of OpenBaseDialog: a row for each city that this program can open, with a link for each edition.
class CityList {
public:
    /// In the collection's order. Throws _com_error.
    explicit CityList(VeskCore::IBaseCollection& collection);

    const std::wstring& GetTableHtml() const { return m_html; }

    /// The file that a link of the table stands for; null for any other text.
    const std::wstring* FindPath(std::wstring_view href) const;

private:
    struct BaseInfo;
    /// The editions of one city.
    using Group = std::vector<BaseInfo>;

    static std::vector<Group> ReadGroups(VeskCore::IBaseCollection& collection);
    void AppendRow(const Group& group, bool grey);
    /// To the path that is appended next.
    void AppendLink(const wchar_t* colour, const std::wstring& html);

    std::wstring m_html;
    std::vector<std::wstring> m_paths;
};
