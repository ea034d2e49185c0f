#pragma once

#include "tools/samplecity/model/City.h"

namespace SampleCity {

/// The row of "chm_store" that holds the articles. The one before it is empty, which stands for the program's own help.
constexpr std::uint32_t kArticlesFile = 2;

/// Paths in that file; empty for an advertiser that has no such page. All of the top level have an article.
std::wstring ArticleOf(const Advertiser& advertiser);
std::wstring DiscountArticleOf(const Advertiser& advertiser);

/// A compiled help file with those pages, their pictures and a list of them.
std::vector<std::uint8_t> MakeArticlesFile(const City& city);

} // namespace SampleCity
