#pragma once

#include "platform/Types.h"
#include "update/engine/InfoFilesSnapshot.h"

namespace UpdateUtil {

class UpdateUtilContextInternal;

/// What the server offers.
class KnownServerPackages {
public:
    /// Asks it, brings the descriptions in the store in line with its list, and writes that there. The caller
    /// holds the update lock. Throws as ServerConnection does, and when the list is malformed or cannot be written.
    KnownServerPackages(UpdateUtilContextInternal& context, HANDLE stopEvent);

    const std::shared_ptr<const InfoFileMap>& GetInfoFiles() const { return m_infoFiles; }
    /// Those on the list for which there is no description that the publisher has signed.
    const UnavailablePackages& GetUnavailable() const { return m_unavailable; }

private:
    static void SaveInfolist(const std::vector<std::string>& fullNames);

    std::shared_ptr<const InfoFileMap> m_infoFiles;
    UnavailablePackages m_unavailable;
};

} // namespace UpdateUtil
