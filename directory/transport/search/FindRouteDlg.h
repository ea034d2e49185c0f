#pragma once

#include "core/dialogs/ModalDialog.h"
#include "core/file/UniqueHandle.h"
#include "directory/transport/CustomDataStorage.h"
#include "directory/transport/search/RouteFinder.h"
#include "platform/drawing/pictures/Formats.h"

#include <array>
#include <atomic>

class BaseViewThreadContext;

/// The small window that shows while a worker thread takes the ways from the router. It closes when the worker has
/// ended. Enter and Esc make that stop at the next way; the router itself cannot be interrupted.
class FindRouteDlg final : public ModalDialog {
public:
    /// It runs on the worker. What it or its cursor throws is logged, and ends the search.
    using Search = std::function<std::unique_ptr<CityTransport::Routing::IRouteCursor>()>;

    FindRouteDlg(HWND owner, Search search, const std::wstring& startTitle, const std::wstring& endTitle);
    ~FindRouteDlg() override;

    /// Shows the window. Gives the ways that were found by the time it has closed, in the router's order.
    TransportPaths Run();

private:
    struct Line {
        std::wstring text;
        HFONT font;
        RECT rect{};
    };

    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override { OnCancel(); }
    void OnCancel() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    void LayOut();
    void OnPaint();
    void OnAnimationTimer();
    void OnStartSearch();
    void OnSearchDone();

    void Calculate();
    void StopWorker();

    std::array<Line, 3> m_lines;
    fipWinImage m_frame;
    Platform::GifPlayer m_animation; ///< shown there
    int m_nextFrame = 0;
    RECT m_imageRect{};
    SIZE m_size{};

    /// While the worker runs, the search and the paths are its alone.
    Search m_search;
    TransportPaths m_paths;
    std::atomic<bool> m_cancelled = false;
    Tesvil::unique_handle m_worker;
};

struct RouteTerminal {
    CityTransport::Routing::StopList stops;
    std::wstring title;
};

/// Searches behind that window, over the view's frame. In a city without a network it finds nothing, and shows none.
TransportPaths FindPublicTransportRoutes(BaseViewThreadContext& context, const RouteFinder& findRoutes,
                                         const RouteTerminal& start, const RouteTerminal& end);
