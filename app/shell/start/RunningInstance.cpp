#include "app/shell/start/RunningInstance.h"

#include "api/host/RootObject.h"
#include "api/host/server/VeskModule.h"
#include "app/shell/start/StartMessages.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "map/ui/MapView.h"
#include "platform/objects/ComError.h"
#include "platform/windows/LastInput.h"
#include "platform/windows/Session.h"
#include "update/engine/UpdateGlobalLocker.h"

#include <sstream>

namespace {

constexpr const wchar_t* kRunningMutex = L"Local\\Vesk";
constexpr const wchar_t* kStartingMutex = L"Local\\VeskStarting";
constexpr const wchar_t* kInformNotifierEvent = L"Local\\VeskInformNotifier";

/// dwData of a WM_COPYDATA with a command line: its words, each followed by a zero.
constexpr UINT_PTR kCommandLineData = 1;
constexpr UINT kRunForwarded = WM_USER + 1;

/// How long a start waits for another one, or for the running program's answer, before it runs beside it.
constexpr DWORD kPatience = 30'000;
constexpr DWORD kRetryPause = 20;

/// How long a server waits for its first client, and for late callers once it has given up its name.
constexpr UINT kFirstClientTime = 10'000;
constexpr UINT kLateCallersTime = 300;
constexpr UINT_PTR kStageTimer = 1;

/// The name of the program on this display, whichever of its screens that is.
std::string NameOnDisplay() {
    const char* variable = std::getenv("DISPLAY");
    std::string display = variable ? variable : "";
    display.erase(std::min(display.find('.', display.rfind(':')), display.size()));

    std::ostringstream name;
    name << VeskModule::kBusName << ".Display" << std::hex;
    for (const unsigned char letter : display)
        std::isalnum(letter) ? name << letter : name << '_' << int{letter};
    return name.str();
}

Platform::BusServer::Names MakeNames(bool needsDisplay) {
    if (needsDisplay)
        return {NameOnDisplay(), VeskModule::kBusName};
    return {VeskModule::kBusName, IsDisplayNamed() || HasUser() ? NameOnDisplay() : ""};
}

/// Lets one start on a display at a time decide whether it is the first.
class StartingLock {
public:
    explicit StartingLock(const std::string& name) : m_mutex(CreateMutexW(nullptr, FALSE, MutexName(name).c_str())) {
        WaitForSingleObject(m_mutex.get(), kPatience);
    }
    ~StartingLock() { ReleaseMutex(m_mutex.get()); }

private:
    static std::wstring MutexName(std::string_view name) {
        name.remove_prefix(std::string_view(VeskModule::kBusName).size());
        return kStartingMutex + AnsiToWide(name);
    }

    Tesvil::unique_handle m_mutex;
};

/// A client of the API answers again: while it was silent, its layers were not drawn.
void RefreshMaps() {
    OpenFrames::Instance().ForEachBaseView([](BaseViewThreadContext& context) {
        try {
            context.GetMapView().RefreshMap();
        } catch (const Tesvil::exception&) {
            // It is opening or closing.
        }
    });
}

} // namespace

RunningInstance::RunningInstance(std::function<void(const Words&)> onForwarded, bool needsDisplay)
    : m_onForwarded(std::move(onForwarded)), m_names(MakeNames(needsDisplay)),
      m_runningMutex(CreateMutexW(nullptr, FALSE, kRunningMutex)),
      m_informNotifierEvent(CreateEventW(nullptr, TRUE, FALSE, kInformNotifierEvent)) {
    if (!Create())
        throw Tesvil::exception("can't create the negotiation window");
    SetEvent(m_informNotifierEvent.get());
}

RunningInstance::~RunningInstance() {
    VeskModule::Instance().RevokeClassObjects();
    // The notifier wakes up and looks for the mutex.
    m_runningMutex.reset();
    SetEvent(m_informNotifierEvent.get());
}

bool RunningInstance::IsUpdateRunning() {
    return UpdateUtil::UpdateGlobalLocker().IsUpdateStarted();
}

