#pragma once

#include "platform/objects/ComPtr.h"
#include "platform/objects/Unknown.h"

#include <cstdint>
#include <memory>
#include <string>

namespace jqMap {
class JQRaster;
}

class ILegendItem;
using LegendItemPtr = std::shared_ptr<ILegendItem>;

/// The address of the IUnknown of the object that an item stands for, or a small number for a root.
using LegendId = std::intptr_t;

/// Mixed: the items under it disagree; as an item's own state, it has none.
enum class LegendState { On, Off, Mixed };

/// An entry of the legend: a block, which is a layer that can be switched, or a group. Plug-ins have an interface of
/// the same name, VeskCore::ILegendItem.
class ILegendItem {
public:
    virtual std::wstring GetCaption() const = 0;
    virtual std::wstring GetDescription() const = 0;
    /// 16 by 16; may be null.
    virtual std::shared_ptr<jqMap::JQRaster> GetImage() const = 0;
    /// As its source gave it; may be null.
    virtual ComPtr<IUnknown> GetIcon() const = 0;
    virtual LegendId GetId() const = 0;
    /// Null at the top.
    virtual LegendItemPtr GetParent() const = 0;

    /// Mixed is ignored.
    virtual void SetVisibleState(LegendState state) = 0;
    virtual LegendState GetVisibleState() const = 0;
    /// Whether that was the last state to be set since the last call.
    virtual bool TakeWasSetTo(LegendState state) = 0;

    virtual bool IsBlock() const = 0;
    /// Siblings are listed in the plain order of their keys.
    virtual std::wstring GetPlacementKey() const = 0;
    /// It is listed only while something under it is.
    virtual bool IsHiddenWhenEmpty() const = 0;

    virtual ~ILegendItem() = default;
};

/// The owner of a block's state.
class ILegendItemCallback {
public:
    virtual void SetItemVisible(LegendId id, bool visible) = 0;
    virtual bool IsItemVisible(LegendId id) = 0;

protected:
    ~ILegendItemCallback() = default;
};
