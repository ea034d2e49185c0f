#include "tools/samplecity/directory/Firms.h"

#include "core/text/RussianCase.h"
#include "tools/samplecity/Sorting.h"
#include "tools/samplecity/words/FirmWords.h"
#include "tools/samplecity/words/PlaceWords.h"

#include <cmath>

namespace SampleCity {
namespace {

template <class T>
std::vector<const T*> InOrderOfNames(const std::vector<T>& items) {
    std::vector<const T*> sorted;
    for (const T& item : items)
        sorted.push_back(&item);
    std::ranges::stable_sort(sorted, NameBefore, [](const T* item) { return std::wstring(item->name); });
    return sorted;
}

std::vector<std::wstring> Listed(std::wstring_view text) {
    const WordList words = Words(text);
    return {words.begin(), words.end()};
}

/// The plainest names come first; once they are taken, firms have to be more inventive.
std::wstring InventBrand(const FlavourWords& words, unsigned attempt, Random& random) {
    const std::wstring_view noun = random.Pick(words.nouns);
    const std::wstring_view ending = random.Pick(kFirmEndings);
    const std::uint32_t pattern = random.Below(100);
    if (pattern < 30 && attempt < 2)
        return std::wstring(noun);
    if (pattern < 45)
        return Concat({Inflect(random.Pick(kFirmAdjectives), GenderOf(noun)), L" ", ToLowerRu(noun)});
    if (pattern < 58)
        return Concat({random.Pick(words.stems), ending});
    if (pattern < 66)
        return Concat({noun, L"-", ending});
    if (pattern < 71 && words.isHomely)
        return Concat({L"У ", random.Pick(kHostNames)});
    if (pattern < 75)
        return Concat({noun, L"-", std::to_wstring(random.Between(2, 99))});
    if (pattern < 96)
        return Concat({random.Pick(kCoinedHeads), random.Pick(kCoinedMiddles), random.Pick(kCoinedTails)});
    const std::wstring initials{random.Pick(kInitials), L'.', random.Pick(kInitials), L'.'};
    return Concat({L"ИП ", random.Pick(kSurnames), L" ", initials});
}

/// Another way in which people write or say the name.
std::wstring NicknameOf(const Organisation& firm, Random& random) {
    std::wstring plain = firm.brand;
    std::ranges::replace(plain, L'ё', L'е');
    if (plain != firm.brand && random.Chance(0.3))
        return plain;
    return random.Chance(0.04) ? Capitalised(Transliterated(firm.brand)) : L"";
}

class Founder {
public:
    Founder(const Directory& directory, const TradeList& trades, Random& random)
        : m_directory(directory), m_trades(trades), m_random(random), m_numbers(trades.size()) {
        for (Index rubric = 0; rubric < trades.size(); ++rubric)
            m_chances.push_back({trades[rubric]->weight, rubric});
    }

    Organisation Found() {
        const Index rubric = m_random.PickWeighted(m_chances).rubric;
        Organisation firm;
        firm.id = m_lastId += m_random.Between(1, 9);
        firm.rubrics = {rubric};
        firm.branchCount = 1;
        if (m_trades[rubric]->flavour == Flavour::Numbered) {
            const std::wstring number = std::to_wstring(++m_numbers[rubric]);
            firm.name = firm.brand = Concat({m_trades[rubric]->noun, L" №", number});
        } else {
            Name(firm, *m_trades[rubric]);
            AddSidelines(firm);
        }
        return firm;
    }

private:
    struct Chance {
        double weight;
        Index rubric;
    };

    void Name(Organisation& firm, const Trade& trade) {
        firm.name = m_names.Unique([&](unsigned attempt) {
            firm.brand = InventBrand(kFlavourWords[static_cast<int>(trade.flavour)], attempt, m_random);
            return Concat({firm.brand, L", ", trade.noun});
        });
        if (std::wstring nickname = NicknameOf(firm, m_random); !nickname.empty())
            firm.aliases.push_back(std::move(nickname));
        if (m_random.Chance(0.06))
            firm.aliases.push_back(Concat({L"ООО ", m_random.Pick(kProperNames)}));
    }

