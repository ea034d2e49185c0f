#include "update/protocol/choice/ServerFreshness.h"

#include <iomanip>

namespace UpdateServerLib {

using namespace std::chrono;

namespace {

constexpr hours kGrace{6};
constexpr DWORD kNoTimeLimit = 0;

} // namespace

std::optional<sys_seconds> ParseHttpDate(const std::string& text) {
    std::istringstream stream(text);
    stream.imbue(std::locale::classic());
    std::tm fields{};
    stream >> std::get_time(&fields, "%a, %d %b %Y %H:%M:%S");

    // The stream takes a text that just stops for a whole one.
    std::string zone;
    stream >> std::setw(3) >> zone;

    const year_month_day date{year(fields.tm_year + 1900), month(fields.tm_mon + 1), day(fields.tm_mday)};
    if (zone != "GMT" || !date.ok())
        return std::nullopt;
    return sys_days(date) + hours(fields.tm_hour) + minutes(fields.tm_min) + seconds(fields.tm_sec);
}

bool CheckServerFreshness(const std::wstring& server, const ProxyParams& proxy, HANDLE stopEvent) {
    std::map<std::string, std::string> headers;
    CurlHttpHead(server + L"/infolist?platform=win32", proxy, Curl::StopOnEvent(stopEvent),
                 Curl::HttpHeadersCollector(headers), kNoTimeLimit);

    const auto date = ParseHttpDate(headers["Date"]);
    const auto expires = ParseHttpDate(headers["Expires"]);
    return date && expires && *date <= *expires + kGrace;
}

} // namespace UpdateServerLib
