#include "directory/org/cells/CellCtlRubs.h"

#include "core/text/Escaping.h"
#include "directory/org/OrgLinks.h"
#include "directory/org/cards/CardFilling.h"
#include "directory/org/cards/OrgCardHtmlGenerator.h"
#include "directory/org/query/OrgQuery.h"

using CellCtlRubs = DirectoryOrg::CellCtlRubs;

namespace {

constexpr std::size_t kRubricsAtFirst = 3;

} // namespace

CellCtlRubs::CellCtlRubs(DirectoryOrg& directory, VeskCOMDatabase& database, const std::vector<FoundRubric>& rubrics)
    : m_directory(&directory) {
    for (const FoundRubric& rubric : rubrics) {
        m_rubrics.push_back({.Name = MakeRubricNameHtml(database, rubric.row),
                             .HaveSynonym = rubric.synonym.empty() ? L"0" : L"1",
                             .Synonym = HtmlEscape(rubric.synonym),
                             .Ref = OrgLink::Make(OrgLink::kFoundRubric, rubric.row),
                             .OrgCount = std::to_wstring(CountOrgsOfRubric(directory.GetCity(), rubric.row))});
    }
}

void CellCtlRubs::BuildContent() {
    CardFoundRubricsData card{!m_expanded && m_rubrics.size() > kRubricsAtFirst, m_rubrics};
    if (card.MoreRubrics)
        card.Rubrics.resize(kRubricsAtFirst);

    const std::wstring html = m_directory->GetCardGenerator().RenderFoundRubrics(card, OrgTemplates::kFoundRubrics);
    SetContent(WithCardStyles(*m_directory.Get(), html));
}

HRESULT CellCtlRubs::OnLink(BSTR link) {
    return ApiCall([&] {
        if (BstrView(link) != OrgLink::kMoreRubrics)
            return m_directory->HandleLink(BstrView(link)) ? S_OK : S_FALSE;

        m_expanded = true;
        Rebuild();
        return S_OK;
    });
}
