#pragma once

#include "api/host/BaseReference.h"
#include "data/format/data_file_header.h"

#include <gtest/gtest.h>

#include <string>

/// Starts without the cities of earlier tests, and writes its own into a new folder.
class BasesTest : public testing::Test {
protected:
    BasesTest();

    /// A header that this program accepts.
    static VeskData::data_file_header Header(const std::wstring& name, double issued = kMinVersionDate);

    /// A file with nothing but the header: it can be listed, but not shown. Both return the path.
    std::wstring WriteCity(const std::string& fileName, const VeskData::data_file_header& header) const;
    std::wstring CopySampleTown(const std::string& fileName) const;

    std::string m_folder;
};
