#pragma once

#include "ui/html/view/ElementHTMLite.h"

#include <functional>

class CHelpSvc;
class PluginShell;

/// One row of the plug-ins' dialog: a page of HTML, and what its link and buttons do.
class PluginInfoPresentationInDlg final : public IElementHTMLiteEventHandler {
public:
    class Owner {
    public:
        /// The area is in the coordinates of the row's page.
        virtual void OnRowInvalid(const PluginInfoPresentationInDlg& row, const RECT& area) = 0;
        /// The plug-in has been enabled or disabled, so its page is out of date.
        virtual void OnRowChanged() = 0;

    protected:
        ~Owner() = default;
    };

    PluginInfoPresentationInDlg(std::shared_ptr<PluginShell> shell, std::shared_ptr<CHelpSvc> help, Owner& owner);
    PluginInfoPresentationInDlg(const PluginInfoPresentationInDlg&) = delete;
    PluginInfoPresentationInDlg& operator=(const PluginInfoPresentationInDlg&) = delete;

    /// Makes the page anew, as the plug-in is now, and gives its height at that width.
    int Measure(bool selected, int width);
    /// Empty before the first Measure.
    ElementHTMLite& GetElement() const { return *m_element; }

    void ShowOptions() const;

private:
    void OnLink(const std::wstring& href) override;
    void OnButton(const std::wstring& id) override;
    void OnInvalidate(const RECT& area) override { m_owner.OnRowInvalid(*this, area); }

    std::wstring BuildHtml(bool selected, bool enabled) const;
    std::wstring IconCell() const;
    std::wstring TitleCell() const;
    std::wstring ActionCells(bool enabled) const;
    std::wstring Notes(bool enabled) const;
    bool HasProblem() const;
    void SetEnabled(bool enabled);

    std::shared_ptr<PluginShell> m_shell;
    std::shared_ptr<CHelpSvc> m_help;
    Owner& m_owner;
    std::unique_ptr<ElementHTMLite> m_element = std::make_unique<ElementHTMLite>();
};
