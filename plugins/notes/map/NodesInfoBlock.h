#pragma once

#include "api/idl/MapInfo.h"
#include "api/idl/Rasters.h"
#include "platform/objects/ComPtr.h"

#include <memory>
#include <string>

namespace LumoNotes {

class ILayerBlockManager;

/// What the core asks of a category's block on the map. A building stays marked until it has been removed as often as
/// it was added.
struct INodeLayerBlock : IUnknown {
    static constexpr IID kIid{0xB703106A, 0xE390, 0x11DD, {0xAD, 0x8B, 0x08, 0x00, 0x20, 0x0C, 0x9A, 0x66}};

    virtual HRESULT AddFeature(LONG building) = 0;
    virtual HRESULT RemoveFeature(LONG building) = 0;
    virtual HRESULT SetCaption(const std::wstring& caption) = 0;
};

/// The group "Заметки" of the legend, under which the blocks stand.
ComPtr<IUnknown> MakeNodesInfoLayerBlockGroup(ComPtr<VeskCore::IRaster> icon);

/// The tag also names the block's icon among the images. A mark that is clicked opens the controller's tab, headed by
/// the organisations that the core counts to the block; without the core it has none.
ComPtr<INodeLayerBlock> MakeNodesInfoBlock(std::wstring tag, ComPtr<VeskCore::IRasterSet> images,
                                           ComPtr<VeskCore::IMapInfoController> controller, ComPtr<IUnknown> group,
                                           std::weak_ptr<ILayerBlockManager> core);

} // namespace LumoNotes
