#include "core/text/Replace.h"
#include "core/text/RussianCase.h"
#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/list_by_params.h"
#include "data/writer/dump_reader.h"
#include "tools/bench/Benchmark.h"
#include "tools/bench/Sqlite.h"

#include <random>
#include <stdexcept>

namespace Bench {
namespace {

using namespace VeskData;

constexpr int kQuestions = 100;
constexpr std::size_t kShortestPart = 4;
constexpr std::size_t kLongestPart = 7;
/// Half the side of an area, in centimetres.
constexpr std::int32_t kSmallestReach = 10'000;
constexpr std::int32_t kLargestReach = 100'000;

// The rival gets what makes each search quickest: names in lower case and bare local numbers, both by their trigrams,
// the point in the branch's own row, covering keys and an R-tree. It reads only name, id and point, where our records
// have the adverts as well.
constexpr char kSchema[] = R"(
    CREATE TABLE org(row INTEGER PRIMARY KEY, name TEXT, id INTEGER);
    CREATE VIRTUAL TABLE org_name USING fts5(lower_name, content='', tokenize='trigram case_sensitive 1');
    CREATE TABLE fil(row INTEGER PRIMARY KEY, org INTEGER, x INTEGER, y INTEGER);
    CREATE INDEX fil_by_org ON fil(org, row, x, y);
    CREATE TABLE org_rub(rub INTEGER, org INTEGER, PRIMARY KEY(rub, org)) WITHOUT ROWID;
    CREATE TABLE fil_rub(rub INTEGER, fil INTEGER, PRIMARY KEY(rub, fil)) WITHOUT ROWID;
    CREATE TABLE address(street INTEGER, row INTEGER, PRIMARY KEY(street, row)) WITHOUT ROWID;
    CREATE TABLE address_fil(address INTEGER, fil INTEGER, PRIMARY KEY(address, fil)) WITHOUT ROWID;
    CREATE VIRTUAL TABLE address_point USING rtree_i32(row, x_min, x_max, y_min, y_max);
    CREATE TABLE phone(row INTEGER PRIMARY KEY, fil INTEGER);
    CREATE VIRTUAL TABLE phone_number USING fts5(digits, content='', tokenize='trigram case_sensitive 1');)";

const std::string kColumns = "SELECT org.row, org.id, fil.row, fil.x, fil.y, org.name ";
const std::string kByName = kColumns + "FROM org LEFT JOIN fil ON fil.org = org.row "
                                       "WHERE org.row IN (SELECT rowid FROM org_name(?1)) ORDER BY org.row, fil.row";

std::string BranchesWhere(const std::string& condition) {
    return kColumns + "FROM fil JOIN org ON org.row = fil.org WHERE " + condition + " ORDER BY fil.row";
}

const std::string kByRubricAndStreet = BranchesWhere(R"(
    fil.row IN (SELECT fil FROM address JOIN address_fil ON address_fil.address = address.row WHERE street = ?2)
    AND (EXISTS (SELECT 1 FROM org_rub WHERE rub = ?1 AND org_rub.org = fil.org)
         OR EXISTS (SELECT 1 FROM fil_rub WHERE rub = ?1 AND fil_rub.fil = fil.row)))");
const std::string kByPhone =
    BranchesWhere("fil.row IN (SELECT fil FROM phone WHERE row IN (SELECT rowid FROM phone_number(?1)))");
const std::string kByArea = BranchesWhere(R"(
    fil.row IN (SELECT fil FROM address_point CROSS JOIN address_fil ON address_fil.address = address_point.row
                WHERE x_min >= ?1 AND y_min >= ?2 AND x_max <= ?3 AND y_max <= ?4))");

/// The text as the trigram indexes take it.
std::string Quoted(const std::wstring& text) {
    std::wstring quoted = text;
    ReplaceAll(quoted, L"\"", L"\"\"");
    return '"' + WideToUtf8(quoted) + '"';
}

/// Row and id of the organisation, row and point of the branch.
using Hit = std::array<std::int64_t, 5>;

class Contest {
public:
    explicit Contest(const City& city) : m_dump(city.dump), m_file(Utf8ToWide(city.path), false) {
        m_rival.Execute(kSchema);
        m_rival.Execute("BEGIN");
        LoadOrganisations();
        LoadRubrics("org_rub", "org");
        LoadRubrics("fil_rub", "fil");
        LoadAddresses();
        LoadPhones();
        m_rival.Execute("COMMIT; ANALYZE; INSERT INTO org_name(org_name) VALUES('optimize');"
                        "INSERT INTO phone_number(phone_number) VALUES('optimize')");
    }

