#pragma once

#include <cstdint>
#include <memory>
#include <string>

class BaseViewThreadContext;

/// The service of a view through which callouts, cards, commands and dialogs act on the map and the directory without
/// knowing each other. For the UI thread only. Each group of operations has a source of its own in actions/.
class MapObjectInfoActions {
public:
    explicit MapObjectInfoActions(BaseViewThreadContext& context);
    ~MapObjectInfoActions();

    // Articles and links. They need only the data file, so they also work before OpenView and after CloseView.

    /// Shows a page of a row of "chm_store" in the view's help window. False for file 0 and for an empty topic, and
    /// after the user was told that the file is missing or damaged. Throws when the row cannot be read.
    bool ShowHelpTopic(std::uint32_t fileId, const std::wstring& topic);
    /// Both take a row of the organisation table; false when it has no such article.
    bool ShowOrgAdArticle(std::uint32_t orgId);
    bool ShowOrgDiscountArticle(std::uint32_t orgId);

    /// The addresses come without "http://" and "mailto:".
    void OpenWebAddress(const std::wstring& address);
    void OpenMailAddress(const std::wstring& address);

private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};
