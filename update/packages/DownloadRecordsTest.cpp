#include "update/packages/DownloadRecords.h"

#include "testing/ErrorOf.h"
#include "update/packages/testing/SignedFiles.h"

#include <gtest/gtest.h>
#include <regex>

using namespace Testing;

TEST(DownloadRecordsTest, EachRecordIsOneLineOfWellFormedXml) {
    const std::filesystem::path path = ScratchFolder() / "records.txt";
    WriteDownloadRecord(Wide(path), "a&b-2", "a&b-2-from-1", 5, 4'000'000'000);
    WriteInstalledRecord(Wide(path), true, "a-2", {.title = L"<Я>\nты", .issue = L"7", .issueDate = L"01.12.2011"});
    WriteInstalledRecord(Wide(path), false, "b-1", {.title = L"Б", .issue = L"7"});

    const std::regex time(R"(<time>\d\d\.\d\d\.\d{4} (\d|[12]\d):\d\d:\d\d</time>)");
    EXPECT_EQ(std::regex_replace(ReadBytes(path), time, "T"),
              "<record_download><pkg_name>a&amp;b-2</pkg_name><file_name>a&amp;b-2-from-1</file_name>"
              "<bytes_begin>5</bytes_begin><bytes_end>4000000000</bytes_end>T</record_download>\n"
              "<record_installed><is_update>true</is_update><pkg_name>a-2</pkg_name>"
              "<pkg_title>&lt;Я&gt;&#10;ты</pkg_title><issue_date>01.12.2011</issue_date>T</record_installed>\n"
              "<record_installed><is_update>false</is_update><pkg_name>b-1</pkg_name>"
              "<pkg_title>Б</pkg_title><issue>7</issue>T</record_installed>\n");

    WriteScratchFile("records.txt", "<record_inst");
    WriteDownloadRecord(Wide(path), "a-1", "a-1", 0, 1);
    EXPECT_TRUE(ReadBytes(path).starts_with("<record_inst\n<record_download>"));

    EXPECT_EQ(ErrorOf([&] { WriteDownloadRecord(Wide(path / "below"), "a-1", "a-1", 0, 1); }), "invalid handle");
}
