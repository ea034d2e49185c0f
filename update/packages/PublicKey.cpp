#include "update/packages/PublicKey.h"

#include "core/system/Publisher.h"

const std::string& UpdateServerLib::PackagePublicKey() {
    return GetPublisher().packageKey;
}
