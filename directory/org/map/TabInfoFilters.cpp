#include "directory/org/map/TabInfoFilters.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableOrg.h"
#include "api/util/AskOrNothing.h"
#include "api/util/rasters/RasterSets.h"
#include "city/City.h"
#include "core/log/Log.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "directory/org/FoundOrg.h"
#include "directory/org/map/CurrentState.h"
#include "directory/org/map/MapInfoResources.h"
#include "strings/MapMarkText.h"

using namespace MapInfoResources;
using namespace VeskCore;
using Controller = DirectoryOrg::MapInfoController;
using Entry = Controller::TabInfoFilterBase::Entry;

namespace {

const FoundOrg* FindAmong(const std::vector<const FoundOrg*>& found, std::uint32_t organisation) {
    const auto place = std::ranges::find(found, organisation, [](const FoundOrg* one) { return one->record.org; });
    return place == found.end() ? nullptr : *place;
}

/// Without a row if the city's file has none.
Entry ReadEntry(VeskCOMTableOrg& table, std::uint32_t organisation, const FoundOrg* found, std::uint32_t building) try {
    // Only the search's record knows whether the organisation is advertised in this list.
    Entry entry;
    entry.row = found ? table.GetOrgForRecord(found->record) : table.GetOrg(organisation);
    entry.hasDiscount = entry.row->HasDiscountArticle() || entry.row->HasCurrentDiscount() ||
                        entry.row->FindDiscountBranchByBuilding(building);
    return entry;
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"DirectoryOrg") << "an organisation can't be read: " << error.what();
    return {};
}

} // namespace

void Controller::TabInfoFilterBase::Build(const TabContext& context, std::uint32_t building) {
    const auto* index = context.database.GetCity().GetDataFile().get_tables().get<VeskData::idx_map_to_org>();
    const auto organisations = index ? index->lookup(building) : nullptr;
    if (!organisations)
        return;

    VeskCOMTableOrg& table = context.database.GetOrgTable();
    const std::vector<const FoundOrg*> foundHere = context.state.GetOrganisations(building);
    std::vector<std::pair<Entry, bool>> entries;
    for (const std::uint32_t organisation : *organisations) {
        const FoundOrg* found = FindAmong(foundHere, organisation);
        if (Entry entry = ReadEntry(table, organisation, found, building); entry.row)
            entries.emplace_back(std::move(entry), found != nullptr);
    }

    // Only now: a plug-in's filter may start a search, which ends the records.
    for (auto& [entry, inSelection] : entries)
        Add(std::move(entry), inSelection);
    std::ranges::stable_partition(m_passed, &Entry::hasDiscount);
    std::ranges::stable_partition(m_others, &Entry::hasDiscount);

    if (!m_passed.empty()) {
        m_title = GetTitle();
        m_titleIcon = GetTitleIcon();
    }
    ChooseImages(context.images);
}

void Controller::TabInfoFilterBase::Add(Entry entry, bool inSelection) {
    const auto row = entry.row.As<IDataRow>();
    const bool passes = Check(*row.Get(), inSelection);
    if (passes)
        entry.icon = GetOrgIcon(*row.Get(), inSelection);
    (passes ? m_passed : m_others).push_back(std::move(entry));
}

void Controller::TabInfoFilterBase::ChooseImages(const ComPtr<IRasterSet>& ownImages) {
    m_images = ownImages;
    if (m_titleIcon.empty() && std::ranges::all_of(m_passed, [](const Entry& entry) { return entry.icon.empty(); }))
        return;

    if (ComPtr<IRasterSet> added = GetImages()) {
        const auto group = MakeObject<VeskUtil::RasterSetGroup>();
        group->Add(ownImages);
        group->Add(std::move(added));
        m_images = group;
    }
}

class Controller::TabInfoFilterUsual final : public TabInfoFilterBase {
    bool Check(IDataRow&, bool inSelection) override { return inSelection; }

    std::wstring GetOrgIcon(IDataRow& row, bool) override {
        return QueryAs<IVeskCOMDataRowOrgInternal>(&row)->GetRecordFlag() ? kIconFoundAdvertiser : kIconFound;
    }

    std::wstring GetTitle() override { return LoadStringResource(MapMarkText::kFoundOrganisations); }
    std::wstring GetTitleIcon() override { return {}; }
    ComPtr<IRasterSet> GetImages() override { return nullptr; }
};

class Controller::TabInfoFilterByLayerBlock final : public TabInfoFilterBase {
public:
    explicit TabInfoFilterByLayerBlock(ComPtr<IMapInfoDirOrgFilter> filter) : m_filter(std::move(filter)) {}

private:
    bool Check(IDataRow& row, bool inSelection) override {
        VARIANT_BOOL passes = VARIANT_FALSE;
        return m_filter->Check(&row, ToVariantBool(inSelection), &passes) == S_OK && passes != VARIANT_FALSE;
    }

    std::wstring GetOrgIcon(IDataRow& row, bool inSelection) override {
        Bstr icon;
        const HRESULT result = m_filter->GetOrgIcon(&row, ToVariantBool(inSelection), icon.Receive());
        return result == S_OK ? std::wstring(icon.View()) : std::wstring();
    }

    std::wstring GetTitle() override { return AskOrNothing(m_filter, &IMapInfoDirOrgFilter::get_Title); }
    std::wstring GetTitleIcon() override { return AskOrNothing(m_filter, &IMapInfoDirOrgFilter::get_TitleIcon); }
    ComPtr<IRasterSet> GetImages() override { return AskOrNothing(m_filter, &IMapInfoDirOrgFilter::get_Images); }

    const ComPtr<IMapInfoDirOrgFilter> m_filter;
};

TabInfoFilterPtr MakeTabInfoFilterUsual(const Controller::TabContext& context, std::uint32_t building) {
    const auto filter = std::make_shared<Controller::TabInfoFilterUsual>();
    filter->Build(context, building);
    return filter;
}

TabInfoFilterPtr MakeTabInfoFilterByLayerBlock(const Controller::TabContext& context, std::uint32_t building,
                                               ComPtr<IMapInfoDirOrgFilter> blockFilter) {
    const auto filter = std::make_shared<Controller::TabInfoFilterByLayerBlock>(std::move(blockFilter));
    filter->Build(context, building);
    return filter;
}
