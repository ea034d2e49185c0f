#include "platform/ribbon/CXTPCommandBars.h"

#include "platform/ribbon/CXTPRibbonBar.h"
#include "platform/ribbon/input/BarTracker.h"

CXTPCommandBars::CXTPCommandBars(HWND site, const CXTPPaintManager& paintManager)
    : m_site(site), m_paintManager(paintManager),
      m_imageManager([this] { std::ranges::for_each(m_bars, &CXTPCommandBar::DelayLayout); }),
      m_tracker(std::make_unique<Platform::BarTracker>(*this)),
      m_toolTipContext(std::make_unique<CXTPToolTipContext>(paintManager)) {}

CXTPCommandBars::~CXTPCommandBars() {
    while (!m_bars.empty())
        m_bars.back()->SetCommandBars(nullptr);
}

void CXTPCommandBars::SetToolTipContext(std::unique_ptr<CXTPToolTipContext> context) {
    if (context)
        m_toolTipContext = std::move(context);
}

CXTPRibbonBar* CXTPCommandBars::GetRibbonBar() const {
    for (CXTPCommandBar* bar : m_bars)
        if (auto* ribbon = dynamic_cast<CXTPRibbonBar*>(bar))
            return ribbon;
    return nullptr;
}

void CXTPCommandBars::OnIdleUpdate() {
    for (std::size_t index = 0; index < m_bars.size(); ++index) // an update may make and destroy bars
        if (m_bars[index]->Handle())
            m_bars[index]->OnIdleUpdate();
}

void CXTPCommandBars::ClosePopups() {
    m_tracker->CloseAll();
}

bool CXTPCommandBars::IsTracking() const {
    return m_tracker->IsTracking();
}

void CXTPCommandBars::AddTrustedWindow(HWND window) {
    m_tracker->Trust(window);
}

void CXTPCommandBars::RemoveTrustedWindow(HWND window) {
    m_tracker->Distrust(window);
}

std::optional<CommandState> CXTPCommandBars::GetCommandState(UINT) {
    return std::nullopt;
}

void CXTPCommandBars::OnCommandFailed(std::exception_ptr) noexcept {}
