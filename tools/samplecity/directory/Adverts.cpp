#include "tools/samplecity/directory/Adverts.h"

#include "tools/samplecity/geometry/Path.h"
#include "tools/samplecity/pictures/Artwork.h"
#include "tools/samplecity/words/DirectoryWords.h"

#include <cmath>

namespace SampleCity {
namespace {

constexpr std::uint32_t kOneAdvertiserIn = 12;
constexpr std::uint32_t kMostLogosOfOne = 6;
/// Metres between the logos that are always shown: with less, their balloons would hide the map.
constexpr double kCommonLogoSpacing = 900;

// Unix seconds.
constexpr std::uint32_t kNovember2011 = 1'320'105'600;
constexpr std::uint32_t kJanuary2012 = 1'325'376'000;
constexpr std::uint32_t kJanuary2037 = 2'114'380'800;

/// The discounts take these in turn: without limits, running, over, and yet to begin.
constexpr std::pair<std::uint32_t, std::uint32_t> kDiscountTerms[] = {
    {0, 0}, {kNovember2011, kJanuary2037}, {kNovember2011, 0}, {kNovember2011, kJanuary2012}, {kJanuary2037, 0}};

class AdvertMaker {
public:
    AdvertMaker(City& city, const TradeList& trades, Random& random)
        : m_city(city), m_directory(city.directory), m_trades(trades), m_random(random),
          m_pictureShare(std::min(1.0, 40 / std::sqrt(city.directory.organisations.size()))) {}

    void AddAdvertiser(Index index) {
        Organisation& firm = m_directory.organisations[index];
        const Trade& trade = *m_trades[firm.rubrics.front()];
        if (trade.flavour == Flavour::Numbered || firm.branchCount == 0)
            return;
        firm.advertiser = m_directory.advertisers.size();
        Advertiser advertiser;
        advertiser.organisation = index;
        advertiser.level = 1 + firm.advertiser % kTopAdvertLevel;
        advertiser.listPosition = 10 * advertiser.level + m_random.Below(3);
        advertiser.slogan = m_random.Pick(kSlogans);
        advertiser.comment = m_random.Pick(kAdvertComments);
        advertiser.warning = trade.flavour == Flavour::Health ? 0 : m_random.Chance(0.15) ? 1 : kNone;
        advertiser.hasDiscounts = firm.advertiser % 4 == 0;
        if (advertiser.hasDiscounts)
            AddDiscounts(index);
        if (advertiser.level > 1 && m_random.Chance(m_pictureShare))
            AddPictures(advertiser, firm);
        if (m_random.Chance(0.3))
            m_directory.branches[firm.firstBranch].advert = m_random.Pick(kBranchAdverts);
        m_directory.advertisers.push_back(std::move(advertiser));
    }

private:
    void AddPictures(Advertiser& advertiser, const Organisation& firm) {
        const bool isTop = advertiser.level == kTopAdvertLevel;
        if (isTop) {
            advertiser.banner = m_directory.banners.size();
            m_directory.banners.push_back(DrawBanner(firm.brand, advertiser.slogan, 280, 70));
        }
        const Index picture = m_directory.logoPictures.size();
        m_directory.logoPictures.push_back(DrawLogo(firm.brand));
        for (Index branch = firm.firstBranch; branch < firm.firstBranch + std::min(firm.branchCount, kMostLogosOfOne);
             ++branch)
            AddLogo(branch, picture, firm.rubrics.front(), isTop);
    }

    void AddLogo(Index branch, Index picture, Index rubric, bool isTop) {
        const Index address = m_directory.branches[branch].address;
        if (address == kNone || m_city.addresses[address].building == kNone)
            return;
        const Point position = m_city.buildings[m_city.addresses[address].building].centre;
        if (isTop && HasRoomForCommonLogo(position))
            rubric = kNone;
        else
            m_directory.rubrics[rubric].logoLayer = kFirstRubricLogoLayer + rubric;
        m_directory.logos.push_back(
            {rubric == kNone ? Layer::CommonLogos : Layer::RubricLogos, rubric, picture, branch, position});
    }

    bool HasRoomForCommonLogo(Point position) const {
        return std::ranges::none_of(m_directory.logos, [&](const Logo& other) {
            return other.rubric == kNone && Distance(ToVec(other.position), ToVec(position)) < kCommonLogoSpacing;
        });
    }

    /// One for all its branches; every other firm has a second one in its first branch alone.
    void AddDiscounts(Index firm) {
        AddDiscount(firm, kNone);
        if (m_directory.organisations[firm].advertiser % 8 == 0)
            AddDiscount(firm, m_directory.organisations[firm].firstBranch);
    }

    void AddDiscount(Index firm, Index branch) {
        const std::wstring& brand = m_directory.organisations[firm].brand;
        const std::size_t number = m_directory.discounts.size();
        const std::wstring offer = Concat({L"Скидка ", std::to_wstring(5 * m_random.Between(1, 6)), L"%"});
        Discount& discount = m_directory.discounts.emplace_back();
        discount.organisation = firm;
        discount.branch = branch;
        discount.header = Concat({offer, L" ", m_random.Pick(kDiscountOccasions)});
        discount.description = Concat({L"«", brand, L"» дарит скидку на все товары и услуги."});
        discount.conditions = L"Не суммируется с другими скидками и акциями.";
        std::tie(discount.begin, discount.end) = kDiscountTerms[number % std::size(kDiscountTerms)];
        if (number % 2 == 0)
            discount.promocode = L"ВЕСК-" + std::to_wstring(m_random.Between(1000, 9999));
        if (number % 3 == 0)
            discount.coupon = Concat({L"https://www.", Transliterated(brand), L".example/coupon"});
        if (number % 2 == 0 && m_random.Chance(m_pictureShare))
            discount.picture = DrawBanner(offer, brand, 120, 80);
    }

    City& m_city;
    Directory& m_directory;
    const TradeList& m_trades;
    Random& m_random;
    /// In a larger city fewer can afford pictures.
    double m_pictureShare;
};

} // namespace

void AddAdverts(City& city, const TradeList& trades, Random& random) {
    AdvertMaker maker(city, trades, random);
    for (Index firm = 0; firm < city.directory.organisations.size(); ++firm) {
        if (firm % kOneAdvertiserIn == kOneAdvertiserIn / 3 || city.directory.organisations[firm].branchCount > 7)
            maker.AddAdvertiser(firm);
    }
}

} // namespace SampleCity