    void Run() {
        Race("name part", kByName, &Contest::AskName);
        Race("rubric + street", kByRubricAndStreet, &Contest::AskRubricAndStreet);
        Race("phone part", kByPhone, &Contest::AskPhone);
        Race("area", kByArea, &Contest::AskArea);
    }

private:
    using Search = tbl_org::list_by_params;

    void LoadOrganisations() {
        Statement org = m_rival.Prepare("INSERT INTO org VALUES (?, ?, ?)");
        Statement part = m_rival.Prepare("INSERT INTO org_name(rowid, lower_name) VALUES (?, ?)");
        for (std::uint32_t row = kFirstRow; row <= m_org.row_count(); ++row) {
            const std::wstring name = m_org.text(row, "name");
            org.With(row, WideToUtf8(name), m_org.number(row, "id")).Step();
            part.With(row, WideToUtf8(ToLowerRu(name))).Step();
        }
        Statement fil = m_rival.Prepare("INSERT INTO fil VALUES (?, ?, ?, ?)");
        for (std::uint32_t row = kFirstRow; row <= m_fil.row_count(); ++row)
            fil.With(row, m_fil.number(row, "org"), OfPlace(row, "map_x"), OfPlace(row, "map_y")).Step();
    }

    void LoadRubrics(const std::string& table, std::string_view owner) {
        const table_content links = read_dumped_table(m_dump, table);
        Statement insert = m_rival.Prepare("INSERT OR IGNORE INTO " + table + " VALUES (?, ?)");
        for (std::uint32_t row = kFirstRow; row <= links.row_count(); ++row)
            insert.With(links.number(row, "rub"), links.number(row, owner)).Step();
    }

    void LoadAddresses() {
        Statement address = m_rival.Prepare("INSERT INTO address VALUES (?, ?)");
        Statement point = m_rival.Prepare("INSERT INTO address_point VALUES (?1, ?2, ?2, ?3, ?3)");
        Statement link = m_rival.Prepare("INSERT INTO address_fil VALUES (?, ?)");
        const index_content tenants = read_dumped_index(m_dump, "addrelem_to_fil");
        for (const auto& [row, branches] : tenants.lists()) {
            address.With(m_address.number(row, "street"), row).Step();
            if (m_address.number(row, "map_oid") != 0)
                point.With(row, m_address.number(row, "map_x"), m_address.number(row, "map_y")).Step();
            for (const std::uint32_t fil : branches)
                link.With(row, fil).Step();
        }
    }

    void LoadPhones() {
        const table_content contacts = read_dumped_table(m_dump, "fil_contact");
        Statement insert = m_rival.Prepare("INSERT INTO phone VALUES (?, ?)");
        Statement part = m_rival.Prepare("INSERT INTO phone_number(rowid, digits) VALUES (?, ?)");
        for (std::uint32_t row = kFirstRow; row <= contacts.row_count(); ++row) {
            const std::wstring phone = contacts.text(row, "phone");
            if (phone.empty())
                continue;
            m_localNumbers.push_back(phone.substr(phone.rfind(L' ') + 1));
            insert.With(row, contacts.number(row, "fil")).Step();
            part.With(row, WideToUtf8(m_localNumbers.back())).Step();
        }
    }

    /// A column of the branch's first address; 0 when that is not on the map.
    std::int64_t OfPlace(std::uint32_t fil, std::string_view column) const {
        const auto found = m_addressesOfBranches.lists().find(fil);
        if (found == m_addressesOfBranches.lists().end() || m_address.number(found->second.front(), "map_oid") == 0)
            return 0;
        return m_address.number(found->second.front(), column);
    }

    std::uint32_t Between(std::size_t first, std::size_t last) { return first + m_random() % (last - first + 1); }

