#pragma once

#include "api/idl/PrintHidden.h"
#include "api/util/commands/Commands.h"
#include "directory/transport/car/CarRouteSearch_CurrentState.h"
#include "platform/objects/ExtendedObject.h"

/// The check box of the print preview that puts a small map beside each direction of a route. It is on at first.
class DirectoryTransport::CarRouteSearch_CurrentState::PreviewCommand_ToggleMapVisbility final
    : public ExtendedObject<VeskUtil::VisibleStateCommandBase, VeskCore::IContainerControl> {
public:
    explicit PreviewCommand_ToggleMapVisbility(DirectoryTransport& directory);

    bool IsMiniMapVisible() const { return m_visible; }
    /// Who hears of each change.
    void SetFeedback(ComPtr<VeskHidden::IPrintElementFeedback> feedback) { m_feedback = std::move(feedback); }

    HRESULT get_InternalControl(IUnknown** control) override;

private:
    void Execute() override;
    bool IsChecked() const override { return m_visible; }

    ComPtr<DirectoryTransport> m_directory;
    ComPtr<IUnknown> m_checkBox;
    ComPtr<VeskHidden::IPrintElementFeedback> m_feedback;
    bool m_visible = true;
};
