#pragma once

#include "api/host/BaseReference.h"
#include "api/host/bases/KnownBases.h"
#include "data/format/opening_dates.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

#include <string>

/// Starts without the cities of earlier tests, and writes its own into a new folder.
class BasesTest : public testing::Test {
protected:
    BasesTest();

    /// A header that this program accepts.
    static VeskData::data_file_header Header(const std::wstring& name, double issued = VeskData::kMinVersionDate);

    /// A file with nothing but the header: it can be listed, but not shown. Both return the path.
    std::wstring WriteCity(const std::string& fileName, const VeskData::data_file_header& header) const;
    std::wstring CopySampleTown(const std::string& fileName) const;

    std::string m_folder;
};

// Inline, for the tests of other folders.

inline BasesTest::BasesTest() {
    static int tests = 0;
    m_folder = "города " + std::to_string(++tests) + "/";
    VisitKnownBases([](const std::wstring&, const std::wstring&) { return false; });
    std::filesystem::remove_all(Testing::ScratchFolder() / ("города " + std::to_string(tests - 1)));
}

inline VeskData::data_file_header BasesTest::Header(const std::wstring& name, double issued) {
    return {.bd = issued, .mpd = VeskData::kProgramIssueDate, .name = name};
}

inline std::wstring BasesTest::WriteCity(const std::string& fileName, const VeskData::data_file_header& header) const {
    const VeskData::byte_string bytes = encode_data_file(VeskData::data_file_content{.header = header});
    return Utf8ToWide(Testing::WriteScratchFile(m_folder + fileName, Tesvil::as_text(bytes)).string());
}

inline std::wstring BasesTest::CopySampleTown(const std::string& fileName) const {
    const std::string bytes = Testing::ReadBytes(Testing::SampleTownPath());
    return Utf8ToWide(Testing::WriteScratchFile(m_folder + fileName, bytes).string());
}
