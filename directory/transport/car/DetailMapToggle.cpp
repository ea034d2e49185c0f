#include "directory/transport/car/DetailMapToggle.h"

#include "strings/CarRouteText.h"

using Toggle = CarRouteState::PreviewCommand_ToggleMapVisbility;

Toggle::PreviewCommand_ToggleMapVisbility(DirectoryTransport& directory) : m_directory(&directory) {
    Init(L"1000Areas:0700", L"Vesk.ToggleMapVisibilityCommand", CarRouteText::kDetailMaps,
         CarRouteText::kDetailMapsTip);
}

void Toggle::Execute() {
    m_visible = !m_visible;
    if (const auto feedback = m_feedback)
        ThrowIfFailed(feedback->Update());
}
