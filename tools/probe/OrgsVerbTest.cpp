#include "core/text/RussianCase.h"
#include "core/text/Utf8.h"
#include "data/tables/contacts/phone_text.h"
#include "data/writer/dump_reader.h"
#include "testing/TestFiles.h"
#include "tools/probe/testing/Questions.h"

#include <algorithm>
#include <functional>
#include <gtest/gtest.h>
#include <iomanip>
#include <random>
#include <sstream>

namespace Probe {
namespace {

using Rows = std::vector<std::uint32_t>;
using Lists = std::map<std::uint32_t, Rows>;

struct Search {
    std::map<std::string, std::wstring> texts;
    std::map<std::string, std::int64_t> numbers;
    std::optional<std::array<std::int64_t, 4>> rectangle;
    bool advertisers = false;

    std::string Question() const {
        std::ostringstream question;
        question << (advertisers ? "orgs --advertisers" : "orgs");
        for (const auto& [option, text] : texts)
            question << " --" << option << ' ' << std::quoted(WideToUtf8(text));
        for (const auto& [option, number] : numbers)
            question << " --" << option << ' ' << number;
        for (std::size_t i = 0; rectangle && i < rectangle->size(); ++i)
            question << (i == 0 ? " --rect " : ",") << (*rectangle)[i];
        return question.str();
    }
};

bool Contains(std::wstring_view text, std::wstring_view part) {
    return ToLowerRu(text).find(ToLowerRu(part)) != std::wstring::npos;
}

/// Makes up searches from the town's dumped rows, and answers them by looking at every row.
class DumpedTown {
public:
    /// Most parameters are taken from one branch, so that they often have something in common.
    Search RandomSearch() {
        const std::uint32_t usualBranch = Any(m_fil.row_count());
        Search search{.advertisers = Any(8) == 1};
        for (std::uint32_t parameters = Any(4); parameters > 0; --parameters)
            AddParameter(search, Any(6) == 1 ? Any(m_fil.row_count()) : usualBranch);
        return search;
    }

    std::string Answer(const Search& search) {
        const bool testsBranches =
            !search.numbers.empty() || search.rectangle || search.texts.size() > search.texts.count("name");
        std::string answer;
        for (std::uint32_t org = 1; org <= m_org.row_count(); ++org) {
            if (search.texts.contains("name") && !Contains(m_org.text(org, "name"), search.texts.at("name")))
                continue;
            if (search.advertisers && m_org.number(org, "ad_level") == 0)
                continue;
            std::string line = std::to_string(org) + ':';
            bool found = !testsBranches;
            for (const std::uint32_t fil : m_branches[org]) {
                const bool passes = HasRubric(search, fil) && HasPlace(search, fil) && HasContacts(search, fil);
                found |= passes;
                if (passes)
                    line += ' ' + std::to_string(fil);
                else if (std::ranges::count(m_alwaysShown[org], fil))
                    line += " (" + std::to_string(fil) + ')';
            }
            answer += found ? line + '\n' : "";
        }
        return answer;
    }

private:
    static VeskData::table_content Table(std::string_view name) {
        return VeskData::read_dumped_table(Testing::SampleTownDump(), name);
    }

    static Lists Index(std::string_view name) {
        return VeskData::read_dumped_index(Testing::SampleTownDump(), name).lists();
    }

    /// The values of a column, or else the rows, by the values of another.
    static Lists Group(const VeskData::table_content& table, std::string_view key, std::string_view value = {}) {
        Lists lists;
        for (std::uint32_t row = 1; row <= table.row_count(); ++row)
            lists[table.number(row, key)].push_back(value.empty() ? row : table.number(row, value));
        return lists;
    }

    std::uint32_t Any(std::size_t last) { return 1 + m_random() % last; }
    std::uint32_t AnyOf(const Rows& rows) { return rows.empty() ? 1 : rows[Any(rows.size()) - 1]; }

    std::wstring AnyPart(const std::wstring& text) {
        return text.empty() ? L"1" : ToUpperRu(text.substr(Any(text.size()) - 1, Any(7)));
    }

    std::wstring ShownPhone(std::uint32_t contact) {
        const std::int64_t layout = m_contact.number(contact, "ph_format");
        return VeskData::format_phone(m_contact.text(contact, "phone"), layout ? m_layout.text(layout, "format") : L"");
    }

    Rows RubricsOf(std::uint32_t fil) {
        Rows rubrics = m_filRubrics[fil];
        std::ranges::copy(m_orgRubrics[m_fil.number(fil, "org")], std::back_inserter(rubrics));
        return rubrics;
    }

