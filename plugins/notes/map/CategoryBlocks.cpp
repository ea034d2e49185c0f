#include "api/idl/BaseView.h"
#include "api/idl/Factory.h"
#include "api/idl/Map.h"
#include "api/idl/MapInfoLayer.h"
#include "plugins/notes/CommunicationManager.h"
#include "plugins/notes/controls/Resources.h"

using namespace VeskCore;

namespace LumoNotes {
namespace {

constexpr std::wstring_view kTagPrefix = L"NodesIcon";
constexpr int kPictureNotes = 239;

ComPtr<IMap> GetMap(IBaseViewThread* view) {
    return Ask(Ask(view, &IBaseViewThread::get_Frame), &IBaseViewFrame::get_Map);
}

/// Null for a map without buildings.
ComPtr<IMapInfoLayer> FindBuildingsLayer(IBaseViewThread* view) {
    const auto layers = Ask(GetMap(view), &IMap::get_Layers);
    const auto buildings = Ask(layers, &ILayerCollection::FindLayer, L"Vesk_Map_UMLRHOUS").As<IVeskLayer>();
    return buildings ? Ask(layers, &ILayerCollection::get_MapInfoLayer, buildings) : nullptr;
}

/// The controller whose tab lists a building's organisations; null when there is none.
ComPtr<IMapInfoController> FindOrganisationsController(IBaseViewThread* view) {
    const auto controllers = Ask(GetMap(view), &IMap::get_MapInfoControllers).As<IMapInfoControllers2>();
    ComPtr<IMapInfoController> found;
    if (controllers)
        controllers->FindMapInfoController(Bstr(L"Vesk.MapInfo.DirOrg").Get(), found.Receive());
    return found;
}

ComPtr<IRasterSet> MakeIconSet(IBaseViewThread* view, const std::wstring& tag, const ComPtr<IRaster>& icon) {
    const auto images = Ask(Ask(view, &IBaseViewThread::get_Factory), &IVeskObjectFactory::CreateRasterSet);
    Tell(images, &IRasterSetEdit::Add, tag, icon);
    Tell(images, &IRasterSetEdit::LockEditItf);
    return images.As<IRasterSet>();
}

/// Null when the field is empty.
ComPtr<IDataRow> GetLinkedRow(const ComPtr<IDataRow>& row, const std::wstring& field) {
    const Variant value = Ask(row, &IDataRow::get_Value, field);
    return value.vt == VT_EMPTY ? nullptr : QueryAs<IDataRow>(value.As(VT_UNKNOWN).punkVal);
}

/// A branch that cannot be read is left out.
std::set<LONG> GetBuildingIdsOfOrg(const ComPtr<IDataRow>& organisation) {
    std::set<LONG> buildings;
    const LONG branches = Ask(organisation, &IDataRow::get_Value, L"fil_count").As(VT_I4).lVal;
    for (LONG number = 1; number <= branches; ++number)
        ApiCall([&] {
            const auto branch = GetLinkedRow(organisation, L"fil_" + std::to_wstring(number));
            if (const auto building = GetLinkedRow(branch, L"addr_feature"))
                buildings.insert(Ask(building, &IDataRow::get_Index));
        });
    return buildings;
}

} // namespace

// The blocks

void CommunicationManager::CreateBlocks() {
    const auto controller = FindOrganisationsController(m_view.Get());
    if (!controller)
        return;

    const auto group = MakeNodesInfoLayerBlockGroup(LoadPngRaster(m_view.Get(), kPictureNotes));
    for (int category = 0; category < m_categories.Count(); ++category) {
        const std::wstring tag = std::wstring(kTagPrefix) + std::to_wstring(category);
        auto images = MakeIconSet(m_view.Get(), tag, m_categories.GetMenuImages().GetRaster(category));
        m_blocks.push_back(MakeNodesInfoBlock(tag, std::move(images), controller, group, weak_from_this()));
    }
}

void CommunicationManager::RegisterBlocks() {
    const auto layer = FindBuildingsLayer(m_view.Get());
    if (!layer)
        return;

    if (m_blocks.empty())
        CreateBlocks();
    for (std::size_t category = 0; category < m_blocks.size(); ++category) {
        m_blocks[category]->SetCaption(m_categories.Name(static_cast<int>(category)));
        Tell(layer, &IMapInfoLayer::Register, m_blocks[category].As<IMapInfoLayerBlock>());
    }
}

void CommunicationManager::UnregisterBlocks() {
    ApiCall([&] {
        const auto layer = FindBuildingsLayer(m_view.Get());
        for (const auto& block : m_blocks)
            Tell(layer, &IMapInfoLayer::Unregister, block.As<IMapInfoLayerBlock>());
    });
}

bool CommunicationManager::IsOrgInBlock(const std::wstring& blockTag, int row) const {
    if (blockTag.size() <= kTagPrefix.size())
        return false;
    return m_notes.HasCategory(static_cast<int>(std::wcstol(blockTag.c_str() + kTagPrefix.size(), nullptr, 10)), row);
}

// The marks of the listed organisations

void CommunicationManager::ShowOrgInBlocks(IDataRow* organisation, IStdDirectoryCellInfo* card) {
    const int row = Ask(organisation, &IDataRow::get_Index);
    ListedOrg& listed = m_listedOrgs[row];
    listed.row = organisation;
    listed.cards.emplace_back(card);
    if (listed.cards.size() == 1)
        UpdateMarks(listed, [&](int category) { return m_notes.HasCategory(category, row); });
}

void CommunicationManager::HideOrgFromBlocks(IDataRow* organisation, IStdDirectoryCellInfo* card) {
    const auto listed = m_listedOrgs.find(Ask(organisation, &IDataRow::get_Index));
    if (listed == m_listedOrgs.end())
        return;
    std::erase_if(listed->second.cards, [&](const auto& shown) { return shown.Get() == card; });
    if (!listed->second.cards.empty())
        return;
    UpdateMarks(listed->second, [](int) { return false; });
    m_listedOrgs.erase(listed);
}

void CommunicationManager::UpdateBlockForOrg(const CollectionElement& note, int category, bool remove) {
    ListedOrg* const listed = FindListedOrg(note.GetId());
    if (listed && category >= 0 && category < std::ssize(m_blocks))
        SetMark(*listed, category, !remove);
}

void CommunicationManager::HideOrgByStableId(int id) {
    if (ListedOrg* const listed = FindListedOrg(id))
        UpdateMarks(*listed, [](int) { return false; });
}

void CommunicationManager::UpdateBlocks() {
    for (auto& [row, listed] : m_listedOrgs)
        UpdateMarks(listed, [&](int category) { return m_notes.HasCategory(category, row); });
}

void CommunicationManager::UpdateCards(Cards cards) {
    for (const auto& card : cards)
        card->Update();
}

CommunicationManager::ListedOrg* CommunicationManager::FindListedOrg(int stableId) {
    const auto row = Ask(m_organisations, &IStableTable::GetRecordByStableID, stableId);
    const auto found = row ? m_listedOrgs.find(Ask(row, &IDataRow::get_Index)) : m_listedOrgs.end();
    return found == m_listedOrgs.end() ? nullptr : &found->second;
}

void CommunicationManager::UpdateMarks(ListedOrg& listed, const std::function<bool(int category)>& isMarked) {
    for (int category = 0; category < std::ssize(m_blocks); ++category)
        SetMark(listed, category, isMarked(category));
}

void CommunicationManager::SetMark(ListedOrg& listed, int category, bool marked) {
    const bool changed =
        marked ? listed.markedCategories.insert(category).second : listed.markedCategories.erase(category) != 0;
    if (!changed)
        return;

    INodeLayerBlock& block = *m_blocks[category].Get();
    for (const LONG building : GetBuildingIdsOfOrg(listed.row))
        marked ? block.AddFeature(building) : block.RemoveFeature(building);
}

} // namespace LumoNotes
