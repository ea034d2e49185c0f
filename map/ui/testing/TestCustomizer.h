#pragma once

#include "api/idl/MapInfo.h"
#include "api/idl/Rasters.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

#include <functional>

/// A plug-in's customizer, with the same action list for every object.
class TestCustomizer final : public Object<VeskCore::IMapInfoActionsCustomizer> {
public:
    explicit TestCustomizer(std::wstring actionList) : m_actionList(std::move(actionList)) {}

    /// A list with one link, whose text is its action too.
    static ComPtr<TestCustomizer> WithLink(const std::wstring& placementCode, const std::wstring& action) {
        return MakeObject<TestCustomizer>(L"<action_list><action_item placement_code='" + placementCode +
                                          L"'><text action_code='" + action + L"'>" + action +
                                          L"</text></action_item></action_list>");
    }

    HRESULT MakeActions(VeskCore::IFeature*, BSTR* actions) override {
        return fails ? E_FAIL : ApiResult(actions, [&] { return m_actionList; });
    }

    HRESULT get_Images(VeskCore::IRasterSet** set) override {
        return ApiResult(set, [&] { return FalseIfNull(images); });
    }

    HRESULT OnAction(VeskCore::IFeature*, BSTR action, VARIANT_BOOL* done) override {
        return ApiResult(done, [&] { return onAction && onAction(std::wstring(BstrView(action))); });
    }

    bool fails = false;
    ComPtr<VeskCore::IRasterSet> images;
    /// Whether the action is done.
    std::function<bool(const std::wstring& action)> onAction;

private:
    std::wstring m_actionList;
};
