#include "plugins/lan/search/NetworkSearch.h"

#include "plugins/shared/text/Escaping.h"

using namespace VeskCore;

namespace LumoLan {

void SearchNetworks(TJQBaseView& view, const NetworkSearch& search) {
    const auto criteria = Ask(view.Factory(), &IVeskObjectFactory::CreateCriteriaSet, nullptr);
    Tell(criteria, &ICriteriaSet::put_Criterion, search.criterion, search.value);
    view.Directories().Search(criteria.Get(), L"Компьютерные сети: " + search.caption,
                              L"<criterion>" + std::wstring(search.subject) + L"</criterion><description>" +
                                  EscapeMarkup(search.description) + L"</description>");
}

void ListNetworks(TJQBaseView& view, NetworkSearch search) {
    search.criterion = L"lumolan_searchlist";
    SearchNetworks(view, search);
    TJQDirectoryCollection& directories = view.Directories();
    directories.SetActiveDirectory(directories.FindDirectory(L"LumoLan3.Directory").Get());
}

} // namespace LumoLan
