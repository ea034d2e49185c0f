#pragma once

#include "platform/ribbon/CXTPCommandBars.h"
#include "platform/ribbon/CXTPToolBar.h"
#include "ui/help/window/HelpAddress.h"
#include "ui/help/window/HelpPageView.h"

#include <vector>

/// The top-level window of the help: a page below the buttons that lead back, forward and to the file's default page.
/// It is hidden at first. The user's closing destroys the window, not the object.
class HelpWindow final : public WindowObject {
public:
    HelpWindow();
    ~HelpWindow() override;

    /// An empty topic is the default page. `title` is the number of a text that tells what the file is. False when the
    /// file lacks the page; throws std::runtime_error when it is damaged. Either way the old page stays.
    bool ShowTopic(std::shared_ptr<ChmFile> file, const std::wstring& topic, UINT title);

    /// Runs a step that answers and throws as ShowTopic does, and tells the user of its failure.
    static bool TellingFailure(HWND owner, const std::function<bool()>& show);

private:
    struct Visit {
        std::shared_ptr<ChmFile> file;
        UINT title;
        HelpAddress address;
        /// Where the user left the page.
        POINT scrollPosition{};
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void AddButton(UINT command);
    void Layout();
    bool OnKey(UINT message, WPARAM key);
    void OnCommand(UINT command);
    void OnLink(const std::wstring& link);

    bool GoTo(Visit visit);
    /// True also when the history ends before that.
    bool GoInHistory(int steps);
    bool Load(const Visit& visit);
    void UpdateButtons();

    std::unique_ptr<CXTPCommandBars> m_commandBars;
    CXTPToolBar m_toolBar;
    std::unique_ptr<HelpPageView> m_view;
    std::vector<Visit> m_history;
    /// In the history; -1 while that is empty.
    int m_current = -1;
};
