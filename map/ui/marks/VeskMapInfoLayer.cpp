#include "map/ui/marks/VeskMapInfoLayer.h"

#include "api/idl/Commands.h"
#include "api/idl/MapInfo.h"
#include "api/map/MapCOMObject.h"
#include "api/map/MapInfoLayerFiller.h"
#include "api/util/ApiCall.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "map/engine/data/MapText.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "map/ui/layers/LayerKeys.h"
#include "map/ui/legend/LayerVisibility.h"
#include "map/ui/legend/LegendSource.h"
#include "map/ui/legend/MapInfoLayerDataTree.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "strings/MapMarkText.h"

// The layer's life and its blocks.

using namespace VeskCore;

namespace {

constexpr int kPictureMore = 331;

/// Null when some control names no parent: all such blocks share one group.
ComPtr<IUnknown> TopControlOf(ComPtr<IUnknown> control) {
    // The legend has found the chain free of circles only as far as the parents have an appearance.
    constexpr int kLongestChain = 100;
    for (int link = 0; link < kLongestChain; ++link) {
        const auto child = control.As<IChildControl>();
        if (!child)
            return control.As<IUnknown>();
        control = Ask(child, &IChildControl::get_ParentControl);
    }
    throw Tesvil::exception("cyclic references found");
}

} // namespace

VeskMapInfoLayer::VeskMapInfoLayer(MapView& map, jqMap::IJQMapLayer& baseLayer)
    : JQBaseObjLayerImpl(map.GetProject(), map.GetProject().NewLayerId(),
                         jqMap::ToMapText(LoadStringResource(MapMarkText::kInfoLayerOf)) + baseLayer.GetCode()),
      m_map(map), m_baseLayer(baseLayer), m_legend(map.GetLegend()),
      m_moreIcon(VeskUtil::ReadRaster(GetDefaultRasterLoader().CreateRaster(kPictureMore))),
      m_connectors(MapInfoLayerDetails::LoadConnectors()), m_storage(std::make_shared<MapInfoLayerDataStorage>(map)) {}

VeskMapInfoLayer::~VeskMapInfoLayer() {
    if (m_choiceMenu)
        m_choiceMenu->Close();
    m_storage->Detach();

    // The blocks' destructors may still ask to be removed.
    for (const auto& [serial, record] : std::exchange(m_blocks, {}))
        m_legend.RemoveNode(record->legendItem);
}

std::wstring VeskMapInfoLayer::GetTag() const {
    return MapInfoLayerTag(m_baseLayer);
}

std::wstring VeskMapInfoLayer::GetPlacementCode() const {
    return MapInfoLayerPlacement(m_baseLayer);
}

void VeskMapInfoLayer::RegisterBlock(IUnknown* block) {
    const auto appearance = QueryAs<IControlAppearance>(block);
    if (!appearance || !QueryAs<IControlPlacement>(block))
        throw std::runtime_error("invalid MapInfoLayerBlock");

    BlockRecord record;
    record.block = QueryAs<IMapInfoLayerBlock>(block);
    record.tag = Ask(appearance, &IControlAppearance::get_Tag);
    record.visible = ReadLayerVisibleState(record.tag);
    if (!record.visible && record.block)
        record.block->put_VisibleState(VARIANT_FALSE);

    record.legendItem = m_legend.AddNode(m_legend.GetRoot(), block, this, true);
    if (!record.legendItem)
        throw Tesvil::exception("Cannot create legend item for block");

    try {
        AddRecord(block, record);
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "block " << record.tag << " is left out: " << error.what();
        m_legend.RemoveNode(record.legendItem);
    }
}

void VeskMapInfoLayer::AddRecord(IUnknown* block, BlockRecord record) {
    record.numbers = AllocateBlockNumbers(block);
    record.blockProp = QueryAs<IMapInfoLayerBlockProp>(block);
    record.controller = Ask(record.block, &IMapInfoLayerBlock::get_MapInfoController);
    record.icon = Ask(QueryAs<IControlAppearance>(block), &IControlAppearance::get_Icon);

    Tell(record.block, &IMapInfoLayerBlock::SetFiller,
         CreateMapInfoLayerFiller(m_storage, record.numbers, m_baseLayer.GetCode()));
    RegisterBlockController(record.controller);

    const int serial = record.numbers.serial;
    m_legendItems.emplace(record.legendItem->GetId(), serial);
    m_blocks.emplace(serial, std::make_shared<BlockRecord>(std::move(record)));
}

VeskMapInfoLayer::BlockNumbers VeskMapInfoLayer::AllocateBlockNumbers(IUnknown* block) {
    const ComPtr<IUnknown> top = TopControlOf(block);
    auto group = std::ranges::find(m_groups, top.Get(), &ComPtr<IUnknown>::Get);
    if (group == m_groups.end())
        group = m_groups.insert(group, top);
    return {.group = static_cast<int>(group - m_groups.begin()) + 1, .serial = ++m_lastSerial};
}

void VeskMapInfoLayer::RegisterBlockController(const ComPtr<IMapInfoController>& controller) {
    IMap2* const map = &m_map.GetMapCOMObject();
    Tell(Ask(map, &IMap::get_MapInfoControllers), &IMapInfoControllers::AddController, controller);
}

void VeskMapInfoLayer::UnregisterBlockController(const ComPtr<IMapInfoController>& controller) {
    ComPtr<IMapInfoControllers> controllers;
    if (m_map.GetMapCOMObject().get_MapInfoControllers(controllers.Receive()) == S_OK)
        controllers->RemoveController(controller.Get());
}

void VeskMapInfoLayer::RemoveBlock(IUnknown* block) {
    const BlockRecordPtr record = FindRecord(LegendIdOf(block));
    if (!record)
        return;

    m_blocks.erase(record->numbers.serial);
    m_legendItems.erase({record->legendItem->GetId(), record->numbers.serial});
    UnregisterBlockController(record->controller);
    std::erase_if(m_hits, [&](const IconHit& hit) { return hit.serial == record->numbers.serial; });
    m_storage->RemoveBlockPoints(record->numbers);
    m_legend.RemoveNode(record->legendItem);
}

ComPtr<IMapInfoLayerBlock> VeskMapInfoLayer::GetBlock(int serial) const {
    const auto found = m_blocks.find(serial);
    return found == m_blocks.end() ? nullptr : found->second->block;
}

VeskMapInfoLayer::BlockRecordPtr VeskMapInfoLayer::FindRecord(LegendId id) const {
    const auto item = m_legendItems.lower_bound({id, 0});
    const auto found = item != m_legendItems.end() && item->first == id ? m_blocks.find(item->second) : m_blocks.end();
    return found == m_blocks.end() ? nullptr : found->second;
}

void VeskMapInfoLayer::SetItemVisible(LegendId id, bool visible) {
    const BlockRecordPtr record = FindRecord(id);
    if (!record)
        return;

    if (std::exchange(record->visible, visible) != visible) {
        record->block->put_VisibleState(ToVariantBool(visible));
        m_map.RefreshMap();
    }
    WriteLayerVisibleState(record->tag, visible);
}

bool VeskMapInfoLayer::IsItemVisible(LegendId id) {
    const BlockRecordPtr record = FindRecord(id);
    return record && record->visible;
}
