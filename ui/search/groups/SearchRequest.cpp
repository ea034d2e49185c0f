#include "ui/search/groups/SearchRequest.h"

#include "api/util/CriteriaText.h"
#include "api/util/values/CriteriaSet.h"
#include "app/view/BaseViewThreadContext.h"
#include "directory/DirectoryCollection.h"
#include "map/ui/MapView.h"

namespace {

std::wstring Element(const std::wstring& name, const std::wstring& content) {
    return content.empty() ? std::wstring() : L"<" + name + L">" + content + L"</" + name + L">";
}

void AddCriteria(SearchRequest& request, IVeskSearchControl& control) {
    if (!control.FillCriteriaSet(request.criteria.Get())) {
        if (control.ClearEnabled())
            control.Clear();
        return;
    }

    if (request.caption.empty())
        request.caption = control.SearchCaption();
    if (const std::wstring piece = control.SearchDescription(); IsWellFormedXml(piece))
        request.description += piece;
}

} // namespace

std::optional<SearchRequest> PrepareQuery(const SearchControls& controls, const std::wstring& title,
                                          const std::wstring& leadText) {
    SearchRequest request{.criteria = VeskUtil::CreateCriteriaSet(),
                          .description = Element(L"caption", title) + Element(L"description", leadText)};
    for (const auto& control : controls)
        if (control->SearchEnabled())
            AddCriteria(request, *control);

    if (request.caption.empty() || !IsWellFormedXml(request.description))
        return std::nullopt;
    if (!title.empty())
        request.caption = title + L": " + request.caption;
    return request;
}

void RunSearchRequest(BaseViewThreadContext& context, const SearchRequest& request) {
    context.GetMapView().GetView().CloseCallouts();
    context.GetDirectoryCollection().Search(request.criteria, request.caption, request.description, false);
}
