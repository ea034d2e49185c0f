#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

class BaseViewThreadContext;
class ICOMClientIdentity;

namespace VeskCore {
struct IVeskProxyOptions;
}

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

    // The connection

    /// The callback runs later, from the message loop. Throws unless the view is open.
    void RequestProxyOptions(std::shared_ptr<ICOMClientIdentity> client, const std::wstring& address,
                             const std::wstring& protocol, std::function<void(VeskCore::IVeskProxyOptions*)> callback);

private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};
