#include "directory/pane/PanePage.h"

#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/BaseViewThreadContext.h"
#include "directory/pane/DirectoryPane.h"
#include "ui/frame/commands/CommandImageManager.h"

using namespace VeskCore;

namespace {

constexpr int kPlainIcon = 51840;

class ActivatePageCommand final : public VeskUtil::VisibleStateCommandBase {
public:
    ActivatePageCommand(DirectoryPane& pane, PanePage& page, std::wstring description) : m_pane(pane), m_page(page) {
        Init({}, page.GetTag(), page.GetCaption(), std::move(description), page.GetIcon());
    }

private:
    void Execute() override { m_pane.ActivatePage(m_page); }
    bool IsAvailable() const override { return m_page.IsSwitchedOn(); }
    bool IsChecked() const override { return m_pane.GetActivePage() == &m_page; }

    DirectoryPane& m_pane;
    PanePage& m_page;
};

} // namespace

PanePage::PanePage(DirectoryPane& pane, const ComPtr<IUnknown>& object)
    : m_pane(pane), m_object(object.As<IUnknown>()) {
    const auto appearance = object.As<IControlAppearance>();
    m_tag = Ask(appearance, &IControlAppearance::get_Tag);
    m_caption = Ask(appearance, &IControlAppearance::get_Caption);
    if (const auto placement = object.As<IControlPlacement>())
        m_placementCode = Ask(placement, &IControlPlacement::get_PlacementCode);

    // A page can do without these two.
    Bstr description;
    appearance->get_Description(description.Receive());
    appearance->get_Icon(m_icon.Receive());
    if (ImagesOf(m_icon.Get()).empty())
        m_icon = pane.GetContext().GetRasterLoader().CreateRaster(kPlainIcon);
    m_activation = VeskUtil::MakeCommand<ActivatePageCommand>(pane, *this, std::wstring(description.View()));

    if (!Create({.style = WS_CHILD | WS_CLIPCHILDREN, .parent = pane.Handle(), .className = L"VeskDirectoryPage"}))
        throw std::runtime_error("can't create directory page");
}

void PanePage::Show(bool shown) {
    ShowWindow(Handle(), shown ? SW_SHOWNA : SW_HIDE);
}

void PanePage::Close() {
    Destroy();
    m_icon = nullptr;
    m_object = nullptr;
}
