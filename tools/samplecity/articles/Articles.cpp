#include "tools/samplecity/articles/Articles.h"

#include "chm/ChmWriter.h"
#include "core/text/Conversion.h"
#include "core/text/Escaping.h"
#include "core/text/Markup.h"
#include "tools/samplecity/pictures/Artwork.h"
#include "tools/samplecity/words/DirectoryWords.h"

#include <algorithm>
#include <iomanip>
#include <set>
#include <span>
#include <sstream>

namespace SampleCity {
namespace {

constexpr const wchar_t* kIndexPage = L"index.html";
constexpr int kBadgeSize = 64;
constexpr std::size_t kMostAddresses = 8;

constexpr const char* kStyleSheet = R"(
body { margin: 16px 24px; font-family: "Liberation Sans"; font-size: 13px; line-height: 19px; color: #23292f }
h1 { font-size: 18px; line-height: 24px; margin: 0 0 4px }
h2 { font-size: 13px; margin: 16px 0 4px }
p, ul { margin: 8px 0 }
.badge { float: left; margin: 0 16px 12px 0 }
.slogan, .warning { color: #6a737d }
.warning { font-size: 12px }
.text { clear: both }
.offer { margin: 12px 0; padding: 4px 12px; overflow: hidden; border-radius: 4px; background: #fff2cb }
.offer h2 { margin-top: 8px }
.offer img { float: right; margin: 8px 0 8px 12px }
.more { margin-top: 16px; padding-top: 8px; border-top: 1px solid #e1e5e9 }
)";

std::wstring PathOf(std::wstring_view folder, Index number, std::wstring_view extension) {
    return std::wstring(folder) + L'/' + std::to_wstring(RowOf(number)) + std::wstring(extension);
}

/// As a page in one of the folders writes it.
std::wstring LinkTo(const std::wstring& path, std::wstring_view text) {
    return L"<a href=\"../" + path + L"\">" + HtmlEscape(text) + L"</a>";
}

std::wstring DayOf(std::time_t time) {
    std::tm day{};
    std::wostringstream text;
    text << std::put_time(gmtime_r(&time, &day), L"%d.%m.%Y");
    return text.str();
}

class ArticleWriter {
public:
    explicit ArticleWriter(const City& city) : m_city(city), m_directory(city.directory) {
        m_file.Add(L"style.css", kStyleSheet);
    }

    void AddArticle(const Advertiser& advertiser) {
        const Organisation& firm = m_directory.organisations[advertiser.organisation];
        std::wstring body =
            Heading(advertiser, firm.name) + L"<p class=text>" + MarkupToHtml(advertiser.comment) + L"</p>";
        if (advertiser.banner != kNone)
            body += L"<p>" +
                    Image(PathOf(L"banners", advertiser.banner, L".png"), m_directory.banners[advertiser.banner]) +
                    L"</p>";
        if (advertiser.hasDiscounts)
            body += L"<p>" + LinkTo(DiscountArticleOf(advertiser), L"Скидки и акции") + L"</p>";

        body += Addresses(firm) + WebSite(firm);
        if (advertiser.warning != kNone)
            body += L"<p class=warning>" + HtmlEscape(kAdvertWarnings[advertiser.warning]) + L"</p>";
        AddPage(ArticleOf(advertiser), firm.name,
                body + L"<p class=more>" + LinkTo(kIndexPage, L"Все статьи") + L"</p>");
        m_list += L"<li><a href=\"" + ArticleOf(advertiser) + L"\">" + HtmlEscape(firm.name) + L"</a></li>";
    }

    void AddDiscountArticle(const Advertiser& advertiser) {
        const std::wstring title = L"Скидки: " + m_directory.organisations[advertiser.organisation].name;
        std::wstring body = Heading(advertiser, title) + L"<div class=text>";
        for (const Discount& discount :
             std::ranges::equal_range(m_directory.discounts, advertiser.organisation, {}, &Discount::organisation))
            body += Offer(discount);

        body += L"</div><p class=more>" + LinkTo(ArticleOf(advertiser), L"Об организации") + L"</p>";
        AddPage(DiscountArticleOf(advertiser), title, body);
    }

    std::string Finish() {
        AddPage(kIndexPage, L"Статьи рекламодателей", L"<h1>Статьи рекламодателей</h1><ul>" + m_list + L"</ul>");
        return m_file.Write();
    }

private:
    void AddPage(const std::wstring& path, const std::wstring& title, const std::wstring& body) {
        m_file.Add(path, WideToAnsi(L"<!doctype html><html><head><meta charset=utf-8><title>" + HtmlEscape(title) +
                                    L"</title><link rel=stylesheet href=\"/style.css\"></head><body>" + body +
                                    L"</body></html>"));
    }

    /// Puts the picture into the file unless it is there.
    std::wstring Image(const std::wstring& path, const Picture& picture) {
        if (m_pictures.insert(path).second)
            m_file.Add(path, {picture.begin(), picture.end()});
        return L"<img src=\"../" + path + L"\">";
    }

    std::wstring Heading(const Advertiser& advertiser, const std::wstring& title) {
        const Picture badge = DrawIcon(m_directory.organisations[advertiser.organisation].brand, kBadgeSize);
        const Index number = m_badges.try_emplace(badge, m_badges.size()).first->second;
        return L"<div class=badge>" + Image(PathOf(L"badges", number, L".png"), badge) + L"</div><h1>" +
               HtmlEscape(title) + L"</h1><div class=slogan>" + HtmlEscape(advertiser.slogan) + L"</div>";
    }

    std::span<const Branch> BranchesOf(const Organisation& firm) const {
        return std::span(m_directory.branches).subspan(firm.firstBranch, firm.branchCount);
    }

    std::wstring Addresses(const Organisation& firm) const {
        std::wstring list;
        std::size_t count = 0;
        for (const Branch& branch : BranchesOf(firm)) {
            if (branch.address == kNone || ++count > kMostAddresses)
                continue;
            const Address& address = m_city.addresses[branch.address];
            list += L"<li>" + HtmlEscape(m_city.streets[address.street].label + L", " + address.number) + L"</li>";
        }
        return list.empty() ? L"" : L"<h2>Как нас найти</h2><ul>" + list + L"</ul>";
    }

    std::wstring WebSite(const Organisation& firm) const {
        for (const Branch& branch : BranchesOf(firm)) {
            const auto site = std::ranges::find(branch.contacts, ContactType::Web, &Contact::type);
            if (site != branch.contacts.end())
                return L"<p><a href=\"" + HtmlEscape(site->value) + L"\">Наш сайт</a></p>";
        }
        return {};
    }

    std::wstring Offer(const Discount& discount) {
        std::wstring offer = L"<div class=offer>";
        if (!discount.picture.empty())
            offer += Image(PathOf(L"offers", &discount - m_directory.discounts.data(), L".png"), discount.picture);
        offer += L"<h2>" + HtmlEscape(discount.header) + L"</h2><p>" + HtmlEscape(discount.description) + L"</p>";

        if (discount.begin != 0)
            offer += L"<p>Действует с " + DayOf(discount.begin) + (discount.end ? L" по " + DayOf(discount.end) : L"") +
                     L".</p>";
        if (!discount.promocode.empty())
            offer += L"<p>Промокод: <b>" + HtmlEscape(discount.promocode) + L"</b></p>";
        return offer + L"<p class=warning>" + HtmlEscape(discount.conditions) + L"</p></div>";
    }

    const City& m_city;
    const Directory& m_directory;
    ChmWriter m_file{kIndexPage};
    std::wstring m_list;
    std::set<std::wstring> m_pictures;
    /// Many firms have the same.
    std::map<Picture, Index> m_badges;
};

} // namespace

std::wstring ArticleOf(const Advertiser& advertiser) {
    return advertiser.level == kTopAdvertLevel ? PathOf(L"firms", advertiser.organisation, L".html") : L"";
}

std::wstring DiscountArticleOf(const Advertiser& advertiser) {
    const bool hasOne = advertiser.level == kTopAdvertLevel && advertiser.hasDiscounts;
    return hasOne ? PathOf(L"discounts", advertiser.organisation, L".html") : L"";
}

std::vector<std::uint8_t> MakeArticlesFile(const City& city) {
    ArticleWriter writer(city);
    for (const Advertiser& advertiser : city.directory.advertisers) {
        if (!ArticleOf(advertiser).empty())
            writer.AddArticle(advertiser);
        if (!DiscountArticleOf(advertiser).empty())
            writer.AddDiscountArticle(advertiser);
    }
    const std::string file = writer.Finish();
    return {file.begin(), file.end()};
}

} // namespace SampleCity
