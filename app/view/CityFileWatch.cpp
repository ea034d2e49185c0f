#include "app/view/CityFileWatch.h"

#include "app/shell/OpenCityFile.h"
#include "app/shell/OwnUpdates.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/file/UniqueHandle.h"
#include "core/log/Log.h"
#include "core/system/PostponedExec.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "platform/windows/LastInput.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/WaitCursor.h"
#include "strings/CityFileText.h"
#include "strings/EngineText.h"
#include "ui/frame/VeskBaseViewFrame.h"

#include <atomic>
#include <cstdlib>
#include <new>

namespace {

std::atomic<bool> lacksMemory = false;

/// For those who clean up after an exception: what they throw in turn would end the program.
std::atomic<void*> reserve = nullptr;
constexpr std::size_t kReserve = 16 << 20;

void FillReserve() {
    if (!reserve)
        std::free(reserve.exchange(std::malloc(kReserve)));
}

/// Loaded while there is memory for it.
const std::string& LackingMemoryText() {
    static const std::string text = WideToAnsi(LoadStringResource(CityFileText::kNoMemory));
    return text;
}

/// Its text often ends up before the user.
class LackingMemory final : public std::bad_alloc {
public:
    const char* what() const noexcept override { return LackingMemoryText().c_str(); }
};

/// Whoever catches the exception may go on with half an answer.
void OnLackingMemory() {
    lacksMemory = true;
    std::free(reserve.exchange(nullptr));
    throw LackingMemory();
}

int ShowBox(HWND owner, const std::wstring& text, UINT type) {
    return MessageBoxW(owner, text.c_str(), LoadStringResource(EngineText::kProgramName).c_str(),
                       type | MB_ICONWARNING);
}

bool IsSameFile(const BY_HANDLE_FILE_INFORMATION& one, const BY_HANDLE_FILE_INFORMATION& other) {
    return one.nFileIndexLow == other.nFileIndexLow && one.nFileIndexHigh == other.nFileIndexHigh &&
           one.dwVolumeSerialNumber == other.dwVolumeSerialNumber && one.ftLastWriteTime == other.ftLastWriteTime;
}

} // namespace

CityFileWatch::CityFileWatch(BaseViewThreadContext& context) : m_context(context), m_fileInPlace(FileInPlace()) {
    LackingMemoryText();
    FillReserve();
    std::set_new_handler(OnLackingMemory);
}

bool CityFileWatch::IsIntact() const {
    return m_context.GetCity().GetDataFile().is_intact();
}

/// All zero when there is none.
BY_HANDLE_FILE_INFORMATION CityFileWatch::FileInPlace() const {
    BY_HANDLE_FILE_INFORMATION information{};
    const Tesvil::unique_handle file(CreateFileW(m_context.GetCity().GetDataFile().path().c_str(), 0,
                                                 FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr,
                                                 OPEN_EXISTING, 0, nullptr));
    GetFileInformationByHandle(file.get(), &information);
    return information;
}

void CityFileWatch::LookForNewIssue() try {
    const BY_HANDLE_FILE_INFORMATION inPlace = FileInPlace();
    if (IsSameFile(inPlace, m_fileInPlace) || IsInstallingOwnUpdates())
        return;
    m_fileInPlace = inPlace;
    VeskData::vesk_data_file file(m_context.GetCity().GetDataFile().path(), false);
    m_hasNewIssue = file.get_header().bd != m_context.GetCity().GetDataFile().get_header().bd;
    OfferNewIssue();
} catch (const std::exception&) {
    // There is no city now. The open one works on.
}

bool CityFileWatch::TakeOwnIssue() {
    const BY_HANDLE_FILE_INFORMATION inPlace = FileInPlace();
    return !IsSameFile(inPlace, std::exchange(m_fileInPlace, inPlace));
}

void CityFileWatch::OnIdle() {
    const bool lackedMemory = lacksMemory.exchange(false);
    if (!lackedMemory) // the box that tells of it needs memory too
        FillReserve();
    const bool hasUnreadTable = m_context.GetCity().GetDataFile().take_table_failure();
    LookForNewIssue();
    if (std::exchange(m_isReopening, false))
        return Tell(&CityFileWatch::Reopen);
    if (!IsIntact()) {
        if (!m_toldOfChange && !IsUserBusy()) { // else the keys that he types would answer it
            m_toldOfChange = true;
            Tell(&CityFileWatch::OfferToReopen);
        }
    } else if (lackedMemory) {
        Tell(&CityFileWatch::TellOfLackingMemory);
    } else if (hasUnreadTable && !std::exchange(m_toldOfUnreadTable, true)) {
        Tell(&CityFileWatch::TellOfUnreadTable);
    }
}

/// The idle handlers must not wait for the user.
void CityFileWatch::Tell(void (CityFileWatch::*question)()) {
    m_context.GetPostponedExec()->Post([this, question] {
        if (m_context.GetFrame() && !m_context.GetFrame()->IsClosing())
            (this->*question)();
    });
}

void CityFileWatch::OfferAgain() {
    m_toldOfChange = false;
    OfferNewIssue();
}

/// The user may be typing, and what could be lost is in no danger.
void CityFileWatch::OfferNewIssue() {
    if (m_hasNewIssue)
        TellOfNewIssue(m_context.GetCity().GetDataFile().get_header().name, [this, life = std::weak_ptr(m_life)] {
            if (!life.expired())
                m_isReopening = true; // once no dialog is open
        });
}

void CityFileWatch::OfferToReopen() {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"CityFileWatch")
        << "the file has changed or can't be read: " << m_context.GetCity().GetDataFile().path();
    if (WantsToReopen(CityFileText::kChanged))
        Reopen();
}

/// The question may come while the user types: a key must not close the city.
bool CityFileWatch::WantsToReopen(UINT problem) const {
    const std::wstring text = LoadStringResource(problem) + L"\n" + m_context.GetCity().GetDataFile().path() + L"\n\n" +
                              LoadStringResource(CityFileText::kReopen);
    return ShowBox(m_context.GetFrame()->Handle(), text, MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

void CityFileWatch::Reopen() {
    do {
        const WaitCursor waiting;
        if (VeskData::is_whole_data_file(m_context.GetCity().GetDataFile().path()))
            return ReopenCity(m_context);
    } while (WantsToReopen(CityFileText::kNotWhole));
}

void CityFileWatch::TellOfLackingMemory() try {
    ShowBox(m_context.GetFrame()->Handle(), LoadStringResource(CityFileText::kNotAllShown), MB_OK);
} catch (const std::bad_alloc&) {
    // To tell of this one too would fail in turn, without end.
    lacksMemory = false;
}

void CityFileWatch::TellOfUnreadTable() {
    ShowBox(m_context.GetFrame()->Handle(), LoadStringResource(CityFileText::kPartlyUnread), MB_OK);
}
