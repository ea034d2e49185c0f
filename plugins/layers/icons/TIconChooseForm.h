#pragma once

#include "plugins/layers/api/JQRasters.h"
#include "plugins/layers/forms/Form.h"

namespace LumoLayer {

/// The user picks a picture: a built-in one, or one of his own from a folder.
class TIconChooseForm : public Form {
public:
    static constexpr std::size_t kPin = 0;
    static constexpr std::size_t kNote = 1;

    /// The built-in pictures with their names and hot spots.
    static const TJQRasterList& rasPicts();

    /// The folder ends with a separator.
    void Setup(const std::wstring& iconFolder);

    /// False when the user cancels.
    bool Choose(HWND owner);

    // What was chosen
    TPicture Picture;
    std::wstring Filename;
    double HotX = 0;
    double HotY = 0;

private:
    void OnCommand(int id, int event) override;
};

} // namespace LumoLayer
