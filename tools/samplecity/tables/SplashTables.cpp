#include "tools/samplecity/tables/Tables.h"

#include "tools/samplecity/pictures/Artwork.h"

#include <set>

namespace SampleCity {
namespace {

struct PictureSet {
    std::size_t count;
    int width;
    int height;
};

constexpr PictureSet kTiles{4, 265, 162};
constexpr PictureSet kSinglePictures{3, 544, 320};
constexpr PictureSet kFarewellPictures{3, 265, 122};

/// The pictures are of advertisers with an article, each with another slogan, and lead to that article.
void FillPictures(VeskData::table_content& pictures, const PictureSet& set, const VeskData::table_content& firms,
                  const Directory& directory) {
    std::set<std::wstring_view> slogans;
    for (const Advertiser& advertiser : directory.advertisers) {
        const std::uint32_t firm = RowOf(advertiser.organisation);
        if (slogans.size() == set.count)
            return;
        if (firms.number(firm, "ad_file") == 0 || !slogans.insert(advertiser.slogan).second)
            continue;

        const std::wstring_view brand = directory.organisations[advertiser.organisation].brand;
        pictures.add_row({{"org", firm},
                          {"ad_file", firms.number(firm, "ad_file")},
                          {"ad_article", firms.text(firm, "ad_article")},
                          {"pict", DrawBanner(brand, advertiser.slogan, set.width, set.height)}});
    }
}

} // namespace

void FillSplashTables(Tables& tables, Tables& quickTables, const City& city, bool tiles) {
    const VeskData::table_content& firms = tables.table("org");
    FillPictures(quickTables.table("front_splash"), tiles ? kTiles : kSinglePictures, firms, city.directory);
    FillPictures(tables.table("back_splash"), kFarewellPictures, firms, city.directory);
}

} // namespace SampleCity
