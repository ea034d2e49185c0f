#include "app/shell/splash/SplashLink.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/adverts/picture_tables.h"
#include "stat/counting/RecordAdders.h"
#include "ui/help/CHelpSvc.h"

namespace {

constexpr int kArticleOpened = 4;

} // namespace

SplashLink SplashLink::Read(VeskData::query_splash& query) {
    return {query.org(), query.ad_file(), query.ad_file() ? query.ad_article() : L""};
}

void SplashLink::Follow(BaseViewThreadContext& context, Place place) const {
    ExtStat::AddExclusiveRecord(context, org, static_cast<int>(place));
    ExtStat::AddExclusiveRecord(context, org, kArticleOpened);
    context.GetHelp()->ShowArticle(context.GetCity().GetDataFile().get_tables(), adFile, article);
}
