#pragma once

#include "api/util/LoopRegistration.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"

#include <cstdint>
#include <memory>
#include <string>

class BaseViewThreadContext;

namespace CoolRubricator {

class HtmlWindow;
class RubricatorModel;

/// The window "Каталог": the rubrics as pages to browse and to search. Opening a rubric searches the directory for it
/// and hides the window. Its owner shows and hides it through its handle.
class CCoolRubricatorDlg final : public VeskModelessDialogBase, private CIdleHandler {
public:
    /// Makes the window, hidden. Throws without a frame, and when the city's rubrics cannot be read.
    explicit CCoolRubricatorDlg(BaseViewThreadContext& context);
    ~CCoolRubricatorDlg() override;

    /// What its check box says: the user's wish, or without one the city's.
    static bool OpensOnStartup(BaseViewThreadContext& context);

    /// To be called before each showing: a search that found nothing gives way to the main screen. True if it did.
    bool PrepareShow();

private:
    BOOL PreTranslateMessage(MSG* message) override;
    bool OnInitDialog() override;
    void OnOK() override {}
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL OnIdle() override;

    void FitToScreen();
    void LayOut();
    void PaintPageFrame(HDC dc) const;
    bool OnCommand(int id, UINT notification);
    void FocusSearchField() const;

    std::wstring GeneratePageHtml() const;
    void OnAction(const std::wstring& action);
    void OpenRubric(std::uint32_t rubric);
    void OnQueryChanged();
    void ShowMainScreen();
    std::wstring Query() const;

    BaseViewThreadContext& m_context;
    std::shared_ptr<RubricatorModel> m_model;
    std::unique_ptr<HtmlWindow> m_page;
    /// How far the page keeps from the client area's top and bottom.
    int m_pageTop = 0;
    int m_pageBottomMargin = 0;
    /// The last text that could not be searched, which is not tried again at every idle turn.
    std::wstring m_failedQuery;
    IdleRegistration m_idle;
};

} // namespace CoolRubricator
