#include "directory/transport/car/DetailMapToggle.h"

using Toggle = CarRouteState::PreviewCommand_ToggleMapVisbility;

namespace {

constexpr UINT kTextCaption = 705;
constexpr UINT kTextDescription = 706;

} // namespace

Toggle::PreviewCommand_ToggleMapVisbility(DirectoryTransport& directory) : m_directory(&directory) {
    Init(L"1000Areas:0700", L"Vesk.ToggleMapVisibilityCommand", kTextCaption, kTextDescription);
}

void Toggle::Execute() {
    m_visible = !m_visible;
    if (const auto feedback = m_feedback)
        ThrowIfFailed(feedback->Update());
}
