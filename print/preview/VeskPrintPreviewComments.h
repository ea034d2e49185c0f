#pragma once

#include "platform/Types.h"

#include <memory>
#include <string>

class BaseViewThreadContext;

/// The bar above the preview in which the user writes a comment for the page.
class VeskPrintPreviewComments {
public:
    VeskPrintPreviewComments(BaseViewThreadContext& context, HWND parent);
    ~VeskPrintPreviewComments();

    HWND Handle() const;

    bool IsCommentSet() const;
    /// As HTML.
    std::wstring GetCommentText() const;

private:
    class Dialog;
    std::unique_ptr<Dialog> m_dialog;
};
