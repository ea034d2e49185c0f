#pragma once

#include "map/ui/legend/ILegendItem.h"

/// An item that keeps what its source said of itself, and leaves its state to a callback.
class VeskLegendItem : public ILegendItem {
public:
    struct Fields {
        /// Kept alive, so that no other object gets its id.
        ComPtr<IUnknown> source;
        LegendId id = 0;
        std::wstring caption;
        std::wstring description;
        ComPtr<IUnknown> icon;
        std::shared_ptr<jqMap::JQRaster> image;
        std::wstring placementKey;
        LegendItemPtr parent;
        bool hiddenWhenEmpty = false;
    };

    /// It begins as a group without a state of its own.
    explicit VeskLegendItem(Fields fields) : m_fields(std::move(fields)) {}

    /// Everything but its place in the tree. False when nothing has changed.
    bool TakeAppearance(Fields fields);
    void SetBlock(bool block) { m_block = block; }
    /// Not owned; may be null.
    void SetCallback(ILegendItemCallback* callback) { m_callback = callback; }

    std::wstring GetCaption() const override { return m_fields.caption; }
    std::wstring GetDescription() const override { return m_fields.description; }
    std::shared_ptr<jqMap::JQRaster> GetImage() const override { return m_fields.image; }
    ComPtr<IUnknown> GetIcon() const override { return m_fields.icon; }
    LegendId GetId() const override { return m_fields.id; }
    LegendItemPtr GetParent() const override { return m_fields.parent; }
    void SetVisibleState(LegendState state) override;
    LegendState GetVisibleState() const override;
    bool TakeWasSetTo(LegendState state) override { return std::exchange(m_lastSet, std::nullopt) == state; }
    bool IsBlock() const override { return m_block; }
    std::wstring GetPlacementKey() const override { return m_fields.placementKey; }
    bool IsHiddenWhenEmpty() const override { return m_fields.hiddenWhenEmpty; }

private:
    Fields m_fields;
    ILegendItemCallback* m_callback = nullptr;
    bool m_block = false;
    std::optional<LegendState> m_lastSet;
};

/// A group at the top, whose id is the next of the process, from 1. Caption and description are numbers of texts.
class DataTreeRootLegendItem final : public VeskLegendItem {
public:
    DataTreeRootLegendItem(UINT caption, UINT description);
};
