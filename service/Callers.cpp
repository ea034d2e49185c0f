#include "service/Callers.h"

bool MayCallService(DWORD user) {
    constexpr DWORD kFirstPerson = 1000;
    // systemd gives these numbers to services that run; the last two are "nobody" and no number at all.
    constexpr DWORD kFirstDynamic = 61184;
    constexpr DWORD kLastSpecial = 65535;
    const bool isSpecial = user >= kFirstDynamic && user <= kLastSpecial;
    return user == 0 || (user >= kFirstPerson && !isSpecial);
}
