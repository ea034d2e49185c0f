#include "data/tables/contacts/contact_tables.h"
#include "data/tables/organisations/tbl_fil.h"
#include "data/tables/organisations/tbl_org.h"
#include "data/testing/TestCity.h"

#include <fcntl.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>

namespace VeskData {
namespace {

/// What the system holds of a file in memory. Unlike counting reads, this sees the mapped columns too.
class CachedPages {
public:
    explicit CachedPages(const std::string& path)
        : m_path(path), m_size(std::filesystem::file_size(path)), m_file(open(path.c_str(), O_RDONLY)),
          m_mapping(mmap(nullptr, m_size, PROT_READ, MAP_SHARED, m_file, 0)) {}
    ~CachedPages() {
        munmap(m_mapping, m_size);
        close(m_file);
    }

    /// From now on the system reads only what is touched in the file's mappings, and nothing ahead of it.
    void Drop() const {
        std::ifstream maps("/proc/self/maps");
        for (std::string line; std::getline(maps, line);) {
            std::size_t start = 0, end = 0;
            if (line.ends_with(m_path) && std::sscanf(line.c_str(), "%zx-%zx", &start, &end) == 2)
                for (const int advice : {MADV_DONTNEED, MADV_RANDOM})
                    madvise(reinterpret_cast<void*>(start), end - start, advice);
        }
        fdatasync(m_file);
        posix_fadvise(m_file, 0, 0, POSIX_FADV_DONTNEED);
    }

    std::size_t Bytes() const {
        const std::size_t page = getpagesize();
        std::vector<unsigned char> states((m_size + page - 1) / page);
        EXPECT_EQ(mincore(m_mapping, m_size, states.data()), 0);
        return page * std::ranges::count_if(states, [](unsigned char state) { return state & 1; });
    }

private:
    std::string m_path;
    std::size_t m_size;
    int m_file;
    void* m_mapping;
};

/// Each column of texts alone is larger than the test allows.
byte_string LargeCity(std::uint32_t organisations) {
    data_file_content content;
    for (std::uint32_t row = kFirstRow; row <= organisations; ++row) {
        const std::wstring text = std::to_wstring(row) + std::wstring(120, L'я');
        content.tables.table("org").add_row({{"name", text}, {"id", row}, {"ad_comment", text}});
        content.tables.table("fil").add_row({{"org", row}, {"office", text}});
        content.tables.table("fil_contact").add_row({{"fil", row}, {"eaddr", text}});
    }
    return encode_data_file(content);
}

TEST(SparingRead, OneOrganisationTakesLittleOfTheFile) {
    constexpr std::uint32_t kRow = 6000;
    constexpr std::size_t kAllowedBytes = 768 * 1024;
    const std::wstring path = ScratchDataFile(LargeCity(10'000));
    const CachedPages pages(WideToUtf8(path));
    vesk_data_file file(path, false);
    const auto branch = file.get_tables().get<tbl_fil>()->open_query_cardscan();
    const auto contacts = open_contact_query(file.get_tables());
    const auto show = [&](const org_list_item* item) {
        EXPECT_TRUE(branch->find(item->org) && contacts->find(branch->row()));
        EXPECT_STREQ(branch->office(), item->name);
        EXPECT_STREQ(contacts->eaddr(), item->name);
        return true;
    };
    const tbl_org& organisations = *file.get_tables().get<tbl_org>();
    EXPECT_EQ(organisations.list_org(show, kFirstRow), 1U) << "which maps the columns";
    pages.Drop();
    if (pages.Bytes() != 0)
        GTEST_SKIP() << "this file system keeps its files in memory";

    EXPECT_EQ(organisations.list_org(show, kRow), 1U);
    EXPECT_LT(pages.Bytes(), kAllowedBytes);
}

} // namespace
} // namespace VeskData
