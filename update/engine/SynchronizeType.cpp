#include "update/engine/SynchronizeType.h"

namespace UpdateUtil {

std::wstring SynchronizeTypeToString(SynchronizeType type) {
    switch (type) {
    case SynchronizeWithServer: return L"SynchronizeWithServer";
    case SynchronizeFail: return L"SynchronizeFail";
    case SynchronizeOk: return L"SynchronizeOk";
    case SynchronizeLocked: return L"SynchronizeLocked";
    }
    return L"incorrect sync type";
}

} // namespace UpdateUtil
