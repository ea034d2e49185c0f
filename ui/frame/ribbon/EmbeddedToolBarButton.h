#pragma once

#include "platform/ribbon/CXTPControlButton.h"

#include <functional>

/// What an embedded button does and says. The functions must stay callable while it or one of its copies is on a bar.
struct EmbeddedButtonSetup {
    std::function<void()> execute = {};
    std::function<bool()> isEnabled = {}; ///< none: always
    std::function<bool()> isChecked = {}; ///< none: never
    UINT caption = 0;                     ///< a string number; also the title of the tooltip
    std::wstring description = {};
    std::wstring descriptionWhenDisabled = {};
    ButtonStyle style = ButtonStyle::Automatic;
    bool mouseOnly = false; ///< the keyboard passes it by, as it does a disabled one
};

/// The part of EmbeddedToolBarButton that does not depend on its kind. A button's copies share its functions and texts.
class EmbeddedButton {
public:
    EmbeddedButton(const EmbeddedButton&) = delete;
    EmbeddedButton& operator=(const EmbeddedButton&) = delete;
    virtual ~EmbeddedButton() = default;

    // The button shows the text for its state at once, its copies at their next idle update.
    void SetDescriptions(std::wstring description, std::wstring whenDisabled);
    void SetShortcutTexts(std::wstring text, std::wstring whenDisabled);

protected:
    EmbeddedButton(CXTPControl& control, EmbeddedButtonSetup setup);

    void CopyFrom(const CXTPControl& source);
    void RunAction() const;
    void UpdateState();

private:
    struct Shared {
        EmbeddedButtonSetup setup;
        std::wstring shortcutText = {};
        std::wstring shortcutTextWhenDisabled = {};
    };

    void ShowTexts();

    CXTPControl& m_control;
    std::shared_ptr<Shared> m_shared;
};

/// A button that its owner drives through functions, in place of a command object: it sends no command, and its id only
/// finds its icon. Base is CXTPControlButton or CXTPControlPopup.
template <class Base = CXTPControlButton>
class EmbeddedToolBarButton final : public Base, public EmbeddedButton {
public:
    explicit EmbeddedToolBarButton(EmbeddedButtonSetup setup = {})
        : EmbeddedButton(static_cast<CXTPControl&>(*this), std::move(setup)) {}

    CXTPControlPtr Clone(bool recursive = false) const override {
        return this->template CloneAs<EmbeddedToolBarButton>(recursive);
    }

    void Copy(const CXTPControl& source, bool recursive) override {
        Base::Copy(source, recursive);
        CopyFrom(source);
    }

    void OnExecute() override { RunAction(); }
    void OnIdleUpdate() override { UpdateState(); }
};
