#include "data/file/opening_check.h"

#include "data/file/vesk_data_file.h"
#include "data/format/opening_dates.h"

#include <stdexcept>

namespace VeskData {
namespace {

void require(bool condition, const std::string& fault) {
    if (!condition)
        throw std::runtime_error(fault);
}

std::string date_text(double date) {
    return std::to_string(static_cast<long long>(date));
}

void check_header(const data_file_header& header) {
    require(header.arch & kArchSupported, "header: \"arch\" must be 2");
    require(!header.name.empty(), "header: \"name\" is empty: it is the city's");
    require(header.bd >= kMinBaseDate,
            "header: \"bd\" is " + date_text(header.bd) + ": write the issue's date as days since 1899-12-30");
    require(header.bvd >= kMinVersionDate, "header: \"bvd\" is " + date_text(header.bvd) + ", and no file below " +
                                               date_text(kMinVersionDate) + " opens");
    require(header.mpd <= kProgramIssueDate, "header: \"mpd\" is " + date_text(header.mpd) + ": above " +
                                                 date_text(kProgramIssueDate) +
                                                 " readers are told to get a newer program, which doesn't exist");
}

template <class Loader>
void load_block(const std::string& name, Loader load) {
    try {
        load();
    } catch (const std::runtime_error& error) {
        throw std::runtime_error("the " + name + " can't be read: " + error.what());
    }
}

} // namespace

void check_opening(const std::wstring& path) {
    vesk_data_file file(path, true);
    load_block("header block", [&] { file.get_header(); });
    check_header(file.get_header());
    load_block("main block or the aligned data", [&] { file.ensure_data_opened(); });
    if (file.has_quickdata())
        load_block("quick-data block", [&] { file.open_quickdata(); });
    require(file.is_fully_verified(!file.has_quickdata()), "the file is cut short");
    file.get_tables();
    file.get_map_part();
    file.get_aligned_data();
}

} // namespace VeskData
