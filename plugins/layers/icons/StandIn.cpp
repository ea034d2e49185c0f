#include "plugins/layers/icons/TIconChooseForm.h"

namespace LumoLayer {

const TJQRasterList& TIconChooseForm::rasPicts() {
    static const TJQRasterList pictures = [] {
        TJQRasterList list;
        list.Items.resize(50);
        return list;
    }();
    return pictures;
}
void TIconChooseForm::Setup(const std::wstring&) {}
bool TIconChooseForm::Choose(HWND) {
    return false;
}
void TIconChooseForm::OnCommand(int, int) {}

} // namespace LumoLayer
