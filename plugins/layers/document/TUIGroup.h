#pragma once

#include "plugins/layers/document/TUIFolder.h"

namespace LumoLayer {

/// A folder whose content is read anew from its source, now and then.
class TUIGroup : public TUIFolder, public TGroupValues {
public:
    explicit TUIGroup(TUIDocument& document);
    /// Ends a reload that is waiting for the web.
    ~TUIGroup() override;

    void LoadFromKML(TKMLDocument* document, TKMLParser& parser, bool readOnly, TKMLGeometry* geometry,
                     TKMLFeature& feature) override;
    void SaveToKML(TKMLContainer& container, TKMLParser& parser) override;
    /// Also reads the source soon, unless that has just been done.
    void UpdatePresentation() override;

    void StartTimers();
    void PauseTimer();
    /// As it was before the pause.
    void ResumeTimer();

    /// Replaces the content.
    void ReloadFrom(TKMLDocument* document, TKMLParser& parser, TKMLContainer& container);

    /// The content has just been replaced, so there is no need to read the source.
    bool FJustLoaded = false;
};

} // namespace LumoLayer
