#include "print/preview/VeskPrintPreviewComments.h"

#include "platform/windows/WindowObject.h"

class VeskPrintPreviewComments::Dialog final : public WindowObject {};

VeskPrintPreviewComments::VeskPrintPreviewComments(BaseViewThreadContext&, HWND parent)
    : m_dialog(std::make_unique<Dialog>()) {
    m_dialog->Create({.style = WS_CHILD, .rect = {0, 0, 100, 60}, .parent = parent});
}
VeskPrintPreviewComments::~VeskPrintPreviewComments() = default;

HWND VeskPrintPreviewComments::Handle() const {
    return m_dialog->Handle();
}
bool VeskPrintPreviewComments::IsCommentSet() const {
    return false;
}
std::wstring VeskPrintPreviewComments::GetCommentText() const {
    return {};
}
