#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class BaseViewThreadContext;
struct BannerClick;

namespace VeskData {
class srv_idx_impl;
}

/// The searches that callouts, cards, banners and the map start in the directory. A caption is plain text, a
/// description is criteria XML. What the search throws passes; what the city lacks ends one quietly.
class DirectorySearches {
public:
    explicit DirectorySearches(BaseViewThreadContext& context) : m_context(context) {}

    /// Also turns to the page of organisations.
    void ShowOrgInDirectory(std::uint32_t orgId, const std::wstring& caption, const std::wstring& description);
    /// The same, and the advertiser's article opens whatever the city's options say.
    void ShowOrgInDirectoryForced(std::uint32_t orgId, const std::wstring& caption, const std::wstring& description);
    /// What a click on one of the frame's banners does.
    void ShowOrgOfBanner(const BannerClick& click);
    /// Both count a click on the organisation's logo. The prefix stands before its name in the description.
    void ShowOrgOfFilial(std::uint32_t filialId, const std::wstring& descriptionPrefix);
    /// Of the first branch that the index has for the logo; the index may be null.
    void ShowOrgOfMapLogo(std::uint32_t mapObject, const VeskData::srv_idx_impl* index,
                          const std::wstring& descriptionPrefix);

    void ShowOrgsInBuilding(std::uint32_t mapObject);
    void ShowRubricInDirectory(std::uint32_t rubricId, const std::wstring& description, bool startTheme);
    /// The start page, under the caption that is shown and without a step in the history.
    void ShowInitialOrgDirectory();

    /// Whether the directory has the page on which the next three show routes.
    bool CanShowRoutes();
    /// These two turn to that page.
    void ShowRoutesOfStation(std::uint32_t stationId);
    void ShowRoutesOfStopByHash(std::uint32_t mapHash);
    void ShowRoutesOfStopByMapKey(std::string_view layerTag, std::uint32_t mapObject);

private:
    BaseViewThreadContext& m_context;
};
