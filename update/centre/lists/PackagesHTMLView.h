#pragma once

#include "ui/dialogs/HtmlWindow.h"

namespace HtmlUi {
class ZipArchivePathAdapter;
}

/// The pages and pictures of the update centre's lists.
HtmlUi::ZipArchivePathAdapter& GetUpdatePages();

/// A list of packages in a dialog. The elements of a package are named by its full name. Operations on an element that
/// the page lacks do nothing.
class PackagesHTMLView : public CoolRubricator::HtmlWindow {
public:
    /// Both are called from the message loop, so they may replace the page.
    class IListener {
    public:
        virtual void OnLinkClicked(const std::wstring& target) = 0;
        /// Also for a check box, which has changed already.
        virtual void OnButtonClicked(const std::wstring& elementId) = 0;

    protected:
        ~IListener() = default;
    };

    /// Takes the place of a hidden control, and is blank. The listener is not owned, and may be null.
    PackagesHTMLView(HWND placeholder, IListener* listener);

    void SetContent(const std::wstring& page);
    void SetElementHtml(const std::wstring& elementId, const std::wstring& html);
    void EnsureElementVisible(const std::wstring& elementId);

    void SetChecked(const std::wstring& fullName, bool checked);
    void SetCheckEnabled(const std::wstring& fullName, bool enabled);
    /// The description below the package's row.
    void SetDetailsVisible(const std::wstring& fullName, bool visible);
    void ShowPackageRow(const std::wstring& fullName);

    /// The package whose check box has that id; nothing for another element.
    static std::optional<std::wstring> FindCheckedPackage(const std::wstring& elementId);

protected:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void OnLink(const std::wstring& href) override;
    void OnButton(const std::wstring& id) override;

    void SetFlag(const std::wstring& fullName, std::string_view attribute, bool set);
    void Repaint() const { InvalidateRect(Handle(), nullptr, TRUE); }

    IListener* m_listener;
};

/// A click on a package's row opens its description below it, and closes the one that was open.
class SelectablePackagesHTMLView : public PackagesHTMLView {
public:
    using PackagesHTMLView::PackagesHTMLView;

    void ToggleDetails(const std::wstring& fullName);

private:
    void OnUnusedClick(POINT point) override;

    std::wstring m_openPackage;
};
