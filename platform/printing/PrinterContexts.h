#pragma once

#include "platform/drawing/DeviceContexts.h"
#include "platform/printing/Printers.h"

// Contexts of printers have 600 pixels to the inch. Their origin is the corner of the printable area, whose size is
// HORZRES x VERTRES. They are deleted with DeleteDC, which abandons a document that is still open.

/// A context to print documents on. Without `mode`, or for a paper that it lacks, the printer's defaults hold.
HDC CreateDCW(const std::wstring& printer, const DEVMODEW* mode);

/// A context that only measures.
HDC CreateICW(const std::wstring& printer, const DEVMODEW* mode);

/// Takes another paper and orientation, between pages. Null on failure.
HDC ResetDCW(HDC dc, const DEVMODEW* mode);

struct DOCINFOW {
    std::wstring lpszDocName;
};

// Each of these answers more than 0 on success. Drawing shows only between StartPage and EndPage.

int StartDocW(HDC dc, const DOCINFOW* document);
int StartPage(HDC dc);
int EndPage(HDC dc);

/// `goesOn` is asked again and again while EndDoc hands the pages over, also on another thread; false cancels the
/// document, and EndDoc fails.
int SetAbortProc(HDC dc, std::function<bool()> goesOn);

/// Hands the pages to the print system as one PDF. Success means that it has accepted the job.
int EndDoc(HDC dc);

/// Ends the document; nothing of it is printed.
int AbortDoc(HDC dc);
