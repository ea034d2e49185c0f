#pragma once

#include "core/Exceptions.h"
#include "platform/windows/MessageCodes.h"

#include <string>

/// Sent to the start-up dialog with the address of a StartUpReport in wParam. It answers zero to stop the start.
constexpr UINT kStartUpProgressMessage = WM_USER + 1;

struct StartUpReport {
    int percent = 0;
    std::wstring text;
    bool final = false;
};

/// The start-up dialog has stopped the opening of a city.
class InitializationAbortException : public tstd::umsgexception {
public:
    explicit InitializationAbortException(const std::wstring& stageText);
};

/// Tells the start-up dialog, which has a thread of its own, how far the opening of a city has come. Each report waits
/// for the dialog's answer, dispatches the caller's pending messages, and unless `noAbort` throws
/// InitializationAbortException when the dialog says stop or has gone. Percentages outside 0 to 100 count as 100.
class StartUpProgress {
public:
    /// Without a dialog nothing is reported, and nothing stops the start.
    explicit StartUpProgress(HWND dialog) : m_dialog(dialog) {}

    /// Begins a stage with its share of the bar.
    void ReportStage(UINT textId, int from, int to, bool noAbort = false);
    void SetStage(const std::wstring& text, int from, int to, bool noAbort = false);

    /// The position is a percentage of the stage.
    void ReportStep(UINT textId, int position, bool noAbort = false);
    void ReportStepText(const std::wstring& text, int position, bool noAbort = false);

    /// Never aborts.
    void Finish(const std::wstring& text);

private:
    void Report(const StartUpReport& report, bool noAbort);

    HWND m_dialog;
    int m_stageStart = 0;
    int m_stageEnd = 100;
    std::wstring m_stageText;
};

/// Whether the dialog wants the start to go on.
bool SendStartUpProgress(HWND dialog, const StartUpReport& report);
