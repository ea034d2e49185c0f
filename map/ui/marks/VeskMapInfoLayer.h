#pragma once

#include "api/idl/MapInfoLayer.h"
#include "api/util/Wrappers.h"
#include "map/engine/device/IJQDevice.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/ui/legend/ILegendItem.h"
#include "map/ui/marks/MarkPainter.h"

#include <set>

class CXTPPopupBar;
class MapInfoLayerCOMObject;
class MapInfoLayerDataTree;

/// Where the view's context holds the block whose mark was clicked, for as long as that click is handled.
inline constexpr const wchar_t* kSelectedBlockKey = L"Vesk.MapInfoLayer.SelectedBlock";

/// Draws the marks of blocks over the objects of another layer, its base layer. Each block has a line in the legend,
/// and a controller for its tab of the objects' callouts. The map's API object makes the layer, and takes it out of the
/// project when the window goes. For the UI thread.
class VeskMapInfoLayer final : public jqMap::JQBaseObjLayerImpl, public ILegendItemCallback {
public:
    VeskMapInfoLayer(MapView& map, jqMap::IJQMapLayer& baseLayer);
    ~VeskMapInfoLayer() override;

    std::wstring GetTag() const;
    std::wstring GetPlacementCode() const;
    MapView& GetMap() const { return m_map; }
    WrapperContentBase<VeskMapInfoLayer, MapInfoLayerCOMObject>& GetApiObject() { return m_apiObject; }

    /// Throws when the legend cannot list the block. A block that fails later, at its filler or its controller, is
    /// only left out.
    void RegisterBlock(IUnknown* block);
    /// With its marks. One that is not registered is ignored.
    void RemoveBlock(IUnknown* block);
    /// Null when there is none.
    ComPtr<VeskCore::IMapInfoLayerBlock> GetBlock(int serial) const;

    /// Where the object's mark with that icon stands in the window now, if it is the only one there.
    RECT FindPlaceOf(const MapInfoLayerDetails::RasterList& icon, int id, jqMap::tagGeoPoint position) const;

    /// Opens the object's callout on that block's tab, where the "more" icon was clicked.
    void OpenInfoCard(int serial, int id);

    // ILegendItemCallback
    void SetItemVisible(LegendId id, bool visible) override;
    bool IsItemVisible(LegendId id) override;

    // IJQMapLayer
    bool HasSymbolKind(int kind) const override;
    bool DrawsAfterLabels() const override { return true; }
    void Draw(jqMap::IJQDevice& device, jqMap::DrawTarget target) override;
    void DrawObject(const jqMap::GeoObject&, jqMap::IJQDevice&, jqMap::Highlight) override {}
    std::vector<RECT> GetReservedPlaces(jqMap::IJQDevice& device) override;
    /// Goes by what the window shows. A mark reports its object of the base layer.
    bool Identify(jqMap::IJQDevice& device, const jqMap::tagGeoPoint& point, double tolerance,
                  jqMap::IIdentifyCallback& callback) override;
    /// Notes the block whose mark is clicked; the "more" icon opens a menu instead.
    bool TakeClick(const jqMap::tagGeoPoint& point) override;

private:
    using BlockNumbers = MapInfoLayerDetails::BlockNumbers;

    struct BlockRecord {
        BlockNumbers numbers;
        ComPtr<VeskCore::IMapInfoLayerBlock> block;
        /// May be null, like the icon.
        ComPtr<VeskCore::IMapInfoLayerBlockProp> blockProp;
        ComPtr<VeskCore::IMapInfoController> controller;
        ComPtr<IUnknown> icon;
        LegendItemPtr legendItem;
        /// The name under which its state is kept.
        std::wstring tag;
        bool visible = true;
    };
    /// Shared, since a block that is being called may unregister.
    using BlockRecordPtr = std::shared_ptr<BlockRecord>;

    struct IconHit {
        /// In the window's pixels.
        RECT rect;
        int serial;
        jqMap::tagGeoPoint position;
        /// Of the "more" icon: the serial numbers of the blocks that it hides.
        std::vector<int> hiddenBlocks;
    };

    // Blocks
    void AddRecord(IUnknown* block, BlockRecord record);
    BlockNumbers AllocateBlockNumbers(IUnknown* block);
    void RegisterBlockController(const ComPtr<VeskCore::IMapInfoController>& controller);
    void UnregisterBlockController(const ComPtr<VeskCore::IMapInfoController>& controller);
    BlockRecordPtr FindRecord(LegendId id) const;

    // Drawing
    void FollowHiddenBlocks();
    MapInfoLayerDetails::IconLayout::ShownBlocks FindShownBlocks(int scale, VeskCore::DeviceType deviceType) const;
    bool IsWindowDevice(jqMap::IJQDevice& device, jqMap::DrawTarget target) const;
    MapInfoLayerDetails::IconLayout LayOut(jqMap::IJQDevice& device, jqMap::DrawTarget target) const;
    void DrawPoints(jqMap::IJQDevice& device, MapInfoLayerDetails::IconLayout& layout, bool intoWindow);
    /// Where the marks of an object stand, which may be raised with the buildings.
    POINT FindAnchor(const jqMap::IJQDeviceTransformation& transform, bool raised, int id,
                     jqMap::tagGeoPoint position) const;

    // Clicks
    const IconHit* FindIconAt(const jqMap::tagGeoPoint& point) const;
    void OpenChoiceMenu(const IconHit& hit, POINT click);
    void SetSelectedBlock(const ComPtr<VeskCore::IMapInfoLayerBlock>& block);

    MapView& m_map;
    jqMap::IJQMapLayer& m_baseLayer;
    MapInfoLayerDataTree& m_legend;
    const MapInfoLayerDetails::RasterPtr m_moreIcon;
    const MapInfoLayerDetails::Connectors m_connectors;
    const std::shared_ptr<MapInfoLayerDataStorage> m_storage;

    int m_lastSerial = 0;
    /// The blocks' top controls: the first is that of group 1. Held, so that no other object gets the address of one.
    std::vector<ComPtr<IUnknown>> m_groups;
    /// By serial number.
    std::map<int, BlockRecordPtr> m_blocks;
    /// With their serial numbers, for the legend asks for each at every idle turn.
    std::set<std::pair<LegendId, int>> m_legendItems;

    /// Of the last drawing into the window, in its order.
    std::vector<IconHit> m_hits;
    std::shared_ptr<CXTPPopupBar> m_choiceMenu;
    /// On the screen.
    POINT m_clickPoint{};

    WrapperContentBase<VeskMapInfoLayer, MapInfoLayerCOMObject> m_apiObject{*this};
};
