#pragma once

#include "api/rows/OrgRows.h"
#include "api/rows/cards/CardContent.h"

#include <iosfwd>

class VeskCOMDatabase;

namespace VeskData::itf_rub {
class i_query_rub;
}

/// The level-3 rubrics of an organisation or a branch, in the order of the data.
class VeskRubricList {
public:
    using Rubric = ComPtr<IVeskCOMDataRowRub3Internal>;

    struct LinkEntry {
        std::wstring nameHtml;
        std::wstring link;
    };

    /// The rubrics that the query has for that row; none without a query.
    VeskRubricList(VeskCOMDatabase& database, VeskData::itf_rub::i_query_rub* query, std::uint32_t owner);

    const std::vector<Rubric>& GetRubrics() const { return m_rubrics; }
    std::vector<LinkEntry> GetLinkEntries() const;

    /// A block with a heading; nothing for an empty list.
    void FormatRubricListHtml(std::wostream& out, CardContent content, bool isBranch) const;
    /// Only the links.
    void FormatRubricListInline(std::wostream& out) const;

private:
    void FormatRubrics(std::wostream& out, CardContent content) const;

    std::vector<Rubric> m_rubrics;
};

void FormatRubricHtml(IVeskCOMDataRowRub3Internal& rubric, std::wostream& out, CardContent content);
