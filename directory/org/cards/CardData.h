#pragma once

#include <cstdint>
#include <string>
#include <vector>

// What the templates of the cards read, each field under its own name. All texts are HTML already; the narrow ones are
// UTF-8. A flag among them is "1" or "0".

struct CardRubricData {
    std::wstring Name;
    std::wstring Ref;
};

struct CardContactData {
    /// The whole line, with its icon and its links.
    std::wstring Text;
    std::wstring Href;
    std::wstring Tooltip;
    std::wstring Comment;
};

struct CardContactGroupData {
    std::wstring Name;
    std::vector<CardContactData> Contacts;
};

struct CardPaymentData {
    std::wstring Image;
    std::wstring Name;
    std::wstring TooltipImage;
};

struct CardFilData {
    std::wstring MapRef;
    std::wstring InfocardRef;
    std::wstring Address;
    std::wstring Office;
    std::wstring PluginText;
    std::wstring AddrComment;
    std::wstring WarningComment;
    std::wstring RubricsCount;
    std::wstring DiscountRef;
    std::wstring Title;
    std::wstring WorkTime;
    std::vector<CardPaymentData> Payments;
    std::vector<CardRubricData> Rubrics;
    std::vector<CardContactGroupData> ContactGroups;

    /// Without it, templates read neither of the other two.
    bool ShowDreskLink = false;
    std::int32_t DreskReviewCount = 0;
    std::string DreskLink;
};

struct CardOrgData {
    /// The row of the organisation; templates cannot read it.
    std::int32_t OrgId = 0;

    std::string Highlight;
    std::string FeedbackRef;
    std::string OrgName;
    std::string AdditionalTitleContent;
    std::string ImgDiscountRef;
    std::string TxtDiscountRef;
    std::string ArticleRef;
    std::string HasComment;
    std::string Microcomment;
    std::string MicrocommentWarning;
    std::string Banner;
    std::string BannerWarning;

    // Only an expanded card has these.
    std::string AdComment;
    std::string AdCommentWarning;
    std::string Rubrics;
    std::string RubricsCount;
    std::string PluginsContent;
    /// Rendered from FilialItems by the generator.
    std::string Filials;
    /// The number of all branches, when the card shows fewer.
    std::string MoreFilials;

    // Only the card of a start theme has these.
    std::string Comment;
    std::string CommentWarning;

    std::string OrgCardData;

    std::vector<CardFilData> FilialItems;
    /// The list "Rubrics".
    std::vector<CardRubricData> RubricItems;
};

/// Read as "AdvertCaption", "AdvertText" and "AdvertWarning".
struct CardAdvertData {
    std::string caption;
    std::string text;
    std::string warning;
};

struct CardFoundRubData {
    std::wstring Name;
    std::wstring HaveSynonym;
    std::wstring Synonym;
    std::wstring Ref;
    std::wstring OrgCount;
};

struct CardFoundRubricsData {
    bool MoreRubrics = false;
    std::vector<CardFoundRubData> Rubrics;
};
