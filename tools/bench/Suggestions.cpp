#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/tbl_address_elem.h"
#include "platform/windows/ScreenPicture.h"
#include "tools/bench/Benchmark.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"
#include "ui/search/fields/RibbonSearchControl.h"
#include "ui/search/items/UniSearchItems.h"

#include <random>

namespace Bench {
namespace {

constexpr UINT kWhatId = 32830;
constexpr UINT kWhereId = 32831;
constexpr int kNameCount = 200;
constexpr int kRepeats = 20;

/// A city in its frame, with the keyboard in one of its fields.
class TypingUser {
public:
    TypingUser(const City& city, UINT fieldId) : m_context(AnsiToWide(city.path)) {
        m_context.OpenView();
        m_context.GetFrame()->ActivateFrame();
        m_field = &dynamic_cast<RibbonSearchControl&>(*m_context.GetMainSearchGroup()->FindControl(fieldId));
        m_field->SetFocused(true);
        SettleWindows();
    }

    VeskPopupCtrl& Popup() { return m_field->GetPopupCtrl(); }
    UniSearchContext& Search() { return *m_context.GetCity().GetUniSearchData().GetContext(); }

    /// Notes the time from the end of the wait to the painted list.
    void Type(const std::wstring& text, Samples& samples) {
        Popup().SetText(text);
        SettleWindows();
        samples.Measure([&] {
            m_field->GetBehavior()->RunPendingQuery();
            Popup().ShowPopup(true);
            UpdateWindow(Popup().GetWindows().list);
        });
    }

    /// Makes the street the current row, as Down would.
    void ChooseStreet(std::uint32_t street) {
        Samples unused;
        Type(TitleOf("street", street), unused);
        for (int index = 0; index < Popup().GetItemCount(); ++index) {
            const UniSearchItemBase* item = AsStreet(Popup().GetItem(index).get());
            if (item && item->GetRowId() == street)
                Popup().SelectItem(index);
        }
        m_field->GetBehavior()->TakeSelection(true);
    }

    std::wstring TitleOf(std::string_view table, std::uint32_t row) {
        const UniSearch::SearchHit hit{.table = Search().GetTable(MakeResultKindKey(table)), .row = row};
        return Search().GetResultTranslator().Translate({hit}).at(0).GetTitle();
    }

private:
    BaseViewThreadContext m_context;
    RibbonSearchControl* m_field = nullptr;
};

std::vector<std::wstring> PickNames(TypingUser& user) {
    constexpr std::string_view kTables[] = {"org", "rub3", "street", "address_elem", "ctr_station"};
    std::mt19937 random(1);
    std::vector<std::wstring> names;
    for (int index = 0; index < kNameCount; ++index) {
        const std::string_view table = kTables[index % std::size(kTables)];
        const std::uint32_t rows = user.Search().GetTable(MakeResultKindKey(table))->RowCount();
        names.push_back(user.TitleOf(table, VeskData::kFirstRow + random() % rows));
    }
    return names;
}

void MeasureBeginnings(const City& city) {
    TypingUser user(city, kWhatId);
    Samples letters;
    Samples beginnings;
    for (const std::wstring& name : PickNames(user)) {
        user.Type(name.substr(0, 1), letters);
        for (std::size_t length = 1; length <= name.size(); ++length)
            user.Type(name.substr(0, length), beginnings);
    }
    Report("the list for every beginning of a name", beginnings, 16);
    Report("the list for one letter", letters, 16);
}

std::uint32_t FindLongestStreet(UniSearchContext& search) {
    const auto* addresses = search.GetDataFile().get_tables().get<VeskData::tbl_address_elem>();
    const auto streets = addresses->open_query_street();
    std::map<std::uint32_t, int> houses;
    for (std::uint32_t row = VeskData::kFirstRow; row <= addresses->table_row_count(); ++row)
        ++houses[streets->get(row)];
    return std::ranges::max_element(houses, {}, [](const auto& street) { return street.second; })->first;
}

void MeasureHouses(const City& city) {
    TypingUser user(city, kWhereId);
    const std::uint32_t street = FindLongestStreet(user.Search());
    Samples lists;
    for (int round = 0; round < kRepeats; ++round) {
        user.ChooseStreet(street);
        user.Type(user.Popup().GetText() + L' ', lists);
    }
    Report("the longest street with its houses, " + std::to_string(user.Popup().GetItemCount()) + " rows", lists, 16);
}

void MeasureFirstQuery(const City& city) {
    Samples firsts;
    for (int view = 0; view < kRepeats; ++view)
        TypingUser(city, kWhatId).Type(L"ка", firsts);
    Report("the first list of a view", firsts, 50);
}

void MeasureSuggestions(const City& city) {
    MeasureFirstQuery(city);
    MeasureBeginnings(city);
    MeasureHouses(city);
}

const Benchmark kSuggestions("suggestions", MeasureSuggestions);

} // namespace
} // namespace Bench
