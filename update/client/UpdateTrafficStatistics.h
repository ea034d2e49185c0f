#pragma once

#include "platform/objects/VariantTime.h"

#include <cstdint>
#include <string>
#include <vector>

/// One installation.
struct UpdateTrafficRow {
    DATE date = 0;
    bool isUpdate = false;
    std::uint32_t bytes = 0; ///< Downloaded for this package since it was installed before.
    std::wstring title;
    std::wstring issue;
};

/// What was installed and what it cost, from the downloads' journal (update/packages/DownloadRecords.h).
class UpdateTrafficStatistics {
public:
    /// A missing file gives no rows. Records that cannot be read are passed over.
    explicit UpdateTrafficStatistics(const std::wstring& journalPath);

    /// Asks the user for a file, writes the rows there, and says so when that fails.
    void WriteUpdateTrafficCsv() const;

private:
    /// The newest first.
    std::vector<UpdateTrafficRow> m_rows;
};
