#pragma once

#include "feedback/dialogs/IFeedbackMainDlg.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/WindowObject.h"

/// Shows pages in a plain window, and notes what they ask of it.
class TestHost final : public Feedback::IFeedbackMainDlg {
public:
    TestHost(BaseViewThreadContext& context, Feedback::FeedbackKind kind) : m_context(context), m_kind(kind) {
        m_window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {400, 200, 800, 700}});
    }

    void SetPage(std::shared_ptr<Feedback::IFeedbackChildDlg> newPage, bool, bool) override {
        page = std::move(newPage);
        page->Create(m_window.Handle());
        RECT size{};
        if (!GetWindowRect(page->GetWindow(), &size))
            return;
        SetWindowPos(m_window.Handle(), nullptr, 0, 0, size.right - size.left, size.bottom - size.top,
                     SWP_NOMOVE | SWP_NOZORDER);
        ShowWindow(page->GetWindow(), SW_SHOW);
    }
    void Close(int newResult) override { result = newResult; }
    HWND GetWindow() const override { return m_window.Handle(); }
    Feedback::FeedbackKind GetKind() const override { return m_kind; }
    BaseViewThreadContext& GetContext() const override { return m_context; }
    bool IsModal() const override { return false; }
    void UncoverPageArea() override {}

    std::shared_ptr<Feedback::IFeedbackChildDlg> page;
    int result = 0;

private:
    BaseViewThreadContext& m_context;
    Feedback::FeedbackKind m_kind;
    WindowObject m_window;
};
