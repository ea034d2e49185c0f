#include "api/host/testing/TestBases.h"

#include "api/host/bases/KnownBases.h"
#include "data/testing/TestCity.h"

BasesTest::BasesTest() {
    static int tests = 0;
    m_folder = "города " + std::to_string(++tests) + "/";
    VisitKnownBases([](const std::wstring&, const std::wstring&) { return false; });
    std::filesystem::remove_all(Testing::ScratchFolder() / ("города " + std::to_string(tests - 1)));
}

VeskData::data_file_header BasesTest::Header(const std::wstring& name, double issued) {
    return {.bd = issued, .mpd = kProgramIssueDate, .name = name};
}

std::wstring BasesTest::WriteCity(const std::string& fileName, const VeskData::data_file_header& header) const {
    const VeskData::byte_string bytes = encode_data_file(VeskData::data_file_content{.header = header});
    return Utf8ToWide(Testing::WriteScratchFile(m_folder + fileName, Tesvil::as_text(bytes)).string());
}

std::wstring BasesTest::CopySampleTown(const std::string& fileName) const {
    const std::string bytes = Testing::ReadBytes(Testing::SampleTownPath());
    return Utf8ToWide(Testing::WriteScratchFile(m_folder + fileName, bytes).string());
}
