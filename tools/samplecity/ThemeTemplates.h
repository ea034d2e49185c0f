#pragma once

#include <string_view>
#include <utility>

namespace SampleCity {

/// The templates that the sample's start themes share, by their file names. The cards use the classes of the program's
/// "Directory/Org/cards.css".
constexpr std::pair<std::string_view, std::string_view> kThemeTemplates[] = {
    {"header.html", R"(<style>
.pager { float: right; color: #6a737d; font-size: 12px; line-height: 24px }
.pager a { display: inline-block; width: 24px; text-align: center; font-size: 18px; vertical-align: top;
           line-height: 22px; height: 24px; border-radius: 4px; color: #17798a; text-decoration: none }
.pager a:hover { background-color: #eef2f4 }
</style>
<div style="padding: 8px; color: #23292f; word-wrap: break-word">
<div class="pager"><a href="<?cs var:PrevLink ?>" tooltip_caption="Предыдущая подборка">‹</a><?cs
  var:ThemeId ?> из <?cs var:ThemesCount ?><a href="<?cs var:NextLink ?>" tooltip_caption="Следующая подборка">›</a></div>
<div style="font-size: 18px; line-height: 24px; font-weight: bold"><?cs var:Description ?></div>
<img style="display: block; clear: both; margin-top: 8px" src="<?cs var:Banner ?>">
</div>
)"},
    {"footer.html", R"(<style>
a { color: #17798a; text-decoration: none }
a:hover { text-decoration: underline }
</style>
<div style="padding: 8px 8px 12px; color: #6a737d">
<div style="font-weight: bold; color: #23292f">Рубрики по теме</div>
<?cs each:rubric = Rubrics ?><?cs if:rubric.Count ?><div style="margin-top: 4px"><a href="<?cs var:rubric.Href ?>"><?cs
  var:rubric.Name ?></a>&nbsp;(<?cs var:rubric.Count ?>)</div><?cs /if ?><?cs /each ?>
</div>
)"},
    {"org_collapsed.html", R"(<div class="org-card org-plain" style="cursor: pointer">
<div class="org-title" style="font-size: 1.1em"><?cs var:AdditionalTitleContent ?><a class="org-name"
  href="vesk_toggle_expand"><?cs var:OrgName ?></a></div>
<?cs if:Comment ?><div class="org-line" style="color: #6a737d"><?cs var:Comment ?></div><?cs /if ?>
<?cs if:CommentWarning ?><div class="org-warning"><?cs var:CommentWarning ?></div><?cs /if ?>
</div>
)"},
    {"org_expanded.html", R"(<div class="org-card org-expanded">
<div class="org-title" style="font-size: 1.1em"><?cs var:AdditionalTitleContent ?><a class="org-name"
  href="vesk_toggle_expand"><?cs var:OrgName ?></a></div>
<?cs if:Banner ?><div class="org-banner"><img src="<?cs var:Banner ?>">
  <?cs if:BannerWarning ?><div class="org-warning"><?cs var:BannerWarning ?></div><?cs /if ?></div><?cs /if ?>
<?cs if:AdComment ?><div class="org-section"><?cs var:AdComment ?>
  <?cs if:AdCommentWarning ?><div class="org-warning"><?cs var:AdCommentWarning ?></div><?cs /if ?></div><?cs /if ?>
<?cs if:TxtDiscountRef ?><div class="org-section org-line"><a class="org-link" href="<?cs var:TxtDiscountRef ?>"><img
  class="org-icon" src="DirOrgAdDiscnt16.png">Купон на скидку</a></div><?cs /if ?>
<?cs if:ArticleRef ?><div class="org-section org-line"><a class="org-link" href="<?cs var:ArticleRef ?>"><img
  class="org-icon" src="DirOrgAdArt16.png">Посмотреть статью</a></div><?cs /if ?>
<?cs if:RubricsCount ?><div class="org-section org-rubrics">
  <?cs if:RubricsCount == 1 ?>Сфера<?cs else ?>Сферы<?cs /if ?> деятельности:<br><?cs each:rubric = Rubrics ?><?cs
  if:!first(rubric) ?>, <?cs /if ?><a href="<?cs var:rubric.Ref ?>"><?cs var:rubric.Name ?></a><?cs /each ?></div><?cs /if ?>
<?cs if:PluginsContent ?><div class="org-section"><?cs var:PluginsContent ?></div><?cs /if ?>
<?cs var:Filials ?>
<?cs if:MoreFilials ?><div class="org-section"><a class="org-link" href="vesk_allfils">Показать все филиалы (<?cs
  var:MoreFilials ?>)</a></div><?cs /if ?>
<?cs if:FeedbackRef ?><div style="text-align: right"><a href="<?cs var:FeedbackRef ?>"
  tooltip_caption="Сообщить об ошибке"><img src="FeedbackEntryPoint16.png"></a></div><?cs /if ?>
</div>
)"},
};

} // namespace SampleCity
