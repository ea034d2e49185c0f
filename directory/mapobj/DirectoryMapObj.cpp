#include "directory/mapobj/DirectoryMapObj.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/text/Escaping.h"
#include "directory/cells/DirectoryCellCtlStatic.h"
#include "directory/mapobj/SearchWorker.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/MapObjectInfoActions.h"
#include "strings/DirectoryText.h"

using namespace VeskCore;

namespace {

constexpr OwnDirectory::Page kPage{
    .tag = DirectoryCollection::kMapObjPageTag,
    .placementCode = L"0030DirMapObj",
    .caption = DirectoryText::kMapObjects,
    .description = DirectoryText::kMapObjectsTip,
    .icon = {1088, 1091},
    .countedAs = {DirectoryText::kOneMapObject, DirectoryText::kTwoMapObjects, DirectoryText::kFiveMapObjects}};

constexpr std::wstring_view kShowLink = L"vesk_goto_obj";

/// Some names of the data have entities, others the bare characters.
std::wstring EscapeOnce(const std::wstring& text) {
    return HtmlEscape(HtmlUnescape(text));
}

void TellApart(BaseViewThreadContext& context, std::vector<MapObjRecord>& records) {
    std::vector<std::wstring> readings;
    for (const MapObjRecord& record : records)
        readings.push_back(GetMapObjectFullName(context.GetCity(), record.object) + L'\n' + record.text);

    const auto surroundings = context.GetLocationResolver().TellApart(readings, [&](std::size_t index) {
        const jqMap::GeoObject* object = FindMapObjGeometry(context.GetCity(), records[index].object);
        return object ? jqMap::ObjectRepresentativePoint(*object)
                      : jqMap::tagGeoPoint{jqMap::kNoCoordinate, jqMap::kNoCoordinate};
    });
    for (std::size_t index = 0; index < records.size(); ++index)
        if (!surroundings[index].empty())
            records[index].text += L", " + surroundings[index];
}

} // namespace

/// The card of one object. A click anywhere on it shows the object with its callout.
class DirectoryMapObj::CellCtl final
    : public ExtendedObject<DirectoryCellCtlStatic, Private::IDirectoryMapObjViewCellController> {
public:
    CellCtl(DirectoryMapObj& directory, MapObjRecord record) : m_directory(&directory), m_record(std::move(record)) {
        SetImages(directory.m_card.GetImages());
    }

    HRESULT OnLink(BSTR link) override {
        return ApiCall([&] { return RequireText(link) == kShowLink ? OnClick(link) : S_FALSE; });
    }

    HRESULT OnClick(BSTR) override {
        return ApiCall([&] { ShowObject(true); });
    }

    /// Without flags it counts as a result.
    HRESULT get_Flags(LONG*) override { return E_NOTIMPL; }

    bool IsSearchHit() override { return m_record.isSearchHit; }
    bool IsBesideRubric() override { return m_record.isBesideRubric; }
    void ShowOnMap() override { ShowObject(false); }

private:
    void BuildContent() override {
        const PlaceOfKind object = m_record.object;
        SetContent(m_directory->m_card.Render({
            {"Icon", UseOf(*object.kind).icon},
            {"Name", EscapeOnce(GetMapObjectFullName(m_directory->GetCity(), object))},
            {"Description", EscapeOnce(m_record.text)},
        }));
    }

    void ShowObject(bool openCallout) const {
        m_directory->GetContext().GetMapObjectInfoActions().ShowPlace(m_record.object, true, openCallout);
    }

    ComPtr<DirectoryMapObj> m_directory;
    MapObjRecord m_record;
};

DirectoryMapObj::DirectoryMapObj(BaseViewThreadContext& context)
    : OwnDirectory(context, kPage), m_card(context.GetCity(), L"MapObj/default.html") {}

ComPtr<IDirectorySearchCursor> DirectoryMapObj::Search(const ComPtr<ICriteriaSet>& criteria) {
    if (!criteria || Ask(criteria, &ICriteriaSet::get_Empty))
        return nullptr;
    return CreateCellCursor(IsInitialSearch(criteria)
                                ? CellControllers{CreateIntroductionCell(DirectoryText::kAboutMapObjects)}
                                : MakeCells(criteria));
}

CellControllers DirectoryMapObj::MakeCells(const ComPtr<ICriteriaSet>& criteria) {
    std::vector<MapObjRecord> found = SearchWorker(GetCity(), criteria).Run();
    TellApart(GetContext(), found);
    const int count = static_cast<int>(found.size());

    CellControllers cells = MakeLeadingCards(criteria, count);
    for (MapObjRecord& record : found)
        cells.push_back(MakeObject<CellCtl>(*this, std::move(record)));
    std::ranges::move(MakeTrailingCards(criteria, count), std::back_inserter(cells));
    if (count == 0)
        cells.push_back(MakeNoResultsCell(L"MapObj/no_results.html"));
    return cells;
}

ComPtr<Private::IDirectoryInternal> CreateDirectoryMapObj(BaseViewThreadContext& context) {
    return MakeObject<DirectoryMapObj>(context);
}
