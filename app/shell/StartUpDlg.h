#pragma once

#include "platform/Types.h"

#include <memory>
#include <optional>
#include <string>

class BaseViewThreadContext;

/// The window with the city's pictures and a progress bar that shows while a city opens. The user cannot cancel it, but
/// may pick another city in it. The window has a thread of its own; this object is the UI thread's hold on it, and its
/// end closes the window.
class StartUpDlg {
public:
    struct ExecutionParams;
    struct PictureEntry;
    class ComboBox;
    class Label;
    class ListBox;
    class Progress;
    class Window;

    /// Returns when the window exists. There is none when the city has no start-up pictures or nobody would see it;
    /// then nothing here waits. A shared pointer must own the context. Throws when the file's quick block is damaged.
    static StartUpDlg Start(BaseViewThreadContext& context, bool allowChange);
    ~StartUpDlg();

    /// For BaseViewThreadContext::OpenView; may be null.
    HWND Handle() const;

    /// After the last report: dispatches messages until the window has closed or another city is picked. A WM_QUIT ends
    /// the wait too, and stays queued.
    void WaitPumpingMessages() const;

    /// The path of the city that the user wants instead of the one being opened.
    std::optional<std::wstring> GetChosenBase() const;
    /// Begins again with that city's context. Throws as Start does.
    void Restart(BaseViewThreadContext& context) const;

private:
    explicit StartUpDlg(std::unique_ptr<ExecutionParams> params);

    const std::unique_ptr<ExecutionParams> m_params;
};
