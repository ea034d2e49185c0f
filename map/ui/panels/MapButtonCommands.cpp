#include "map/ui/panels/MapButtonCommands.h"

#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "map/ui/MapView.h"
#include "map/ui/legend/LayerStatePopup.h"
#include "map/view/IJQMapView.h"
#include "map/view/tools/IJQTool.h"
#include "platform/windows/Input.h"
#include "strings/MapPanelText.h"
#include "ui/frame/FrameModeSwitcher.h"

using namespace VeskCore;

namespace {

struct ToolButton {
    int tool;
    const wchar_t* tag;
    const wchar_t* placementCode;
    UINT caption;
    UINT description;
    int icon;
    int key;
};

constexpr ToolButton kZoomRect{.tool = jqMap::kToolZoomIn,
                               .tag = L"Vesk.MapCommandButtonZoomRect",
                               .placementCode = L"1000Map:0500",
                               .caption = MapPanelText::kZoomToFrame,
                               .description = MapPanelText::kZoomToFrameTip,
                               .icon = 353,
                               .key = VK_F4};

constexpr ToolButton kMeasure{.tool = jqMap::kToolMeasure,
                              .tag = L"Vesk.MapCommandButtonMeasure",
                              .placementCode = L"1000Map:1000",
                              .caption = MapPanelText::kRuler,
                              .description = MapPanelText::kRulerTip,
                              .icon = 285,
                              .key = VK_F6};

constexpr ToolButton kDrawCircle{.tool = jqMap::kToolCircle,
                                 .tag = L"Vesk.MapCommandButtonDrawCircle",
                                 .placementCode = L"1000Map:1200",
                                 .caption = MapPanelText::kSearchCircle,
                                 .description = MapPanelText::kSearchCircleTip,
                                 .icon = 318,
                                 .key = VK_F5};

class MapToolCommand final : public VeskUtil::VisibleStateCommandBase {
public:
    MapToolCommand(BaseViewThreadContext& context, const ToolButton& button) : m_context(context), m_tool(button.tool) {
        Init(button.placementCode, button.tag, button.caption, button.description,
             GetDefaultRasterLoader().CreateRaster(button.icon), VeskUtil::MakeAccelerator(button.key));
    }

private:
    bool HasMap() const { return m_context.GetFrame() != nullptr; }

    bool IsEnabled() const override {
        return HasMap() && m_context.GetViewModeSwitch().GetMode() == BaseFrameViewModeStandard;
    }

    bool IsChecked() const override {
        return HasMap() && m_context.GetMapView().GetView().GetCurrentToolId() == m_tool;
    }

    void Execute() override {
        if (!HasMap())
            return;
        MapView& map = m_context.GetMapView();
        map.GetView().SetCurrentTool(IsChecked() ? jqMap::kToolIdentify : m_tool);
        SetFocus(map.Handle());
    }

    BaseViewThreadContext& m_context;
    int m_tool;
};

class ShowMapInfoLayerWindow final : public VeskUtil::VisibleStateCommandBase {
public:
    explicit ShowMapInfoLayerWindow(BaseViewThreadContext& context) : m_context(context) {
        constexpr UINT kCaption = MapPanelText::kLayers, kDescription = MapPanelText::kLayersTip, kIcon = 334;
        Init(L"2000Map:0100", L"Vesk.ShowMapInfoLayerWindow", kCaption, kDescription,
             GetDefaultRasterLoader().CreateRaster(kIcon));
    }

private:
    bool IsChecked() const override {
        const LayerStatePopup* popup = m_context.GetLayerStatePopup();
        return popup && popup->IsOpen();
    }

    void Execute() override {
        constexpr int kGap = 2;
        LayerStatePopup* popup = m_context.GetLayerStatePopup();
        if (!popup)
            return;
        const MapView& map = m_context.GetMapView();
        RECT panel = map.GetToolPanelRect();
        MapWindowRect(map.Handle(), nullptr, &panel);
        popup->TryOpen(panel.left, panel.bottom + kGap);
    }

    BaseViewThreadContext& m_context;
};

class MapCommandButtonPseudo3D final : public VeskUtil::VisibleStateCommandBase {
public:
    explicit MapCommandButtonPseudo3D(BaseViewThreadContext& context) : m_context(context) {
        constexpr UINT kCaption = MapPanelText::kPseudo3D, kDescription = MapPanelText::kPseudo3DTip, kIcon = 283;
        Init(L"1500Map:1400", L"Vesk.MapCommandButtonPseudo3D", kCaption, kDescription,
             GetDefaultRasterLoader().CreateRaster(kIcon));
    }

private:
    bool IsAvailable() const override { return m_context.GetCity().GetDataFile().get_options().mp3d; }

    bool IsChecked() const override {
        RuntimeOptions* options = m_context.GetRuntimeOptions();
        return options && options->GetMapPseudo3D()->Get();
    }

    void Execute() override {
        if (RuntimeOptions* options = m_context.GetRuntimeOptions())
            if (options->GetMapPseudo3D()->Set(!IsChecked()))
                options->Save();
    }

    BaseViewThreadContext& m_context;
};

} // namespace

ComPtr<ICommandAction> CreateMapCommandButtonZoomRect(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<MapToolCommand>(context, kZoomRect);
}

ComPtr<ICommandAction> CreateMapCommandButtonMeasure(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<MapToolCommand>(context, kMeasure);
}

ComPtr<ICommandAction> CreateMapCommandButtonDrawCircle(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<MapToolCommand>(context, kDrawCircle);
}

ComPtr<ICommandAction> CreateLayersButtonCommand(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<ShowMapInfoLayerWindow>(context);
}

ComPtr<ICommandAction> CreatePseudo3DButtonCommand(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<MapCommandButtonPseudo3D>(context);
}
