#pragma once

#include "platform/printing/Printers.h"
#include "strings/PrinterText.h"

#include <string_view>

// Whether a printer's papers leave room to print on. A null printer has no papers.

/// Margins in hundredths of a millimetre, with the number of their name in the string table.
struct MarginPreset {
    UINT nameId;
    RECT margins;
};

constexpr MarginPreset kCommonMargins{PrinterText::kUsualMargins, {3000, 2000, 1500, 2000}};
constexpr MarginPreset kNarrowMargins{PrinterText::kNarrowMargins, {1270, 1270, 1270, 1270}};
constexpr MarginPreset kMiddleMargins{PrinterText::kMiddleMargins, {1910, 2540, 1910, 2540}};
constexpr MarginPreset kWideMargins{PrinterText::kWideMargins, {2540, 5080, 2540, 5080}};

constexpr WORD kNoPaper = 0xFFFF;

/// The papers of an open printer, in its own order.
std::vector<PrinterPaper> PaperCapabilities(HANDLE printer);

/// Both sides are at least 112 mm.
bool IsPaperUsable(const PrinterPaper& paper);

bool HasUsablePaper(HANDLE printer);

bool IsPaperSizeUsable(HANDLE printer, const DEVMODEW& mode);

/// The paper is usable, and the margins leave 85 x 85 mm of it.
bool AreMarginsUsable(HANDLE printer, const DEVMODEW& mode, const RECT& margins);

/// The paper of this name, or else one near the size (tenths of a millimetre); kNoPaper when the printer has none.
WORD FindPaper(HANDLE printer, SIZE size, std::wstring_view name);
WORD FindA4Paper(HANDLE printer);
