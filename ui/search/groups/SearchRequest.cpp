#include "ui/search/groups/SearchRequest.h"

#include "api/util/ApiCall.h"
#include "api/util/CriteriaText.h"
#include "api/util/values/CriteriaSet.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "directory/DirectoryCollection.h"
#include "map/ui/MapView.h"
#include "strings/SearchFieldText.h"

namespace {

constexpr const wchar_t* kUnfoundCriterion = L"vesk_unfound";

std::wstring Element(const std::wstring& name, const std::wstring& content) {
    return content.empty() ? std::wstring() : L"<" + name + L">" + content + L"</" + name + L">";
}

void AddCriteria(SearchRequest& request, IVeskSearchControl& control) {
    if (!control.FillCriteriaSet(request.criteria.Get())) {
        if (control.ClearEnabled() && control.GetUnfoundText().empty())
            control.Clear();
        return;
    }

    if (request.caption.empty())
        request.caption = control.SearchCaption();
    if (const std::wstring piece = control.SearchDescription(); IsWellFormedXml(piece))
        request.description += piece;
}

/// Behind all that was found. Alone it is a criterion that nothing meets.
void AddUnfound(SearchRequest& request, const std::wstring& text) {
    if (request.caption.empty()) {
        request.caption = L'"' + text + L'"';
        Tell(request.criteria, &VeskCore::ICriteriaSet::put_Criterion, kUnfoundCriterion, text);
    }
    request.description += StringResourceWithName(SearchFieldText::kUnfoundCriterion, XmlEscape(text));
}

} // namespace

std::optional<SearchRequest> PrepareQuery(const SearchControls& controls, const std::wstring& title,
                                          const std::wstring& leadText) {
    SearchRequest request{.criteria = VeskUtil::CreateCriteriaSet(),
                          .description = Element(L"caption", title) + Element(L"description", leadText)};
    for (const auto& control : controls)
        if (control->SearchEnabled())
            AddCriteria(request, *control);
    for (const auto& control : controls)
        if (const std::wstring text = control->GetUnfoundText(); !text.empty())
            AddUnfound(request, text);

    if (request.caption.empty() || !IsWellFormedXml(request.description))
        return std::nullopt;
    if (!title.empty())
        request.caption = title + L": " + request.caption;
    return request;
}

void RunSearchRequest(MapView& map, DirectoryCollection& directories, const SearchRequest& request) {
    map.GetView().CloseCallouts();
    directories.Search(request.criteria, request.caption, request.description, false);
}
