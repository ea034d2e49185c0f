#pragma once

#include "platform/windows/Windows.h"

#include <functional>
#include <memory>
#include <string>

class BaseViewThreadContext;

namespace Feedback {

class Draft;

enum class FeedbackKind { NewOrganization = 0, OrganizationCard = 1, MoreAboutOrganization = 2, MapError = 3 };

/// How a page has ended.
enum class DialogEndState { Finished = 0, BackToEditing = 1, Cancelled = 2, RetrySending = 3, AbortSending = 4 };

/// One page of the feedback dialog.
class IFeedbackChildDlg {
public:
    virtual ~IFeedbackChildDlg() = default;

    /// The dialog is closing, and will destroy the page's window next.
    virtual void OnHostClosing() = 0;
    /// Null before Create.
    virtual HWND GetWindow() const = 0;
    /// On the screen, what the dialog must not cover; empty for nothing.
    virtual RECT GetProtectedArea() const { return {}; }
    virtual void Create(HWND parent) = 0;
    /// True when the user has to confirm that the dialog closes, with the question.
    virtual bool QueryClose(std::wstring& /*message*/, std::wstring& /*caption*/) { return false; }
};

/// The page that sends a finished report.
class IFeedbackSendPage : public IFeedbackChildDlg {
public:
    /// What the envelope holds besides the sender.
    virtual void SetXmlData(std::wstring xml) = 0;
};

/// What a page sees of its dialog. Pages hold it weakly: one whose dialog has gone does nothing.
class IFeedbackMainDlg {
public:
    virtual ~IFeedbackMainDlg() = default;

    /// Shows another page in place of this one, and takes its size. A modeless dialog can disable its owner meanwhile.
    virtual void SetPage(std::shared_ptr<IFeedbackChildDlg> page, bool resizable, bool disableOwner) = 0;
    /// The result is that of a modal dialog.
    virtual void Close(int result) = 0;
    virtual HWND GetWindow() const = 0;
    virtual FeedbackKind GetKind() const = 0;
    virtual BaseViewThreadContext& GetContext() const = 0;
    virtual bool IsModal() const = 0;
    /// Goes back to its first place when it covers what the page protects.
    virtual void UncoverPageArea() = 0;
};

/// The page that suits the dialog's kind. It ends the draft as soon as the report has arrived.
std::shared_ptr<IFeedbackSendPage> CreateSendPage(std::function<void(DialogEndState)> onEnd,
                                                  std::weak_ptr<IFeedbackMainDlg> host, std::shared_ptr<Draft> draft);

} // namespace Feedback
