#include "app/shell/cities/CityList.h"

#include "api/host/BaseReference.h"
#include "api/util/ApiCall.h"
#include "core/text/Dates.h"
#include "core/text/Escaping.h"
#include "core/text/RussianCase.h"

using namespace VeskCore;

struct CityList::BaseInfo {
    std::wstring name;
    DATE issueDate;
    std::wstring fullPath;
};

namespace {

constexpr const wchar_t* kFirstEditionColour = L"#006633";
constexpr const wchar_t* kOtherEditionColour = L"#6aaa6a";

std::wstring HrefOf(std::size_t index) {
    return L"vbp:" + std::to_wstring(index);
}

} // namespace

CityList::CityList(IBaseCollection& collection) {
    const std::vector<Group> groups = ReadGroups(collection);
    m_html = L"<table width='100%' border=0 cellspacing=0 cellpadding=10>";
    for (std::size_t index = 0; index < groups.size(); ++index)
        AppendRow(groups[index], (groups.size() - index) % 2 == 1);
    m_html += L"</table>";
}

std::vector<CityList::Group> CityList::ReadGroups(IBaseCollection& collection) {
    std::vector<Group> groups;
    const auto iterator = Ask(&collection, &IBaseCollection::GetBaseIterator);
    while (const auto base = Ask(iterator, &IBaseIterator::GetNext).As<VeskHidden::IBaseReferencePriv>()) {
        if (!IsBaseCompatible(base.Get()))
            continue;

        BaseInfo info{Ask(base, &IBaseReference::get_Name), Ask(base, &IBaseReference::get_IssueDate),
                      Ask(base, &IBaseReference::get_FullPath)};
        if (groups.empty() || CompareNatural(info.name, groups.back().front().name) != 0)
            groups.push_back({std::move(info)});
        else if (Group& group = groups.back();
                 info.name != group.front().name || info.issueDate != group.back().issueDate)
            group.push_back(std::move(info));
    }
    return groups;
}

void CityList::AppendRow(const Group& group, bool grey) {
    m_html += std::wstring(L"<tr bgcolor=") + (grey ? L"#E8E8E8" : L"#ffffff") + L"><td valign=top>";
    AppendLink(kFirstEditionColour, L"<b>" + HtmlEscape(group.front().name) + L"</b>");

    m_html += L"<td align=right>";
    for (const BaseInfo& base : group) {
        const bool isFirst = &base == &group.front();
        if (!isFirst)
            m_html += L"<br>";
        AppendLink(isFirst ? kFirstEditionColour : kOtherEditionColour,
                   HtmlEscape(FormatVariantDate(base.issueDate, false)));
        m_paths.push_back(base.fullPath);
    }
    m_html += L"</td></tr>";
}

void CityList::AppendLink(const wchar_t* colour, const std::wstring& html) {
    m_html +=
        std::wstring(L"<a style='color:") + colour + L";' href=\"" + HrefOf(m_paths.size()) + L"\">" + html + L"</a>";
}

const std::wstring* CityList::FindPath(std::wstring_view href) const {
    for (std::size_t index = 0; index < m_paths.size(); ++index)
        if (href == HrefOf(index))
            return &m_paths[index];
    return nullptr;
}
