#include "app/view/StartUpProgress.h"

#include "core/text/StringResource.h"
#include "platform/MulDiv.h"
#include "platform/windows/Messages.h"
#include "platform/windows/ThreadLoop.h"
#include "strings/StartText.h"

namespace {

constexpr int kWhole = 100;

int Limited(int percent) {
    return percent < 0 || percent > kWhole ? kWhole : percent;
}

} // namespace

InitializationAbortException::InitializationAbortException(const std::wstring& stageText)
    : umsgexception(LoadStringResource(StartText::kAbortedAtStage) + stageText) {}

void StartUpProgress::ReportStage(UINT textId, int from, int to, bool noAbort) {
    SetStage(LoadStringResource(textId), from, to, noAbort);
}

void StartUpProgress::SetStage(const std::wstring& text, int from, int to, bool noAbort) {
    m_stageText = text;
    m_stageStart = Limited(from);
    m_stageEnd = Limited(to);
    Report({m_stageStart, text}, noAbort);
}

void StartUpProgress::ReportStep(UINT textId, int position, bool noAbort) {
    ReportStepText(LoadStringResource(textId), position, noAbort);
}

void StartUpProgress::ReportStepText(const std::wstring& text, int position, bool noAbort) {
    const int percent = m_stageStart + MulDiv(Limited(position), m_stageEnd - m_stageStart, kWhole);
    Report({percent, text.empty() ? m_stageText : m_stageText + L": " + text}, noAbort);
}

void StartUpProgress::Finish(const std::wstring& text) {
    Report({kWhole, text, true}, true);
}

void StartUpProgress::Report(const StartUpReport& report, bool noAbort) {
    if (m_dialog && !SendStartUpProgress(m_dialog, report) && !noAbort)
        throw InitializationAbortException(report.text);
}

bool SendStartUpProgress(HWND dialog, const StartUpReport& report) {
    const LRESULT answer = SendMessageW(dialog, kStartUpProgressMessage, reinterpret_cast<WPARAM>(&report), 0);
    Platform::HandleWaitingMessages();
    return answer != 0;
}
