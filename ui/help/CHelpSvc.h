#pragma once

#include "platform/Types.h"
#include "ui/help/HelpRefCache.h"

#include <memory>
#include <string>

class HelpWindow;

namespace VeskData {
class table_set;
}

/// A view's help viewer: one window, made at the first topic, that shows pages of compiled help files. The window has
/// no owner and goes with the service. For the UI thread only; always held by a shared pointer.
class CHelpSvc : public std::enable_shared_from_this<CHelpSvc> {
public:
    CHelpSvc();
    ~CHelpSvc();

    /// The help that comes with the program; the file may be missing.
    static std::string GetProgramHelpPath();

    /// Shows the topic, a page's path in the file, and brings the window to the front. A null or empty topic is the
    /// page that `helpFile` names, as in "vesk.chm::/notes.html", or else the file's default page. False after telling
    /// the user that the file is missing or damaged, or lacks the page.
    bool ShowHelp(const wchar_t* topic, const std::string& helpFile);
    /// The same for a city's file, which holds articles of advertisers.
    bool ShowHelpImage(const wchar_t* topic, std::shared_ptr<const std::string> image);

    /// A page of a row of the city's "chm_store"; the files that were used last are kept. False for file 0 and for an
    /// empty topic, and as ShowHelp. Throws when the row cannot be read.
    bool ShowArticle(const VeskData::table_set& tables, std::uint32_t fileId, const std::wstring& topic);

    /// Lets the open window outlive the view, and keeps the program running until the user closes it. Does nothing
    /// when there is no window.
    void KeepHelpWindow();

    /// Null when no help is shown.
    HWND GetWindow() const;

private:
    /// Answers and throws as HelpWindow::ShowTopic does.
    bool Show(const std::wstring& topic, std::shared_ptr<const std::string> image, UINT title);

    std::unique_ptr<HelpWindow> m_window;
    HelpRefCache m_articles;
};
