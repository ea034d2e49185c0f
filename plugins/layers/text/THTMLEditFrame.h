#pragma once

#include "plugins/layers/document/TUIProxy.h"
#include "plugins/layers/forms/Form.h"

namespace LumoLayer {

/// The page with an object's description and its time span.
class THTMLEditFrame : public Form {
public:
    /// Fills its parent.
    explicit THTMLEditFrame(HWND parent);

    void Load(const TUIProxy& proxy);
    void Store(TUIProxy& proxy) const;

private:
    void OnCommand(int id, int event) override;
};

} // namespace LumoLayer
