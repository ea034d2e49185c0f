#include "print/preview/PrintElementHilighter.h"

PrintElementHilighter::PrintElementHilighter(BaseViewThreadContext& context) : m_context(context) {}

void PrintElementHilighter::Highlight(std::shared_ptr<Private::IPrintElementLayoutManagerInt>,
                                      const VeskHidden::IPrintElement*, COLORREF) {}
void PrintElementHilighter::HighlightRect(std::shared_ptr<Private::IPrintElementLayoutManagerInt>,
                                          const VeskHidden::IPrintElement*, const RECT&, COLORREF) {}
void PrintElementHilighter::RemoveRect(const VeskHidden::IPrintElement*, const RECT&) {}
void PrintElementHilighter::Remove(const VeskHidden::IPrintElement*) {}
void PrintElementHilighter::Expire() {}
void PrintElementHilighter::StartTimer() {}
void PrintElementHilighter::Paint(HDC) {}
LRESULT PrintElementHilighter::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    return WindowObject::OnMessage(message, wParam, lParam);
}
