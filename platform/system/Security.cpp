#include "platform/system/Security.h"

#include <unistd.h>

BOOL IsUserAnAdmin() {
    return geteuid() == 0;
}
