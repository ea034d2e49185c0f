#pragma once

#include "plugins/layers/forms/Form.h"
#include "plugins/layers/icons/TPictureList.h"

namespace LumoLayer {

/// The user picks a picture: a built-in one, or one of his own from a folder.
class TIconChooseForm : public Form {
public:
    static constexpr std::size_t kPin = 0;
    static constexpr std::size_t kNote = 1;

    TIconChooseForm();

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
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id, int event) override;

    void TakeChoice();
    void AddFromFile();
    void AddIcon(const std::wstring& path);
    void ShowMenu(POINT point);
    void muDeleteClick();

    TPictureList picList;
    std::wstring m_folder;
};

} // namespace LumoLayer