    std::wstring AnyPart(const std::wstring& text) {
        const std::size_t length = std::min<std::size_t>(Between(kShortestPart, kLongestPart), text.size());
        return text.substr(Between(0, text.size() - length), length);
    }

    std::uint32_t AnyBranchOnMap() {
        for (;;)
            if (const std::uint32_t fil = Between(kFirstRow, m_fil.row_count()); OfPlace(fil, "map_oid") != 0)
                return fil;
    }

    void AskName(Search& ours, Statement& rival) {
        const std::wstring part = ToLowerRu(AnyPart(m_org.text(Between(kFirstRow, m_org.row_count()), "name")));
        ours.set_name(part);
        rival.With(Quoted(part));
    }

    void AskRubricAndStreet(Search& ours, Statement& rival) {
        const std::uint32_t fil = AnyBranchOnMap();
        Statement rubrics = m_rival.Prepare("SELECT max(rub) FROM org_rub WHERE org = ?");
        rubrics.With(m_fil.number(fil, "org")).Step();
        ours.set_rubric(rubrics.Number(0));
        ours.set_street(OfPlace(fil, "street"));
        rival.With(rubrics.Number(0), OfPlace(fil, "street"));
    }

    void AskPhone(Search& ours, Statement& rival) {
        const std::wstring part = AnyPart(m_localNumbers[Between(0, m_localNumbers.size() - 1)]);
        ours.set_phone(part);
        rival.With(Quoted(part));
    }

    void AskArea(Search& ours, Statement& rival) {
        const std::uint32_t fil = AnyBranchOnMap();
        const std::int64_t x = OfPlace(fil, "map_x"), y = OfPlace(fil, "map_y");
        const std::int64_t reach = Between(kSmallestReach, kLargestReach);
        ours.add_spatial_filter(make_filter_spatial_rectangle(x - reach, y - reach, x + reach, y + reach));
        rival.With(x - reach, y - reach, x + reach, y + reach);
    }

    static void Collect(const Search& search, std::vector<Hit>& hits) {
        search.run([&hits](const org_list_item* item) {
            if (item->fils.empty())
                hits.push_back({item->org, item->id});
            for (const fil_list_item& branch : item->fils)
                if (!branch.only_always_shown)
                    hits.push_back({item->org, item->id, branch.fil, branch.x, branch.y});
            return true;
        });
    }

    static void Collect(Statement& rows, std::vector<Hit>& hits) {
        while (rows.Step()) {
            Hit& hit = hits.emplace_back();
            for (std::size_t column = 0; column < hit.size(); ++column)
                hit[column] = rows.Number(column);
            rows.Text(hit.size());
        }
    }

    void Race(const std::string& title, const std::string& sql, void (Contest::*ask)(Search&, Statement&)) {
        Statement statement = m_rival.Prepare(sql);
        Samples ours, rival;
        std::size_t hits = 0;
        // The first round, with questions of its own, brings the file's pages in and is not counted.
        for (int question = -kQuestions; question < kQuestions; ++question) {
            if (question == 0) {
                ours = rival = {};
                hits = 0;
            }
            Search search(*m_file.get_tables().get<tbl_org>());
            (this->*ask)(search, statement);
            std::vector<Hit> ourHits, rivalHits;
            ours.Measure([&] { Collect(search, ourHits); });
            rival.Measure([&] { Collect(statement, rivalHits); });
            if (ourHits != rivalHits)
                throw std::runtime_error(title + ": the answers to question " + std::to_string(question) + " differ");
            hits += ourHits.size();
        }
        Report(title + ", " + std::to_string(hits / kQuestions) + " branches on average", ours, "SQLite", rival);
    }

    std::filesystem::path m_dump;
    vesk_data_file m_file;
    Database m_rival;
    table_content m_org = read_dumped_table(m_dump, "org");
    table_content m_fil = read_dumped_table(m_dump, "fil");
    table_content m_address = read_dumped_table(m_dump, "address_elem");
    index_content m_addressesOfBranches = read_dumped_index(m_dump, "fil_to_addrelem");
    std::vector<std::wstring> m_localNumbers;
    std::mt19937 m_random{1};
};

void MeasureOrganisations(const City& city) {
    Contest(city).Run();
}

const Benchmark kOrganisations("orgs", MeasureOrganisations);

} // namespace
} // namespace Bench
