#include "plugins/layers/frame/TMainFrame.h"

namespace LumoLayer {

std::shared_ptr<TMainFrame> TMainFrame::Initialize(TJQBaseView&, TJQMap&, ComPtr<TJQCustomPage>) {
    const std::shared_ptr<TMainFrame> frame(new TMainFrame);
    // The page's window takes it in.
    frame->Create({.style = WS_CHILD | WS_CLIPCHILDREN, .exStyle = WS_EX_CONTROLPARENT, .parent = HWND_MESSAGE});
    return frame;
}

TMainFrame::~TMainFrame() = default;

void TMainFrame::OnFirstShow() {}

void TMainFrame::Finalize() {
    Destroy();
}

void TMainFrame::OpenLayerFile(const std::wstring&) {}

void TMainFrame::AddNoteAtContextMenu() {}

void TMainFrame::ShowOptions() {}

LRESULT TMainFrame::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    return WindowObject::OnMessage(message, wParam, lParam);
}

} // namespace LumoLayer
