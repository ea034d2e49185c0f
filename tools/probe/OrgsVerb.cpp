#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/list_by_params.h"
#include "tools/probe/Verb.h"

#include <algorithm>
#include <stdexcept>

namespace Probe {
namespace {

using namespace VeskData;

std::uint32_t NumberOption(const Arguments& arguments, const std::string& option) {
    return static_cast<std::uint32_t>(ParseNumber(arguments.Find(option).value_or("0")));
}

std::wstring TextOption(const Arguments& arguments, const std::string& option) {
    return Utf8ToWide(arguments.Find(option).value_or(""));
}

/// Takes the corners in either order.
std::unique_ptr<i_filter_spatial> ParseRectangle(const std::string& text) {
    const std::vector<int> sides = ParseNumbers(text, 4);
    const auto [xMin, xMax] = std::minmax(sides[0], sides[2]);
    const auto [yMin, yMax] = std::minmax(sides[1], sides[3]);
    return make_filter_spatial_rectangle(xMin, yMin, xMax, yMax);
}

void SetParameters(tbl_org::list_by_params& search, const Arguments& arguments) {
    search.set_name(TextOption(arguments, "--name"));
    search.set_rubric(NumberOption(arguments, "--rubric"));
    search.set_street(NumberOption(arguments, "--street"));
    search.set_address(NumberOption(arguments, "--address"));
    search.set_building(NumberOption(arguments, "--building"));
    search.set_district(NumberOption(arguments, "--district"));
    search.set_phone(TextOption(arguments, "--phone"));
    search.set_eaddr(TextOption(arguments, "--eaddr"));
    for (const std::string& rectangle : arguments.All("--rect"))
        search.add_spatial_filter(ParseRectangle(rectangle));
    if (arguments.Has("--advertisers"))
        search.set_advertisers_only();
}

void PrintRecord(const org_list_item& item, std::ostream& out) {
    out << item.org << ':';
    for (const fil_list_item& branch : item.fils)
        out << (branch.only_always_shown ? " (" : " ") << branch.fil << (branch.only_always_shown ? ")" : "");
    out << '\n';
}

/// Prints a line "ORG: FIL FIL ..." of rows for each organisation found. A branch in brackets did not pass the search
/// but is always shown with its organisation.
void PrintOrganisations(const Arguments& arguments, std::ostream& out) {
    if (!arguments.Words().empty())
        throw std::invalid_argument("unexpected " + arguments.Word(0));
    vesk_data_file file(Utf8ToWide(arguments.City()), false);
    const auto* organisations = file.get_tables().get<tbl_org>();
    if (!organisations)
        throw std::runtime_error("table org is not available");

    const auto search = organisations->open_list_by_params();
    SetParameters(*search, arguments);
    search->run([&out](const org_list_item* item) {
        PrintRecord(*item, out);
        return true;
    });
}

const Verb kOrgs("orgs",
                 "[--name T] [--rubric N] [--street N] [--address N] [--building OID] [--district N] [--phone T] "
                 "[--eaddr T] [--rect L,T,R,B] [--advertisers]",
                 PrintOrganisations);

} // namespace
} // namespace Probe
