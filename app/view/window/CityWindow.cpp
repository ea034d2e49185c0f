#include "app/view/window/CityWindow.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/map/HouseHeightProvider.h"
#include "app/view/window/MapCommands.h"
#include "app/view/window/Texts.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/view/ViewGeometry.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"

using namespace jqMap;

namespace {

constexpr SIZE kPreferredSize{1280, 800};
constexpr POINT kLeastSize{320, 240};

RECT InitialRect() {
    RECT desktop{};
    SystemParametersInfoW(SPI_GETWORKAREA, 0, &desktop, 0);
    const auto fitting = [](LONG preferred, LONG available) { return std::min(preferred, available * 9 / 10); };
    return {0, 0, fitting(kPreferredSize.cx, Width(desktop)), fitting(kPreferredSize.cy, Height(desktop))};
}

} // namespace

void TellFailure(HWND owner, const std::wstring& text, const std::exception* error) {
    const std::wstring details =
        error ? L"\n\n" + LoadStringResource(kTextDetails) + L" " + AnsiToWide(error->what()) : L"";
    MessageBoxW(owner, (text + details).c_str(), LoadStringResource(kTextProgramName).c_str(), MB_OK | MB_ICONERROR);
}

CityWindow::CityWindow(BaseViewThreadContext& context) : m_cityName(context.GetDataFile().get_header().name) {
    const VeskData::data_file_options& options = context.GetDataFile().get_options();
    JQMapProjectImpl& project = context.GetMapProject(GetLogoLayerHost());
    if (IJQMapLayer* houses = project.GetLayerByName(ProjectSchema::kBuildingsLayer, false))
        houses->Set3D(options.mp3d, true);
    InitHousesAndLogos(project);
    if (!Create({.text = GetTitle(), .style = WS_OVERLAPPEDWINDOW, .rect = InitialRect(), .centred = true}))
        throw std::runtime_error("Can't create map view");

    IJQMapView& view = GetView();
    view.SetProject(&project);
    view.SetAntialiasing(options.maaon);
    view.SetExtentRect(view.ClampRect(view.GetRectForScale(CentreOf(project.GetExtent()), project.GetStartScale())));
    ShowWindow(Handle(), SW_SHOWNORMAL);
    SetFocus(Handle());
}

std::wstring CityWindow::GetTitle() const {
    const std::wstring title = m_cityName + L" — " + LoadStringResource(kTextProgramName);
    return GetView().HasDrawingFailed() ? title + L" (" + LoadStringResource(kTextMapIncomplete) + L")" : title;
}

LRESULT CityWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) try {
    return Dispatch(message, wParam, lParam);
} catch (const std::exception& error) {
    // A box for a message that keeps coming would never go away.
    if (message == WM_PAINT || message == WM_TIMER)
        throw;
    TellFailure(Handle(), LoadStringResource(kTextMapNotRead), &error);
    return 0;
}

LRESULT CityWindow::Dispatch(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_GETMINMAXINFO: reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = kLeastSize; return 0;
    case WM_CONTEXTMENU: RunMapMenu(GetView(), GetMenuPoint(lParam)); return 0;
    case WM_KEYDOWN:
        if (!GetCapture() && RunMapShortcut(GetView(), wParam))
            return 0;
        break;
    case WM_DESTROY: PostQuitMessage(0); break;
    }
    const LRESULT result = ViewWindow::OnMessage(message, wParam, lParam);
    if (message == WM_PAINT && GetWindowTextW(Handle()) != GetTitle())
        SetWindowTextW(Handle(), GetTitle().c_str());
    return result;
}

POINT CityWindow::GetMenuPoint(LPARAM lParam) const {
    constexpr POINT kFromKeyboard{-1, -1};
    if (PointFromLParam(lParam) != kFromKeyboard)
        return PointFromLParam(lParam);
    RECT window{};
    GetWindowRect(Handle(), &window);
    return CentreOf(window);
}