HRESULT RunningInstance::Serve() {
    // Only now can a client come: on a busy machine the start alone may take longer.
    if (m_stage == Stage::AwaitingFirstClient)
        SetTimer(Handle(), kStageTimer, kFirstClientTime, nullptr);
    return VeskModule::Instance().RegisterClassObjects(
        {
            .onArguments = [this](const Words& arguments) { return OnSecondStart(arguments); },
            .onLastClientGone = [this] { StopAwaiting(); },
            .onClientBack = RefreshMaps,
            .isEnding = [] { return OpenFrames::Instance().IsClosing(); },
        },
        m_names);
}

bool RunningInstance::Negotiate(const Words& arguments) {
    const StartingLock lock(m_names.first);
    const DWORD start = GetTickCount();
    while (Serve() == CO_E_OBJISREG && !m_names.fromSilent) {
        const DWORD waited = GetTickCount() - start;
        if (waited >= kPatience) {
            m_names.fromSilent = true;
            continue;
        }
        if (Platform::HandOverArguments(m_names.first, arguments, kPatience - waited) == S_OK)
            return false;
        Sleep(kRetryPause); // a program that is closing refuses, and soon gives up the name
    }
    return true;
}

bool RunningInstance::GoOnServing(bool hasWindows) {
    VeskModule& module = VeskModule::Instance();
    if (hasWindows || module.HasClients()) {
        if (std::exchange(m_stage, Stage::Serving) >= Stage::Withdrawn)
            Serve();
    } else if (m_stage == Stage::Serving) {
        m_stage = Stage::Withdrawn;
        module.SuspendClassObjects();
        SetTimer(Handle(), kStageTimer, kLateCallersTime, nullptr);
    }
    return m_stage != Stage::Over;
}

void RunningInstance::StopAwaiting() {
    if (m_stage == Stage::AwaitingFirstClient)
        m_stage = Stage::Serving;
}

void RunningInstance::OnStageTimer() {
    KillTimer(Handle(), kStageTimer);
    StopAwaiting();
    if (m_stage == Stage::Withdrawn)
        m_stage = Stage::Over;
}

VeskCore::IVesk& RunningInstance::GetRoot() {
    if (!m_root && !(m_root = CreateInternalRoot()))
        throw Tesvil::exception("can't create the root object");
    return *m_root.Get();
}

LRESULT RunningInstance::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_COPYDATA: return OnCopyData(*reinterpret_cast<const COPYDATASTRUCT*>(lParam));
    case kRunForwarded: RunForwarded(); return 0;
    case WM_TIMER: OnStageTimer(); return 0;
    // Every nested loop ends first, so the frames are closed with none of their code running.
    case WM_ENDSESSION: PostQuitMessage(0); return 0;
    default: return WindowObject::OnMessage(message, wParam, lParam);
    }
}

bool RunningInstance::OnSecondStart(const Words& arguments) {
    std::wstring joined;
    for (const std::wstring& word : arguments)
        joined += word + L'\0';
    const COPYDATASTRUCT data{kCommandLineData, static_cast<DWORD>(joined.size() * sizeof(wchar_t)), joined.data()};
    return SendMessageW(Handle(), WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data));
}

bool RunningInstance::OnCopyData(const COPYDATASTRUCT& data) {
    if (data.dwData != kCommandLineData || OpenFrames::Instance().IsClosing() || IsSessionEnding())
        return false;

    Words words;
    std::wstring_view rest(static_cast<const wchar_t*>(data.lpData), data.cbData / sizeof(wchar_t));
    for (std::size_t end; (end = rest.find(L'\0')) != rest.npos; rest.remove_prefix(end + 1))
        words.emplace_back(rest.substr(0, end));
    StopAwaiting();
    return Forward({std::move(words)});
}

bool RunningInstance::Forward(Line line) {
    m_forwarded.push_back(std::move(line));
    if (OpenFrames::Instance().IsUnseen()) // and so without a display
        return PostMessageW(Handle(), kRunForwarded, 0, 0);
    // The user may have closed a city just before, which would otherwise seem to be open.
    PostBehindInput(Handle(), kRunForwarded);
    return true;
}

void RunningInstance::ResumePostponed() {
    for (Line& line : std::exchange(m_postponed, {}))
        Forward(std::move(line));
}

void RunningInstance::RunForwarded() {
    if (m_forwarded.empty() || IsSessionEnding())
        return;
    const Line line = std::move(m_forwarded.front());
    m_forwarded.pop_front();
    m_onForwarded(line.words);
}
