#include "stat/counting/BaseStatCollector.h"

#include "city/City.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "platform/objects/VariantTime.h"
#include "platform/windows/Swipe.h"
#include "stat/files/Quietly.h"
#include "stat/files/collectors/UsageFile.h"

namespace {

constexpr DWORD kPause = 60'000;
constexpr DWORD kWritePeriod = 3'600'000;

constexpr UINT kInputs[] = {WM_KEYDOWN,     WM_CHAR,      WM_LBUTTONDOWN, WM_LBUTTONUP,
                            WM_RBUTTONDOWN, WM_RBUTTONUP, WM_MOUSEWHEEL,  WM_SWIPE};

std::string DateText(const SYSTEMTIME& time) {
    return std::to_string(time.wYear) + '.' + std::to_string(time.wMonth) + '.' + std::to_string(time.wDay);
}

std::string DateText(DATE date) {
    SYSTEMTIME time;
    return VariantTimeToSystemTime(date, &time) ? DateText(time) : "-1.-1.-1";
}

} // namespace

BaseStatCollector::BaseStatCollector(City& city) : m_city(city), m_alarm(kWritePeriod) {
    GetLocalTime(&m_startTime);
}

BaseStatCollector::~BaseStatCollector() {
    Stop();
    WriteUsage();
}

void BaseStatCollector::Start(VeskMessageLoopImitation& loop) {
    if (!m_loop.expired())
        return;
    loop.AddIdleHandler(this);
    m_loop = loop.GetWeak();
    m_hook.emplace(std::bind_front(&BaseStatCollector::OnInput, this));
    m_periodStart = m_lastActivity = GetTickCount();
}

void BaseStatCollector::Stop() {
    const auto loop = std::exchange(m_loop, {}).lock();
    m_hook.reset();
    if (!loop)
        return;
    RegisterActivity();
    ClosePeriod();
    loop->RemoveIdleHandler(this);
}

void BaseStatCollector::WriteUsage() {
    m_lastWrite = GetTickCount();
    m_alarm.Restart();
    ClosePeriod();
    Stat::Quietly([this] { UpdateUsageFile(); });
}

BOOL BaseStatCollector::OnIdle() {
    if (GetTickCount() - m_lastWrite >= kWritePeriod)
        WriteUsage();
    return FALSE;
}

bool BaseStatCollector::OnInput(const MSG& message) {
    if (std::ranges::count(kInputs, message.message))
        RegisterActivity();
    return false;
}

void BaseStatCollector::RegisterActivity() {
    const DWORD now = GetTickCount();
    if (now - m_lastActivity >= kPause) {
        ClosePeriod();
        m_periodStart = now;
    }
    m_lastActivity = now;
}

void BaseStatCollector::ClosePeriod() {
    m_activeSeconds += (m_lastActivity - m_periodStart + 500) / 1000;
    m_periodStart = m_lastActivity;
}

void BaseStatCollector::UpdateUsageFile() {
    const VeskData::data_file_header& header = m_city.GetDataFile().get_header();
    const int minutes = (m_activeSeconds + 30) / 60;
    const std::string day = DateText(m_startTime);

    Stat::ExtStat::BdUsage usage;
    usage.AddRecord(WideToAnsi(header.name), DateText(header.bd), {m_pendingRuns, minutes, day, day});
    AddToUsageFile(usage);
    m_activeSeconds -= minutes * 60;
    m_pendingRuns = 0;
}
