#pragma once

#include "api/util/commands/Commands.h"
#include "map/ui/legend/MapInfoLayerDataTree.h"

/// A layer or a group as a plug-in would offer it, which keeps its own state.
class TestBlock final : public Object<VeskUtil::ControlAppearanceImpl, VeskCore::IControlPlacement,
                                      VeskCore::IChildControl, VeskCore::IPropertySet>,
                        public ILegendItemCallback {
public:
    /// The caption is its placement code too.
    explicit TestBlock(const std::wstring& caption, ComPtr<TestBlock> parent = nullptr, bool hiddenWhenEmpty = false)
        : parent(std::move(parent)), m_caption(caption), m_hiddenWhenEmpty(hiddenWhenEmpty) {
        Set(L"Test." + caption, caption);
    }

    IUnknown* Unknown() { return static_cast<VeskCore::IChildControl*>(this); }
    LegendItemPtr AddTo(MapInfoLayerDataTree& legend) {
        return legend.AddNode(legend.GetRoot(), Unknown(), this, true);
    }

    HRESULT get_PlacementCode(BSTR* code) override {
        return ApiResult(code, [&] { return m_caption; });
    }
    HRESULT get_ParentControl(IUnknown** control) override {
        return ApiResult(control, [&] { return parent ? parent->Unknown() : nullptr; });
    }
    HRESULT get_Property(BSTR, VARIANT* value) override {
        return ApiResult(value, [&] { return m_hiddenWhenEmpty; });
    }
    HRESULT put_Property(BSTR, VARIANT) override { return E_NOTIMPL; }

    void SetItemVisible(LegendId, bool shown) override {
        visible = shown;
        ++timesTold;
    }
    bool IsItemVisible(LegendId) override { return visible; }

    ComPtr<TestBlock> parent;
    bool visible = true;
    int timesTold = 0;

private:
    std::wstring m_caption;
    bool m_hiddenWhenEmpty;
};
