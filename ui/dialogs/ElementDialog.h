#pragma once

#include "core/dialogs/ModalDialog.h"
#include "ui/html/view/IElementHTMLiteEventHandler.h"

#include <memory>

class ElementHTMLite;

/// A modal dialog that paints an HTML element on its face and passes the mouse on to it.
class ElementDialog : public ModalDialog, protected IElementHTMLiteEventHandler {
public:
    using ModalDialog::ModalDialog;
    ~ElementDialog() override;

protected:
    /// The dialog becomes its event handler.
    void SetElement(std::shared_ptr<ElementHTMLite> element);
    ElementHTMLite* GetElement() const { return m_element.get(); }

    /// Where the element is painted, in client coordinates.
    void SetElementRect(const RECT& rect) { m_elementRect = rect; }
    /// The dialog stays centred on the place where it was.
    void ResizeClient(SIZE size);

    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnInvalidate(const RECT& area) override;

private:
    void PaintElement(HDC dc);

    std::shared_ptr<ElementHTMLite> m_element;
    RECT m_elementRect{};
};
