#include "plugins/layers/api/JQMapControls.h"

#include "api/idl/Callouts.h"
#include "platform/programs/Shell.h"
#include "platform/windows/Windows.h"
#include "plugins/shared/api/HostValues.h"
#include "plugins/shared/text/LatinCase.h"

using namespace VeskCore;

namespace LumoLayer {

void TJQMapControl::Assign(const TJQImplementor& source) {
    TJQControl::Assign(source);
    TakeSettings<TJQMapControlSettings>(*this, source);
}

void TJQMapControl::ClearEvents() {
    TJQControl::ClearEvents();
    OnVisibleStateChanged = nullptr;
    OnBeforeCheckVisible = nullptr;
}

static void RequireLegendProperty(BSTR name) {
    if (!EqualNoLatinCase(BstrView(name), L"hideLegendItem"))
        RefuseCall(E_NOTIMPL);
}

HRESULT TJQMapControl::get_Property(BSTR name, VARIANT* value) {
    return ApiResult(value, [&] {
        RequireLegendProperty(name);
        return LegendInvisible;
    });
}

HRESULT TJQMapControl::put_Property(BSTR name, VARIANT value) {
    return ApiCall([&] {
        RequireLegendProperty(name);
        LegendInvisible = Variant(value).As(VT_BOOL).boolVal != VARIANT_FALSE;
    });
}

HRESULT TJQMapControl::GetVisibleState(VARIANT_BOOL* state) const {
    return ApiResult(state, [&] { return VisibleState; });
}

HRESULT TJQMapControl::PutVisibleState(VARIANT_BOOL state) {
    Notify(OnVisibleStateChanged, *this, state != VARIANT_FALSE);
    VisibleState = state != VARIANT_FALSE;
    return S_OK;
}

HRESULT TJQMapControl::CheckVisibility(LONG scale, DeviceType device, VARIANT_BOOL* isVisible) {
    return ApiResult(isVisible, [&] {
        Notify(OnBeforeCheckVisible, *this);
        return Visibility.Check(scale, device);
    });
}

void TJQMapInfoController::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    TakeSettings<TJQMapInfoSettings>(*this, source);
}

void TJQMapInfoController::ClearEvents() {
    TJQImplementor::ClearEvents();
    TJQMapInfoEvents::operator=({});
    OnGetTitle = nullptr;
}

void TJQMapInfoController::Terminate() {
    Unregister();
    Images = nullptr;
}

HRESULT TJQMapInfoController::Register(const ComPtr<IMap>& map) {
    ComPtr<IMapInfoControllers> controllers;
    if (map)
        map->get_MapInfoControllers(controllers.Receive());
    return m_controllers.Add(controllers, this);
}

HRESULT TJQMapInfoController::Check(IFeature* feature, VARIANT_BOOL* hasTab) {
    return ApiResult(hasTab, [&] {
        RequireArgument(feature);
        if (!OnCheck)
            RefuseCall(E_NOTIMPL);
        return Adjusted(false, OnCheck, *this, feature);
    });
}

HRESULT TJQMapInfoController::get_Title(BSTR* title) {
    return ApiResult(title, [&] {
        const auto text = Adjusted(DefaultTitle, OnGetTitle, *this);
        return text.empty() ? std::nullopt : std::optional(text);
    });
}

HRESULT TJQMapInfoController::Fill(IFeature* feature, ICalloutTab* tab) {
    return ApiCall([&] {
        RequireArgument(feature && tab);
        if (Images)
            tab->putref_Images(Images.Get());
        if (OnFill)
            Notify(OnFill, *this, feature, tab);
        else if (!DefaultText.empty())
            tab->put_Text(Bstr(DefaultText).Get());
    });
}

HRESULT TJQMapInfoController::OnTabAction(ICalloutTab* tab, BSTR action) {
    return ApiCall([&] {
        RequireArgument(tab);
        const std::wstring target(BstrView(action));
        if (Adjusted(false, OnAction, *this, tab, target) || !UseShellActions)
            return;
        if (const std::wstring address = Platform::WebAddress(target); !address.empty())
            ShellExecuteW(nullptr, L"open", address.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
    });
}

void TJQMapInfoLayerBlock::Terminate() {
    Unregister();
    TJQMapControl::Terminate();
}

HRESULT TJQMapInfoLayerBlock::Register(const ComPtr<IMap>& map, const ComPtr<IMapInfoController>& controller) {
    if (!map || !controller)
        return E_INVALIDARG;
    Unregister();
    return ApiCall([&] {
        const auto infoLayer = BuildingsInfoLayer(Ask(map, &IMap::get_Layers).Get());
        if (!infoLayer)
            return S_FALSE;
        // The program asks for it meanwhile.
        m_controller = controller;
        const HRESULT result = m_infoLayer.Add(infoLayer, this);
        if (FAILED(result))
            m_controller = nullptr;
        return result;
    });
}

void TJQMapInfoLayerBlock::Unregister() {
    if (const auto filler = std::exchange(m_filler, nullptr))
        filler->RemoveAll();
    m_infoLayer.Remove(this);
    m_controller = nullptr;
}

void TJQMapInfoLayerBlock::AddFeature(const ComPtr<IFeature>& feature) {
    if (m_filler)
        m_filler->AddByFeature(feature.Get());
}

HRESULT TJQMapInfoLayerBlock::CheckVisible(LONG scale, DeviceType device, VARIANT_BOOL* isVisible) {
    return CheckVisibility(scale, device, isVisible);
}

HRESULT TJQMapInfoLayerBlock::SetFiller(IMapInfoLayerFiller* filler) {
    m_filler = filler;
    return S_OK;
}

HRESULT TJQMapInfoLayerBlock::get_MapInfoController(IMapInfoController** controller) {
    return ApiResult(controller, [&] { return FalseIfNull(m_controller); });
}

TJQMapInfoLayerBlockEx::TJQMapInfoLayerBlockEx() {
    InfoController->OnGetTitle = [this](TJQImplementor&, std::wstring& title) { title = Caption; };
    InfoController->OnCheck = [this](TJQImplementor&, IFeature* feature, bool& hasTab) {
        Fire(OnCheck, *this, feature, hasTab);
    };
    InfoController->OnAction = [this](TJQImplementor&, ICalloutTab* tab, const std::wstring& action, bool& handled) {
        Fire(OnAction, *this, tab, action, handled);
    };
    InfoController->OnFill = [this](TJQImplementor& sender, IFeature* feature, ICalloutTab* tab) {
        if (OnFill)
            Fire(OnFill, sender, feature, tab);
        else
            tab->put_Text(Bstr(TextForHost(InfoText)).Get());
    };
}

TJQMapInfoLayerBlockEx::~TJQMapInfoLayerBlockEx() {
    InfoController->ClearEvents();
}

void TJQMapInfoLayerBlockEx::Assign(const TJQImplementor& source) {
    TJQMapInfoLayerBlock::Assign(source);
    TakeSettings<TJQMapInfoEvents>(*this, source);
    if (const auto* block = dynamic_cast<const TJQMapInfoLayerBlockEx*>(&source)) {
        InfoText = block->InfoText;
        InfoController->UseShellActions = block->InfoController->UseShellActions;
    }
}

void TJQMapInfoLayerBlockEx::ClearEvents() {
    TJQMapInfoLayerBlock::ClearEvents();
    TJQMapInfoEvents::operator=({});
}

} // namespace LumoLayer
