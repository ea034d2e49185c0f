#include "plugins/layers/dialogs/TPropForm.h"

namespace LumoLayer {

TPropForm::TPropForm(Surroundings) {}
TPropForm::~TPropForm() = default;
void TPropForm::Open(TUIProxy&, const std::wstring&) {}
void TPropForm::Cancel() {}
bool TPropForm::IsOpen() const {
    return false;
}
void TPropForm::ShowTreeIcon(int) {}
void TPropForm::TakeFeatureAddress(VeskCore::IFeature*) {}
void TPropForm::OnCommand(int, int) {}

} // namespace LumoLayer
