#pragma once

#include "platform/Types.h"

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

// The printers of the print system (CUPS) and their papers. No call here waits longer than 5 seconds for an answer, nor
// longer than the user does; meanwhile the thread's loop goes on (../windows/AskOthers.h).

constexpr DWORD DM_ORIENTATION = 0x1;
constexpr DWORD DM_PAPERSIZE = 0x2;
constexpr DWORD DM_COPIES = 0x100;
constexpr DWORD DM_COLLATE = 0x8000;

constexpr short DMORIENT_PORTRAIT = 1;
constexpr short DMORIENT_LANDSCAPE = 2;

constexpr WORD DMPAPER_LETTER = 1;
constexpr WORD DMPAPER_LEGAL = 5;
constexpr WORD DMPAPER_A3 = 8;
constexpr WORD DMPAPER_A4 = 9;
constexpr WORD DMPAPER_A5 = 11;
constexpr WORD DMPAPER_USER = 256; ///< The ids of all other papers lie above this one.

/// How a printer is to print.
struct DEVMODEW {
    std::wstring dmDeviceName;
    DWORD dmFields = 0; ///< Which of the following count.
    short dmOrientation = DMORIENT_PORTRAIT;
    WORD dmPaperSize = 0; ///< As wanted. A printer that lacks it takes its default one (TakenPaper).
    short dmCopies = 1;
    bool dmCollate = false;

    /// What the user has chosen of the printer's own features, by their keywords. The others are as the user's saved
    /// defaults have them.
    std::map<std::string, std::string> dmFeatures;
    /// The same for the printers that he had before, by their names.
    std::map<std::wstring, std::map<std::string, std::string>> dmFormerFeatures;

    bool operator==(const DEVMODEW&) const = default;
};

/// Of a paper on which a page has room, in tenths of a millimetre.
constexpr LONG kLeastPaperSide = 1120;

struct PrinterPaper {
    WORD id; ///< A paper has the same on every printer and in every run.
    std::wstring name;
    SIZE size; ///< Upright, in tenths of a millimetre.
};

/// Something that the printer itself can be told, such as to print on both sides; in its own words.
struct PrinterFeature {
    struct Choice {
        std::string keyword;
        std::wstring name;
    };

    std::string keyword;
    std::wstring name;
    std::wstring group;
    std::vector<Choice> choices; ///< At least two.
    std::string defaultChoice;   ///< By the user's saved defaults, else by the printer's.
};

struct PRINTER_INFO_2W {
    std::wstring pPrinterName;
    DEVMODEW pDevMode; ///< The user's saved defaults, else the printer's.
};

/// The names of all printers; nothing when the print system does not answer.
std::optional<std::vector<std::wstring>> EnumPrintersW();

/// When none is the default, the first with A4 or Letter, else the first with any paper that is large enough, else the
/// first; empty when there is no printer, or no answer. Also reads its papers, as OpenPrinterW does, so ReopenPrinter
/// then asks nobody.
std::wstring GetDefaultPrinterW();

/// Opens that one, and in the same question finds out whether another has been removed; an empty name stands for none.
HANDLE OpenDefaultPrinter(const std::wstring& other, bool& isOtherGone);

/// Reads the printer's papers, which serve all later calls until it is opened again. Null when there is no such
/// printer, or no answer.
HANDLE OpenPrinterW(const std::wstring& name);

/// The same for one that the user has just chosen: if it sleeps, it has ten seconds to wake.
HANDLE OpenChosenPrinter(const std::wstring& name);

/// The same by what was read last. Only if there is nothing, somebody is asked.
HANDLE ReopenPrinter(const std::wstring& name);

BOOL ClosePrinter(HANDLE printer);

/// Nothing for a bad handle.
std::optional<PRINTER_INFO_2W> GetPrinterW(HANDLE printer);

/// The papers of a printer, each once; none for a printer that cannot be opened.
std::vector<PrinterPaper> DeviceCapabilitiesW(const std::wstring& name);

/// The id of the paper on which the printer prints with that mode.
WORD TakenPaper(const DEVMODEW& mode);

/// All of a printer's features but its papers, in its own order.
std::vector<PrinterFeature> PrinterFeatures(const std::wstring& name);

/// A feature and one of its choices, by their keywords.
using PrinterChoice = std::pair<std::string, std::string>;

/// What the printer can't do with that paper and the other choices, such as an envelope on both sides.
std::set<PrinterChoice> ForbiddenChoices(const DEVMODEW& mode);

/// Whether the printer can take that paper with those choices.
bool IsPaperAllowed(const DEVMODEW& mode);
