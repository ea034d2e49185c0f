#include "ui/help/CHelpRefFile.h"

#include "core/Exceptions.h"
#include "data/storage/table_set.h"
#include "data/tables/adverts/picture_tables.h"
#include "ui/help/CHelpSvc.h"

std::shared_ptr<CHelpRefFile> CHelpRefFile::FromDataStore(const VeskData::table_set& tables, std::uint32_t fileId) {
    const auto* store = tables.get<VeskData::tbl_chm_store>();
    const auto query = store ? store->make_query() : nullptr;
    if (!query || !query->seek(fileId))
        throw Tesvil::exception("can't access chm file store");

    const VeskData::byte_string& image = query->data();
    return std::make_shared<CHelpRefFile>(std::string(image.begin(), image.end()));
}

CHelpRefFile::CHelpRefFile(std::string image) : m_image(std::make_shared<std::string>(std::move(image))) {}

bool CHelpRefFile::ShowTopic(CHelpSvc& viewer, const std::wstring& topic) const {
    if (m_image->empty())
        return viewer.ShowHelp(topic.c_str(), CHelpSvc::GetProgramHelpPath());
    return viewer.ShowHelpImage(topic.c_str(), m_image);
}
