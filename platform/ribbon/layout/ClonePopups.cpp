#include "platform/ribbon/layout/ClonePopups.h"

#include "platform/ribbon/CXTPControlPopup.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "platform/ribbon/CXTPRibbonGroup.h"
#include "platform/ribbon/layout/GroupLayout.h"
#include "platform/ribbon/layout/Metrics.h"

namespace Platform::Ribbon {
namespace {

class ClonePopup : public CXTPPopupBar {
public:
    explicit ClonePopup(ControlPlace place) : CXTPPopupBar(nullptr, place) {}

    virtual void DropClones() { GetControls().RemoveAll(); }
};

class GroupPopup final : public ClonePopup {
public:
    explicit GroupPopup(const CXTPRibbonGroup& group) : ClonePopup(ControlPlace::Group), m_group(group) {}
    ~GroupPopup() override { Shut(); }

    void DropClones() override {
        ClonePopup::DropClones();
        m_options.RemoveAll();
    }

    void OnIdleUpdate() override {
        ClonePopup::OnIdleUpdate();
        m_options.OnIdleUpdate();
    }

private:
    static constexpr POINT kOrigin{0, kSmallGap};

    void OnBeforePopup() override {
        DropClones();
        for (const CXTPControlPtr& control : m_group.GetControls())
            GetControls().Add(control->Clone());
        if (const CXTPControl* options = m_group.GetOptionsButton())
            m_options.Add(options->Clone());
    }

    GroupLayout Layout(HDC dc) const {
        return {dc, GetPaintManager(), m_group.GetCaption(), GetControls(), m_options.GetAt(0)};
    }

    SIZE Measure(HDC dc) override { return {Layout(dc).GetWidth(), kGroupHeight + 2 * kOrigin.y}; }

    std::vector<CXTPControl*> Arrange(HDC dc, SIZE) override {
        FitWindow(dc);
        std::vector<CXTPControl*> shown;
        Layout(dc).Place(kOrigin, shown);
        return shown;
    }

    void DrawBackground(HDC dc, const RECT& client) override {
        ClonePopup::DrawBackground(dc, client);
        Layout(dc).DrawCaptions(dc, kOrigin);
    }

    const CXTPRibbonGroup& m_group;
    CXTPControls m_options{ControlPlace::QuickAccess, this};
};

class OverflowMenu final : public ClonePopup {
public:
    explicit OverflowMenu(const CXTPControls& controls) : ClonePopup(ControlPlace::Menu), m_source(controls) {}

    /// The menu for a clone is that for the control which it stands for.
    void OnControlContextMenu(CXTPControl& control, POINT screenPoint) override {
        const int index = GetControls().IndexOf(control);
        const CXTPControlPtr source = index >= 0 ? m_sources[index].lock() : nullptr;
        ClonePopup::OnControlContextMenu(source ? *source : control, screenPoint);
    }

private:
    void OnBeforePopup() override {
        DropClones();
        m_sources.clear();
        for (const CXTPControlPtr& control : m_source) {
            if (control->IsVisible() && IsRectEmpty(&control->GetRect())) {
                GetControls().Add(control->Clone());
                m_sources.push_back(control);
            }
        }
    }

    const CXTPControls& m_source;
    std::vector<std::weak_ptr<CXTPControl>> m_sources;
};

class CloneButton : public CXTPControlPopup {
public:
    explicit CloneButton(std::shared_ptr<ClonePopup> popup) : m_clones(*popup) { SetCommandBar(std::move(popup)); }

    bool IsPartOfBar() const override { return true; }

    void OnIdleUpdate() override {
        if (!IsPoppedUp())
            m_clones.DropClones();
    }

private:
    ClonePopup& m_clones;
};

class CollapsedGroupButton final : public CloneButton {
public:
    explicit CollapsedGroupButton(const CXTPRibbonGroup& group)
        : CloneButton(std::make_shared<GroupPopup>(group)), m_group(group) {
        SetStyle(ButtonStyle::IconAndCaptionBelow);
    }

    /// A group without an icon borrows the first that its controls have.
    CXTPImagePtr GetImage(int width) const override {
        CXTPImagePtr image = CloneButton::GetImage(width);
        for (auto control = m_group.GetControls().begin(); !image && control != m_group.GetControls().end(); ++control)
            image = (*control)->GetImage(width);
        return image;
    }

private:
    const CXTPRibbonGroup& m_group;
};

} // namespace

CXTPControlPtr MakeCollapsedGroupButton(const CXTPRibbonGroup& group) {
    return MakeControl<CollapsedGroupButton>(group);
}

CXTPControlPtr MakeOverflowButton(const CXTPControls& controls) {
    return MakeControl<CloneButton>(std::make_shared<OverflowMenu>(controls));
}

} // namespace Platform::Ribbon
