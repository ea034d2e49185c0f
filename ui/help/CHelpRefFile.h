#pragma once

#include <cstdint>
#include <memory>
#include <string>

class CHelpSvc;

namespace VeskData {
class table_set;
}

/// A compiled help file from a city's "chm_store". It needs the data file no more once it is made.
class CHelpRefFile {
public:
    /// Throws "can't access chm file store" when the table or the row cannot be read.
    static std::shared_ptr<CHelpRefFile> FromDataStore(const VeskData::table_set& tables, std::uint32_t fileId);

    /// An empty image stands for the program's own help.
    explicit CHelpRefFile(std::string image);

    /// As CHelpSvc::ShowHelp.
    bool ShowTopic(CHelpSvc& viewer, const std::wstring& topic) const;

private:
    std::shared_ptr<const std::string> m_image;
};
