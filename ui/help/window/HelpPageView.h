#pragma once

#include "platform/windows/WindowObject.h"
#include "ui/html/view/IElementHTMLiteEventHandler.h"

#include <functional>
#include <memory>
#include <string>

class ChmFile;

/// A child window that shows one page of a help file, with the pictures and style sheets of that file and of nothing
/// else. It scrolls by mouse and keys; Tab and Enter reach the links.
class HelpPageView final : public WindowObject, IElementHTMLiteEventHandler {
public:
    /// Gets a link as the page writes it, from the message loop.
    using LinkHandler = std::function<void(const std::wstring& link)>;

    HelpPageView(HWND parent, LinkHandler onLink);
    ~HelpPageView() override;

    /// False when the file lacks the page; throws std::runtime_error for one that cannot be read or shown. Either way
    /// the old page stays.
    bool Load(const std::shared_ptr<ChmFile>& file, const std::wstring& path);

    /// Empty for a page without one.
    std::wstring GetTitle() const;

    POINT GetScrollPosition() const;
    void ScrollTo(POINT position);
    /// Puts the element with that id or name at the top, if there is one.
    void ScrollToFragment(const std::wstring& fragment);

private:
    class Page;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnLink(const std::wstring& href) override { m_onLink(href); }
    void OnInvalidate(const RECT& area) override;

    void Paint(HDC dc);
    bool OnMouse(UINT message, WPARAM wParam, LPARAM lParam);
    bool OnKey(WPARAM key);
    void FocusNextLink(bool backwards);

    LinkHandler m_onLink;
    std::unique_ptr<Page> m_page;
};
