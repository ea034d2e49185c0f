#pragma once

#include "api/idl/PrintHidden.h"
#include "app/view/actions/CheckBoxCommandBase.h"
#include "directory/transport/car/CarRouteSearch_CurrentState.h"

/// The check box of the print preview that puts a small map beside each direction of a route. It is on at first.
class DirectoryTransport::CarRouteSearch_CurrentState::PreviewCommand_ToggleMapVisbility final
    : public CheckBoxCommandBase {
public:
    explicit PreviewCommand_ToggleMapVisbility(DirectoryTransport& directory);

    bool IsMiniMapVisible() const { return m_visible; }
    /// Who hears of each change.
    void SetFeedback(ComPtr<VeskHidden::IPrintElementFeedback> feedback) { m_feedback = std::move(feedback); }

private:
    BaseViewThreadContext& GetContext() const override { return m_directory->GetContext(); }
    void Execute() override;
    bool IsChecked() const override { return m_visible; }

    ComPtr<DirectoryTransport> m_directory;
    ComPtr<VeskHidden::IPrintElementFeedback> m_feedback;
    bool m_visible = true;
};
