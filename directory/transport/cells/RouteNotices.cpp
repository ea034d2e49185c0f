#include "directory/transport/cells/RouteNotices.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/text/Escaping.h"
#include "core/text/Utf8.h"
#include "directory/cells/DirectoryCellCtlStatic.h"
#include "directory/cells/TemplateCell.h"
#include "directory/transport/DirectoryTransport.h"
#include "map/ui/RouteSearchState.h"
#include "strings/TransportText.h"
#include "ui/html/pages/HostList.h"

#include <regex>

using namespace VeskCore;
using SearchAlternate = RouteStopList::SearchAlternate;

namespace {

constexpr double kMetresAnHour = 3000;
constexpr double kMinutesAnHour = 60;

/// A template of the transport folder, whose links may lead to other vehicles.
class RouteNoticeCell final : public DirectoryCellCtlStatic {
public:
    RouteNoticeCell(DirectoryTransport& directory, const std::wstring& templateName, const HtmlGen::HostList& values)
        : m_directory(&directory) {
        const CellTemplate page(directory.GetCity(), L"Transport/" + templateName);
        SetContent(page.RenderHosts(values));
        SetImages(page.GetImages());
    }

    HRESULT OnLink(BSTR link) override {
        return ApiCall([&] { return m_directory->HandleAlternativeLink(BstrView(link)); });
    }

private:
    ComPtr<DirectoryTransport> m_directory;
};

std::string ToHtml(const std::wstring& text) {
    return WideToUtf8(HtmlEscape(text));
}

/// In running text a house number stays on its street's line.
std::string PlaceToHtml(const std::wstring& name) {
    static const std::wregex beforeNumber(L", (?=[0-9])");
    return WideToUtf8(std::regex_replace(HtmlEscape(name), beforeNumber, L",&nbsp;"));
}

std::string FieldOf(const SearchAlternate& alternate, const std::string& field) {
    if (field == "Link")
        return ToHtml(alternate.link);
    return field == "Alias" ? ToHtml(alternate.word) : std::string();
}

/// A search by car does not offer its own vehicle.
void AddAlternatives(HtmlGen::HostList& values, BaseViewThreadContext& context, const std::wstring& vehicleType,
                     std::vector<std::wstring> excluded) {
    const RouteStopList& stops = context.GetRouteSearchState().GetStopList();
    if (vehicleType != RouteStopList::kPublicTransport)
        excluded.push_back(stops.GetTransportType());
    values.Add<HtmlGen::SimpleArrayHost<SearchAlternate>>("AltTransport", stops.GetSearchAlternates(excluded), FieldOf);
}

} // namespace

ComPtr<IDirectoryViewCellController> CreateTransportInitialCell() {
    return CreateIntroductionCell(TransportText::kAboutPage);
}

ComPtr<IDirectoryViewCellController>
CreateNeedSecondPointCell(DirectoryTransport& directory, const std::wstring& titleOfFirst, RoutePointRole missing) {
    HtmlGen::HostList values;
    values.AddValue("RoutePoint", PlaceToHtml(titleOfFirst));
    values.AddValue("NeedsStart", missing == RoutePointRole::Start ? "1" : "");
    return MakeObject<RouteNoticeCell>(directory, L"need_second_point.html", values);
}

ComPtr<IDirectoryViewCellController> CreateRouteNotFoundCell(DirectoryTransport& directory,
                                                             const std::wstring& vehicleType) {
    HtmlGen::HostList values;
    AddAlternatives(values, directory.GetContext(), vehicleType, {RouteStopList::kPublicTransport});
    return MakeObject<RouteNoticeCell>(directory, L"route_not_found.html", values);
}

ComPtr<IDirectoryViewCellController> CreateTryWalkCell(DirectoryTransport& directory, const std::wstring& vehicleType,
                                                       const std::wstring& startName, const std::wstring& endName,
                                                       double metres) {
    const long minutes = std::max(std::lround(metres / kMetresAnHour * kMinutesAnHour), 1L);

    HtmlGen::HostList values;
    values.AddValue("Minutes", std::to_string(minutes));
    values.AddValue("StartPoint", PlaceToHtml(startName));
    values.AddValue("EndPoint", PlaceToHtml(endName));
    AddAlternatives(values, directory.GetContext(), vehicleType, {});
    return MakeObject<RouteNoticeCell>(directory, L"try_walk.html", values);
}
