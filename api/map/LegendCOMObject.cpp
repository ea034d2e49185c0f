#include "api/map/LegendCOMObject.h"

#include "api/idl/Commands.h"
#include "api/map/PluginCalls.h"
#include "map/ui/legend/LayerVisibility.h"
#include "map/ui/legend/MapInfoLayerDataTree.h"
#include "platform/objects/Additions.h"

using VeskCore::IControlAppearance;
using VeskCore::ILegend;
using PluginItem = VeskCore::ILegendItem;

/// An item that fails is not switched, and keeps the state that it last had: the tree asks at each idle turn.
class LegendCOMObject::Entry final : public ILegendItemCallback, public std::enable_shared_from_this<Entry> {
public:
    explicit Entry(PluginItem* item) : m_item(item) {
        const auto appearance = m_item.As<IControlAppearance>();
        if (!appearance)
            return;
        m_tag = Ask(appearance, &IControlAppearance::get_Tag);
        if (!ReadLayerVisibleState(m_tag))
            Tell(m_item, &PluginItem::put_VisibleState, VARIANT_FALSE);
    }

    PluginItem* GetItem() const { return m_item.Get(); }

    void AddTo(MapInfoLayerDataTree& tree) { m_node = tree.AddNode(tree.GetRoot(), m_item.Get(), this, true); }
    void RemoveFrom(MapInfoLayerDataTree& tree) { tree.RemoveNode(m_node); }

    void SetItemVisible(LegendId, bool visible) override {
        const auto alive = shared_from_this();
        IgnoreFailure([&] {
            Tell(m_item, &PluginItem::put_VisibleState, ToVariantBool(visible));
            WriteLayerVisibleState(m_tag, visible);
        });
    }

    bool IsItemVisible(LegendId) override {
        const auto alive = shared_from_this();
        IgnoreFailure([&] { m_visible = Ask(m_item, &PluginItem::get_VisibleState); });
        return m_visible;
    }

private:
    const ComPtr<PluginItem> m_item;
    std::wstring m_tag;
    LegendItemPtr m_node;
    bool m_visible = true;
};

LegendCOMObject::LegendCOMObject() = default;

LegendCOMObject::~LegendCOMObject() = default;

void LegendCOMObject::Detach() {
    if (!IsAttached())
        return;
    MapInfoLayerDataTree& tree = GetContent();
    WrapperCOMBase::Detach();
    for (const auto& entry : std::exchange(m_entries, {}))
        entry->RemoveFrom(tree);
}

HRESULT LegendCOMObject::AddElement(PluginItem* item) {
    return ApiCall([&] {
        RequireArgument(item);
        GetContent();
        const auto entry = std::make_shared<Entry>(item);
        if (std::ranges::find(m_entries, item, &Entry::GetItem) != m_entries.end())
            return;

        const auto add = [&] {
            entry->AddTo(GetContent());
            m_entries.push_back(entry);
        };
        Platform::AddForCaller(*this, item, add, [this, item] { RemoveElement(item); });
    });
}

HRESULT LegendCOMObject::RemoveElement(PluginItem* item) {
    return ApiCall([&] {
        RequireArgument(item);
        const auto found = std::ranges::find(m_entries, item, &Entry::GetItem);
        if (found == m_entries.end())
            return E_FAIL;

        const std::shared_ptr<Entry> entry = *found;
        m_entries.erase(found);
        entry->RemoveFrom(GetContent());
        Platform::NoteRemoval(*this, item);
        return S_OK;
    });
}

ComPtr<LegendCOMObject> CreateLegendObject(MapInfoLayerDataTree& tree) {
    auto object = MakeObject<LegendCOMObject>();
    object->Attach(&tree);
    return object;
}