    void AddSidelines(Organisation& firm) {
        const Index main = firm.rubrics.front();
        for (const Index other : {main - 1, main + 1}) {
            if (other < m_trades.size() && m_directory.rubrics[other].parent == m_directory.rubrics[main].parent &&
                m_trades[other]->flavour != Flavour::Numbered && m_random.Chance(0.25))
                firm.rubrics.push_back(other);
        }
    }

    const Directory& m_directory;
    const TradeList& m_trades;
    Random& m_random;
    std::vector<Chance> m_chances;
    std::vector<unsigned> m_numbers;
    NameBook m_names;
    std::uint32_t m_lastId = 1000;
};

/// A name that shows wherever a text gets into markup unescaped.
void RenameOneAwkwardly(std::vector<Organisation>& firms, const TradeList& trades) {
    const auto tradeOf = [&](const Organisation& firm) { return trades[firm.rubrics.front()]; };
    Organisation& firm = *std::ranges::find_if(
        firms, [&](const Organisation& other) { return tradeOf(other)->flavour != Flavour::Numbered; });
    firm.brand = L"Рога & \"Копыта\" <Люкс>";
    firm.name = Concat({firm.brand, L", ", tradeOf(firm)->noun});
    firm.aliases.clear();
}

/// Most chains have two or three shops, a few have very many; the first is always a large one.
void FormChains(std::vector<Organisation>& firms, const TradeList& trades, std::uint32_t spare, Random& random) {
    constexpr std::uint32_t kLargestInTown = 29;
    const std::uint32_t largest = std::max(kLargestInTown, 8 + static_cast<std::uint32_t>(std::sqrt(firms.size()) / 3));
    for (bool isFirst = true; spare > 0;) {
        Organisation& firm = firms[random.Below(firms.size())];
        const Trade& trade = *trades[firm.rubrics.front()];
        if (firm.branchCount != 1 || trade.flavour == Flavour::Numbered ||
            (trade.venue != Venue::Shopfront && random.Chance(0.8)))
            continue;
        const auto size = static_cast<std::uint32_t>(std::pow(random.Uniform(1e-6, 1), -0.7));
        const std::uint32_t more = std::min({std::exchange(isFirst, false) ? largest : size, largest, spare});
        firm.branchCount += more;
        spare -= more;
    }
}

} // namespace

TradeList AddRubrics(Directory& directory) {
    TradeList trades;
    for (const TradeSection* section : InOrderOfNames(TradeSections())) {
        const Index sectionIndex = directory.sections.size();
        directory.sections.push_back({std::wstring(section->name), kNone, {}, {}});
        for (const TradeGroup* group : InOrderOfNames(section->groups)) {
            const Index groupIndex = directory.groups.size();
            directory.groups.push_back({std::wstring(group->name), sectionIndex, {}, {}});
            for (const Trade* trade : InOrderOfNames(group->trades)) {
                directory.rubrics.push_back(
                    {std::wstring(trade->name), groupIndex, Listed(trade->aliases), Listed(trade->keywords)});
                trades.push_back(trade);
            }
        }
    }
    return trades;
}

void AddOrganisations(Directory& directory, const TradeList& trades, const Profile& profile, Random& random) {
    std::vector<Organisation>& firms = directory.organisations;
    Founder founder(directory, trades, random);
    while (firms.size() < profile.organisations)
        firms.push_back(founder.Found());
    RenameOneAwkwardly(firms, trades);
    SortByName(firms);
    firms[firms.size() / 2].branchCount = 0;
    FormChains(firms, trades, profile.branches - (profile.organisations - 1), random);
}

} // namespace SampleCity
