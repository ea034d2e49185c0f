#include "service/Events.h"

#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "strings/ServiceText.h"

#include <cstdio>
#include <syslog.h>

const std::wstring& ServiceName() {
    static const std::wstring name = LoadStringResource(ServiceText::kName);
    return name;
}

void LogEvent(const char* text, bool isService) {
    static const std::string source = WideToAnsi(ServiceName());
    openlog(source.c_str(), LOG_PID, LOG_DAEMON);
    syslog(LOG_INFO, "%s", text);
    closelog();
    if (!isService)
        std::puts(text);
}
