#pragma once

#include "platform/windows/WindowObject.h"

#include <memory>

class BaseViewThreadContext;
class IPrinterClient;
class VeskPrintPreviewComments;
class VeskPrintPreviewView;

/// The print preview of a frame, which shows it in place of its standard panes: one page, and above it the comments bar
/// while the user has that open.
class VeskPrintPreview final : public WindowObject {
public:
    /// Makes its window in the frame, still hidden.
    VeskPrintPreview(BaseViewThreadContext& context, HWND frame);
    ~VeskPrintPreview() override;

    // Both are made on first request.
    VeskPrintPreviewView& GetView();
    VeskPrintPreviewComments& GetComments();

    /// Takes this rectangle of the frame.
    void MoveWindows(int left, int top, int right, int bottom);

    /// Opens the printer, with paper and margins that can be used, and shows the document. False without a printer.
    bool Enter();
    void Leave();

    /// Shows the map as it looks now, at the next idle moment.
    void UpdateMap();

    /// Nothing happens outside the preview.
    void ShowComments(bool show);
    bool AreCommentsShown() const { return m_commentsShown; }

    /// What the printer settings print, and whom they tell of changes.
    IPrinterClient& GetPrinterClient() const;

private:
    class PrinterClient;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ForgetMapPicture();

    BaseViewThreadContext& m_context;
    std::unique_ptr<VeskPrintPreviewView> m_view;
    std::unique_ptr<VeskPrintPreviewComments> m_comments;
    std::unique_ptr<PrinterClient> m_printerClient;
    bool m_commentsShown = false;
};
