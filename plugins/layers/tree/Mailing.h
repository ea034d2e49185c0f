#pragma once

#include "platform/files/TempFolder.h"
#include "plugins/layers/document/TUIDocument.h"

#include <memory>

namespace LumoLayer {

/// A new file's path in the folder for a layer of that name, which the user will see at the letter.
std::wstring NewAttachmentPath(const std::wstring& folder, std::wstring name);

/// Sends layers by mail. The files stay while this object lives, for the user may take his time with the letter.
class Mailing {
public:
    /// Tells the user when it can't. The owner is that of the messages.
    void Send(const TUIObject& object, HWND owner);

private:
    std::unique_ptr<Platform::TempFolder> m_folder;
};

} // namespace LumoLayer
