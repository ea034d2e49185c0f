#pragma once

#include "app/shell/StartUpDlg.h"
#include "app/shell/splash/DialogThread.h"

#include <mutex>
#include <vector>

namespace VeskCore {
struct IBaseReference;
}

/// A city as the start-up dialog offers it.
struct OfferedBase {
    explicit OfferedBase(VeskCore::IBaseReference& base);

    /// "Ольховец /декабрь 2011"
    std::wstring title;
    std::wstring fullName;
    /// Copies of a file have one full name.
    std::wstring path;
};

/// What the UI thread, which makes it, shares with the start-up dialog's thread.
struct StartUpDlg::ExecutionParams {
    ExecutionParams(VeskCore::IBaseReference& current, bool allowChange);

    /// The path of a city that was picked and is not being built yet.
    std::optional<std::wstring> GetChosenBase() const;
    void SetChosenBase(std::optional<std::wstring> path);
    /// Set as long as there is a chosen base.
    HANDLE GetChoiceEvent() const { return m_choiceEvent.get(); }

    const bool allowChange;
    /// The city that the dialog opens with; if it may change, then the latest edition of each city that is not open.
    const std::vector<OfferedBase> bases;

private:
    mutable std::mutex m_mutex;
    std::optional<std::wstring> m_chosenBase;
    const Tesvil::unique_handle m_choiceEvent;

public:
    /// Last, for it ends the dialog, which uses all the rest.
    DialogThread thread;
};