    void AddParameter(Search& search, std::uint32_t fil) {
        const std::uint32_t address = AnyOf(m_addresses[fil]);
        const std::uint32_t contact = AnyOf(m_contacts[fil]);
        const std::int64_t x = m_address.number(address, "map_x"), y = m_address.number(address, "map_y");
        const auto reach = [this] { return Any(3) == 1 ? 0 : Any(50'000); };
        switch (Any(10)) {
        case 1: search.texts["name"] = AnyPart(m_org.text(m_fil.number(fil, "org"), "name")); break;
        case 2: search.texts["phone"] = AnyPart(ShownPhone(contact)); break;
        case 3: search.texts["phone"] = AnyPart(m_contact.text(contact, "phone")); break;
        case 4: search.texts["eaddr"] = AnyPart(m_contact.text(contact, "eaddr")); break;
        case 5: search.numbers["rubric"] = AnyOf(RubricsOf(fil)); break;
        case 6: search.numbers["street"] = m_address.number(address, "street"); break;
        case 7: search.numbers["address"] = address; break;
        case 8: search.numbers["building"] = std::max<std::int64_t>(m_address.number(address, "map_oid"), 1); break;
        case 9: search.numbers["district"] = Any(m_districts.size()); break;
        default: search.rectangle = {x - reach(), y - reach(), x + reach(), y + reach()};
        }
    }

    bool HasRubric(const Search& search, std::uint32_t fil) {
        return !search.numbers.contains("rubric") || std::ranges::count(RubricsOf(fil), search.numbers.at("rubric"));
    }

    bool HasPlace(const Search& search, std::uint32_t fil) {
        const auto& numbers = search.numbers;
        if (numbers.contains("district") && !std::ranges::count(m_districts[numbers.at("district")], fil))
            return false;
        if (!search.rectangle && numbers.size() == numbers.count("district") + numbers.count("rubric"))
            return true;
        return std::ranges::any_of(m_addresses[fil], [&](std::uint32_t address) {
            return IsNamed(search, address) && IsInside(search, address);
        });
    }

    bool IsNamed(const Search& search, std::uint32_t address) {
        const auto& numbers = search.numbers;
        if (numbers.contains("address"))
            return address == numbers.at("address");
        if (numbers.contains("street"))
            return m_address.number(address, "street") == numbers.at("street");
        return !numbers.contains("building") || m_address.number(address, "map_oid") == numbers.at("building");
    }

    bool IsInside(const Search& search, std::uint32_t address) {
        if (!search.rectangle)
            return true;
        const auto [left, top, right, bottom] = *search.rectangle;
        const std::int64_t x = m_address.number(address, "map_x"), y = m_address.number(address, "map_y");
        return m_address.number(address, "map_oid") != 0 && left <= x && x <= right && top <= y && y <= bottom;
    }

    bool HasContacts(const Search& search, std::uint32_t fil) {
        const auto anyContact = [&](const std::string& option, auto matches) {
            return !search.texts.contains(option) || std::ranges::any_of(m_contacts[fil], [&](std::uint32_t contact) {
                return matches(contact, search.texts.at(option));
            });
        };
        return anyContact("phone", std::bind_front(&DumpedTown::HasPhone, this)) &&
               anyContact("eaddr", [this](std::uint32_t contact, const std::wstring& part) {
                   return Contains(m_contact.text(contact, "eaddr"), part);
               });
    }

    bool HasPhone(std::uint32_t contact, const std::wstring& part) {
        const std::wstring digits = L"0123456789";
        std::wstring shown = ShownPhone(contact);
        if (part.find_first_not_of(digits) == part.npos)
            shown.erase(0, shown.find(L')'));
        std::erase_if(shown, [kept = digits + part](wchar_t character) { return kept.find(character) == kept.npos; });
        return shown.find(part) != shown.npos;
    }

    std::mt19937 m_random{1};
    VeskData::table_content m_org = Table("org");
    VeskData::table_content m_fil = Table("fil");
    VeskData::table_content m_address = Table("address_elem");
    VeskData::table_content m_contact = Table("fil_contact");
    VeskData::table_content m_layout = Table("phone_format");
    Lists m_branches = Group(m_fil, "org");
    Lists m_contacts = Group(m_contact, "fil");
    Lists m_orgRubrics = Group(Table("org_rub"), "org", "rub");
    Lists m_filRubrics = Group(Table("fil_rub"), "fil", "rub");
    Lists m_addresses = Index("fil_to_addrelem");
    Lists m_districts = Index("district_to_fil");
    Lists m_alwaysShown = Index("org_to_alwaysshowfil");
};

TEST(OrgsVerb, AnswersItsQuestions) {
    ExpectAnswers("orgs.txt");
}

TEST(OrgsVerb, FindsWhatAPlainLoopOverTheRowsFinds) {
    constexpr int kSearches = 600;
    DumpedTown town;
    int answered = 0;
    for (int i = 0; i < kSearches; ++i) {
        const Search search = town.RandomSearch();
        const std::string expected = town.Answer(search);
        ASSERT_EQ(Ask(Testing::SampleTownPath(), search.Question()), expected) << search.Question();
        answered += !expected.empty();
    }
    EXPECT_GT(answered, kSearches / 3);
}

} // namespace
} // namespace Probe
