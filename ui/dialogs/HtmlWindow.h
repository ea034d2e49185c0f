#pragma once

#include "platform/windows/WindowObject.h"
#include "ui/html/view/ElementHTMLite.h"

#include <functional>
#include <memory>
#include <string>

namespace CoolRubricator {

/// A child window of a dialog that shows the pages which its owner generates, and reports their links and buttons.
/// The second half of a double click is ignored: it would hit the page that the first one has opened.
class HtmlWindow : public WindowObject, private IElementHTMLiteEventHandler {
public:
    using PageCallback = std::function<std::wstring()>;
    /// Gets a link's href or a button's id. It is called from the message loop, and may render another page.
    using ActionCallback = std::function<void(const std::wstring& action)>;

    /// Takes the place of a hidden control and renders the first page. Throws when the window cannot be made.
    HtmlWindow(HWND placeholder, std::shared_ptr<IImageMap> images, PageCallback page, ActionCallback action,
               DWORD style = 0);

    /// Asks for the page again and shows it from its top.
    void Render();

    std::shared_ptr<IImageMap> GetImages() const { return m_view.GetImages(); }

    int GetScrollPosition() const;
    void SetScrollPosition(int y);

protected:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    void OnLink(const std::wstring& href) override { m_action(href); }
    void OnButton(const std::wstring& id) override { m_action(id); }
    /// A click with which the page does nothing.
    virtual void OnUnusedClick(POINT /*point*/) {}

    void Show(const std::wstring& page);
    ElementHTMLite& GetElement() { return m_view; }

private:
    void Paint();
    void OnButtonUp(POINT point);
    bool Forward(UINT message, WPARAM wParam, LPARAM lParam);

    void OnInvalidate(const RECT&) override { InvalidateRect(Handle(), nullptr, TRUE); }

    PageCallback m_page;
    ActionCallback m_action;
    ElementHTMLite m_view;
};

} // namespace CoolRubricator
