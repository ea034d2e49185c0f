#pragma once

#include "map/ui/legend/MapInfoLayerDataTree.h"
#include "platform/windows/TreeView.h"
#include "platform/windows/WindowObject.h"

/// The items under the legend's root as a tree with check boxes, siblings in the order of their placement keys. A click
/// on a box, or Space, switches the item in the legend. It does not scroll, and leaves following the legend to its
/// owner.
class PopupTreeCtrl final : public WindowObject {
public:
    /// Lists what is not hidden now. The legend must outlive the window. Throws when that cannot be made.
    PopupTreeCtrl(MapInfoLayerDataTree& legend, HWND parent);
    ~PopupTreeCtrl() override;

    /// With those of its parents that are missing.
    void EnsureItem(const LegendItemPtr& item);
    /// These two ignore an item that is not listed.
    void SetState(const ILegendItem& item, LegendState state);
    void DeleteItem(const ILegendItem& item);

    /// What the open rows take.
    SIZE Measure() const;

private:
    std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool OnClick();
    bool Toggle(HTREEITEM row);

    void InsertAll(const LegendTreeNodes& nodes);
    void Insert(const ILegendItem& item, HTREEITEM parent);
    HTREEITEM FindPredecessor(HTREEITEM parent, const std::wstring& key) const;
    /// Null when it is not listed.
    HTREEITEM FindRow(LegendId id, HTREEITEM parent = TVI_ROOT) const;
    HTREEITEM Next(HTREEITEM row, WPARAM relation) const { return TreeView_GetNextItem(Handle(), row, relation); }
    LegendId IdOf(HTREEITEM row) const { return TreeView_GetItem(Handle(), row).lParam; }

    MapInfoLayerDataTree& m_legend;
    HIMAGELIST m_images = nullptr;
    HIMAGELIST m_stateImages = nullptr;
};
